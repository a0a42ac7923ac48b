// Encoded strings from one encoding to another, with UTF-16 in between. The host does the converting.
#include "host/api/coretool.h"
#include "host/api/pdmodel.h"
#include "host/api/scriptinterface.h"
#include "host/api/view.h"
#include "plugin/foundation/text/estring.h"
#include "plugin/foundation/text/strings.h"

namespace {

// Conversions go through UTF-16BE: ESHost2UCS leads into it and ESUCS2Host out of it, both by way
// of convert, which lets the host measure before it writes. EStrSetEncoding chooses the path,
// settles empty strings by itself and leaves the 8-bit targets to EStrForceToHost. The functions
// that choose an encoding show the host the units without FE FF and translate between its names
// and ESEncoding. Function tables are fetched on first use; when one can't be had, the string
// stays as it is or the choice falls back to kESHost.
constexpr char kPDFDocEncoding[] = "PDFDocEncoding";
constexpr char kShiftJIS[] = "Shift-JIS";
constexpr u16 kBullet = 0x2022;
constexpr u32 kTwoByteScripts = 32;

// Strings are converted before the plug-in has all its tables, and without the optional one.
bool hold(const TableInfo& table, u32 version) {
  // Once fetched, the pointer is kept. After a failure it is still null, so the next call asks the
  // host again; the version is noted only on success.
  if (!*table.pointer) {
    *table.pointer = hostCore_GetFunctionTable(hostCore_AtomFromString(table.name), version);
    if (*table.pointer) *table.version = version;
  }
  return *table.pointer;
}
bool canConvert() { return hold(kCoreToolTable, 0x50010); }
bool canChoose() { return hold(kQuenScriptInterfaceTable, 0x70000); }

// For UCS-2 strings only: the first two bytes are dropped without a look at them.
std::string_view unitsOf(const _EStrRec* s) { return EStrGetContent(s).substr(2); }

// A new block with zero bytes in front and behind; *length counts only what was converted.
HostBlock<char> convert(const decltype(hostCoreTool_UCSToHost)& conversion, std::string_view from,
                        HostEncoding encoding, size_t front, i32* length, i32* error) {
  const i32 size = static_cast<i32>(from.size());
  // The first call has no buffer and only asks for the size. Three characters of PDFDocEncoding
  // need 6 bytes as units; with 2 in front and 2 behind, the block has 10, and *length is 6. The
  // two zero bytes behind end 8-bit text and UTF-16 alike.
  const i32 room = conversion(from.data(), size, encoding, nullptr, 0, error);
  HostBlock<char> block(static_cast<char*>(QSSureCalloc(front + static_cast<size_t>(room) + 2, 1)));
  *length = conversion(from.data(), size, encoding, block.get() + front, room, error);
  return block;
}

bool fits(std::string_view units, HostEncoding encoding) {
  // A trial without a buffer: the host reports by the error whether a character has no code.
  i32 error = 0;
  hostCoreTool_UCSToHost(units.data(), static_cast<i32>(units.size()), encoding, nullptr, 0, &error);
  return !error;
}

// Reads four bytes, which the caller must make sure are there.
bool isPair(const char* units) {
  return (ucsUnit(units) & 0xFC00) == 0xD800 && (ucsUnit(units + 2) & 0xFC00) == 0xDC00;
}

// Looks for the characters without a code by halves, since there are few of them.
void appendFitting(miBasicString& out, std::string_view units, HostEncoding encoding) {
  // A stretch that fits costs a single call. One missing character among 1,000 units is found in
  // roughly twenty calls instead of a thousand.
  if (fits(units, encoding)) {
    out += units;
  } else if (units.size() <= 2 || (units.size() == 4 && isPair(units.data()))) {
    // One bullet stands for a whole surrogate pair, so the text can become shorter.
    out.append(2, '\0');
    putUCSUnit(out.data() + out.size() - 2, kBullet);
  } else {
    // Six bytes give a half of 2, or of 4 where 2 would cut a surrogate pair. Both parts are
    // shorter than the whole and not empty, so the recursion ends.
    size_t half = units.size() / 4 * 2;
    if (isPair(units.data() + half - 2)) half += 2;
    appendFitting(out, units.substr(0, half), encoding);
    appendFitting(out, units.substr(half), encoding);
  }
}

}  // namespace

