#include "plugin/modanalysis/objects/stream_data.h"

#include <algorithm>
#include <array>

#include "plugin/modanalysis/objects/reading.h"

namespace modanalysis {
namespace {

enum ReadMode : i32 { kStored = 1, kSurelyDecoded = 4 };

constexpr std::string_view kUndoneFilters[] = {"FlateDecode",     "Fl",  "LZWDecode",     "LZW",
                                               "ASCIIHexDecode",  "AHx", "ASCII85Decode", "A85",
                                               "RunLengthDecode", "RL",  "Crypt"};

// None for what is damaged or no stream.
CQSStm open(CosObj stream, ReadMode mode) {
  if (!isStream(stream)) return {};
  return guard([&] { return CQSStm(hostCos_StreamOpen(stream, mode)); },
               [](const HostError& error) {
                 if (error.code != kErrFailed) throw error;
                 return CQSStm();
               });
}

class JoinedData {
 public:
  JoinedData(std::span<const CCosObj> streams, ReadMode mode) : m_rest(streams), m_mode(mode) {}

  // The bytes that come next; none at the end.
  std::string_view peek() {
    while (m_piece.empty() && !m_isDamaged) {
      m_piece = {m_buffer.data(), static_cast<size_t>(m_stream.read(m_buffer.data(), 1, kPiece))};
      if (!m_piece.empty() || m_rest.empty()) break;
      m_stream = open(m_rest.front(), m_mode);
      m_rest = m_rest.subspan(1);
      m_isDamaged = !m_stream;
      m_isAtCut = true;
    }
    return m_piece;
  }
  void skip(size_t count) {
    m_piece.remove_prefix(count);
    m_isAtCut = false;
  }
  bool isAtCut() const { return m_isAtCut; }
  bool isDamaged() const { return m_isDamaged; }

 private:
  static constexpr i32 kPiece = 4096;

  std::span<const CCosObj> m_rest;
  const ReadMode m_mode;
  CQSStm m_stream;
  std::array<char, kPiece> m_buffer = {};
  std::string_view m_piece;
  bool m_isAtCut = false, m_isDamaged = false;
};

// Follows page content far enough to tell where it can be cut.
class CutFinder {
 public:
  void pass(std::string_view text) {
    if (const size_t last = text.find_last_of("%\r\n"); last != text.npos)
      m_mayBeInComment = text[last] == '%';
    m_last = text.back();
  }
  bool canCutBefore(char next) const {
    if (m_mayBeInComment) return next == '\r' || next == '\n';
    const bool isDoubleBracket = m_last == next && (next == '<' || next == '>');
    return m_last != '/' && !isDoubleBracket && (endsWord(m_last) || endsWord(next));
  }

 private:
  static bool endsWord(char c) {
    return c == '\0' || std::string_view(" \t\r\n\f()<>[]/%").find(c) != std::string_view::npos;
  }

  char m_last = '\n';
  bool m_mayBeInComment = false;
};

bool areEqual(JoinedData&& now, JoinedData&& before) {
  for (CutFinder cuts;;) {
    const std::string_view a = now.peek(), b = before.peek();
    const size_t count = std::min(a.size(), b.size());
    if (count == 0) return a == b && !now.isDamaged() && !before.isDamaged();
    if (a.substr(0, count) != b.substr(0, count)) return false;
    if (now.isAtCut() != before.isAtCut() && !cuts.canCutBefore(a.front())) return false;
    cuts.pass(a.substr(0, count));
    now.skip(count);
    before.skip(count);
  }
}

}  // namespace

bool haveSameData(std::span<const CCosObj> now, std::span<const CCosObj> before) {
  return areEqual({now, kSurelyDecoded}, {before, kSurelyDecoded});
}

bool areStoredAlike(CosObj now, CosObj before) {
  const CCosObj a[] = {now}, b[] = {before};
  return areEqual({a, kStored}, {b, kStored}) && !open(now, kSurelyDecoded) == !open(before, kSurelyDecoded);
}

std::vector<CCosObj> remainingFilters(CosObj stream) {
  const std::vector<CCosObj> filters = oneOrMany(entryOf(stream, Filter_K));
  const std::vector<CCosObj> parameters = oneOrMany(entryOf(stream, DecodeParms_K));
  const auto isUndone = [](CCosObj filter) {
    return nameOf(filter) != kNoAtom &&
           std::ranges::find(kUndoneFilters, hostCore_AtomGetString(nameOf(filter))) !=
               std::end(kUndoneFilters);
  };
  std::vector<CCosObj> remaining;
  for (size_t i = 0; i < filters.size(); ++i) {
    if (remaining.empty() && isUndone(filters[i])) continue;
    remaining.push_back(filters[i]);
    remaining.push_back(i < parameters.size() ? parameters[i] : CCosObj());
  }
  return remaining;
}

bool isSoundContent(CosObj stream) {
  return isPlainlyEncoded(stream) && remainingFilters(stream).empty() && open(stream, kSurelyDecoded);
}

// Some readers take /F and /DP for short forms of the two.
bool isPlainlyEncoded(CosObj stream) { return !has(stream, F_K) && !has(stream, DP_K); }

}  // namespace modanalysis
