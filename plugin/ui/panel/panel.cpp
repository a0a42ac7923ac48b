#include "plugin/ui/panel/panel.h"

#include <algorithm>

#include "host/api/view.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/platform/strings_resource.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "plugin/ui/panel/panel_callbacks.h"
#include "plugin/ui/panel/panel_context.h"

namespace {

bool holds(const CVeranePanelSigListItem* list, const CVeraneSignature* signature) {
  return list && list->HasSig(signature);
}

}  // namespace

CVeranePanel::CVeranePanel()
    : SignaturesPanel(isFirstInstance<CVeranePanel>()), m_handler(signaturesPanelCallbacks()) {
  mdGetString(IDS_VERANEPANEL_TABTITLE, m_tabTitle, kTitleSize);
  mdGetString(IDS_VERANEPANEL_MENUTITLE, m_menuTitle, kTitleSize);
  mdGetString(IDS_VERANEPANEL_MENUBUTTONTITLE, m_menuButtonTitle, kTitleSize);
  m_handler.panelName = kPanelName;
  m_handler.tabTitle = m_tabTitle;
  m_handler.menuTitle = m_menuTitle;
  m_handler.menuButtonTitle = m_menuButtonTitle;
}

CVeranePanel::~CVeranePanel() = default;

void CVeranePanel::Register() { hostQuenViewUserInterface_RegisterPanelHandler(&m_handler); }

// --- documents and their panels ---

CVeranePanelContext* CVeranePanel::FindContext(const CVeraneDocument* document) const {
  const auto found =
      std::ranges::find_if(m_contexts, [&](const auto& context) { return context->GetDoc() == document; });
  return found == m_contexts.end() ? nullptr : found->get();
}

CVeranePanelContext& CVeranePanel::FindOrCreateContext(CVeraneDocument* document, _t_QVPanelRec* panel) {
  CVeranePanelContext* const found = FindContext(document);
  if (!found) return *m_contexts.emplace_back(std::make_unique<CVeranePanelContext>(document, panel));
  if (found->GetPanel() != panel) found->SetPanel(panel);
  return *found;
}

void CVeranePanel::ChangeDocument(CVeraneDocument* document, _t_QVPanelRec* panel) {
  if (const CVeranePanelContext* context = FindContext(document); context && context->GetPanel() == panel)
    return;
  ForgetPanel(panel);
  PanelTree{panel}.removeChildren(nullptr);
  if (document) ResetPanel(FindOrCreateContext(document, panel));
}

void CVeranePanel::ForgetPanel(_t_QVPanelRec* panel) {
  std::erase_if(m_contexts, [&](const auto& context) { return context->GetPanel() == panel; });
}

// The end of a save and of a download come here again.
void CVeranePanel::ResetPanel(CVeranePanelContext& context) {
  constexpr i32 kDownloadWithoutAsking = 64;
  context.RemoveAllItems();
  CVeraneDocument* const document = context.GetDoc();
  if (document->IsDoingSave()) return;
  if (!document->IsOnDisk()) {
    if (hostQuenView_GetPref(kDownloadWithoutAsking)) document->StartPollingDownloadStatus();
    return;
  }
  const PanelUpdate update(context.GetPanel());
  document->EnumSignatures(AddSigEnumProc, this);
  RedrawHierarchy(context.GetPanel(), nullptr);
  const DataSignatureList& data = document->GetDataSignatures();
  for (i32 i = 0; i < data.GetNumDataSigs(); ++i) AddDataSignature(data.GetDataSig(i));
}

void CVeranePanel::SelectAgain(const CVeraneDocument* document) {
  const CVeranePanelContext* const context = FindContext(document);
  if (!context) return;
  for (CVeranePanelItem* object : selectedObjects(context->GetPanel()))
    if (object) object->SetSelected(true);
}

void CVeranePanel::Rebuild(CVeraneDocument* document) {
  _t_QVDoc* const viewer = document ? static_cast<_t_QVDoc*>(*document) : nullptr;
  if (_t_QVPanelRec* panel = viewer ? hostQuenViewUserInterface_DocGetPanel(viewer, kPanelName) : nullptr)
    ResetPanel(FindOrCreateContext(document, panel));
}

void CVeranePanel::RefreshPanel(CVeraneDocument* document, i32 flags) {
  m_dirtyBits |= flags;
  Rebuild(document);
}

void CVeranePanel::DocWillCloseAtQVLayer(CVeraneDocument* document) {
  CVeranePanelContext* const context = FindContext(document);
  if (!context) return;
  const PanelUpdate update(context->GetPanel());
  context->RemoveAllItems();
}

// The items point to its signatures.
void CVeranePanel::DocDestroyed(CVeraneDocument* document) {
  DocWillCloseAtQVLayer(document);
  std::erase_if(m_contexts, [&](const auto& context) { return context->GetDoc() == document; });
}

// --- signature fields ---

bool CVeranePanel::HasSig(CVeraneSignature* signature) {
  const CVeranePanelContext* const context = FindContext(signature->GetParentVeraneDoc());
  if (!context) return false;
  const CVeranePanelSigItem* const author = context->GetDocAuthSigItem();
  return holds(context->GetSignedSigListItem(), signature) ||
         holds(context->GetBlankSigListItem(), signature) ||
         (author && author->GetSignature()->GetField() == signature->GetField());
}

