#include "plugin/modanalysis/objects/stream_data.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <vector>

#include "plugin/modanalysis/objects/content_tokens.h"
#include "plugin/modanalysis/objects/reading.h"

namespace modanalysis {
namespace {

LAZY_ATOM(Colors, "Colors")
LAZY_ATOM(Columns, "Columns")
LAZY_ATOM(Crypt, "Crypt")
LAZY_ATOM(Predictor, "Predictor")

constexpr std::string_view kFiltersOfContent[] = {"FlateDecode", "LZWDecode", "ASCIIHexDecode",
                                                  "ASCII85Decode", "RunLengthDecode"};

bool areEqual(CQSStm now, CQSStm before) {
  if (!now || !before) return false;
  constexpr i32 kPiece = 4096;
  for (std::array<char, kPiece> a, b;;) {
    const i32 count = now.read(a.data(), 1, kPiece);
    if (count != before.read(b.data(), 1, kPiece) || !std::equal(a.data(), a.data() + count, b.data()))
      return false;
    if (count == 0) return true;
  }
}

// Some readers take them for /Filter and /DecodeParms.
bool hasShortKeys(CosObj stream) { return has(stream, F_K) || has(stream, DP_K); }

bool hasParameters(CosObj stream) {
  return !std::ranges::all_of(oneOrMany(entryOf(stream, DecodeParms_K)), isNull) || hasShortKeys(stream);
}

// None that matter. Where the last row of a predictor is cut short, readers get different data.
bool areParametersIdle(CosObj stream) {
  const auto isIdle = [](Atom key, CCosInteger value) {
    constexpr i32 kNoPredictor = 1;
    return value.getType() == kCosInteger &&
           (key == Predictor_K ? value.value() == kNoPredictor
                               : key == Columns_K || key == Colors_K || key == BitsPerComponent_K);
  };
  return !hasShortKeys(stream) &&
         std::ranges::all_of(oneOrMany(entryOf(stream, DecodeParms_K)), [&](CCosDict parameters) {
           return isNull(parameters) || (isDict(parameters) && parameters.forEach(isIdle));
         });
}

// Readers disagree on whether these are encrypted.
bool isDecryptedBySome(CosObj stream) {
  const Atom type = nameOf(entryOf(stream, Type_K));
  return type == Metadata_K || type == XRef_K;
}

bool hasOnlyData(CCosDict stream) {
  return stream.forEach([](Atom key, CCosObj) { return key == Length_K || key == Filter_K; });
}

// Where the pieces begin in what they give together, in order.
using Cuts = std::vector<size_t>;

std::optional<std::string> joined(std::span<const CCosObj> pieces, Cuts& cuts) {
  std::string content;
  for (const CCosObj piece : pieces) {
    const std::optional<std::string> data = isPlainStream(piece) ? soundContentOf(piece) : std::nullopt;
    if (!data) return std::nullopt;
    cuts.push_back(content.size());
    content += *data;
  }
  return content;
}

bool haveAny(const Cuts& cuts, size_t from, size_t to) {
  const auto cut = std::ranges::lower_bound(cuts, from);
  return cut != cuts.end() && *cut < to;
}

// None may be inside a token. Nor may a new one part an operator from what it takes: PDFium takes a piece
// that holds nothing for an operator, and Ghostscript forgets all at the end of one without a last block.
bool areHarmless(const Cuts& cuts, const Cuts& signedCuts, std::string_view content) {
  Cuts added;
  std::ranges::set_difference(cuts, signedCuts, std::back_inserter(added));
  ContentTokens tokens(content);
  size_t end = 0;  // of the last token
  bool isBehindOperator = true;
  for (ContentToken token = tokens.next(); token.kind != ContentToken::kEnd; token = tokens.next()) {
    const auto start = static_cast<size_t>(token.text.data() - content.data());
    if (!isBehindOperator && haveAny(added, end, start + 1)) return false;
    end = start + token.text.size();
    if (haveAny(cuts, start + 1, end) || haveAny(signedCuts, start + 1, end)) return false;
    if (token.kind != ContentToken::kComment)
      isBehindOperator = token.kind == ContentToken::kOperator || token.kind == ContentToken::kImage;
  }
  return true;
}

// pdf-lib saves the state before a page to which it adds something, even a comment, and restores it behind.
std::span<const CCosObj> withoutFrames(std::span<const CCosObj> pieces, size_t signedCount) {
  while (pieces.size() > signedCount + 1 && soundContentOf(pieces.front()) == "q\n" &&
         soundContentOf(pieces.back()) == "Q\n")
    pieces = pieces.subspan(1, pieces.size() - 2);
  return pieces;
}

// Else it would take back in a frame what it can't without one.
bool restoresOnlyWhatItSaved(std::string_view content) {
  ContentTokens tokens(content);
  size_t saved = 0;
  for (ContentToken token = tokens.next(); token.kind != ContentToken::kEnd; token = tokens.next()) {
    if (token.kind == ContentToken::kUnclear || (token.text == "Q" && saved == 0)) return false;
    saved += token.text == "q";
    saved -= token.text == "Q";
  }
  return true;
}

}  // namespace

CQSStm openData(CosObj stream, ReadMode mode) {
  if (!isStream(stream)) return {};
  return guard([&] { return CQSStm(hostCos_StreamOpen(stream, static_cast<i32>(mode))); },
               [](const HostError& error) {
                 if (error.code != kErrFailed) throw error;
                 return CQSStm();
               });
}

std::vector<CCosObj> filtersOf(CosObj stream) { return oneOrMany(entryOf(stream, Filter_K)); }

bool isPlainStream(CosObj stream) {
  const std::vector<CCosObj> filters = filtersOf(stream);
  return isStream(stream) && !hasParameters(stream) &&
         (filters.empty() || (filters.size() == 1 && isName(filters.front(), FlateDecode_K)));
}

bool haveSameData(CosObj now, CosObj before) {
  return areEqual(openData(now, ReadMode::kSurelyDecoded), openData(before, ReadMode::kSurelyDecoded));
}

bool areStoredAlike(CosObj now, CosObj before) {
  // We see the bytes behind /Crypt only decrypted, and some readers only as they are.
  if (std::ranges::any_of(filtersOf(now), [](CCosObj filter) { return isName(filter, Crypt_K); }))
    return false;
  return areEqual(openData(now, ReadMode::kStored), openData(before, ReadMode::kStored)) &&
         !openData(now, ReadMode::kSurelyDecoded) == !openData(before, ReadMode::kSurelyDecoded);
}

bool isOnlyCutAnew(std::span<const CCosObj> pieces, std::span<const CCosObj> signedPieces) {
  if (!std::ranges::all_of(pieces, [](CCosObj piece) { return isStream(piece) && hasOnlyData(piece); }))
    return false;
  const std::span<const CCosObj> framed = withoutFrames(pieces, signedPieces.size());
  Cuts cuts, signedCuts;
  const std::optional<std::string> content = joined(framed, cuts);
  return content && content == joined(signedPieces, signedCuts) && areHarmless(cuts, signedCuts, *content) &&
         (framed.size() == pieces.size() || restoresOnlyWhatItSaved(*content));
}

std::optional<std::string> soundContentOf(CosObj stream) {
  const auto isUndone = [](CCosObj filter) {
    return nameOf(filter) != kNoAtom &&
           std::ranges::count(kFiltersOfContent, hostCore_AtomGetString(nameOf(filter))) > 0;
  };
  if (!areParametersIdle(stream) || isDecryptedBySome(stream) ||
      !std::ranges::all_of(filtersOf(stream), isUndone))
    return std::nullopt;
  const CQSStm data = openData(stream, ReadMode::kSurelyDecoded);
  return data ? std::optional<std::string>(restOf(data)) : std::nullopt;
}

}  // namespace modanalysis
