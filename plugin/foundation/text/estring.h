// Strings that know their encoding: growing bytes with an encoding, a language and a country. They are built
// piece by piece, converted, and carried between PDF objects, texts and values.
//
// A string may hold zero bytes; only arguments of type const char* end at one (at 00 00 when they begin
// FE FF). Positions and counts are in characters: 16-bit units in UCS-2, else bytes. Where an operation needs
// two strings in one encoding, it says which one it converts in place. Strings are never null where nothing
// else is said.
#pragma once

#include <initializer_list>
#include <memory>
#include <string_view>

#include "host/api/cos.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/text.h"

enum ESEncoding : u32 {
  kESHost = 0,     // bytes in a host encoding; as a text, that of menus and dialogs
  kESPDFDoc = 1,   // PDFDocEncoding
  kESUCS2 = 2,     // FE FF, then UTF-16BE
  kESPDFText = 3,  // only asked for: kESPDFDoc when every character fits, else kESUCS2
  kESJapanese = 4,
  kESPlatform = 5,
  kESRoman = 6,
  kESCyrillic = 7,
  kESArabic = 8,
  kESHebrew = 9,
  kESEastEuropean = 10,
  kESGreek = 11,
  kESTurkish = 12,
  kESTraditionalChinese = 13,
  kESSimplifiedChinese = 14,
  kESKorean = 15,
  kESOther = 16,
  kESBaltic = 17,
  kESBest = 18,     // only asked for: what the host finds best for the text
  kESTwoByte = 19,  // two bytes a character while it is appended to, cut or replaced in
};

// Made and released by the operations below, held by a CEStr.
struct _EStrRec {
  ESEncoding encoding = kESHost;
  char* bytes = nullptr;  // host memory, at least two zero bytes behind the content
  u32 length = 0;         // FE FF included
  u32 capacity = 0;
  u32 hash = 0;      // 0 until it is asked for
  u16 language = 0;  // two ASCII letters, the first one in the high byte; 0 none
  u16 country = 0;
};

void EStrDelete(_EStrRec* s);
// Wipes the bytes before they are freed. Null is fine, as for EStrDelete.
void EStrDeleteSecure(_EStrRec* s);
// The same, and leaves null in the caller's pointer, which may be null itself.
void EStrDestroy(_EStrRec** s);

// Owns one string or none. Where an _EStrRec* is wanted, a CEStr fits: it lends its string and stays the
// owner.
class CEStr {
 public:
  CEStr() = default;
  // A copy; of null no string.
  explicit CEStr(const _EStrRec* s);
  CEStr(const CEStr& other) : CEStr(other.s_.get()) {}
  CEStr(CEStr&&) = default;
  CEStr& operator=(CEStr other) {
    std::swap(s_, other.s_);
    return *this;
  }
  // Copies into the string that is held; null destroys it.
  CEStr& operator=(const _EStrRec* s);
  // Appends without loss: where the encodings differ, this string becomes UCS-2. An empty one becomes a copy.
  CEStr& operator+=(const CEStr& other);

  // Takes over a string that the caller owns.
  static CEStr own(_EStrRec* s);
  // Hands the string to the caller.
  _EStrRec* release() { return s_.release(); }
  operator _EStrRec*() const { return s_.get(); }
  _EStrRec* operator->() const { return s_.get(); }

 private:
  struct Delete {
    void operator()(_EStrRec* s) const { EStrDelete(s); }
  };
  std::unique_ptr<_EStrRec, Delete> s_;
};

// --- making ---

