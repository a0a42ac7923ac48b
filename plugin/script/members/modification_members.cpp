#include "plugin/script/members/modification_members.h"

#include <algorithm>
#include <array>
#include <span>

#include "plugin/modanalysis/analysis_context.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/model/signature/signature_value.h"

namespace {

using CJV::Val;

CQSText textOf(const char* bytes) {
  CQSText text;
  text.set(bytes);
  return text;
}

CQSText textOf(Atom atom) { return textOf(atom == kNoAtom ? "" : hostCore_AtomGetString(atom)); }

CQSText labelOf(std::initializer_list<const _t_QSTextRec*> parts) {
  CQSText label;
  for (const auto& part : parts) (label += textOf(&part == parts.begin() ? "" : " : ")) += part;
  return label;
}

class Listing {
 public:
  Listing(const CJV::Context& context, _t_PDDoc* document)
      : m_context(context), m_document(CJV::docObject(document)) {}

  void add(const _t_OneFormFieldModSummary& field) {
    const auto has = [&](VRModType kind) {
      return std::ranges::count(std::span(field.changes, static_cast<size_t>(field.numChanges)), kind,
                                &_t_OneFormFieldChange::modType) > 0;
    };
    if (has(kModDeleted)) append(m_fields[kModDeleted], labelOf({field.name, field.fieldType}));
    for (const VRModType kind : {kModCreated, kModModified, kModFilledIn})
      if (has(kind) && !(kind == kModModified && field.allowedOnly))
        append(m_fields[kind], lookUp("getField", {Val(field.name, m_context)}));
  }

  void add(const _t_OneAnnotModSummary& annot) {
    const bool isUndone = annot.pageIndex < 0;
    if (!isUndone && annot.modType != kModDeleted && !hostQSExtra_TextIsEmpty(annot.name)) {
      const Val found = lookUp("getAnnot", {Val(annot.pageIndex, m_context), Val(annot.name, m_context)});
      if (found.type() == kJVObject) return append(m_annots[annot.modType], found);
    }
    append((isUndone ? m_undoneAnnots : m_annots)[annot.modType],
           labelOf({textOf(annot.textPropertyAtom), annot.name, textOf(annot.subtype)}));
  }

  void add(const _t_OnePageModSummary& page) {
    if (!page.isSpawned) {
      m_pagesModified += page.modType == kModModified && !page.allowedOnly;
      return;
    }
    if (page.modType != kModModified) append(m_spawnedPages[page.modType], textOf(page.templateName));
    // A new one too, when it is something else than its template.
    if (page.modType != kModDeleted && !page.allowedOnly)
      append(m_spawnedPages[kModModified], textOf(page.templateName));
  }

  void addDocumentChange(const char* change) { append(m_documentChanges, textOf(change)); }

  Val toObject(const _t_ModificationSummary& summary) const {
    const Val result = CJV::newObject(m_context, "Object");
    result["numPagesCreated"] = summary.numPagesCreated;
    result["numPagesDeleted"] = summary.numPagesDeleted;
    result["formFieldsCreated"] = m_fields[kModCreated];
    result["formFieldsDeleted"] = m_fields[kModDeleted];
    result["formFieldsModified"] = m_fields[kModModified];
    result["formFieldsFilledIn"] = m_fields[kModFilledIn];
    result["annotsCreated"] = m_annots[kModCreated];
    result["annotsDeleted"] = m_annots[kModDeleted];
    result["annotsModified"] = m_annots[kModModified];
    result["annotsCreatedAndDeleted"] = m_undoneAnnots[kModCreated];
    result["annotsDeletedAndRestored"] = m_undoneAnnots[kModDeleted];
    result["annotsModifiedAndRestored"] = m_undoneAnnots[kModModified];
    result["numPagesModified"] = m_pagesModified;
    result["spawnedPagesCreated"] = m_spawnedPages[kModCreated];
    result["spawnedPagesDeleted"] = m_spawnedPages[kModDeleted];
    result["spawnedPagesModified"] = m_spawnedPages[kModModified];
    result["documentChanges"] = m_documentChanges;
    return result;
  }

 private:
  // The document may have replaced the method: it gets no privileges, and can't spoil the list by throwing.
  Val lookUp(const char* method, std::initializer_list<Val> arguments) const {
    return guard([&] { return m_document[method](arguments, CJV::kExternalEvent); },
                 [&](const HostError&) {
                   Val nothing(m_context);
                   nothing.setNull();
                   return nothing;
                 });
  }

  Val newList() const { return CJV::newArray(m_context); }
  static void append(const Val& list, const Val& element) { list[list.len()] = element; }
  void append(const Val& list, const CQSText& text) const {
    append(list, Val(static_cast<const _t_QSTextRec*>(text), m_context));
  }

  const CJV::Context m_context;
  const Val m_document;
  // By the kind of change.
  const std::array<Val, 4> m_fields{newList(), newList(), newList(), newList()};
  const std::array<Val, 3> m_annots{newList(), newList(), newList()},
      m_undoneAnnots{newList(), newList(), newList()}, m_spawnedPages{newList(), newList(), newList()};
  const Val m_documentChanges = newList();
  u32 m_pagesModified = 0;
};

// Nothing when the analysis failed.
std::optional<Val> listChanges(const CJV::Context& context, CVeraneDocument* document, i64 signedEnd) {
  CVeraneDocModAnalysisContext analysis(*document, signedEnd, kMDPComments, ModAnalysisType::kListing);
  const _t_DetailedModSummary* const details = analysis.GetDetailedModSummary();
  if (!details) return std::nullopt;
  Listing listing(context, *document);
  for (i32 i = 0; i < details->numFields; ++i) listing.add(details->fields[i]);
  for (i32 i = 0; i < details->numAnnots; ++i) listing.add(details->annots[i]);
  for (i32 i = 0; i < details->numPages; ++i) listing.add(details->pages[i]);
  for (const char* change : analysis.GetDocumentChanges()) listing.addDocumentChange(change);
  return listing.toObject(*analysis.GetModSummary());
}

}  // namespace

void listModifications(MemberCall& call) {
  if (call.object.isDead() || !call.object.getPrivateData("PDDoc")) refuse(kScriptDeadObject);
  CVeraneSignature* const signature = FieldObjGetVeraneSignature(call.object);
  if (!signature) refuse(kScriptFailed, "Not a valid signature field");
  CVeraneSignatureFieldValue* const value = signature->GetSignatureValue();
  if (!value) refuse(kScriptFailed, "Not a signed signature field");

  const std::optional<Val> changes = guard(
      [&] { return listChanges(call.object.context(), signature->GetParentVeraneDoc(), value->GetEOF()); },
      [](const HostError&) { return std::optional<Val>(); });
  if (!changes) refuse(kScriptFailed, "The changes since this signature can't be told");
  call.result = *changes;
}