_EStrRec* EStrSetEncoding(_EStrRec* s, ESEncoding encoding) {
  if (encoding == s->encoding) return s;
  if (EStrIsNull(s)) {
    // An empty string needs no host. The encodings that are only asked for must be settled here,
    // as they can't stand in a string.
    if (encoding == kESPDFText || encoding == kESBest) encoding = kESPDFDoc;
    const bool isMarked = encoding == kESUCS2 || encoding == kESTwoByte;
    EStrSetBytes(s, nullptr, isMarked ? kESUCS2 : encoding);
    s->encoding = encoding;
    return s;
  }
  // Without the host's table the string keeps its encoding, so a caller that depends on the new
  // one has to check it.
  if (!canConvert()) return s;
  i32 length, error = 0;
  if (encoding == kESUCS2) {
    const HostBlock<char> bytes = ESHost2UCS(s, ConvertEncodingToPtfm(s->encoding), &length, &error);
    EStrSetBytesWithSize(s, bytes.get(), kESUCS2, static_cast<u32>(length));
  } else if (encoding == kESBest) {
    EStrForceToHost(s, EStrGetBestESEEncoding(s));
  } else if (encoding != kESPDFText) {
    EStrForceToHost(s, encoding);
  } else if (s->encoding != kESPDFDoc) {
    // The string is UCS-2 before the attempt and simply stays so when a character doesn't fit;
    // that is how kESPDFText loses nothing. A string in PDFDocEncoding is left as it is.
    EStrSetEncoding(s, kESUCS2);
    const HostBlock<char> bytes = ESUCS2Host(s, kPDFDocEncoding, &length, &error);
    if (!error) EStrSetBytesWithSize(s, bytes.get(), kESPDFDoc, static_cast<u32>(length) - 1);
  }
  return s;
}

void EStrForceToHost(_EStrRec* s, ESEncoding encoding) {
  if (encoding == s->encoding) return;
  // EStrSetEncoding handles UCS-2 without coming back here, so the two don't call each other
  // endlessly.
  EStrSetEncoding(s, kESUCS2);
  const HostEncoding target = ConvertEncodingToPtfm(encoding);
  // Callers mean the Euro sign by this character, which PDFDocEncoding doesn't have.
  if (ConvertPtfmToEncoding(target) == kESPDFDoc)
    for (u32 at = 2; at < s->length; at += 2)
      if (ucsUnit(s->bytes + at) == 0xFF9B) putUCSUnit(s->bytes + at, 0x20AC);
  i32 length, error = 0;
  const HostBlock<char> bytes = ESUCS2Host(s, target, &length, &error);
  // The length from ESUCS2Host counts the zero byte at the end, which isn't content. The error is
  // ignored: what the host put in place of missing characters stays.
  EStrSetBytesWithSize(s, bytes.get(), encoding, static_cast<u32>(length) - 1);
}

void EStrForceToHostR(_EStrRec* s, i32 first, i32 end, HostEncoding encoding) {
  const i32 from = getBytePosForCharIndex(s, first), to = getBytePosForCharIndex(s, end);
  // An index outside gives -1, and then nothing is changed, as for an empty range.
  if (from < 0 || to <= from) return;
  const std::string_view content = EStrGetContent(s);
  // Starts with FE FF and the characters before the range. The parts are views into the string, so
  // the result is gathered apart and stored at the end.
  miBasicString fitting(content.substr(0, static_cast<size_t>(from)));
  appendFitting(fitting, content.substr(static_cast<size_t>(from), static_cast<size_t>(to - from)), encoding);
  fitting += content.substr(static_cast<size_t>(to));
  EStrSetBytesWithSize(s, fitting.data(), kESUCS2, static_cast<u32>(fitting.size()));
}

void EStrSetEncodingWithPDScript(_EStrRec* s, i32 script) {
  EStrSetEncoding(s, kESUCS2);
  if (script == kTwoByteScripts || script == -1) return;
  const HostEncoding encoding = hostQuenView_GetUIEncoding();
  // With bullets in place the conversion below normally succeeds. If the encoding lacks the bullet
  // too, the error is set and the string stays UCS-2.
  EStrForceToHostR(s, 0, EStrGetCharLen(s), encoding);
  i32 length, error = 0;
  const HostBlock<char> bytes = ESUCS2Host(s, encoding, &length, &error);
  if (!error) EStrSetBytesWithSize(s, bytes.get(), kESHost, static_cast<u32>(length) - 1);
}