// A string of these bytes, up to their terminator; null has none. kESPDFText becomes kESUCS2 when they begin
// FE FF, else kESPDFDoc, and so does kESUCS2 when they don't. A language in front of UCS-2 characters becomes
// the string's own.
CEStr EStrNewImpl(const char* bytes, ESEncoding encoding);
// Room for `size` bytes, which the caller fills; FE FF stands there in UCS-2.
CEStr EStrNewSizeImpl(u32 size, ESEncoding encoding);
// All in one, in the encoding of the first that isn't empty. No string when all are empty or null.
CEStr EStrNewFromEStr(std::initializer_list<const _EStrRec*> strings);
CEStr EStrNewFromQSUns16(const char16_t* units);
// Units in machine order; the length is in bytes, and 0 gives the empty string.
CEStr EStrNewFromQSUns16WithLen(const char16_t* units, u32 byteLength);
CEStr EStrNewFromIntImpl(i32 number);
// The plug-in's own text in the user's language.
CEStr EStrNewFromIDImpl(StrIDS id);
// Null gives no string.
CEStr EStrCopyImpl(const _EStrRec* s);
CEStr EStrCopySetEncodingImpl(const _EStrRec* s, ESEncoding encoding);

// --- replacing the content; what answers a string answers its first argument ---

_EStrRec* EStrSetBytes(_EStrRec* s, const char* bytes, ESEncoding encoding);
_EStrRec* EStrSetBytesWithSize(_EStrRec* s, const char* bytes, ESEncoding encoding, u32 size);
// UTF-16BE, or units in machine order, without FE FF. The length is in bytes, 0: up to the zero unit.
_EStrRec* EStrSetUCSBytesWithSize(_EStrRec* s, const char* units, u32 byteLength);
_EStrRec* EStrSetHostEndianUCSBytesWithSize(_EStrRec* s, const char16_t* units, u32 byteLength);
// Null gives null.
_EStrRec* EStrSetBytesFromInt(_EStrRec* s, i32 number);
_EStrRec* EStrSetBytesFromID(_EStrRec* s, StrIDS id);
// At most 4,096 bytes.
_EStrRec* EStrPrintf(_EStrRec* s, const char* format, ...) __attribute__((format(printf, 2, 3)));
// Content, language and country.
void EStrAssign(_EStrRec* to, const _EStrRec* from);
// Cuts the content or makes room behind it, zeroed altogether when asked for.
void EStrSetSize(_EStrRec* s, u32 size, bool zeroFill);
// Makes room for a number of bytes, terminator included, and gives back room that isn't used. Raises
// kErrBadParameter for a negative number.
void EStrCheckImpl(_EStrRec* s, i64 needed);
inline void EStrThisIsTheEncoding(_EStrRec* s, ESEncoding encoding) { s->encoding = encoding; }
// Makes a language in front of UCS-2 characters the string's own.
void EStrCollapseCountryAndLanguageEscapes(_EStrRec* s);

// --- reading ---

inline const char* EStrGetBytes(const _EStrRec* s) { return s->bytes; }
inline u32 EStrGetLen(const _EStrRec* s) { return s->length; }
inline std::string_view EStrGetContent(const _EStrRec* s) { return {s->bytes, s->length}; }
inline ESEncoding EStrGetEncoding(const _EStrRec* s) { return s->encoding; }
inline u16 EStrGetLanguage(const _EStrRec* s) { return s->language; }
inline u16 EStrGetCountry(const _EStrRec* s) { return s->country; }
i32 EStrGetCharLen(const _EStrRec* s);
// Whether it has no characters.
bool EStrIsNull(const _EStrRec* s);
// 0 outside the string. A byte keeps its sign: 0xE9 gives 0xFFE9.
u16 EStrCharAt(const _EStrRec* s, i32 index);
// Where a character stands among the bytes; the end counts, anything else outside is -1.
i32 getBytePosForCharIndex(const _EStrRec* s, i32 index);
// 0 when fewer than two bytes remain.
u16 ReadOneUniChar(const char* bytes, i32 remaining);
// Of the content; computed once.
u32 EStrHash(_EStrRec* s);
// Bob Jenkins' hash of 1996, of any bytes.
u32 hash(std::string_view bytes, u32 initial);

// --- appending ---

// As the bytes are, without conversion; FE FF in front is dropped. Null is empty.
void EStrCat(_EStrRec* s, const char* bytes);
// Exactly these bytes.
void EStrCatWithSize(_EStrRec* s, const char* bytes, u32 size);
// Each converted to the encoding of `s`; null is empty.
_EStrRec* EStrCatEStr(_EStrRec* s, std::initializer_list<const _EStrRec*> others);
// A byte, or a unit in UCS-2.
void EStrCatChar(_EStrRec* s, u16 character);
// In front, in the encoding of `s`. The string takes the language of the bytes.
void EStrPrepend(_EStrRec* s, const char* bytes);

