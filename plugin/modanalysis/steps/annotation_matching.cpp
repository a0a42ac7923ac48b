#include "plugin/modanalysis/steps/annotation_matching.h"

#include <algorithm>
#include <array>
#include <map>
#include <ranges>

#include "host/api/pdmodel.h"
#include "plugin/modanalysis/objects/names.h"
#include "plugin/modanalysis/objects/scalars.h"
#include "plugin/modanalysis/steps/annotations.h"
#include "plugin/modanalysis/steps/fields.h"

namespace modanalysis {
namespace {

// For a widget that moved to another object. Beyond them it counts as new, which is the safe side.
constexpr int kMostCandidates = 256;

bool isWidgetOfField(CosObj annot) {
  return CosObjIsWidgetAnnot(annot) && hostQuenForm_FieldFromCosObj(annot);
}

// Viewers take a widget with a name for a field, even when the form doesn't.
bool isFieldForViewers(CosObj annot) {
  return isWidgetOfField(annot) || (CosObjIsWidgetAnnot(annot) && !fieldNameOf(annot).isEmpty());
}

// It is shown as before, but for scripts and for readers that go by the form its value is gone.
bool hasLostField(CosObj now, CosObj before) { return !isWidgetOfField(now) && isWidgetOfField(before); }

// A widget that belongs to no field is no comment either.
bool isJudged(const Analysis& analysis, CosObj annot) {
  return !analysis.permissions.fieldLevelOnly &&
         (!analysis.permissions.allowAnnotations || CosObjIsWidgetAnnot(annot));
}

void recordAnnot(Analysis& analysis, CosObj annot, VRModType modType, i32 pageIndex) {
  analysis.disallow(analysis.permissions.allowAnnotations || CosObjIsWidgetAnnot(annot)
                        ? refused::kMoreThanComment
                        : refused::kComments);
  analysis.records.AddAnnotModDetails(annot, modType, pageIndex);
}

_t_QSFixedRect rectOf(CosObj annot) {
  _t_QSFixedRect rect;
  hostPDModel_AnnotGetRect(annot, &rect);
  return rect;
}

// Annotations of a signed page or template, where those that are searched for one after the other mostly
// stand in their order.
struct Row {
  template <class Test>
  bool hasOne(Test test) {
    for (size_t tries = 0; tries < annots.size(); ++tries)
      if (test(annots[next++ % annots.size()])) return true;
    return false;
  }

  std::vector<CCosObj> annots;
  size_t next = 0;
};

class Originals {
 public:
  explicit Originals(CosObj page) : m_all{annotationsOf(page)} {
    for (const CCosObj annot : m_all.annots) m_byPlace[placeOf(annot)].annots.push_back(annot);
  }
  const std::vector<CCosObj>& all() const { return m_all.annots; }

  template <class Test>
  bool haveOne(Test test) {
    return m_all.hasOne(test);
  }
  // Only those with the rectangle of this one are tested.
  template <class Test>
  bool haveOneInPlaceOf(CosObj annot, Test test) {
    const auto there = m_byPlace.find(placeOf(annot));
    return there != m_byPlace.end() && there->second.hasOne(test);
  }

 private:
  static std::array<QSFixed, 4> placeOf(CosObj annot) {
    const _t_QSFixedRect rect = rectOf(annot);
    return {rect.left, rect.top, rect.right, rect.bottom};
  }

