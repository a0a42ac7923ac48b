// When streams hold the same data for every reader, however it is compressed or cut into pieces.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "plugin/foundation/cos/cos_object.h"

namespace modanalysis {

// Unfiltered, or Flate without parameters. On all else some readers disagree.
bool isPlainStream(CosObj stream);

// Whether two plain streams decode to the same bytes. False when one is damaged: other readers may get more
// out of that.
bool haveSameData(CosObj now, CosObj before);

// Whether the two are stored with the same bytes, and are both damaged or both sound.
bool areStoredAlike(CosObj now, CosObj before);

// Whether plain streams, joined, give the content that the signed ones gave, and all are cut between tokens.
// Readers put different things into a cut.
bool isOnlyCutAnew(std::span<const CCosObj> pieces, std::span<const CCosObj> signedPieces);

// What every reader draws for this stream. Nothing when they may differ, or it is no stream.
std::optional<std::string> soundContentOf(CosObj stream);

// Whether readers can decode this image. Only in JPEG 2000 they give up at damage; others must not claim to
// be larger than they can hold.
bool isDecodableImage(CosObj stream);

}  // namespace modanalysis
