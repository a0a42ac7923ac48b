#include "plugin/compare/commands/document_choice.h"

#include <span>

#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "plugin/compare/run/compare_params.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/files/path_name.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/ui/framework/kdm_lists.h"

using namespace KDMUtils;

namespace {

constexpr i32 kAsItIs = CVeraneCompareParams::kAsItIs;

// No path when the user chooses none.
CQSPathName miOpenPDFDialog() {
  constexpr u32 kPDFType = 0x50444620;  // "PDF "
  const CQSText description = localised(IDS_COMPARE_OPEN_DOC_DESC);
  const QVFileFilter filter{description, "pdf", kPDFType};
  QVOpenSaveDialogParamsRec params{
      .fs = hostQuenSupport_GetDefaultFileSys(), .filterCount = 1, .filters = &filter};
  _t_QSFileSysRec* fileSys = nullptr;
  _t_QSPathNameRec** paths = nullptr;
  i32 count = 0;
  if (!hostQuenView_OpenDialog(&params, &fileSys, &paths, &count, nullptr)) return {};
  const HostBlock<_t_QSPathNameRec*> list(paths);
  CQSPathName first;
  for (_t_QSPathNameRec* path : std::span(paths, static_cast<size_t>(count)))
    if (CQSPathName chosen = CQSPathName::own(path, fileSys); !first) first = std::move(chosen);
  return first;
}

_t_PDDoc* askForDocument(CQSText& name) {
  const CQSPathName path = miOpenPDFDialog();
  if (!path) return nullptr;
  name = path.getNewQSText(CQSPathName::kItemName);
  return hostPDModel_DocOpen(path, path.fileSys(), hostQuenViewUserInterface_AuthorizeDocProcWithData, 0);
}

}  // namespace

void DocumentChoice::Close::operator()(_t_PDDoc* document) const {
  guard([&] { hostPDModel_DocClose(document); }, swallow);
}

DocumentChoice::DocumentChoice(IKDMItem documents, IKDMItem revisions, i32 index, const CQSText& title)
    : m_documents(documents), m_revisions(revisions) {
  BuildDocsMenu();
  SetSelectedEntryByIndex(m_documents, index <= std::ssize(m_held) ? index : 0);
  if (!title.isEmpty()) SetSelectedEntryByText(m_documents, title);
  BuildRevisionMenu();
}

// --- documents ---

void DocumentChoice::BuildDocsMenu() {
  const auto list = [](_t_QVDoc* window, void* choice) -> HostBool {
    const CQSText title;
    hostQuenView_WindowGetTitle(hostQuenView_DocGetWindow(window), title);
    _t_PDDoc* const document = hostQuenView_DocGetPDDoc(window);
    hostPDModel_DocAcquire(document);
    static_cast<DocumentChoice*>(choice)->addDocument(Reference(document), title, false);
    return true;
  };
  hostQuenView_EnumDocs(list, this);
  AddStringToItemList(m_documents, IDS_COMPARE_CHOOSE_POPUP, true);
}

void DocumentChoice::chooseNamesake() {
  const IKDMList entries = kdmItem_GetList(m_documents);
  const CQSText wanted = title();
  for (i32 i = GetIndexOfSelectedEntry(m_documents) + 1; i < kdmList_NumberOfEntries(entries); ++i) {
    if (GetQSText(kdmList_IndexEntry(entries, i)) != wanted) continue;
    SetSelectedEntryByIndex(m_documents, i);
    return BuildRevisionMenu();
  }
}

void DocumentChoice::ChooseFileButton() {
  CQSText name;
  Reference document(guard([&] { return askForDocument(name); }, fail<_t_PDDoc*>(nullptr)));
  if (document) addDocument(std::move(document), name, true);
  BuildRevisionMenu();
}

void DocumentChoice::addDocument(Reference document, const CQSText& title, bool select) {
  m_held.push_back(std::move(document));
  kdmEntry_SetUserData(AddStringToItemList(m_documents, title, select), m_held.back().get());
}

CVeraneDocument* DocumentChoice::GetSelectedDoc() const {
  const IKDMEntry entry = GetSelectedEntry(m_documents);
  return entry ? gpMain->GetDoc(static_cast<_t_PDDoc*>(kdmEntry_GetUserData(entry))) : nullptr;
}

CQSText DocumentChoice::title() const { return GetTextOfSelectedEntry(m_documents); }

// --- revisions ---

void DocumentChoice::BuildRevisionMenu() {
  RemoveAllEntries(m_revisions);
  m_revisionNumbers.clear();
  CVeraneDocument* const document = GetSelectedDoc();
  if (!document) return;

  const CVeraneSignatureList signatures = document->GetSortedSignedSigList();
  bool isCurrentListed = false;
  for (i32 i = 0; i < signatures.Size(); ++i) {
    const CVeraneSignature* const signature = signatures.GetSig(i);
    CQSText text(signature->GetStringRep());
    isCurrentListed = !document->ModifiedAfterSig(signature);
    if (isCurrentListed) text += localised(IDS_VERANEFRAG_CURVERPAREN);
    addRevision(text, signature->GetDisplayedRevisionNum());
  }
  const bool isSigned = signatures.Size() > 0;
  if (!isCurrentListed)
    addRevision(localised(isSigned ? IDS_VERANEFRAG_CURVER : IDS_COMPARE_SINGLEVERSIONDOC), kAsItIs);
  kdmItem_Enable(m_revisions, isSigned);
  kdmItem_Show(m_revisions, isSigned);
}

void DocumentChoice::addRevision(const CQSText& text, i32 revision) {
  m_revisionNumbers.push_back(revision);
  AddStringToItemList(m_revisions, text, true);
}

i32 DocumentChoice::GetSelectedRev() const {
  const i32 index = GetIndexOfSelectedEntry(m_revisions);
  return index < 0 ? kAsItIs : m_revisionNumbers.at(static_cast<size_t>(index));
}

CQSText DocumentChoice::revisionText() const {
  return m_revisionNumbers.size() > 1 ? GetTextOfSelectedEntry(m_revisions) : CQSText(nullptr);
}

bool DocumentChoice::isSameAs(const DocumentChoice& other) const {
  return GetSelectedDoc() == other.GetSelectedDoc() &&
         GetIndexOfSelectedEntry(m_revisions) == GetIndexOfSelectedEntry(other.m_revisions);
}