HostBlock<char> ESUCS2Host(const _EStrRec* s, HostEncoding encoding, i32* length, i32* error) {
  HostBlock<char> bytes = convert(hostCoreTool_UCSToHost, unitsOf(s), encoding, 0, length, error);
  ++*length;
  return bytes;
}

HostBlock<char> ESHost2UCS(const _EStrRec* s, HostEncoding encoding, i32* length, i32* error) {
  HostBlock<char> bytes = convert(hostCoreTool_HostToUCS, EStrGetContent(s), encoding, 2, length, error);
  // Fills the two bytes that convert kept free in front.
  putUCSUnit(bytes.get(), 0xFEFF);
  *length += 2;
  return bytes;
}

ESEncoding EStrGetBestESEEncoding(const _EStrRec* s) {
  // Asks about a copy in UCS-2, since PDFDocEncoding by itself doesn't settle the question. Other
  // 8-bit encodings are their own answer.
  if (s->encoding == kESPDFDoc) return EStrGetBestESEEncoding(EStrCopySetEncodingImpl(s, kESUCS2));
  if (s->encoding != kESUCS2) return s->encoding;
  if (!canChoose()) return kESHost;
  const std::string_view units = unitsOf(s);
  return ConvertPtfmToEncoding(hostCoreTool_BestEncodingForUCS(units.data(), static_cast<i32>(units.size())));
}

ESEncoding EStrGetBestEncodingWithPref(const _EStrRec* s, ESEncoding preferred) {
  if (preferred == kESBest) return EStrGetBestESEEncoding(s);
  if (!canChoose()) return kESHost;
  const CEStr copy = EStrCopySetEncodingImpl(s, kESUCS2);
  const std::string_view units = unitsOf(copy);
  return ConvertPtfmToEncoding(hostQuenScriptInterface_BestEncodingWithPref(
      units.data(), static_cast<i32>(units.size()), ConvertEncodingToPtfm(preferred)));
}

HostEncoding EStrGetBestEncoding(_EStrRec* s) {
  // Changes the caller's string. What isn't kESPDFDoc afterwards is UCS-2, as unitsOf needs it.
  EStrSetEncoding(s, kESPDFText);
  if (s->encoding == kESPDFDoc) return nullptr;
  const std::string_view units = unitsOf(s);
  return hostCoreTool_BestEncodingForUCS(units.data(), static_cast<i32>(units.size()));
}

HostEncoding ConvertEncodingToPtfm(ESEncoding encoding) {
  switch (encoding) {
    case kESHost:
    case kESPlatform:
    case kESOther:
      return hostPDModel_GetHostEncoding();
    case kESJapanese:
      return kShiftJIS;
    default:
      // The way back isn't exact: kESGreek goes out under this name and comes back as kESPDFDoc.
      return kPDFDocEncoding;
  }
}

ESEncoding ConvertPtfmToEncoding(HostEncoding encoding) {
  // A null name matches neither of the two and gives kESHost. Names are compared by content, not
  // by address.
  const std::string_view name = encoding ? encoding : "";
  return name == kPDFDocEncoding ? kESPDFDoc : name == kShiftJIS ? kESJapanese : kESHost;
}

i32 ESEToFontType(ESEncoding encoding) {
  // Indexed by ESEncoding, so its order must follow the enumeration: kESJapanese is 4 and gives 2.
  // kESBest and kESTwoByte lie behind the table and give 0.
  constexpr u8 types[] = {0, 1, 0, 0, 2, 0, 1, 15, 10, 11, 14, 8, 9, 3, 4, 5, 12, 13};
  return encoding < std::size(types) ? types[encoding] : 0;
}

ESEncoding FontTypeToESE(i32 fontType) {
  constexpr ESEncoding encodings[] = {kESUCS2,
                                      kESRoman,
                                      kESJapanese,
                                      kESTraditionalChinese,
                                      kESSimplifiedChinese,
                                      kESKorean,
                                      kESEastEuropean,
                                      kESCyrillic,
                                      kESGreek,
                                      kESTurkish,
                                      kESArabic,
                                      kESHebrew,
                                      kESOther,
                                      kESBaltic,
                                      kESEastEuropean,
                                      kESCyrillic};
  // A negative number becomes a huge one here, so the single comparison covers both ends.
  const auto type = static_cast<size_t>(fontType);
  return type < std::size(encodings) ? encodings[type] : kESHost;
}
