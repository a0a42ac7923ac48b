/*
 * Finds and reads the parts of a file that a signature covers, before and behind its gap.
 * findSignedBytes() goes from the cheap checks to the dear ones: the numbers of /ByteRange, then
 * the end of the revision, then the text in the gap. What doesn't fit gives nothing, and what
 * can't be read or told throws. readSignedBytes() and sha256() take their bounds as given, without
 * these checks.
 */
#include "handler/signed_bytes.h"

#include <algorithm>
#include <vector>

#include "handler/host_values.h"
#include "handler/refusal.h"
#include "host/api/pdmodel.h"
#include "host/api/verane.h"

namespace {

// 256 KiB. Also the extra room that findSignedBytes() allows in the gap.
constexpr i64 kPiece = 1 << 18;

void read(_t_QSFileRec* file, i64 from, i64 to, const std::function<void(const void*, size_t)>& take) {
  std::vector<char> piece(static_cast<size_t>(std::clamp<i64>(to - from, 0, kPiece)));
  // Set only once, so take must not move the position in the same file.
  hostVerane_FileSetPos(file, from);
  while (from < to) {
    const i32 count = hostVerane_FileRead(file, piece.data(), static_cast<i32>(std::min(to - from, kPiece)));
    // Fewer bytes than asked for are fine, and the loop goes on behind them. None at all means
    // that the range can't be filled.
    if (count <= 0) throw Refusal{"The document's file can't be read."};
    take(piece.data(), static_cast<size_t>(count));
    from += count;
  }
}

bool isBlank(char c) { return c == '\0' || c == '\t' || c == '\n' || c == '\f' || c == '\r' || c == ' '; }

// Whether the text is this string in hexadecimal, and nothing behind it.
bool isHexString(std::string text, std::string_view bytes) {
  std::erase_if(text, isBlank);
  // Looked for behind the '<', the first character that is no digit has to be the closing '>'.
  const size_t end = text.find_first_not_of("0123456789abcdefABCDEF", 1);
  if (!text.starts_with('<') || !text.ends_with('>') || end != text.size() - 1) return false;
  // A missing last digit counts as 0: <ABC> becomes <ABC0>, 6 characters, so 6 / 2 - 1 = 2 bytes.
  if (text.size() % 2) text.insert(text.size() - 1, 1, '0');
  std::string written(text.size() / 2 - 1, '\0');
  hostVerane_HexToByte(text.data(), reinterpret_cast<u8*>(written.data()), static_cast<i32>(text.size()));
  return written == bytes;
}

std::string textOf(_t_QSFileRec* file, i64 from, i64 to) {
  std::string text;
  read(file, from, to,
       [&](const void* piece, size_t size) { text.append(static_cast<const char*>(piece), size); });
  return text;
}

// White space behind the end-of-file mark belongs to the revision. Whether its cross-references are sound is
// for the host to say.
bool isRevisionEnd(_t_QSFileRec* file, i64 end) {
  constexpr i64 kMostSpace = 1024;
  std::string text = textOf(file, std::max<i64>(0, end - kMostSpace), end);
  while (!text.empty() && isBlank(text.back())) text.pop_back();
  return text.ends_with("%%EOF");
}

// The host reads what doesn't fit in 32 bits as a real. In a file that long it may well be right.
bool isBeyondIntegers(CosObj number, i64 fileLength) {
  return fileLength > INT32_MAX && hostCos_ObjGetType(number) == kCosReal &&
         hostCos_IntegerValue(number) == INT32_MAX;
}

}  // namespace

void readSignedBytes(_t_QSFileRec* file, const SignedBytes& bytes,
                     const std::function<void(const void*, size_t)>& take) {
  read(file, 0, bytes.gap, take);
  read(file, bytes.afterGap, bytes.end, take);
}

Digest sha256(_t_QSFileRec* file, const SignedBytes& bytes) {
  Sha256 digest;
  readSignedBytes(file, bytes, [&](const void* piece, size_t size) { digest.update(piece, size); });
  return digest.finish();
}

std::optional<SignedBytes> findSignedBytes(_t_PDDoc* document, CosObj signature) {
  const CosObj range = entryOf(signature, "ByteRange", kCosArray);
  _t_QSFileRec* const file = hostPDModel_DocGetFile(document);
  const i64 length = hostVerane_FileGetEOF(file);
  i64 numbers[4];
  if (hostCos_ArrayLength(range) != std::ssize(numbers)) return {};
  for (i32 i = 0; i < std::ssize(numbers); ++i) {
    const CosObj number = hostCos_ArrayGet(range, i);
    // Asked before the type, or such a number would pass for a malformed range.
    if (isBeyondIntegers(number, length))
      throw Refusal{"Signatures of files of 2 GiB or more aren't checked."};
    if (hostCos_ObjGetType(number) != kCosInteger) return {};
    numbers[i] = hostCos_IntegerValue(number);
  }
  // [0 1000 9000 500] gives a gap from 1000 to 9000 and the end 9500.
  const SignedBytes bytes{numbers[1], numbers[2], numbers[2] + numbers[3]};
  if (numbers[0] != 0 || bytes.gap < 0 || bytes.afterGap <= bytes.gap || numbers[3] < 0 || bytes.end > length)
    return {};
  // A signature may cover an older revision, with later ones behind it.
  if (bytes.end != length && !isRevisionEnd(file, bytes.end)) return {};

  const std::string_view contents = bytesOf(entryOf(signature, "Contents", kCosString));
  const i64 gapSize = bytes.afterGap - bytes.gap;
  // Keeps a huge gap from being read into memory. Hexadecimal takes two characters a byte; for
  // 8000 bytes up to 4 * 8000 + 262144 = 294144 are allowed.
  if (gapSize > 4 * std::ssize(contents) + kPiece) return {};
  if (!isHexString(textOf(file, bytes.gap, bytes.afterGap), contents)) return {};
  return bytes;
}
