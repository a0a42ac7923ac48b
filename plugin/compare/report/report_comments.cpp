/*
 * Adds comments to a document through its script method addAnnot, in such a way that they can be
 * removed again. Before the first comment on a page, add notes how many annotations the page has
 * and whether it has a list of them; those beyond that count are taken for the report's own. The
 * destructor removes them unless keep was called before. Code that adds annotations to these pages
 * by another way in the meantime would have them treated the same.
 */
#include "plugin/compare/report/report_comments.h"

#include "host/api/pdfedit.h"
#include "plugin/compare/report/markup_stream.h"
#include "plugin/compare/report/upright_page.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/values/agg.h"
#include "plugin/script/conversions/aggregates.h"
#include "plugin/script/engine/script_event.h"
#include "plugin/script/engine/value.h"

// As large as viewers draw a note, whatever its rectangle.
static constexpr QSFixed kNoteSize = 24 * kFixedOne;

ReportComments::ReportComments(_t_PDDoc* document)
    : m_document(document), m_wasSaved(!(hostPDModel_DocGetFlags(document) & kDocNeedsSave)) {}

ReportComments::~ReportComments() {
  if (m_isKept) return;
  const auto takeAllBack = [this] {
    for (const auto& [index, before] : m_pages) takeBack(before);
    // A document that already had unsaved changes must go on asking to be saved, or they could be
    // lost. Only one that had none gets its flags cleared.
    if (!m_wasSaved) return;
    hostPDModel_DocClearFlags(m_document, kDocNeedsSave);
    hostCos_DocSetDirty(hostPDModel_DocGetCosDoc(m_document), 0);
  };
  // This runs in a destructor, which no exception may leave.
  guard(takeAllBack, swallow);
}

void ReportComments::takeBack(const PageBefore& before) {
  // Backwards, so that a removal doesn't shift the indices still to come. With 3 annotations
  // before and 5 now, it removes 4 and then 3.
  for (i32 i = hostPDModel_PageGetAnnotCount(before.page); i-- > before.annotations;)
    hostPDModel_PageRemoveAnnot(before.page, i);
  // A page that had no list gets rid of the one that the first comment brought, not just of its
  // entries.
  if (!before.hadList) hostCos_DictRemove(hostPDModel_PageGetCosObj(before.page), Annots_K);
}

void ReportComments::keep() {
  // Set first, so the comments stay even if marking one of them below raises.
  m_isKept = true;
  for (const auto& [index, before] : m_pages)
    for (i32 i = hostPDModel_PageGetAnnotCount(before.page); i-- > before.annotations;)
      hostPDFEditRead_AnnotOverlook(hostPDModel_PageGetAnnot(before.page, i));
}

void ReportComments::add(const char* type, i32 index, CAgg& properties) {
  // Only the first comment on a page may record its state. A later record would count the report's
  // own comments as old ones, and takeBack would leave them behind.
  if (!m_pages.contains(index)) {
    CSmartPDPage page(hostPDModel_DocAcquirePage(m_document, index));
    const i32 annotations = hostPDModel_PageGetAnnotCount(page);
    const bool hasList = CCosDict(hostPDModel_PageGetCosObj(page)).known(Annots_K);
    m_pages.emplace(index, PageBefore{std::move(page), annotations, hasList});
  }
  properties["type"] = hostCore_AtomFromString(type);
  properties["page"] = index;
  const CJV::Context context;
  const EngineBracket bracket(context);
  const CJV::Val argument(context);
  // The properties are given away here, so callers mustn't use them after add.
  CAggToJVVal(argument, std::move(properties));
  CJV::docObject(m_document)["addAnnot"]({argument}, CJV::kExternalEvent);
}

void ReportComments::addNote(i32 page, const CQSText& text) { addNoteAtTop(page, kNoteSize, text, "Insert"); }

void ReportComments::addNoteAtTop(i32 index, QSFixed indent, const CQSText& text, const char* icon) {
  const CSmartPDPage page(hostPDModel_DocAcquirePage(m_document, index));
  const UprightPage upright(page);
  const _t_QSFixedRect& box = upright.box();
  // The place is worked out on the page as the reader sees it and then turned into page space, so
  // on a rotated page the note is still at the visible top.
  const _t_QSFixedRect place = upright.onPage(
      {.left = indent, .top = box.top, .right = indent + kNoteSize, .bottom = box.top - kNoteSize});
  CAgg note;
  // The summary passes no icon and gets the default one; it has indent 0, and a note starts one
  // note's width further along.
  if (icon) note["noteIcon"] = hostCore_AtomFromString(icon);
  note["readOnly"] = true;
  note["contents"] = text;
  note["point"] = _t_QSFixedPoint{place.left, place.top};
  add("Text", index, note);
}

void ReportComments::addDeletion(i32 page, const _t_QSFixedRect& rect, const CQSText& text) {
  // One form serves as the appearance for the deletions of this object: a diamond in a square of
  // 100 by 100, with its corners in the middle of the sides.
  if (m_deletionMark == CosObj()) {
    const auto [red, green, blue] = kDeletedColour;
    const std::string diamond = strokeAndFillColour({red, green, blue}) + '\n' +
                                markupPath({{50, 0}, {100, 50}, {50, 100}, {0, 50}}, 'f');
    m_deletionMark = PKStreamToXObject(
        PKCreateStreamFromString(hostPDModel_DocGetCosDoc(m_document), diamond, nullptr, nullptr, false),
        nullptr, nullptr, true);
  }
  CAgg note;
  note["noteIcon"] = hostCore_AtomFromString("Insert");
  note["readOnly"] = true;
  note["contents"] = text;
  note["rect"] = rect;
  note["APCosObj"] = m_deletionMark;
  add("Text", page, note);
}

void ReportComments::addUnderline(i32 page, const FixedQuadVector& quads) {
  // Colour components from 0 to 1 become 16.16 numbers: 1 becomes 65536.
  const auto part = [](double component) { return static_cast<QSFixed>(component * kFixedOne); };
  _t_PDColorValueRec colour;
  QFPDColorValueSet(&colour, kRGB, part(kAddedColour.red), part(kAddedColour.green), part(kAddedColour.blue),
                    0);
  CAgg underline;
  underline["strokeColor"] = colour;
  underline["readOnly"] = true;
  underline["quads"].toVector().assign(quads.begin(), quads.end());
  add("Underline", page, underline);
}

void ReportComments::addCloud(i32 page, const _t_QSFixedRect& rect, const _t_PDColorValueRec& colour) {
  CAgg square;
  square["rect"] = rect;
  // C is the name that PDF gives to the cloudy border effect.
  square["borderEffectStyle"] = Atom(C_K);
  square["borderEffectIntensity"] = 4;
  // Unlike the other marks, a cloud is left open to changes by the user.
  square["readOnly"] = false;
  square["strokeColor"] = colour;
  add("Square", page, square);
}

void ReportComments::addStamp(i32 page, const _t_QSFixedRect& rect, CosObj appearance) {
  CAgg stamp;
  stamp["rect"] = rect;
  stamp["APCosObj"] = appearance;
  stamp["readOnly"] = true;
  // noView hides the stamp on the screen, and toggleNoView reverses that while the pointer is over
  // it. Without the second it would stay hidden.
  stamp["noView"] = true;
  stamp["toggleNoView"] = true;
  add("Stamp", page, stamp);
}
