// When streams hold the same data, however it is compressed or cut into pieces.
#pragma once

#include <span>
#include <vector>

#include "plugin/foundation/cos/cos_object.h"

namespace modanalysis {

// Whether the streams of each list, decoded and joined, give the same bytes. False when one is no stream or
// is damaged: other readers may get more out of that. Where only one side has a cut, it must not part a word
// or end a comment, which would give the same bytes another meaning.
bool haveSameData(std::span<const CCosObj> now, std::span<const CCosObj> before);

// Whether the two are stored with the same bytes, and are both damaged or both sound.
bool areStoredAlike(CosObj now, CosObj before);

// The filters that the host doesn't undo, those of images, each followed by its parameters.
std::vector<CCosObj> remainingFilters(CosObj stream);

// Whether it is a stream of which the host gives all that any reader would draw.
bool isSoundContent(CosObj stream);

// Whether /Filter and /DecodeParms alone say how its data are read.
bool isPlainlyEncoded(CosObj stream);

}  // namespace modanalysis