void CVeranePanel::AddSignature(CVeraneSignature* signature) {
  if (const CVeranePanelContext* context = addEntry(signature)) RedrawHierarchy(context->GetPanel(), nullptr);
}

// Drawing the tree anew for each of many fields would take very long.
HostBool CVeranePanel::AddSigEnumProc(_t_PDDoc* document, CosObj field, void* panel) {
  static_cast<CVeranePanel*>(panel)->addEntry(gpMain->GetDoc(document)->FindSigField(field));
  return 1;
}

CVeranePanelContext* CVeranePanel::addEntry(CVeraneSignature* signature) {
  CVeraneDocument* const document = signature->GetParentVeraneDoc();
  CVeranePanelContext* const context = FindContext(document);
  if (!context || !document->IsOnDisk() || HasSig(signature)) return nullptr;
  // A script may keep the object of a field alive that the document has dropped.
  if (document->FindSigField(signature->GetField()) != signature) return nullptr;
  if (hostCos_ObjGetType(signature->GetRealAnnot({})) != kCosDict) return nullptr;

  const PanelUpdate update(context->GetPanel());
  if (!signature->IsSigned()) {
    context->CreateBlankSigListItem()->AddSignature(signature);
  } else if (signature->IsDocAuthSig() && !context->GetDocAuthSigItem()) {
    context->CreateDocAuthSigItem(signature);
  } else {
    // Also one that claims to certify behind the first: a document has one author.
    context->CreateSignedSigListItem()->AddSignature(signature);
  }
  return context;
}

void CVeranePanel::UpdateSig(CVeraneSignature* signature) {
  const CVeranePanelContext* const context = FindContext(signature->GetParentVeraneDoc());
  CVeranePanelSigItem* const entry = signature->GetPanelItem();
  if (!context || !entry) return;
  const bool isInWrongList = holds(context->GetBlankSigListItem(), signature) == signature->IsSigned();
  if (isInWrongList) {
    DeleteSig(signature);
    addEntry(signature);
    RedrawHierarchy(context->GetPanel(), nullptr);
  } else {
    if (signature->IsSigned()) entry->UpdateStatus();
    RedrawHierarchy(context->GetPanel(), entry->GetQVPanelItem());
  }
}

void CVeranePanel::DeleteSig(CVeraneSignature* signature) {
  CVeranePanelContext* const context = FindContext(signature->GetParentVeraneDoc());
  if (!context || !signature->GetPanelItem()) return;
  const PanelUpdate update(context->GetPanel());
  if (CVeranePanelSigListItem* blank = context->GetBlankSigListItem(); holds(blank, signature)) {
    blank->RemoveSignature(signature);
    if (blank->GetNumSigs() == 0) context->RemoveBlankSigListItem();
  } else if (CVeranePanelSigListItem* list = context->GetSignedSigListItem(); holds(list, signature)) {
    list->RemoveSignature(signature);
    if (list->GetNumSigs() == 0) context->RemoveSignedSigListItem();
  } else {
    context->RemoveDocAuthSigItem();
    RedrawHierarchy(context->GetPanel(), nullptr);
  }
}

void CVeranePanel::ClearSig(CVeraneSignature* signature) {
  const CVeranePanelContext* const context = FindContext(signature->GetParentVeraneDoc());
  if (!context) return;
  const PanelUpdate update(context->GetPanel());
  CVeranePanelSigItem* const entry = signature->GetPanelItem();
  if (entry && holds(context->GetBlankSigListItem(), signature)) return entry->UpdateStatus();
  DeleteSig(signature);
  AddSignature(signature);
}

// --- data signatures ---

bool CVeranePanel::HasDataSig(const CVeraneDataSignature* signature) const {
  const CVeranePanelContext* const context = FindContext(signature->GetDoc());
  const CVeranePanelDataSigListItem* const list = context ? context->GetDataSigListItem() : nullptr;
  return list && list->HasSig(signature);
}

void CVeranePanel::AddDataSignature(CVeraneDataSignature* signature) {
  CVeranePanelContext* const context = FindContext(signature->GetDoc());
  if (!context || HasDataSig(signature)) return;
  const PanelUpdate update(context->GetPanel());
  context->CreateDataSigListItem()->AddSignature(signature);
}

void CVeranePanel::UpdateSig(CVeraneDataSignature* signature) {
  CVeranePanelDataSigItem* const entry = signature->GetPanelItem();
  if (!entry) return;
  entry->UpdateStatus();
  RedrawHierarchy(entry->GetQVPanel(), nullptr);
}

void CVeranePanel::DeleteDataSig(CVeraneDataSignature* signature) {
  CVeranePanelContext* const context = FindContext(signature->GetDoc());
  CVeranePanelDataSigListItem* const list = context ? context->GetDataSigListItem() : nullptr;
  if (!list) return;
  const PanelUpdate update(context->GetPanel());
  list->RemoveSignature(signature);
  if (list->GetNumSigs() < 1) context->RemoveDataSigListItem();
}

void CVeranePanel::DeleteAllDataSignatures(CVeraneDocument* document) {
  CVeranePanelContext* const context = FindContext(document);
  if (!context) return;
  const PanelUpdate update(context->GetPanel());
  context->RemoveDataSigListItem();
}