// --- texts and PDF objects ---

// With language and country. Null is empty.
CQSText QSTextFromEStr(const _EStrRec* s);
// kESPDFDoc when every character fits, else kESUCS2.
CEStr EStrNewFromQSText(const _t_QSTextRec* text);

// What a null, a number, a boolean, a name or a string says, or the data of a stream; "<<dict>>" or "[array]"
// for the others. UCS-2 when it begins FE FF.
CEStr EStrNewFromCosObjImpl(CosObj object);
void EStrSetBytesFromCosObj(_EStrRec* s, CosObj object);
// A PDF text string: PDFDocEncoding when every character fits, else UTF-16BE with the language in front.
CosObj EStrNewCosString(const _EStrRec* s, _t_CosDoc* document, HostBool indirect = 0);
// Puts such a string into a dictionary. Nothing for a null string or kNoAtom; raises error 2 for anything but
// a dictionary.
void EStrCosDictPut(CosObj dictionary, Atom key, const _EStrRec* s);
// No string when there is no PDF string under the key, or when it can't be read.
CEStr EStrCosDictGet(CosObj dictionary, Atom key);

// --- encodings ---

// Converts in place. What an 8-bit encoding lacks becomes a bullet or "?"; kESPDFText loses nothing.
_EStrRec* EStrSetEncoding(_EStrRec* s, ESEncoding encoding);
// To an 8-bit encoding.
void EStrForceToHost(_EStrRec* s, ESEncoding encoding);
// Puts a bullet in place of each character from `first` up to `end` that the encoding lacks. For UCS-2.
void EStrForceToHostR(_EStrRec* s, i32 first, i32 end, HostEncoding encoding);
// Converts to the encoding of menus and dialogs, with bullets for what it lacks; for the script codes 32 and
// -1 to kESUCS2.
void EStrSetEncodingWithPDScript(_EStrRec* s, i32 script);

// Conversions into a new block that ends with a zero byte, which *length counts. *error is 0, or 3 when some
// characters were replaced.
HostBlock<char> ESUCS2Host(const _EStrRec* s, HostEncoding encoding, i32* length, i32* error);
// FE FF in front and 00 00 behind; *length counts only the former.
HostBlock<char> ESHost2UCS(const _EStrRec* s, HostEncoding encoding, i32* length, i32* error);

// The encoding that the host finds best for the characters; kESHost when it has no opinion.
ESEncoding EStrGetBestESEEncoding(const _EStrRec* s);
// The preferred one when every character fits.
ESEncoding EStrGetBestEncodingWithPref(const _EStrRec* s, ESEncoding preferred);
// Converts to kESPDFText. Null when PDFDocEncoding does, else the host encoding that is best.
HostEncoding EStrGetBestEncoding(_EStrRec* s);

HostEncoding ConvertEncodingToPtfm(ESEncoding encoding);
// kESHost for an encoding without a code of its own.
ESEncoding ConvertPtfmToEncoding(HostEncoding encoding);
// The numbers by which fonts tell their encodings; 0 and kESHost for what isn't known.
i32 ESEToFontType(ESEncoding encoding);
ESEncoding FontTypeToESE(i32 fontType);
inline bool IsUIRTL() { return false; }

// --- cutting ---

// From this character on; nothing when there is none.
void EStrCharTrunc(_EStrRec* s, i32 index);
// Keeps this number of characters.
_EStrRec* EStrTrunc(_EStrRec* s, i32 count);
// Removes this number of characters in front.
void EStrTruncFront(_EStrRec* s, i32 count);
void EStrRemoveCharAt(_EStrRec* s, i32 index);
// White space at both ends, and everywhere.
void EStrStrip(_EStrRec* s);
void EStrStripAll(_EStrRec* s);
void EStrStripChar(_EStrRec* s, u16 character);

