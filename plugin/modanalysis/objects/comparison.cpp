#include "plugin/modanalysis/objects/comparison.h"

#include <algorithm>

#include "plugin/modanalysis/objects/page_effects.h"
#include "plugin/modanalysis/objects/stream_data.h"

namespace modanalysis {
namespace {

// The keys of additional actions.
constinit CLazyAtom kTriggers[] = {
    {.name = "E"},  {.name = "X"},  {.name = "D"},  {.name = "U"},  {.name = "Fo"}, {.name = "Bl"},
    {.name = "PO"}, {.name = "PC"}, {.name = "PV"}, {.name = "PI"}, {.name = "O"},  {.name = "C"},
    {.name = "K"},  {.name = "F"},  {.name = "V"},  {.name = "WC"}, {.name = "DC"}, {.name = "WS"},
    {.name = "DS"}, {.name = "WP"}, {.name = "DP"}};

// The place in the tagged structure that a link leads to.
constinit CLazyAtom kStructureDestination{.name = "SD"};
// The element of the text to which a bookmark leads.
constinit CLazyAtom kStructureElement{.name = "SE"};

// Under these keys zero, false or something empty says the same as no entry.
constinit CLazyAtom kNoneByDefault[] = {
    {.name = "AA"},          {.name = "Threads"},           {.name = "EmbeddedFiles"},
    {.name = "JavaScript"},  {.name = "ViewerPreferences"}, {.name = "HideToolbar"},
    {.name = "HideMenubar"}, {.name = "HideWindowUI"},      {.name = "DisplayDocTitle"},
    {.name = "FitWindow"},   {.name = "CenterWindow"},      {.name = "Rotate"},
    {.name = "F"},           {.name = "ExtGState"},         {.name = "Colorants"},
    {.name = "PageLabels"}};

// What leads to fields and annotations as such. Behind any other key one is something else too.
constinit CLazyAtom kKeysOfFields[] = {{.name = "T"},   {.name = "Fields"},    {.name = "Annots"},
                                       {.name = "P"},   {.name = "Parent"},    {.name = "Popup"},
                                       {.name = "IRT"}, {.name = "Obj"},       {.name = "AN"},
                                       {.name = "TA"},  {.name = "Annotation"}};

bool isContainer(CCosObj object) { return isDict(object) || isArray(object) || isStream(object); }
bool isAmong(Atom key, Keys keys) { return std::ranges::find(keys, key) != keys.end(); }

bool isOfCharacteristics(Compared how) {
  return how == Compared::kCharacteristics || how == Compared::kColour;
}
bool isOfLinks(Compared how) { return how == Compared::kLinked || how == Compared::kBookmarks; }
// At what has a step of its own.
bool mayEnd(Compared how) { return isOfLinks(how) || how == Compared::kValue; }
bool isExact(Compared how) { return how != Compared::kPlain && !isOfLinks(how) && !isOfCharacteristics(how); }
bool areDefaultResources(Compared how) {
  return how == Compared::kFieldResources || how == Compared::kFormResources;
}
bool areFonts(Compared how) { return how == Compared::kFonts || how == Compared::kDefaultFonts; }
bool isOfResources(Compared how) {
  return how == Compared::kResources || how == Compared::kObjects || areDefaultResources(how) ||
         areFonts(how);
}

// For what has no key that matters.
Compared below(Compared how) {
  if (how == Compared::kInStructure) return Compared::kOneObject;
  return isOfResources(how) ? Compared::kExact : isOfCharacteristics(how) ? Compared::kPlain : how;
}

Compared below(Compared how, Atom key) {
  if (how == Compared::kOneObject) return how;
  if (how == Compared::kBookmarks && !isAmong(key, {Outlines_K, First_K, Last_K, Next_K, Prev_K, Parent_K}))
    how = Compared::kLinked;
  if (how == Compared::kLinked && key == kStructureDestination) return Compared::kInStructure;
  if (how == Compared::kLinked && key == kStructureElement) return Compared::kOneObject;
  if (areFonts(how) || how == Compared::kObjects) return Compared::kExact;
  // We keep the encodings of the fonts that we add beside them. No reader looks there.
  const bool isOfFonts =
      key == Font_K || (how == Compared::kFormResources && isAmong(key, {Encoding_K, ToUnicode_K}));
  if (areDefaultResources(how)) return isOfFonts ? Compared::kDefaultFonts : Compared::kExact;
  if (how == Compared::kResources && key == Font_K) return Compared::kFonts;
  if (how == Compared::kResources && key == XObject_K) return Compared::kObjects;
  if (how == Compared::kPlain && key == MK_K) return Compared::kCharacteristics;
  if (how == Compared::kCharacteristics && isAmong(key, {BC_K, BG_K})) return Compared::kColour;
  if (key == Resources_K) return Compared::kResources;
  return key == AP_K ? Compared::kExact : below(how);
}

// A stream may share its resources with pages, where programs write whole reals as integers.
NumberPlace below(NumberPlace place, const Entry& entry) {
  if (place == NumberPlace::kInStream && !isAmong(entry.key, {Resources_K, BBox_K, Matrix_K})) return place;
  // As a list these are the widths of a font, which stand between codes, and the indices of what is chosen.
  if (isAmong(entry.key, {W_K, I_K}) && isArray(entry.before)) return NumberPlace::kCounting;
  const NumberPlace known = numberPlaceOf(entry.key);
  return known == NumberPlace::kCounting && place == NumberPlace::kPrivate ? place : known;
}

// What stands before a name, text or dictionary is a code, an index or a page.
NumberPlace placeIn(const std::vector<CCosObj>& array, size_t index, NumberPlace place) {
  if (place != NumberPlace::kMeasuring || index + 1 == array.size()) return place;
  const CosType next = array[index + 1].getType();
  const bool isMeasure = next == kCosNull || next == kCosInteger || next == kCosReal || next == kCosArray;
  return isMeasure ? place : NumberPlace::kCounting;
}

bool mayHaveType(CCosObj now, CCosObj before, NumberPlace place) {
  if (now.getType() == before.getType() || place == NumberPlace::kInBoxOrColour) return true;
  return now.getType() == kCosInteger &&
         (place == NumberPlace::kMeasuring || place == NumberPlace::kPrivate ||
          (place == NumberPlace::kZeroByDefault && CCosInteger(now).value() == 0));
}

// How many bookmarks show below this one, or with a minus would. Readers take the sign, and list them all.
bool isFolding(const Entry& entry) {
  const auto isCount = [](CCosObj value) {
    return isNull(value) || (value.getType() == kCosInteger && !value.isIndirect());
  };
  return entry.key == Count_K && isCount(entry.now) && isCount(entry.before);
}

// Some readers recognise a value only where it stands itself, not behind a reference. Honest programs move
// none but dictionaries, and the colours of fields, which all readers find.
bool isRecognisedAlike(CCosObj now, CCosObj before) {
  return isNull(now) || isDict(now) || now.isIndirect() == before.isIndirect();
}

// poppler finds the font of a graphics state only behind a reference.
bool isFoundAlikeInList(CCosObj now, CCosObj before) {
  return !isDict(before) || nameOf(entryOf(before, Type_K)) != Font_K ||
         now.isIndirect() == before.isIndirect();
}

// What people read, and scripts, say the same with other line ends. Names that lead somewhere don't.
bool isOnlyBrokenAnew(const Entry& entry) {
  return isAmong(entry.key, {TU_K, DV_K, JS_K, Contents_K}) && !entry.now.isIndirect() &&
         !entry.before.isIndirect() && hasOnlyNewLineEnds(entry.now, entry.before);
}

// PDFBox makes an object of each dictionary and list that it adds.
bool isEmpty(CCosObj value) {
  const auto isEmptyToo = [](Atom, CCosObj member) { return !member.isIndirect() && isEmpty(member); };
  if (isDict(value)) return CCosDict(value).forEach(isEmptyToo);
  return isNull(value) || (isArray(value) && CCosArray(value).size() == 0);
}

bool isZero(CCosObj value) {
  return !value.isIndirect() && ((value.getType() == kCosInteger && CCosInteger(value).value() == 0) ||
                                 (value.getType() == kCosBoolean && !CCosBoolean(value).value()));
}

// Zero says nothing as a setting, or as one of the viewer's. Further down it may: that a text is transparent.
bool isNone(CCosObj value) {
  const auto isUnset = [](Atom, CCosObj member) {
    return isZero(member) || (!member.isIndirect() && isEmpty(member));
  };
  return isDict(value) ? CCosDict(value).forEach(isUnset) : isZero(value) || isEmpty(value);
}

// PDFBox writes down the type of what it reads, and the colour of bookmarks that have none.
bool isGainedByReading(CCosObj holder, const Entry& entry, Compared how) {
  if (!isNull(entry.before) || entry.now.isIndirect()) return false;
  if (how == Compared::kBookmarks)
    return entry.key == C_K ? numbersIn(entry.now) == std::vector<double>(3, 0)
                            : entry.key == Type_K && isName(entry.now, Outlines_K);
  return isStream(holder) && entry.key == Type_K && isAmong(nameOf(entry.now), {XObject_K, Function_K});
}

std::vector<CCosObj> inRGB(CCosArray colour) {
  return colour.size() == 1 ? std::vector(3, colour.get(0)) : elementsOf(colour);
}

// Whether it would do as an action, or as the /AA of anything.
bool canAct(CosObj dict) {
  return has(dict, S_K) || has(dict, JS_K) ||
         std::ranges::any_of(kTriggers, [&](Atom trigger) { return has(entryOf(dict, trigger), S_K); });
}

// A page, annotation or field can be an action, a bookmark, a file or a signature too, or part of a tree of
// names or numbers. Its own step wouldn't look at that.
bool playsTwoParts(CosObj dict) {
  return canAct(dict) ||
         std::ranges::any_of(Keys{Title_K, First_K, Next_K, EF_K, Names_K, Nums_K, ByteRange_K},
                             [&](Atom key) { return has(dict, key); });
}

}  // namespace

std::vector<Entry> entriesOf(CCosDict now, CCosDict before) {
  std::vector<Entry> all, joined;
  now.forEach([&](Atom key, CCosObj value) { all.push_back({key, value, {}}); });
  before.forEach([&](Atom key, CCosObj value) { all.push_back({key, {}, value}); });
  std::ranges::stable_sort(all, {}, &Entry::key);
  for (const Entry& entry : all) {
    const bool isOtherHalf = !joined.empty() && joined.back().key == entry.key && isNull(entry.now) &&
                             isNull(joined.back().before);
    if (isOtherHalf)
      joined.back().before = entry.before;
    else
      joined.push_back(entry);
  }
  return joined;
}

bool Comparison::CompareDirect(CosObj now, CosObj before, Compared how) {
  return compare({now, before, how});
}

bool Comparison::CompareDirect(CosObj now, CosObj before, Keys keys, bool skipKeys, Compared how) {
  const auto hasEntries = [](CCosObj object) { return isNull(object) || isDict(object) || isStream(object); };
  if (!hasEntries(now) || !hasEntries(before)) return CompareDirect(now, before, how);
  const auto isEqual = [&](const Entry& entry) { return CompareEntry(entry, how); };
  if (!skipKeys)
    return std::ranges::all_of(keys, [&](Atom key) {
      return isEqual({key, entryOf(now, key), entryOf(before, key)});
    });
  return std::ranges::all_of(entriesOf(now, before),
                             [&](const Entry& entry) { return isAmong(entry.key, keys) || isEqual(entry); });
}

bool Comparison::CompareEntry(const Entry& entry, Compared how, NumberPlace place) {
  return isOnlyBrokenAnew(entry) || isNoneEitherWay(entry) || compare(pairOf(entry, how, place));
}

bool Comparison::CompareStreams(CosObj now, CosObj before) {
  if (CompareDirect(now, before, Compared::kExact)) return true;
  const auto [known, isNew] = m_sameContents.try_emplace({now, before});
  if (isNew) known->second = compareJoined(now, before);
  return known->second;
}

bool Comparison::compareJoined(CosObj now, CosObj before) {
  const std::vector<CCosObj> pieces = oneOrMany(now), signedPieces = oneOrMany(before);
  const auto isSame = [&](CosObj piece, CosObj signedPiece) {
    return isStream(piece) && CompareDirect(piece, signedPiece, Compared::kExact);
  };
  const std::optional<std::span<const CCosObj>> framed = withoutFrames(pieces, signedPieces.size());
  if (!framed) return false;
  const bool isUncut = pieces.size() == 1 && signedPieces.size() == 1;
  if (!std::ranges::equal(*framed, signedPieces, isSame) &&
      (isUncut || !isOnlyCutAnew(*framed, signedPieces)))
    return false;
  m_sets.settle(now, before);
  for (const CCosObj piece : pieces) m_sets.settle(piece, {});
  for (const CCosObj piece : signedPieces) m_sets.settle({}, piece);
  return true;
}

// Programs that turn a page and back, or only ask for its actions, write down what goes without saying.
bool Comparison::isNoneEitherWay(const Entry& entry) {
  if (isNull(entry.now) == isNull(entry.before) || !isNone(entry.now) || !isNone(entry.before) ||
      std::ranges::none_of(kNoneByDefault, [&](Atom key) { return key == entry.key; }))
    return false;
  m_sets.settleNewBelow(entry.now);
  m_sets.settleDeletedBelow(entry.before);
  return true;
}

Rounding Comparison::roundingIn(Compared how) {
  if (!m_hasTinyPage) m_hasTinyPage = m_revision.tree.hasTinyPage();
  return *m_hasTinyPage ? Rounding::kNone : isExact(how) ? Rounding::kToFloats : Rounding::kToHundredths;
}

bool Comparison::hasOwnStep(CosObj now, CosObj before) const {
  return isSameObject(now, before) && m_current.hasOwnStep(now) && m_revision.hasOwnStep(before);
}

// Which the steps tell, whatever had been done to it before.
bool Comparison::isRemovedPageOrComment(CosObj now, CosObj before) const {
  const bool isItself =
      isNull(now) ? m_sets.deletedObjects.contains(CPDFObjID(before)) : isSameObject(now, before);
  return isItself && !m_current.hasOwnStep(now) && !m_revision.fieldDicts.contains(before) &&
         (m_revision.pages.contains(before) || m_revision.annotPages.contains(before));
}

// --- the pairs of containers ---

Comparison::Pair Comparison::pairOf(const Entry& entry, Compared how, NumberPlace place) {
  Pair pair{entry.now, entry.before, below(how, entry.key), below(place, entry)};
  pair.namesFields =
      mayEnd(pair.how) && std::ranges::any_of(kKeysOfFields, [&](Atom key) { return key == entry.key; });
  return pair;
}

bool Comparison::compare(const Pair& pair) {
  if (!isContainer(pair.now)) return compareScalars(pair) || endsAt(pair);
  if (endsAt(pair)) return true;
  const u32 node = nodeOf(pair);
  decideFrom(m_firstUndecided);
  return !m_nodes[node].differs;
}

u32 Comparison::nodeOf(const Pair& pair) {
  const auto [place, isNew] = m_places.try_emplace(pair, static_cast<u32>(m_nodes.size()));
  if (isNew) m_nodes.push_back({.pair = pair, .holders = {}});
  return place->second;
}

// Goes on behind a difference. Else the pairs on the way would stay undecided, and the next page that shares
// them would compare them again.
void Comparison::decideFrom(u32 first) {
  std::vector<u32> differing;
  for (m_holder = first; m_holder < m_nodes.size(); ++m_holder) {
    const Pair pair = m_nodes[m_holder].pair;
    if (!compareContainers(pair)) differing.push_back(m_holder);
  }
  while (!differing.empty()) {
    Node& node = m_nodes[differing.back()];
    differing.pop_back();
    if (!std::exchange(node.differs, true))
      differing.insert(differing.end(), node.holders.begin(), node.holders.end());
  }
  for (Node& node : std::span(m_nodes).subspan(first)) {
    node.holders = std::vector<u32>();
    if (!node.differs && node.pair.how != Compared::kOneObject)
      m_sets.settle(node.pair.now, node.pair.before);
  }
  m_firstUndecided = static_cast<u32>(m_nodes.size());
}

// These answer false for a difference that they see at once, and note the pairs on which the rest depends.
bool Comparison::compareContainers(const Pair& pair) {
  // Layers may look alike, and yet one is switched on and the other off.
  const bool isLayer = m_current.layers.contains(pair.now) || m_revision.layers.contains(pair.before);
  if (isLayer && CPDFObjID(pair.now) != CPDFObjID(pair.before)) return false;
  if (!mayStandIn(pair)) return false;

  if (isDict(pair.now) && isNull(pair.before) && isOfResources(pair.how)) return compareDicts(pair);
  if (pair.now.getType() != pair.before.getType()) return false;
  if (isArray(pair.now)) return compareArrays(pair);
  return isStream(pair.now) ? compareDataAndEntries(pair) : compareDicts(pair);
}

// A signed object takes another's place only as it was signed. Else it might look alike just because a part
// of it was freed, which readers that rebuild bring back.
bool Comparison::mayStandIn(const Pair& pair) {
  const CPDFObjID id(pair.now);
  if (id.objectNumber == 0 || isSameObject(pair.now, pair.before)) return true;
  if (m_sets.newObjects.contains(id)) return !holdsLargeNumber(pair.before);
  Pair itself = pair;
  itself.before = m_revision.counterpartOf(pair.now);
  return compareMember(itself);
}

bool Comparison::compareArrays(const Pair& pair) {
  const bool isColour = pair.how == Compared::kColour;
  if (!isColour && !isRecognisedAlike(pair.now, pair.before)) return false;
  const auto partsOf = isColour ? inRGB : elementsOf;
  const std::vector<CCosObj> now = partsOf(pair.now), before = partsOf(pair.before);
  size_t index = 0;
  return std::ranges::equal(now, before, [&](CCosObj a, CCosObj b) {
    const NumberPlace place = isColour ? NumberPlace::kInBoxOrColour : placeIn(before, index++, pair.place);
    return isFoundAlikeInList(a, b) && compareMember({a, b, below(pair.how), place, pair.namesFields});
  });
}

bool Comparison::compareDicts(const Pair& pair, Keys skipped) {
  return std::ranges::all_of(entriesOf(pair.now, pair.before), [&](const Entry& entry) {
    if (isAmong(entry.key, skipped) || (pair.how == Compared::kFormResources && entry.key == XObject_K))
      return true;
    if ((pair.how == Compared::kBookmarks && isFolding(entry)) ||
        isGainedByReading(pair.now, entry, pair.how))
      return true;
    if (isNull(entry.before) && mayBeGained(entry.key, entry.now, pair.how)) return true;
    if (isNull(entry.before) && hidesOthers(entry.key, pair.how)) return false;
    // Below what has a step of its own, /F names a file.
    return isOnlyBrokenAnew(entry) || (entry.key != F_K && isNoneEitherWay(entry)) ||
           compareMember(pairOf(entry, pair.how, pair.place));
  });
}

bool Comparison::compareDataAndEntries(Pair pair) {
  pair.place = NumberPlace::kInStream;
  if (m_sets.isUntouched(pair.now, pair.before)) return compareDicts(pair, {Length_K});
  const auto [sameData, isNew] = m_sameData.try_emplace({pair.now, pair.before});
  if (isNew)
    sameData->second =
        isPlainStream(pair.now) && isPlainStream(pair.before) && haveSameData(pair.now, pair.before);
  if (sameData->second) return compareDicts(pair, {Length_K, Filter_K});
  return areStoredAlike(pair.now, pair.before) && compareDicts(pair, {Length_K});
}

bool Comparison::compareMember(const Pair& pair) {
  if (pair.how == Compared::kOneObject && (pair.now.isIndirect() || pair.before.isIndirect()))
    return isSameObject(pair.now, pair.before);
  if (!isContainer(pair.now)) return compareScalars(pair) || endsAt(pair);
  if (endsAt(pair)) return true;
  const u32 node = nodeOf(pair);
  if (node < m_firstUndecided) return !m_nodes[node].differs;
  m_nodes[node].holders.push_back(m_holder);
  return true;
}

bool Comparison::compareScalars(const Pair& pair) {
  const bool isEqual = CosScalarObjEqual(pair.now, pair.before, roundingIn(pair.how)) ||
                       (pair.how == Compared::kTexts && isSameText(pair.now, pair.before));
  if (!isEqual || !mayHaveType(pair.now, pair.before, pair.place) ||
      !isRecognisedAlike(pair.now, pair.before))
    return false;
  if (pair.now.isIndirect() || pair.before.isIndirect()) m_sets.settle(pair.now, pair.before);
  return true;
}

bool Comparison::endsAt(const Pair& pair) {
  if (!mayEnd(pair.how)) return false;
  const bool isCatalog = pair.now == m_current.catalog && pair.before == m_revision.catalog &&
                         !canAct(pair.now) && !canAct(pair.before);
  const bool isRemoved = isOfLinks(pair.how) && isRemovedPageOrComment(pair.now, pair.before);
  const bool isLeftToStep = (isRemoved || hasOwnStep(pair.now, pair.before)) &&
                            (pair.namesFields || m_revision.pages.contains(pair.before)) &&
                            !playsTwoParts(pair.now) && !playsTwoParts(pair.before);
  if (!isCatalog && !isLeftToStep) return false;
  if (isRemoved) m_sets.settle(pair.now, pair.before);
  if (const CPDFObjID id(pair.now); m_sets.modifiedObjects.contains(id))
    m_sets.referencedModifiedObjects.insert(id);
  return true;
}

DrawnResources& Comparison::drawnResources() {
  if (!m_drawnResources) m_drawnResources.emplace(m_revision);
  return *m_drawnResources;
}

bool Comparison::mayBeGained(Atom name, CosObj value, Compared how) {
  const bool mayBe =
      how == Compared::kDefaultFonts || (how == Compared::kFonts && !drawnResources().lack(Font_K, name)) ||
      (how == Compared::kObjects && !drawnResources().lack(XObject_K, name) && isNewWithoutEffects(value));
  if (mayBe) m_sets.settleNewBelow(value);
  return mayBe;
}

// Programs may give one object to all pages.
bool Comparison::isNewWithoutEffects(CosObj value) {
  const auto [known, isFirstTime] = m_newWithoutEffects.try_emplace(value);
  if (isFirstTime) known->second = m_sets.isNewBelow(value) && !pageEffectsBelow(value, m_current).any();
  return known->second;
}

// Even empty resources hide those of the page from a form that had none.
bool Comparison::hidesOthers(Atom gained, Compared how) {
  return gained == Resources_K || (how == Compared::kResources && drawnResources().comeFromNodes(gained));
}

}  // namespace modanalysis
