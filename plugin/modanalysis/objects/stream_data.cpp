#include "plugin/modanalysis/objects/stream_data.h"

#include <algorithm>
#include <array>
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
    constexpr i32 kNoPredictor = 1, kMost = 1 << 16;  // PDFium unpacks nothing for longer rows
    return value.getType() == kCosInteger && value.value() > 0 && value.value() <= kMost &&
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

// Of a piece of a page's content. Nothing when it says anything else, or readers may differ.
std::optional<std::string> plainDataOf(CosObj piece) {
  return isPlainStream(piece) && hasOnlyData(piece) ? soundContentOf(piece) : std::nullopt;
}

// Where the pieces begin in what they give together, in order.
using Cuts = std::vector<size_t>;

std::optional<std::string> joined(std::span<const CCosObj> pieces, Cuts& cuts) {
  std::string content;
  for (const CCosObj piece : pieces) {
    const std::optional<std::string> data = plainDataOf(piece);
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

// None may be inside a token. Nor may a new one part an operator from what it takes, or leave a piece that
// holds nothing: PDFium takes that for an operator, and Ghostscript forgets all at the end of one without a
// last block.
bool areHarmless(const Cuts& cuts, const Cuts& signedCuts, std::string_view content) {
  if (std::ranges::adjacent_find(cuts) != cuts.end() || cuts.back() == content.size()) return false;
  ContentTokens tokens(content);
  size_t end = 0;  // of the last token
  bool isBehindOperator = true;
  for (ContentToken token = tokens.next(); token.kind != ContentToken::kEnd; token = tokens.next()) {
    const auto start = static_cast<size_t>(token.text.data() - content.data());
    if (!isBehindOperator && haveAny(cuts, end, start + 1)) return false;
    end = start + token.text.size();
    if (haveAny(cuts, start + 1, end) || haveAny(signedCuts, start + 1, end)) return false;
    if (token.kind != ContentToken::kComment)
      isBehindOperator = token.kind == ContentToken::kOperator || token.kind == ContentToken::kImage;
  }
  return true;
}

// Else it would take back in a frame what it can't without one. Where a token is cut, readers see different
// ones.
bool restoresOnlyWhatItSaved(std::string_view content, const Cuts& cuts) {
  ContentTokens tokens(content);
  size_t saved = 0;
  for (ContentToken token = tokens.next(); token.kind != ContentToken::kEnd; token = tokens.next()) {
    const auto start = static_cast<size_t>(token.text.data() - content.data());
    if (token.kind == ContentToken::kUnclear || (token.text == "Q" && saved == 0) ||
        haveAny(cuts, start + 1, start + token.text.size()))
      return false;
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

bool isDeflatedAtMost(CosObj stream) {
  const std::vector<CCosObj> filters = filtersOf(stream);
  return isStream(stream) &&
         (filters.empty() || (filters.size() == 1 && isName(filters.front(), FlateDecode_K)));
}

bool isPlainStream(CosObj stream) { return isDeflatedAtMost(stream) && !hasParameters(stream); }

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

std::optional<std::span<const CCosObj>> withoutFrames(std::span<const CCosObj> pieces, size_t signedCount) {
  constexpr size_t kMostFrames = 100;  // MuPDF gives up at some thousands
  std::span<const CCosObj> framed = pieces;
  for (size_t i = 0; i < kMostFrames && framed.size() >= signedCount + 2; ++i) {
    if (plainDataOf(framed.front()) != "q\n" || plainDataOf(framed.back()) != "Q\n") break;
    framed = framed.subspan(1, framed.size() - 2);
  }
  if (framed.size() == pieces.size()) return pieces;
  Cuts cuts;
  const std::optional<std::string> content = joined(framed, cuts);
  return content && restoresOnlyWhatItSaved(*content, cuts) ? std::optional(framed) : std::nullopt;
}

bool isOnlyCutAnew(std::span<const CCosObj> pieces, std::span<const CCosObj> signedPieces) {
  Cuts cuts, signedCuts;
  const std::optional<std::string> content = joined(pieces, cuts);
  return content && content == joined(signedPieces, signedCuts) &&
         (content->empty() || areHarmless(cuts, signedCuts, *content));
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
