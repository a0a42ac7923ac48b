// The writer's side of text that the host's text services lay out.
#include <algorithm>

#include "plugin/appearance/content/layout.h"
#include "plugin/appearance/content/prepared_rich_text.h"
#include "plugin/appearance/fonts/font_store.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/values/agg_cabinet.h"

namespace {

constexpr u32 kTextServicesVersion = 0x10000;

// The table is looked up once and kept in a global that all layouts share. A failed lookup leaves
// the global null, so the next call tries again.
bool obtainTextServices() {
  if (!gQuenTextServicesHFT) {
    const Atom name = hostCore_AtomFromString(kQuenTextServicesTable.name);
    gQuenTextServicesHFT = hostCore_GetFunctionTable(name, kTextServicesVersion);
  }
  return gQuenTextServicesHFT;
}

// Methods that hand the caller's attributes to the host for measuring or flowing call this first,
// so a size of zero raises kErrBadParameter before the host sees it. autosizeComplexText fills in
// a size instead.
void requireFontSize(const QTSTextAttributesRec& attributes) {
  if (!attributes.fontSize) hostCore_Raise(kErrBadParameter);
}

// The host leaves the usual fonts to us, and wrote the codes of PDFDocEncoding for them.
CosObj objectOf(const ComplexTextResource& resource, _t_CosDoc* document) {
  // Only a font without an object can be left to us. Other records keep the host's object, and so
  // does a font whose type isn't kLatinFont, even when that object is null.
  const bool isLeftToUs = resource.type == Font_K && resource.object == CosObj();
  if (!isLeftToUs || FontGetType(resource.name) != kLatinFont) return resource.object;
  return FontGetOrNewInPDFDoc(FontGetDefaultStore(document), resource.name);
}

// Where the host begins its search for attributes that name no size.
QSFixed firstSizeToTry(QSFixed height, u16 flag, QSFixed maximum) {
  // A maximum of zero sets no upper bound. With flag 0, a height of 200 and a maximum of 100, the
  // height is cut to 100, which is below 144 and so is the result. With a height of 20 and no
  // maximum the result is 20, and with the flag set it is 12.
  const QSFixed usual = (flag ? 12 : 144) * kFixedOne;
  return std::min(usual, maximum && height >= maximum ? maximum : height);
}

}  // namespace

// --- the context ---

void CLayout::initComplexLayout(_t_CosDoc* doc, u16 flag) {
  // A second call for the same document keeps the context and the text waiting in it. The flag
  // counts only when a context is made.
  if (m_textContext && doc == m_textDocument) return;
  if (obtainTextServices()) {
    // The content keeps the text that the old context flowed, and with it needs its fonts.
    commitPendingText();
    // The old context goes before the new one is made. If the host fails to make one,
    // m_textContext stays null, and a later call for the same document tries again instead of
    // returning early.
    m_textContext.reset();
    // This must not move above the commit, because commitComplexLayout finds fonts in
    // m_textDocument, which has to be the old document until then.
    m_textDocument = doc;
    m_textContext.reset(hostQuenTextServices_LayoutContextCreate(doc, flag));
  }
  if (!m_textContext) hostCore_Raise(kErrNotAvailable);
}

// The methods that work with the host's context get it here, so calling one before
// initComplexLayout has succeeded raises kErrFailed.
_t_LayoutContext* CLayout::ensureLayoutContext() const {
  if (!m_textContext) hostCore_Raise(kErrFailed);
  return m_textContext.get();
}

// This runs when m_textContext is reset or goes away with its layout, where an error from the host
// must not travel on, so it is swallowed.
void CLayout::DestroyContext::operator()(_t_LayoutContext* context) const {
  guard([&] { hostQuenTextServices_LayoutContextDestroy(context); }, swallow);
}

// --- measuring ---

void CLayout::setComplexTextAttrs(const QTSTextAttributesRec& attributes, u16 flag) {
  _t_LayoutContext* context = ensureLayoutContext();
  requireFontSize(attributes);
  hostQuenTextServices_SetTextAttributes(context, &attributes, flag);
}

void CLayout::measureComplexText(const _EStrRec* text, const QTSTextAttributesRec& attributes, QSFixed& width,
                                 QSFixed& height) {
  _t_LayoutContext* context = ensureLayoutContext();
  requireFontSize(attributes);
  // Cleared only after both checks: when a check raises, the caller's values stay as they were,
  // and when the host raises, they are zero unless it has written them.
  width = height = 0;
  hostQuenTextServices_MeasureText(context, QSTextFromEStr(text), &attributes, &width, &height);
}

void CLayout::getComplexTextExtent(Rect& extent, u16 flag) {
  _t_LayoutContext* context = ensureLayoutContext();
  extent = {};
  hostQuenTextServices_GetTextExtent(context, &extent, flag);
}