  Row m_all;
  std::map<std::array<QSFixed, 4>, Row> m_byPlace;
};

// Where comments may come and change, they still may not change pages with their fonts, nor keep readers from
// drawing what follows.
void judgeLooksOf(Analysis& analysis, CosObj comment, Originals& originals, i32 pageIndex) {
  // What was hidden or had another size wasn't drawn with them, or not so.
  const auto isShownLike = [&](CosObj original) {
    return analysis.comparison.CompareDirect(
        comment, original, {Subtype_K, Rect_K, QuadPoints_K, F_K, OC_K, AS_K, AP_K}, false, Compared::kExact);
  };
  if (!analysis.permissions.fieldLevelOnly && !originals.haveOneInPlaceOf(comment, isShownLike) &&
      !(analysis.newFonts.areHarmlessBelow(entryOf(comment, AP_K)) &&
        analysis.appearances.letReadersGoOn(comment)))
    recordAnnot(analysis, comment, kModModified, pageIndex);
}

// The window of a comment comes and goes with it, and only the comment is recorded. One without a comment
// shows nothing, but tells of one: Firefox leaves it on the page when it removes the comment.
void recordLoneAnnot(Analysis& analysis, CosObj annot, VRModType modType, i32 pageIndex) {
  const bool isGone = modType == kModDeleted;
  const Revision &here = isGone ? analysis.revision : analysis.current,
                 &there = isGone ? analysis.current : analysis.revision;
  const CCosObj comment = entryOf(annot, Parent_K), counterpart = there.counterpartOf(comment);
  // Another comment may have got its number, in the next generation.
  const bool isThere = isSameObject(comment, counterpart) && there.pageOf(counterpart);
  const bool isOnPage = here.pageOf(comment);
  const bool isLoneComment = isOnPage && !isPlainPopup(comment) && !CosObjIsWidgetAnnot(comment) && !isThere;
  const bool isRemoved = !isOnPage && (isNull(comment) || comment.isIndirect());
  const bool isWindow = isPlainPopup(annot) && (isRemoved || isLoneComment);
  if (!isWindow) return recordAnnot(analysis, annot, modType, pageIndex);
  // A template's comment may come, but no window that stands open over it.
  analysis.disallow(refused::kComments);
  if (isRemoved && !isGone) analysis.records.AddRemovedCommentOf(annot, pageIndex);
  isGone ? analysis.sets.settle({}, annot) : analysis.sets.settle(annot, {});
}

bool isNoLarger(CosObj widget, CosObj original) {
  return fitsInto(entryOf(widget, Rect_K), entryOf(original, Rect_K));
}

// Viewers take a widget for a field even when the form doesn't.
bool isUnchanged(FieldDifference difference) { return difference.isAllowed && !difference.isFilledIn; }

bool isSameAnnot(Analysis& analysis, CosObj now, CosObj before) {
  return CosObjIsWidgetAnnot(now) ? isUnchanged(CompareTerminalFields(analysis, now, before, true))
                                  : CompareNonFieldAnnots(analysis, now, before);
}

bool isCopyOfAnnot(Analysis& analysis, CosObj now, CosObj original) {
  if (!CosObjIsWidgetAnnot(now)) return isCopyOfComment(analysis, now, original);
  return CosObjIsWidgetAnnot(original) && isNoLarger(now, original) &&
         isUnchanged(compareWithTemplate(analysis, now, original));
}

class PagePair {
 public:
  PagePair(Analysis& analysis, NumberedPage now, NumberedPage before)
      : m_analysis(analysis), m_now(now), m_before(before), m_originals(before.dict) {
    size_t position = 0;
    for (const CCosObj annot : m_originals.all()) {
      const Signed entry{annot, position++};
      if (isFieldForViewers(annot))
        m_widgets.emplace(WidgetKey(fieldNameOf(annot), CPDFObjID(annot)), entry);
      else if (isJudged(analysis, annot))
        m_others.emplace(CPDFObjID(annot), entry);
    }
  }

  void match() {
    const std::vector<CCosObj> annots = annotationsOf(m_now.dict);
    for (const CCosObj annot : annots) m_staying.emplace(annot);
    for (const CCosObj annot : annots) {
      if (!m_analysis.isRunning()) return;
      m_analysis.sets.examine(annot);
      if (isFieldForViewers(annot))
        matchWidget(annot);
      else if (isJudged(m_analysis, annot))
        matchOther(annot);
      else
        judgeLooksOf(m_analysis, annot, m_originals, m_now.index);
    }
    if (!m_analysis.permissions.fieldLevelOnly) checkOrder();
    for (const auto& [key, widget] : m_widgets)
      if (m_analysis.isRunning()) recordDeletedField(m_analysis, widget.annot, m_before.index);
    for (const auto& [id, other] : m_others)
      if (m_analysis.isRunning()) recordLoneAnnot(m_analysis, other.annot, kModDeleted, m_before.index);
  }

 private:
  struct Signed {
    CosObj annot;
    size_t position;
  };
  using WidgetKey = std::pair<CQSText, CPDFObjID>;
  using Widgets = std::multimap<WidgetKey, Signed>;

  void matchOther(CosObj annot) {
    const auto [before, end] = m_others.equal_range(CPDFObjID(annot));
    if (before == end) return recordLoneAnnot(m_analysis, annot, kModCreated, m_now.index);
    if (isSameAnnot(m_analysis, annot, before->second.annot))
      m_analysis.sets.settle(annot, before->second.annot);
    else
      recordAnnot(m_analysis, annot, kModModified, m_now.index);
    m_paired.push_back({annot, before->second.position});
    m_others.erase(before);
  }

  // Its own object first, then those of its name that have left the page.
  void matchWidget(CosObj widget) {
    const CQSText name = signedNameOf(widget);
    if (!m_analysis.judges(name)) return;
    const auto [own, end] = m_widgets.equal_range({name, CPDFObjID(widget)});
    const bool hasOwn = own != end;
    const FieldDifference toOwn = hasOwn ? compare(widget, own) : FieldDifference();
    if (toOwn.isAllowed) return pair(widget, own, toOwn);

    auto other = m_widgets.lower_bound({name, {0, 0}});
    for (int tries = 0; tries < kMostCandidates && other != m_widgets.end() && other->first.first == name;
         ++tries, ++other) {
      if (m_staying.contains(other->first.second)) continue;
      if (const FieldDifference difference = compare(widget, other); difference.isAllowed)
        return pair(widget, other, difference);
    }
    hasOwn ? pair(widget, own, toOwn) : recordNewField(m_analysis, widget, m_now.index);
  }

  // One that has left the form knows only the last part of its name.
  CQSText signedNameOf(CosObj widget) const {
    const CosObj before = m_analysis.revision.counterpartOf(widget);
    return fieldNameOf(hasLostField(widget, before) ? before : widget);
  }

