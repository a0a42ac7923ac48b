// When streams hold the same data for every reader, however it is compressed or cut into pieces.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "plugin/foundation/cos/cos_object.h"

namespace modanalysis {

// How much of its filters is undone.
enum class ReadMode : i32 { kStored = 1, kUnpacked = 2, kSurelyDecoded = 4, kDecodedImage = 5 };
// Nothing for what is damaged or no stream.
CQSStm openData(CosObj stream, ReadMode mode);
std::vector<CCosObj> filtersOf(CosObj stream);

// Whether it has no other filter than Flate.
bool isDeflatedAtMost(CosObj stream);
// The same without parameters. On all else some readers disagree.
bool isPlainStream(CosObj stream);

// Whether two plain streams decode to the same bytes. False when one is damaged: other readers may get more
// out of that.
bool haveSameData(CosObj now, CosObj before);

// Whether the two are stored with the same bytes, and are both damaged or both sound.
bool areStoredAlike(CosObj now, CosObj before);

// pdf-lib saves the state before a page to which it adds something, even a comment, and restores it behind.
// The pieces of content between; nothing where that could matter.
std::optional<std::span<const CCosObj>> withoutFrames(std::span<const CCosObj> pieces, size_t signedCount);

// Whether plain streams, joined, give the content that the signed ones gave, and are cut only behind
// operators.
bool isOnlyCutAnew(std::span<const CCosObj> pieces, std::span<const CCosObj> signedPieces);

// What every reader draws for this stream. Nothing when they may differ, or it is no stream.
std::optional<std::string> soundContentOf(CosObj stream);

}  // namespace modanalysis
