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
      : track_(track), destination_(destination), options_(options) {}

  CosObj copy(CCosObj source) {
    const CosObj copied = begin(source, options_.makeIndirect);
    while (!unfilled_.empty()) {
      const auto [from, to] = unfilled_.back();
      unfilled_.pop_back();
      fill(from, to);
    }
    return copied;
  }

 private:
  CosObj begin(CCosObj source, bool makeIndirect) {
    if (!source.isIndirect()) return make(source, makeIndirect);
    const bool isThere = source.getCosDoc() == destination_;
    if (isThere && options_.share) return source;
    if (const auto known = track_.find(source); known != track_.end()) return known->second;
    if (isThere && options_.shareObject && options_.shareObject(source)) return source;
    const CosObj copied = make(source, true);
    track_.emplace(source, copied);
    return copied;
  }

  CosObj make(CCosObj source, bool indirect) {
    switch (source.getType()) {
      case kCosInteger:
        return destination_.newInteger(CCosInteger(source).value(), indirect);
      case kCosReal:
        return destination_.newFixed(CCosFixed(source).value(), indirect);
      case kCosBoolean:
        return destination_.newBoolean(CCosBoolean(source).value(), indirect);
      case kCosName:
        return destination_.newName(CCosName(source).value(), indirect);
      case kCosString:
        return destination_.newString(CCosString(source).value(), indirect);
      case kCosDict:
        return unfilled(source, destination_.newDict(4, indirect));
      case kCosArray:
        return unfilled(source, destination_.newArray(CCosArray(source).size(), indirect));
      case kCosStream: {
        const CQSStm data = CCosStream(source).openStream(CCosStream::kEncoded);
        return unfilled(source, destination_.newStream(data, {}, -1, false));
      }
      default:
        return {};
    }
  }

  CosObj unfilled(CosObj source, CosObj copied) {
    unfilled_.emplace_back(source, copied);
    return copied;
  }

  void fill(CCosObj source, CosObj copied) {
    if (source.getType() == kCosArray) {
      const CCosArray from(source), to(copied);
      for (i32 i = 0; i < from.size(); ++i) to.put(i, begin(from.get(i), false));
      return;
    }
    const bool isStream = source.getType() == kCosStream;
    CCosDict(source).forEach([&](Atom key, CCosObj value) {
      // A stream has its length from the host.
      if (!isStream || key != Length_K) hostCos_DictPut(copied, key, begin(value, false));
    });
  }

  CosObjTrack& track_;
  CCosDoc destination_;
  const CosCopyOptions& options_;
  std::vector<std::pair<CosObj, CosObj>> unfilled_;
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
    value = QFCosObjCopyEx(track, target, value, {.share = true});
  }
  hostCos_DictPut(destination, key, value);
  if (move && source != destination) hostCos_DictRemove(source, key);
}
