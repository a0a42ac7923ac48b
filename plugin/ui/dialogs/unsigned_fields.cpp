/*
 * Counts the fields still open for signing by passing a small record through the document's
 * enumeration of signatures, whose callback updates it.
 */
#include "plugin/ui/dialogs/unsigned_fields.h"

#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"

namespace {

struct UnsignedFields {
  CVeraneDocument* document;
  i32 count = 0;
  CVeraneSignature* last = nullptr;
};

HostBool FindUnsignedSignatures(_t_PDDoc*, CosObj field, void* data) {
  UnsignedFields& found = *static_cast<UnsignedFields*>(data);
  CVeraneSignature* const signature = found.document->FindSigField(field);
  // A field for which the document finds no signature object is skipped, as are signed and
  // read-only ones; they change neither the count nor `last`.
  if (signature && !signature->IsSigned() && signature->IsEditable()) {
    ++found.count;
    found.last = signature;
  }
  return true;
}

}  // namespace

i32 GetNumUnsignedSigs(CVeraneDocument* document, CVeraneSignature** last) {
  UnsignedFields found{document};
  document->EnumSignatures(FindUnsignedSignatures, &found);
  if (last) *last = found.last;
  return found.count;
}
