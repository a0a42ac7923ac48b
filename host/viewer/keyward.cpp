// A list of signature appearances, edited in batches. Only tests offer this table.
#include <string>
#include <vector>

#include "host/api/extra.h"
#include "host/api/keyward.h"
#include "host/core/provide.h"
#include "host/viewer/user.h"

namespace host {
namespace {

std::vector<std::string> permanent, pending;
bool isEditing = false;

std::vector<std::string>& shown() { return isEditing ? pending : permanent; }

std::string& appearance(i32 index) {
  if (index < 0 || size_t(index) >= shown().size()) throw HostError{kErrBadParameter, "signature appearance"};
  return shown()[index];
}

// Changes outside a batch would be lost unseen.
void requireBatch() {
  if (!isEditing) throw HostError{kErrFailed, "signature appearances are only changed in a batch"};
}

HostBool begin(i32, i32) {
  if (isEditing) return 0;
  pending = permanent;
  isEditing = true;
  return 1;
}

HostBool edit(_t_APPreviewRec* preview, i32 index) {
  constexpr i32 kNew = 0x7FFFFFFF;
  if (preview) {
    for (_t_QSTextRec** text :
         {&preview->commonName, &preview->distinguishedName, &preview->reason, &preview->location})
      hostQSExtra_TextDestroy(std::exchange(*text, nullptr));
  }
  requireBatch();
  if (index != kNew) appearance(index);
  const std::optional<std::string> name = nextAnswer();
  if (!name) return 0;
  (index == kNew ? pending.emplace_back() : appearance(index)) = *name;
  return 1;
}

const Provided provided{
    {hostKeyward_AppearanceEditBegin, begin},
    {hostKeyward_AppearanceEditCommit,
     [] {
       requireBatch();
       permanent = pending;
     }},
    {hostKeyward_AppearanceEditEnd, [] { isEditing = false; }},
    {hostKeyward_AppearanceGetCount, [] { return i32(shown().size()); }},
    {hostKeyward_AppearanceGetName,
     [](i32 index) { return hostQSExtra_TextFromEncoded(appearance(index).c_str(), kPlatformEncoding); }},
    {hostKeyward_AppearanceIsEditable, [](i32 index) -> HostBool { return size_t(index) < shown().size(); }},
    {hostKeyward_AppearanceEdit, edit},
    {hostKeyward_AppearanceCopy,
     [](i32 index) {
       requireBatch();
       pending.push_back(std::string(appearance(index)));
     }},
    {hostKeyward_AppearanceDelete, [](i32 index) {
       requireBatch();
       appearance(index);
       pending.erase(pending.begin() + index);
     }}};

}  // namespace
}  // namespace host