  FieldDifference compare(CosObj widget, Widgets::iterator before) {
    return CompareTerminalFields(m_analysis, widget, before->second.annot,
                                 !m_analysis.permissions.fieldLevelOnly);
  }

  void pair(CosObj widget, Widgets::iterator before, FieldDifference difference) {
    const CosObj signedWidget = before->second.annot;
    if (hasLostField(widget, signedWidget))
      recordDeletedField(m_analysis, signedWidget, m_before.index);
    else
      recordField(m_analysis, widget, signedWidget, difference, m_now.index);
    m_paired.push_back({widget, before->second.position});
    m_widgets.erase(before);
  }

  // Later annotations are drawn over earlier ones, and spoken behind them.
  void checkOrder() {
    size_t highest = 0;
    for (const auto& [annot, position] : m_paired) {
      if (!m_analysis.isRunning()) return;
      if (position >= highest)
        highest = position;
      else if (isFieldForViewers(annot))
        recordField(m_analysis, annot, {}, {}, m_now.index);
      else
        recordAnnot(m_analysis, annot, kModModified, m_now.index);
    }
  }

  Analysis& m_analysis;
  const NumberedPage m_now, m_before;
  Originals m_originals;
  // Of the signed page, until they are paired.
  Widgets m_widgets;
  std::multimap<CPDFObjID, Signed> m_others;
  ObjectIDs m_staying;
  std::vector<Signed> m_paired;  // current annotations in their order, with the positions that they had
};

// Those of a template, by the names of their fields. Spawning may put further parts in front of a name.
class TemplateWidgets {
 public:
  explicit TemplateWidgets(const std::vector<CCosObj>& annots) {
    for (const CCosObj annot : annots) {
      if (!CosObjIsWidgetAnnot(annot)) continue;
      m_byName.emplace(fieldNameOf(annot), annot);
      m_byLastPart.emplace(unqualifiedNameOf(annot), annot);
    }
  }

  // The null object when there is none.
  CosObj counterpartOf(CosObj widget) const {
    const CosObj namesake = choose(m_byName, fieldNameOf(widget), widget);
    return isNull(namesake) ? choose(m_byLastPart, unqualifiedNameOf(widget), widget) : namesake;
  }

 private:
  using ByName = std::multimap<CQSText, CosObj>;

  // The widgets of one field may differ in size.
  static CosObj choose(const ByName& widgets, const CQSText& name, CosObj widget) {
    const auto [first, end] = widgets.equal_range(name);
    const auto fitting =
        std::find_if(first, end, [&](const auto& entry) { return isNoLarger(widget, entry.second); });
    return first == end ? CosObj() : fitting == end ? first->second : fitting->second;
  }

  ByName m_byName, m_byLastPart;
};

void matchSpawnedWidget(Analysis& analysis, CosObj widget, const TemplateWidgets& originals, i32 pageIndex) {
  if (!analysis.judges(fieldNameOf(widget))) return;
  const CosObj original = originals.counterpartOf(widget);
  if (isNull(original)) return recordNewField(analysis, widget, pageIndex);
  FieldDifference difference = compareWithTemplate(analysis, widget, original);
  difference.isAllowed &= analysis.permissions.fieldLevelOnly || isNoLarger(widget, original);
  recordField(analysis, widget, original, difference, pageIndex);
}

}  // namespace

void matchAnnotations(Analysis& analysis, NumberedPage now, NumberedPage before) {
  PagePair(analysis, now, before).match();
}

void matchAnnotationsWithTemplate(Analysis& analysis, NumberedPage spawned, CosObj templatePage) {
  Originals originals(templatePage);
  const TemplateWidgets originalWidgets(originals.all());
  for (const CCosObj annot : annotationsOf(spawned.dict)) {
    if (!analysis.isRunning()) return;
    analysis.sets.examine(annot);
    if (isWidgetOfField(annot)) {
      matchSpawnedWidget(analysis, annot, originalWidgets, spawned.index);
    } else if (isJudged(analysis, annot)) {
      if (!originals.haveOne([&](CosObj original) { return isCopyOfAnnot(analysis, annot, original); }))
        recordLoneAnnot(analysis, annot, kModCreated, spawned.index);
    } else {
      judgeLooksOf(analysis, annot, originals, spawned.index);
    }
  }
}

void recordNewAnnotations(Analysis& analysis, NumberedPage page) {
  const Revision& before = analysis.revision;
  for (const CCosObj annot : annotationsOf(page.dict)) {
    if (!analysis.isRunning()) return;
    if (isWidgetOfField(annot)) {
      if (before.fieldNames.contains(fieldNameOf(annot))) continue;
      analysis.sets.examine(annot);
      recordNewField(analysis, annot, page.index);
    } else if (!CosObjIsWidgetAnnot(annot) && !before.pageOf(before.counterpartOf(annot))) {
      analysis.sets.examine(annot);
      recordLoneAnnot(analysis, annot, kModCreated, page.index);
    }
  }
}

}  // namespace modanalysis
