// Random identifiers, unique across documents.
#include <unistd.h>

#include "host/api/support.h"
#include "host/core/provide.h"

namespace host {
namespace {

HostBool newUniqueId(_t_QSUniqueId* out) {
  if (getentropy(out->bytes, sizeof out->bytes) != 0) return 0;
  // Marks it as a random one, for other programs that read such identifiers.
  out->bytes[6] = (out->bytes[6] & 0x0F) | 0x40;
  out->bytes[8] = (out->bytes[8] & 0x3F) | 0x80;
  return 1;
}

void uniqueIdToString(const _t_QSUniqueId* id, char* buffer) {
  constexpr char kDigits[] = "0123456789abcdef";
  for (int i = 0; i < 16; ++i) {
    if (i == 4 || i == 6 || i == 8 || i == 10) *buffer++ = '-';
    *buffer++ = kDigits[id->bytes[i] >> 4];
    *buffer++ = kDigits[id->bytes[i] & 15];
  }
  *buffer = 0;
}

const Provided provided{
    {hostQuenSupport_NewUniqueId, newUniqueId},
    {hostQuenSupport_UniqueIdToString, uniqueIdToString},
};

}  // namespace
}  // namespace host