QSFixed CLayout::autosizeComplexText(const _EStrRec* text, const QTSTextAttributesRec* attributes,
                                     QSFixed width, QSFixed height, u16 flag, QSFixed minimum,
                                     QSFixed maximum) {
  _t_LayoutContext* context = ensureLayoutContext();
  // The size is filled into a copy, so the caller's record stays unchanged. Null attributes still
  // reach the host as null, and the size worked out here then plays no part.
  QTSTextAttributesRec copy = attributes ? *attributes : QTSTextAttributesRec();
  if (!copy.fontSize) copy.fontSize = firstSizeToTry(height, flag, maximum);
  // The host gets the addresses of this method's own width and height, so whatever it writes there
  // doesn't reach the caller. Only the returned size does.
  return hostQuenTextServices_AutosizeText(context, QSTextFromEStr(text), attributes ? &copy : nullptr,
                                           &width, &height, flag, minimum, maximum);
}

// --- flowing ---

// The host's operators count on the state with which a content begins.
template <class Flow>
void CLayout::appendFlow(Flow flow) {
  // The reset must come before flow() is run and its text appended. If the host then raises, the
  // reset has already taken place but no operators have been added.
  resetGState();
  // The text that the host returns is owned from here on, so it is released even if the conversion
  // or the appending raises.
  const CQSText operators = CQSText::own(flow());
  catString(EStrGetContent(EStrNewFromQSText(operators)));
}

void CLayout::flowComplexText(const _EStrRec* text, const QTSTextAttributesRec& attributes, const Rect& box,
                              u16 flag) {
  _t_LayoutContext* context = ensureLayoutContext();
  requireFontSize(attributes);
  const CQSText hostText = QSTextFromEStr(text);
  appendFlow([&] { return hostQuenTextServices_FlowText(context, hostText, &attributes, &box, flag); });
}

void CLayout::flowComplexRichText(const CAgg& spans, const QTSTextAttributesRec& attributes, const Rect& box,
                                  u16 flag) {
  _t_LayoutContext* context = ensureLayoutContext();
  requireFontSize(attributes);
  // The spans are converted before appendFlow begins, so a failure here leaves content and
  // graphics state untouched.
  const CQSCab cabinet = CAgg2QSCab(spans);
  appendFlow([&] { return hostQuenTextServices_FlowRichText(context, cabinet, &attributes, &box, flag); });
}

void CLayout::flowComplexRichText(const CLRichText& text, const Rect& box, u16 flag, u16& overflow) {
  _t_LayoutContext* context = ensureLayoutContext();
  // Rich text has to be prepared before it can flow. The size isn't checked here, since this
  // overload takes no attributes.
  if (!text.prepared()) hostCore_Raise(kErrFailed);
  u16 zero = 0;
  appendFlow([&] {
    return hostQuenTextServices_FlowPreparedRichText(context, text.prepared(), &box, flag, &overflow, &zero);
  });
}

void CLayout::flowComplexRichTextString(_t_QSTextRec* text, const QTSTextAttributesRec& attributes,
                                        const Rect& box, u16 flag) {
  // The text is already a host string, so it is passed on without the conversion that
  // flowComplexText makes.
  _t_LayoutContext* context = ensureLayoutContext();
  requireFontSize(attributes);
  appendFlow([&] { return hostQuenTextServices_FlowRichTextString(context, text, &attributes, &box, flag); });
}

void CLayout::emitComplexText(const Rect& box, u16 flag) {
  _t_LayoutContext* context = ensureLayoutContext();
  appendFlow([&] { return hostQuenTextServices_EmitText(context, &box, flag); });
}

void CLayout::drawBarcode(const QTSBarcodeAttributesRec& barcode, const QTSTextAttributesRec& attributes,
                          const Rect& box) {
  _t_LayoutContext* context = ensureLayoutContext();
  appendFlow([&] { return hostQuenTextServices_DrawBarcode(context, &barcode, &attributes, &box); });
}

void CLayout::commitComplexLayout() {
  // All records are owned before the first is added, which may fail.
  miVector<HostBlock<ComplexTextResource>> records;
  // The loop reads record->next after records has taken the block. That works because the blocks
  // are freed only when the vector goes, at the end of the method.
  for (auto* record = hostQuenTextServices_CommitLayout(ensureLayoutContext()); record; record = record->next)
    records.emplace_back(record);
  for (const auto& record : records)
    addResource(record->type, record->name, record->key, objectOf(*record, m_textDocument));
}

// Callers use this before they build resources or change the document, so that the fonts named by
// flowed text are among the resources. Without a context it does nothing, where
// commitComplexLayout would raise.
void CLayout::commitPendingText() {
  if (m_textContext) commitComplexLayout();
}

// --- state that the host's operators leave behind ---

void CLayout::doFudgeState(Atom font, QSFixed size) {
  // Only the writer's record of the state changes here, and no operator is written. Later
  // operators are then chosen as if the font were set and text had begun.
  state().font = font;
  state().fontSize = size;
  m_isInText = true;
  m_lineOrigin = {};
}

void CLayout::primeFudgeForLayoutState(const _t_QSTextRec* key, i32 value) {
  _t_LayoutContext* context = ensureLayoutContext();
  const HostBlock<char> name(static_cast<char*>(hostQSExtra_TextGetUnicodeCopy(key, kTextUtf8)));
  hostQuenTextServices_PrimeFudge(context, hostCore_AtomFromString(name ? name.get() : ""), value);
}
