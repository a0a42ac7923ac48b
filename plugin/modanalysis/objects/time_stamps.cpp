#include "plugin/modanalysis/objects/time_stamps.h"

#include "plugin/modanalysis/objects/reading.h"

namespace modanalysis {
namespace {

LAZY_ATOM(TimeStampForm, "ETSI.RFC3161")

}  // namespace

bool isTimeStamp(CosObj signature) {
  return isName(entryOf(signature, SubFilter_K), TimeStampForm_K) &&
         (!has(signature, Type_K) || isName(entryOf(signature, Type_K), DocTimeStamp_K));
}

}  // namespace modanalysis
