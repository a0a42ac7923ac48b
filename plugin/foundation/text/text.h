// Texts that people read. The host keeps them, as UTF-16 with a language and a country; CQSText owns one and
// takes it to and from the byte forms that files, scripts and windows want.
#pragma once

#include <compare>
#include <concepts>
#include <memory>
#include <optional>
#include <string_view>

#include "host/api/cos.h"
#include "host/api/extra.h"
#include "plugin/foundation/base/memory.h"

// Ids of the plug-in's own texts.
enum StrIDS : i16;

// Holds a host text or none; none reads as an empty text. Errors of the host pass through every operation.
// Where a _t_QSTextRec* is wanted, a CQSText fits: it lends its text and stays the owner.
class CQSText {
 public:
  // The byte forms. Some need to know more, which is their Format.
  enum encodingType : i32 {
    kPDFText = 0,        // PDFDocEncoding, or FE FF and UTF-16BE, with the language in front
    kScript = 1,         // bytes of a host script; its code
    kEncoded = 2,        // bytes in a host encoding; the encoding
    kPlatform = 3,       // bytes in the platform encoding
    kUserInterface = 4,  // bytes in the encoding of menus and dialogs
    kUnicode = 5,        // 0 UTF-16BE, 1 UTF-16 in machine order, 2 UTF-8
    kUCS = 6,            // FE FF, UTF-16BE and 00 00; for copies that are read
  };
  struct Format {
    Format(i32 code) : code(code) {}
    Format(HostEncoding encoding) : encoding(encoding) {}
    i32 code = 0;
    HostEncoding encoding = nullptr;
  };
  // What is taken where no format is given: for kEncoded the encoding of menus and dialogs, for kUnicode 1.
  static Format getDefaultFormat(encodingType type);

  // --- making ---

  // An empty text.
  CQSText() : m_text(hostQSExtra_TextNew()) {}
  // A copy; of null no text.
  explicit CQSText(const _t_QSTextRec* text) : m_text(hostQSExtra_TextDup(text)) {}
  // The number in decimal digits.
  explicit CQSText(u32 number) : m_text(hostQSExtra_TextFromUns32(number)) {}
  explicit CQSText(char character);
  // What a PDF string, a name or the data of a stream says; any other object is empty, and a stream without
  // data no text. The bytes are a PDF text string, or with `inScript` bytes of that script code, those of the
  // platform for -1.
  explicit CQSText(CosObj object, bool inScript = false, i32 script = -1);
  CQSText(const CQSText& other) : CQSText(other.m_text.get()) {}
  CQSText(CQSText&&) = default;
  CQSText& operator=(CQSText other) {
    std::swap(m_text, other.m_text);
    return *this;
  }

  // Takes over a text that the caller owns.
  static CQSText own(_t_QSTextRec* text);
  // Hands the text to the caller, or to a cabinet that takes it.
  _t_QSTextRec* release() { return m_text.release(); }
  operator _t_QSTextRec*() const { return m_text.get(); }

  // --- replacing the content ---

  // A copy; null leaves no text.
  void set(const _t_QSTextRec* text) { *this = CQSText(text); }
  // The plug-in's own text in the user's language.
  void set(StrIDS id);
  void set(i32 number);
  void set(std::u16string_view units);
  // To the terminator. Null reads as "".
  void set(const char* bytes, encodingType type = kPDFText, std::optional<Format> format = {});
  // With a length zero characters are kept.
  void set(const char* bytes, i32 length, encodingType type, std::optional<Format> format = {});

  // Leaves no text.
  void erase();
  // Leaves an empty text.
  void makeEmpty() const;
  // Makes an empty text where there is none.
  void ensure();

  // --- reading ---

  // A new block; null when the text is empty. The length, in bytes without the terminator, may be null.
  HostBlock<char> getStringCopy(i32* length, encodingType type = kPDFText,
                                std::optional<Format> format = {}) const;
  // The same without a copy for the caller: valid until the text changes or is read so again. Not for kUCS.
  const char* getString(i32* length = nullptr, encodingType type = kPDFText,
                        std::optional<Format> format = {}) const;
  // Bytes that getStringCopy would give.
  i32 len(encodingType type = kPDFText, std::optional<Format> format = {}) const;
  // The text's own units, up to a zero character; valid until it changes.
  std::u16string_view units() const;
  i32 charLen() const { return static_cast<i32>(units().size()); }
  // A unit; 0 behind the end.
  template <std::integral Index>
  char16_t operator[](Index index) const {
    return static_cast<size_t>(index) < units().size() ? units()[static_cast<size_t>(index)] : u'\0';
  }

  bool isEmpty() const { return !m_text || hostQSExtra_TextIsEmpty(m_text.get()); }
  // kNoAtom for an empty text.
  Atom getQSAtom() const;
  // The platform encoding when the text fits in it. Null for an empty text.
  HostEncoding getBestEncoding() const;
  // Whether every character has a code in PDFDocEncoding.
  bool canPDEncode() const;
  // The decimal number at the beginning, 0 when there is none.
  i32 valueAsQSInt32() const;

  // --- comparing and finding ---

  // -1, 0 or 1 by UTF-16 units, letter case included. No text comes before every text.
  i32 compare(const _t_QSTextRec* other) const;
  i32 compareCaseSensitive(const _t_QSTextRec* other) const;
  friend bool operator==(const CQSText& a, const CQSText& b) { return a.compare(b) == 0; }
  friend bool operator==(const CQSText& a, const _t_QSTextRec* b) { return a.compare(b) == 0; }
  friend std::weak_ordering operator<=>(const CQSText& a, const CQSText& b) { return a.compare(b) <=> 0; }
  // The unit at which the other text begins, -1 when it isn't there or one of the two is empty.
  i32 find(const _t_QSTextRec* other) const;

  // --- changing ---

  // An empty text changes nothing.
  CQSText& operator+=(const _t_QSTextRec* other);
  CQSText operator+(const _t_QSTextRec* other) const;
  void appendInt32(i32 number);
  void appendUns32(u32 number, i32 radix = 10);

  // Every occurrence, in one pass. The first takes a place-holder such as "%s".
  void replace(const char* find, const CQSText& by);
  void replace(const CQSText& find, const CQSText& by);
  // White space at both ends, or everywhere. When nothing is left there is no text.
  void stripSpaces(bool everywhere);
  // Digits of one script become those of another; both are named by their zero. Nothing happens when either
  // isn't known.
  void replaceDigits(u32 sourceZero, u32 targetZero);
  // CR, LF, CR LF and LF CR become one LF.
  void normalizeEndOfLineFast();

  // --- taking a text apart; positions are byte offsets, two for each unit ---

  // Stores what stands between the two texts from `start` on and answers where the second one ends. An empty
  // `open` begins at once; without `close` it is the whole rest. 0 when `start` lies behind the end or `open`
  // isn't there.
  i32 snarf(i32 start, const CQSText& open, const CQSText& close, CQSText& out) const;
  // Stores the next field of a comma-separated line and moves *index behind it; false when it is empty.
  // Double quotes protect commas, a backslash the character behind it.
  bool snarfEntry(u32* index, CQSText& out) const;

 private:
  struct Destroy {
    void operator()(_t_QSTextRec* text) const { hostQSExtra_TextDestroy(text); }
  };

  std::unique_ptr<_t_QSTextRec, Destroy> m_text;
  mutable HostBlock<char> m_cache;  // what getString gave for kPDFText
};

// The decoded data of a stream in a new block, two zero bytes behind it; null and 0 when there is none.
HostBlock<char> getStreamBuff(CosObj stream, i32* length);
