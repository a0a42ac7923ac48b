/*
 * Copies graphs of PDF objects with a work list instead of recursion. Scalars are made at once,
 * while a container is queued with its empty copy, and filling it may queue more. The track maps
 * indirect sources to their copies and outlives a single copy when the caller keeps it. The
 * guarded variant and the copy of one entry run through the same code, each with a track for that
 * call alone.
 */
#include "plugin/foundation/cos/cos_copy.h"

#include <vector>

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"

namespace {

// Containers are made and noted empty, and filled in their turn. So references back to them find the copy,
// and chains of objects may be as long as they like.
class Copier {
 public:
  Copier(CosObjTrack& track, CCosDoc destination, const CosCopyOptions& options)
      : m_track(track), m_destination(destination), m_options(options) {}

  CosObj copy(CCosObj source) {
    const CosObj copied = begin(source, m_options.makeIndirect);
    while (!m_unfilled.empty()) {
      // Taken out by value and popped before filling, because `fill` appends to the same vector
      // and may move its elements.
      const auto [from, to] = m_unfilled.back();
      m_unfilled.pop_back();
      fill(from, to);
    }
    return copied;
  }

 private:
  CosObj begin(CCosObj source, bool makeIndirect) {
    // Direct objects never enter the track, so one that is met twice is copied twice.
    if (!source.isIndirect()) return make(source, makeIndirect);
    const bool isThere = source.getCosDoc() == m_destination;
    if (isThere && m_options.share) return source;
    // Looked up before the callback is asked, so an object once copied stays copied. One that the
    // callback shares isn't noted, and the callback is asked again at the next meeting.
    if (const auto known = m_track.find(source); known != m_track.end()) return known->second;
    if (isThere && m_options.shareObject && m_options.shareObject(source)) return source;
    // An indirect source gives an indirect copy even when `makeIndirect` is false.
    const CosObj copied = make(source, true);
    m_track.emplace(source, copied);
    return copied;
  }

  CosObj make(CCosObj source, bool indirect) {
    switch (source.getType()) {
      case kCosInteger:
        return m_destination.newInteger(CCosInteger(source).value(), indirect);
      case kCosReal:
        return m_destination.newFixed(CCosFixed(source).value(), indirect);
      case kCosBoolean:
        return m_destination.newBoolean(CCosBoolean(source).value(), indirect);
      case kCosName:
        return m_destination.newName(CCosName(source).value(), indirect);
      case kCosString:
        return m_destination.newString(CCosString(source).value(), indirect);
      case kCosDict:
        return unfilled(source, m_destination.newDict(4, indirect));
      case kCosArray:
        return unfilled(source, m_destination.newArray(CCosArray(source).size(), indirect));
      case kCosStream: {
        // The data moves still encoded, so nothing is decoded or compressed again. The /Filter
        // that describes it follows with the other entries in `fill`.
        const CQSStm data = CCosStream(source).openStream(CCosStream::kEncoded);
        return unfilled(source, m_destination.newStream(data, {}, -1, false));
      }
      default:
        return {};
    }
  }

  CosObj unfilled(CosObj source, CosObj copied) {
    m_unfilled.emplace_back(source, copied);
    return copied;
  }

  void fill(CCosObj source, CosObj copied) {
    if (source.getType() == kCosArray) {
      const CCosArray from(source), to(copied);
      // With false, direct elements stay direct in the copy; indirect ones become references.
      for (i32 i = 0; i < from.size(); ++i) to.put(i, begin(from.get(i), false));
      return;
    }
    const bool isStream = source.getType() == kCosStream;
    CCosDict(source).forEach([&](Atom key, CCosObj value) {
      // A stream has its length from the host.
      if (!isStream || key != Length_K) hostCos_DictPut(copied, key, begin(value, false));
    });
  }

  CosObjTrack& m_track;
  CCosDoc m_destination;
  const CosCopyOptions& m_options;
  std::vector<std::pair<CosObj, CosObj>> m_unfilled;
};

}  // namespace

CosObj QFCosObjCopyEx(CosObjTrack& track, _t_CosDoc* destination, CosObj source,
                      const CosCopyOptions& options) {
  return Copier(track, destination, options).copy(source);
}

CosObj PICosObjCopy(_t_CosDoc* destination, CosObj source, bool share, bool makeIndirect) {
  CosObjTrack track;
  const CosCopyOptions options{.share = share, .makeIndirect = makeIndirect};
  return guard([&] { return QFCosObjCopyEx(track, destination, source, options); }, fail(CosObj()));
}

void QFCosObjCopyEntry(CosObj source, Atom key, CosObj destination, bool move, bool inherited) {
  CCosObj value = inherited ? PICosObjInheritedValue(source, key) : hostCos_DictGet(source, key);
  const CCosDoc target(destination);
  // A direct object has one holder only.
  if (!value.isIndirect() || value.getCosDoc() != target) {
    CosObjTrack track;
    // Whatever the value refers to in the target document already is referred to again, not
    // duplicated.
    value = QFCosObjCopyEx(track, target, value, {.share = true});
  }
  hostCos_DictPut(destination, key, value);
  // Removed only after the put has succeeded. When source and destination are the same dictionary,
  // removal would take away the entry just written.
  if (move && source != destination) hostCos_DictRemove(source, key);
}
