/*
 * Holds the stateless helpers that the handlers of transform methods share. The lookup walks a
 * signature's /Reference array and keeps the entries of one method, passing over those that are no
 * dictionaries. The others leave the signature out of its own digest, compare digests and check
 * arrays of option names.
 */
#include "plugin/mdp/references/signature_reference.h"

#include <algorithm>
#include <string_view>

#include "host/api/forms.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/mdp/digest/entries.h"

static std::string_view textOfName(CosObj name) { return hostCore_AtomGetString(CCosName(name).value()); }

miVector<CCosDict> CSigRefHandler::GetRefDicts(CosObj sigDict, Atom method) {
  miVector<CCosDict> found;
  const CCosArray references = arrayOf(sigDict, Reference_K);
  for (i32 i = 0; i < references.size(); ++i) {
    const CCosDict reference = references.get(i);
    if (reference.getType() != kCosDict) continue;
    // /Type is optional, but a wrong one rules the entry out.
    if (reference.known(Type_K) && !isName(reference.get(Type_K), SigRef_K)) continue;
    if (isName(reference.get(TransformMethod_K), method)) found.push_back(reference);
  }
  return found;
}

CosObj CSigRefHandler::GetRefDict(CosObj sigDict, Atom method) {
  const miVector<CCosDict> references = GetRefDicts(sigDict, method);
  return references.empty() ? CCosDict() : references.front();
}

u16 CSigRefHandler::excludeSigValProc(CosObj object, i32 kind, i32 subKind, void* data) {
  const CosObj signature = *static_cast<CosObj*>(data);
  if (kind == kHashPlain) return object != signature;
  // Among the parts of a field, only a value can be the signature, and a null object has no field
  // to ask.
  if (kind != kHashField || subKind != kHashSubValue || object == CosObj()) return 1;
  CPDField* const field = hostQuenForm_FieldFromCosObj(object);
  return !field || hostQuenForm_FieldGetValue(field) != signature;
}

bool CSigRefHandler::CompareHashes(const CCosString& a, const CCosString& b) {
  return a.getType() == kCosString && b.getType() == kCosString && a.value() == b.value();
}

bool CSigRefHandler::CompareHashes(const u8* a, const u8* b, i32 length) {
  // A length of zero or less compares nothing and gives true.
  return std::equal(a, a + std::max(length, 0), b);
}

bool CSigRefHandler::ValidateSubOptions(CCosArray options, std::span<const char* const> names) {
  if (options.getType() != kCosArray) return false;
  // An empty array passes.
  for (i32 i = 0; i < options.size(); ++i) {
    if (options.get(i).getType() != kCosName) return false;
    if (std::find(names.begin(), names.end(), textOfName(options.get(i))) == names.end()) return false;
  }
  return true;
}

bool CSigRefHandler::isOptionPresent(CCosArray options, const char* name) {
  if (options.getType() != kCosArray) return false;
  // The loop has no bound of its own: it ends at the first element that isn't a name, and counts
  // on get giving none past the end.
  for (i32 i = 0; options.get(i).getType() == kCosName; ++i)
    if (textOfName(options.get(i)) == name) return true;
  return false;
}
