// Copies of PDF objects into another document, with everything that they refer to. What is met twice is
// copied once, so that cycles end and shared objects stay shared. An indirect object stays one.
#pragma once

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_object.h"

// Which indirect objects have been copied, and their copies. Kept over several copies, it keeps shared what
// they share.
using CosObjTrack = miMap<CosObj, CosObj, CosObjLess>;

struct CosCopyOptions {
  // Indirect objects that live in the destination already are referred to, not copied.
  bool share = false;
  // Makes a direct source an indirect object; what it holds keeps its kind.
  bool makeIndirect = false;
  // Decides the same for each of them; may be empty.
  std::function<bool(CosObj source)> shareObject = nullptr;
};

// Errors of the host pass through and leave what was copied so far in the destination.
CosObj QFCosObjCopyEx(CosObjTrack& track, _t_CosDoc* destination, CosObj source,
                      const CosCopyOptions& options);
// The null object when the host raises.
CosObj PICosObjCopy(_t_CosDoc* destination, CosObj source, bool share, bool makeIndirect);

// Copies one entry, which may be `inherited`; without a value the key is removed from the destination. With
// `move` the source loses it in the end. When the copy fails, this raises and both stay as they were.
void QFCosObjCopyEntry(CosObj source, Atom key, CosObj destination, bool move, bool inherited);
