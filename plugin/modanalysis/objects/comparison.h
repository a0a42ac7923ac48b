// Compares objects of the current document with those of the signed revision by what they say, to the bottom:
// whatever their numbers, direct or indirect, the data of streams too. What is found equal is settled in the
// object sets.
//
// Each pair is compared once in a run, however many pages share it. Nothing recurses, and cycles end.
#pragma once

#include <initializer_list>

#include "plugin/modanalysis/objects/drawn_resources.h"
#include "plugin/modanalysis/objects/number_places.h"
#include "plugin/modanalysis/objects/scalars.h"

namespace modanalysis {

// What is compared decides how.
enum class Compared : u8 {
  kPlain,   // numbers may be rounded, but not below /Resources and /AP
  kExact,   // numbers must be equal
  kLinked,  // actions, destinations and name trees: plain, and no further than to what has a step of its own
  kBookmarks,        // the same, but folded or unfolded as the reader left them
  kValue,            // of fields and signatures: the same, but exact
  kResources,        // exact, but for the next two
  kFonts,            // may gain names that nothing draws with, as forms share them with pages
  kObjects,          // XObjects: likewise, when they are new and draw plainly
  kFieldResources,   // the /DR of a field: exact, but for the next
  kDefaultFonts,     // may gain any name
  kFormResources,    // the form's /DR: the same, and its XObjects may change
  kCharacteristics,  // /MK: plain, but for the next
  kColour,           // a grey may be written as RGB
  kTexts,            // exact, but texts may be in UTF-16 or not
  kOneObject,        // exact, and references by their numbers
  kInStructure,      // a destination there: its element stays the same when its parts change
};

using Keys = std::initializer_list<Atom>;

// The values of two dictionaries under each key that one of them has.
struct Entry {
  Atom key;
  CCosObj now, before;
};
std::vector<Entry> entriesOf(CCosDict now, CCosDict before);

class Comparison {
 public:
  Comparison(const Revision& current, const Revision& revision, ObjectSets& sets)
      : m_current(current), m_revision(revision), m_sets(sets) {}

  // Raises kErrFailed for documents that are made to keep it busy.
  bool CompareDirect(CosObj now, CosObj before, Compared how);
  // The entries of two dictionaries: all but these with `skipKeys`, else only these. Null is an empty one.
  bool CompareDirect(CosObj now, CosObj before, Keys keys, bool skipKeys, Compared how);
  // Two values, as what stands under this key in dictionaries that are compared so.
  bool CompareEntry(const Entry& entry, Compared how, NumberPlace place = NumberPlace::kCounting);
  // What two pages draw: a stream, an array of them, or nothing.
  bool CompareStreams(CosObj now, CosObj before);
  // Whether the two are one page, node, annotation or field of both documents.
  bool hasOwnStep(CosObj now, CosObj before) const;
  // By how much numbers may differ that are compared so.
  Rounding roundingIn(Compared how);
  // Of the signed revision.
  DrawnResources& drawnResources();

 private:
  struct Pair {
    friend bool operator==(const Pair&, const Pair&) = default;
    CCosObj now, before;
    Compared how = Compared::kPlain;
    NumberPlace place = NumberPlace::kCounting;
    bool namesFields = false;  // or annotations, so that these are compared by their own steps
  };
  struct PairHash {
    size_t operator()(const Pair& pair) const {
      return (CosObjHash()(pair.now) * 1'000'003 + CosObjHash()(pair.before)) * 16 +
             static_cast<u8>(pair.how);
    }
  };
  // A pair of containers. It differs when its own entries do, or a pair that it leads to.
  struct Node {
    Pair pair;
    bool differs = false;
    std::vector<u32> holders;  // while it is undecided
  };
  using Verdicts = std::unordered_map<Pair, bool, PairHash>;

  static Pair pairOf(const Entry& entry, Compared how, NumberPlace place);
  bool compare(const Pair& pair);
  u32 nodeOf(const Pair& pair);
  void decideFrom(u32 first);
  bool compareContainers(const Pair& pair);
  bool mayStandIn(const Pair& pair);
  bool compareArrays(const Pair& pair);
  bool compareDicts(const Pair& pair, Keys skipped = {});
  bool compareDataAndEntries(Pair pair);
  bool compareMember(const Pair& pair);
  bool compareScalars(const Pair& pair);
  bool endsAt(const Pair& pair);
  bool isRemovedPageOrComment(CosObj now, CosObj before) const;
  bool isNoneEitherWay(const Entry& entry);
  bool mayBeGained(Atom name, CosObj value, Compared how);
  bool isNewWithoutEffects(CosObj value);
  bool hidesOthers(Atom gained, Compared how);
  bool compareJoined(CosObj now, CosObj before);

  const Revision &m_current, &m_revision;
  ObjectSets& m_sets;
  std::vector<Node> m_nodes;
  std::unordered_map<Pair, u32, PairHash> m_places;  // in m_nodes
  u32 m_firstUndecided = 0, m_holder = 0;
  Verdicts m_sameData, m_sameContents;
  std::unordered_map<CosObj, bool, CosObjHash> m_newWithoutEffects;
  std::optional<bool> m_hasTinyPage;
  std::optional<DrawnResources> m_drawnResources;
};

}  // namespace modanalysis