// --- replacing and inserting ---

// `to` becomes the part of `from`; a count of -1 means to the end.
void EStrSubstr(_EStrRec* to, const _EStrRec* from, i32 start, i32 count);
// Every occurrence. Converts the pattern and the replacement to the encoding of `s`.
void EStrReplace(_EStrRec* s, _EStrRec* pattern, _EStrRec* replacement);
// The characters from `from` up to `to`. Converts the replacement. The string loses its language.
void EStrReplaceByIndex(_EStrRec* s, _EStrRec* replacement, i32 from, i32 to);
void EStrReplaceChar(_EStrRec* s, u16 character, i32 index);
// At the end when the index lies behind it; nothing for a negative one.
void EStrInsertChar(_EStrRec* s, u16 character, i32 index);
// "0" to "9" become the digits of the script with this zero; the string is UCS-2 then.
void EStrReplaceDigits(_EStrRec* s, u32 zero);
// To ASCII for XML: other characters, "<", ">", "&" and "/" become references.
void EStrIffyCharsToCharEntities(_EStrRec* s);
// Swaps the bytes of every unit, FE FF included.
void EStrFlipBytes(_EStrRec* s);
void swapEStrs(_EStrRec* a, _EStrRec* b);

// --- searching; -1 when there is none ---

i32 EStrIndexOf(const _EStrRec* s, u16 character, bool forward = true);
// Backwards from behind the end means from the last character.
i32 EStrIndexOfStartAt(const _EStrRec* s, u16 character, i32 start, bool forward = true);
// Converts `text`, which may be null, to the encoding of `s`.
i32 EStrFindStr(const _EStrRec* s, _EStrRec* text, i32 start = 0);
// From the last occurrence to the end, for 8-bit strings of one encoding; else no string.
CEStr EStrrStr(const _EStrRec* s, const _EStrRec* text);
// Stores what stands between two texts from `start` on and answers where the second one ends; -1 when `open`
// isn't there. Null or absent, `open` means the start and `close` the end. Converts both.
i32 EStrSnarf(const _EStrRec* s, _EStrRec* open, _EStrRec* close, i32 start, _EStrRec* out);

// --- splitting; converts the delimiters, each character of which is one ---

// Several delimiters that follow one another count as one, up to as many as are given: ", " splits "a, b" in
// two, "," splits "a,,b" in three. A count of 0 means all pieces, without an empty one at the end; else the
// last piece holds the rest, and empty ones make up the number.
miVector<CEStr> EStrSplitNum(const _EStrRec* s, _EStrRec* delimiters, i32 count);
miVector<CEStr> EStrSplit(const _EStrRec* s, _EStrRec* delimiters);
// Each piece keeps its delimiter at the end.
miVector<CEStr> EStrSplitKeep(const _EStrRec* s, _EStrRec* delimiters);

// --- comparing: -1, 0 or 1 where nothing else is said ---

// By characters, whatever the encodings.
i32 EStrCmp(const _EStrRec* a, const _EStrRec* b);
i32 EStrICmp(const _EStrRec* a, const _EStrRec* b);
// Strings of different encodings differ.
i32 EStrCmpStrict(const _EStrRec* a, const _EStrRec* b);
// In the encoding, or the best one for strings that don't fit in it. The difference of the two encodings that
// result; strings that share one are equal, since the platform has no order of its own.
i32 EStrLexicalCmp(const _EStrRec* a, const _EStrRec* b, ESEncoding encoding);
inline i32 ComparePtfmString(const char*, const char*, HostEncoding) { return 0; }

// The order of keys: numbers (digits in PDFDocEncoding) first, by value, then by encoding and characters.
bool EStrLessNumbersFirst(const _EStrRec* a, const _EStrRec* b);
// For containers with CEStr keys; a lookup takes a borrowed string too. No string comes first.
struct CEStrLessNumbersFirst {
  using is_transparent = void;
  bool operator()(const _EStrRec* a, const _EStrRec* b) const {
    return a && b ? EStrLessNumbersFirst(a, b) : !a && b;
  }
};
