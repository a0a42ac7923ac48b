// What a signature handler needs to sign a saved file: reading and digesting it, and writing the real values
// over the placeholders without moving a byte.
#include <algorithm>
#include <string>

#include "host/api/support.h"
#include "plugin/core/exported_tables.h"
#include "plugin/core/guard.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/cos/cos_object.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/mdp/digest/checksum.h"

namespace {

constexpr u16 kReadAndWrite = kFileRead | kFileWrite;

// The host opens files for reading alone. False, and the reason logged, when this access can't be had.
bool ensureAccess(_t_QSFileRec* file, FileMode access, u16 mode) {
  if (hostQuenSupport_FileGetOpenMode(file) & access) return true;
  const i32 code = hostQuenSupport_FileReopen(file, mode);
  if (code) logError(IDS_VERANEERR_HFT, code);
  return !code;
}

i64 VeraneFileGetEOFImpl(_t_QSFileRec* file) {
  return guard([&] { return hostQuenSupport_FileGetEOF(file); }, logAs(IDS_VERANEERR_HFT, i64{0}));
}

void VeraneFileSetPosImpl(_t_QSFileRec* file, i64 position) {
  guard(
      [&] {
        if (ensureAccess(file, kFileRead, kFileRead)) hostQuenSupport_FileSetPos(file, position);
      },
      logAs(IDS_VERANEERR_HFT));
}

i32 VeraneFileReadImpl(_t_QSFileRec* file, void* buffer, i32 count) {
  return guard([&] { return hostQuenSupport_FileRead(file, buffer, count); },
               [](const HostError& error) {
                 logError(IDS_VERANEERR_HFT, error.code);
                 // The file is still arriving: whoever reads it has to come back later.
                 if (error.code == kErrDataNotThere) throw error;
                 return 0;
               });
}

// Answers what was written, 0 when the file can't be written to.
i32 write(_t_QSFileRec* file, i32 position, const void* bytes, i32 count) {
  if (!ensureAccess(file, kFileWrite, kReadAndWrite)) return 0;
  hostQuenSupport_FileSetPos(file, position);
  return hostQuenSupport_FileWrite(file, bytes, count);
}

// Fills the whole placeholder, with blanks behind the text.
i32 writePadded(_t_QSFileRec* file, const _t_VeraneOffsetRec& place, std::string text) {
  text.resize(static_cast<size_t>(place.length), ' ');
  return std::max(write(file, place.offset, text.data(), place.length), 0);
}

i32 VeraneOverwriteIntArrayImpl(_t_QSFileRec* file, const _t_VeraneOffsetRec* place, CosObj array) {
  return guard(
      [&] {
        std::string text = "[";
        for (i32 i = 0; i < CCosArray(array).size(); ++i)
          text += std::to_string(CCosInteger(CCosArray(array).get(i)).value()) + ' ';
        text += ']';
        // One byte has to remain, unlike with strings.
        return std::ssize(text) < place->length ? writePadded(file, *place, text) : 0;
      },
      logAs(IDS_VERANEERR_HFT, 0));
}

void VeraneByteToHexImpl(const u8* bytes, char* text, i32 count) {
  static constexpr char kDigits[] = "0123456789abcdef";
  *text++ = '<';
  for (i32 i = 0; i < count; ++i) {
    *text++ = kDigits[bytes[i] >> 4];
    *text++ = kDigits[bytes[i] & 15];
  }
  *text++ = '>';
  *text = '\0';
}

u8 hexValue(char digit) {
  if (digit >= '0' && digit <= '9') return static_cast<u8>(digit - '0');
  if (digit >= 'a' && digit <= 'f') return static_cast<u8>(digit - 'a' + 10);
  if (digit >= 'A' && digit <= 'F') return static_cast<u8>(digit - 'A' + 10);
  return 0;
}

// The brackets are counted, but not looked at.
void VeraneHexToByteImpl(const char* text, u8* bytes, i32 length) {
  for (i32 i = 0; i < (length - 2) / 2; ++i, text += 2)
    bytes[i] = static_cast<u8>(hexValue(text[1]) << 4 | hexValue(text[2]));
}

i32 VeraneOverwriteHexstringImpl(_t_QSFileRec* file, const _t_VeraneOffsetRec* place, CosObj string) {
  return guard(
      [&] {
        const std::string_view bytes = CCosString(string).value();
        std::string text(2 * bytes.size() + 2, '\0');
        if (std::ssize(text) > place->length) return 0;
        VeraneByteToHexImpl(reinterpret_cast<const u8*>(bytes.data()), text.data(),
                            static_cast<i32>(bytes.size()));
        return writePadded(file, *place, text);
      },
      logAs(IDS_VERANEERR_HFT, 0));
}

i32 VeraneOverwriteBytesImpl(_t_QSFileRec* file, const _t_VeraneOffsetRec* place, const void* bytes) {
  return guard([&] { return write(file, place->offset, bytes, place->length); }, logAs(IDS_VERANEERR_HFT, 0));
}

// Feeds one range to the digest, as far as the file goes, and answers how much that was. It reads through
// the table, where another plug-in may have put its own way to read.
i64 digestRange(_t_QSFileRec* file, i32 start, i32 length, Checksum& checksum) {
  hostVerane_FileSetPos(file, start);
  u8 buffer[4096];
  i32 remaining = length;
  while (remaining > 0) {
    const i32 count = hostVerane_FileRead(file, buffer, std::min<i32>(remaining, sizeof buffer));
    if (count <= 0) break;
    checksum.update(buffer, static_cast<size_t>(count));
    remaining -= count;
  }
  return length - remaining;
}

// A range that reaches beyond the file counts as far as the file goes; after a failure there is no digest.
i64 VeraneMD5ByteRangeImpl(_t_QSFileRec* file, CosObj byteRange, u8* digest) {
  return guard(
      [&]() -> i64 {
        const CCosArray range = byteRange;
        const auto number = [&](i32 i) { return CCosInteger(range.get(i)).value(); };
        if (range.size() % 2) return 0;
        for (i32 i = 0; i < range.size(); ++i)
          if (number(i) < 0) return 0;

        const CVeraneErrorHandler* const errors = gpMain->GetErrorHandler();
        const size_t errorsBefore = errors->NumErrors();
        Checksum checksum(kDigestMD5);
        i64 total = 0;
        for (i32 i = 0; i < range.size(); i += 2) {
          total += digestRange(file, number(i), number(i + 1), checksum);
          // Only the log tells a read that failed from the end of the file.
          if (errors->NumErrors() > errorsBefore) return 0;
        }
        checksum.finish(digest);
        return total;
      },
      logAs(IDS_VERANEERR_HFT, i64{0}));
}

const Selectors selectors{selector<hostVerane_FileGetEOF, VeraneFileGetEOFImpl>(),
                          selector<hostVerane_FileSetPos, VeraneFileSetPosImpl>(),
                          selector<hostVerane_FileRead, VeraneFileReadImpl>(),
                          selector<hostVerane_OverwriteIntArray, VeraneOverwriteIntArrayImpl>(),
                          selector<hostVerane_OverwriteHexstring, VeraneOverwriteHexstringImpl>(),
                          selector<hostVerane_OverwriteBytes, VeraneOverwriteBytesImpl>(),
                          selector<hostVerane_MD5ByteRange, VeraneMD5ByteRangeImpl>(),
                          selector<hostVerane_ByteToHex, VeraneByteToHexImpl>(),
                          selector<hostVerane_HexToByte, VeraneHexToByteImpl>()};

}  // namespace
