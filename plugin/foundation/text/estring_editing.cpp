// Encoded strings by character: cut, replaced in, searched, split and compared.
#include <algorithm>
#include <cctype>
#include <cstdio>

#include "plugin/foundation/text/estring.h"
#include "plugin/foundation/text/strings.h"

namespace {

// Callers count in characters while the work is done on bytes: an index becomes a byte position,
// and splice or removeCharacters writes the changed content back through EStrSetSize. Searches run
// over views of the content and turn the byte found into a character index again. Replacing,
// EStrFindStr and splitting convert the caller's second string in place, whereas comparing
// converts copies. Splitting finds delimiters with EStrIndexOf and cuts pieces with EStrSubstr. A
// view goes stale once its string is resized or converted, so conversions come before views and
// new content is put together in a buffer of its own.
constexpr size_t kNowhere = std::string_view::npos;

// Bytes in front of the first character. For kESTwoByte this is 0, so a leading FE FF counts as
// content there; withoutMark is for callers that need it skipped.
size_t startOf(const _EStrRec* s) { return s->encoding == kESUCS2 ? 2 : 0; }
size_t widthOf(const _EStrRec* s) { return s->encoding == kESUCS2 ? 2 : 1; }
// A UCS-2 string must hold at least its FE FF, since substr throws for a start behind the end.
std::string_view charactersOf(const _EStrRec* s) { return EStrGetContent(s).substr(startOf(s)); }

// The same, where kESTwoByte counts as units behind FE FF too.
std::string_view withoutMark(const _EStrRec* s) {
  return s->encoding == kESTwoByte && isUCS(s->bytes) ? EStrGetContent(s).substr(2) : charactersOf(s);
}

// The character as EStrCharAt gives it back once it is stored.
u16 asStored(const _EStrRec* s, u16 character) {
  // For 8-bit strings the upper byte is dropped and the sign extended: 0xE9 becomes 0xFFE9. A
  // comparison with EStrCharAt would miss such characters otherwise.
  return s->encoding == kESUCS2 ? character : static_cast<u16>(static_cast<signed char>(character));
}

// Replaces the bytes from `from` up to `to`, which must satisfy from <= to <= length. The new
// content is finished before the string is touched, so `by` may point into the string itself.
void splice(_EStrRec* s, size_t from, size_t to, std::string_view by) {
  miBasicString content(EStrGetContent(s));
  content.replace(from, to - from, by);
  // Has to come before the copy, which needs the new room and reads s->bytes afresh.
  EStrSetSize(s, static_cast<u32>(content.size()), false);
  std::memcpy(s->bytes, content.data(), content.size());
}

// Where the text begins, on the boundaries of characters.
size_t find(std::string_view in, std::string_view text, size_t from, size_t width) {
  // A plain byte search can hit the second half of one unit and the first half of the next: 41 42
  // is found at 1 in 01 41 42 00. Such hits are passed over. Boundaries are counted from `from`,
  // which must lie on one itself.
  size_t at = in.find(text, from);
  while (at != kNowhere && (at - from) % width) at = in.find(text, at + 1);
  return at;
}

// The characters between two positions in bytes, with language and encoding.
CEStr part(const _EStrRec* s, size_t from, size_t to) {
  // Positions count FE FF, as those of getBytePosForCharIndex do, so `from` must not lie in front
  // of the first character. EStrNewSizeImpl puts the mark into the new piece, and only characters
  // are copied behind it.
  const size_t start = startOf(s);
  CEStr piece = EStrNewSizeImpl(static_cast<u32>(start + to - from), s->encoding);
  std::memcpy(piece->bytes + start, s->bytes + from, to - from);
  piece->language = s->language;
  piece->country = s->country;
  return piece;
}

// Closes the gaps in place in one pass. The write position is at or before the read position, so
// characters not yet looked at are still intact, and the length stays as it was until the loop is
// over. Removing spaces from "a b" moves "b" from 2 to 1 and cuts to 2 bytes.
template <class Unwanted>
void removeCharacters(_EStrRec* s, Unwanted unwanted) {
  const size_t width = widthOf(s);
  size_t to = startOf(s);
  for (i32 i = 0; i < EStrGetCharLen(s); ++i) {
    if (unwanted(EStrCharAt(s, i))) continue;
    // Until something has been removed, source and target are the same bytes, which memcpy doesn't
    // allow.
    std::memmove(s->bytes + to, s->bytes + startOf(s) + static_cast<size_t>(i) * width, width);
    to += width;
  }
  EStrSetSize(s, static_cast<u32>(to), false);
}

// The encoding is captured by value, so the test still holds while the string is being cut. The
// cast to char undoes the sign extension of EStrCharAt.
auto spaceIn(const _EStrRec* s) {
  return [isUCS2 = s->encoding == kESUCS2](u16 character) {
    return isUCS2 ? miUCSIsSpace(character) : miIsspace(static_cast<char>(character));
  };
}

i32 order(i64 difference) { return (difference > 0) - (difference < 0); }

// Both in one encoding.
i32 compareCharacters(const _EStrRec* a, const _EStrRec* b, bool ignoreCase) {
  // Comparing bytes also orders UCS-2 by units, because the high byte comes first and
  // std::string_view compares chars as unsigned. A string that is the beginning of the other comes
  // first.
  if (!ignoreCase) return order(EStrGetContent(a).compare(EStrGetContent(b)));
  // The mask takes off the extended sign, so 0xFFE9 counts as 0xE9 again and std::tolower gets a
  // value in its range. Characters from 0x100 on are compared without folding.
  const auto folded = [mask = a->encoding == kESUCS2 ? 0xFFFF : 0xFF](const _EStrRec* s, i32 i) {
    const int character = EStrCharAt(s, i) & mask;
    return character < 0x100 ? std::tolower(character) : character;
  };
  const i32 x = EStrGetCharLen(a), y = EStrGetCharLen(b);
  for (i32 i = 0; i < std::min(x, y); ++i)
    if (const int difference = folded(a, i) - folded(b, i)) return order(difference);
  return order(i64{x} - y);
}

i32 compare(const _EStrRec* a, const _EStrRec* b, bool ignoreCase) {
  if (a->encoding == b->encoding) return compareCharacters(a, b, ignoreCase);
  // The copies are temporaries that live until the comparison has returned; the arguments keep
  // their encodings.
  return compareCharacters(EStrCopySetEncodingImpl(a, kESUCS2), EStrCopySetEncodingImpl(b, kESUCS2),
                           ignoreCase);
}

// The digits of a numeric key without leading zeros; nothing for another key.
bool isNumber(const _EStrRec* s, std::string_view* digits) {
  *digits = EStrGetContent(s);
  if (s->encoding != kESPDFDoc || digits->empty()) return false;
  if (digits->find_first_not_of("0123456789") != kNowhere) return false;
  // "007" leaves "7". For "000" nothing but zeros is found, the minimum picks the whole size and
  // the digits end up empty, so zeros of different lengths are the same number.
  digits->remove_prefix(std::min(digits->find_first_not_of('0'), digits->size()));
  return true;
}

// "/" has no name here and becomes "&#47;". The buffer holds the longest u32: ten digits, "&#",
// ";" and the terminator make 14 bytes.
void appendReference(miBasicString& out, u32 character) {
  char reference[16];
  const char* name = character == '<'   ? "&lt;"
                     : character == '>' ? "&gt;"
                     : character == '&' ? "&amp;"
                                        : nullptr;
  std::snprintf(reference, sizeof reference, "&#%u;", character);
  out += name ? name : reference;
}

}  // namespace

// --- cutting ---

void EStrCharTrunc(_EStrRec* s, i32 index) {
  // The index right behind the last character is valid and leaves the string as it is; one outside
  // gives -1 and nothing is cut.
  const i32 at = getBytePosForCharIndex(s, index);
  if (at >= 0) EStrSetSize(s, static_cast<u32>(at), false);
}

_EStrRec* EStrTrunc(_EStrRec* s, i32 count) {
  const i64 kept = std::max(count, 0);
  // Two bytes a character plus FE FF: keeping 3 characters of UCS-2 means 8 bytes. Computed in 64
  // bits, as doubling a large count would overflow an i32. The string isn't lengthened when the
  // count exceeds it.
  const i64 length = s->encoding == kESUCS2 || s->encoding == kESTwoByte ? 2 * kept + 2 : kept;
  if (length < s->length) EStrSetSize(s, static_cast<u32>(length), false);
  return s;
}

void EStrTruncFront(_EStrRec* s, i32 count) {
  // A count beyond the end empties the string but leaves FE FF; zero or a negative one changes
  // nothing.
  const i32 removed = std::min(count, EStrGetCharLen(s));
  if (removed > 0) splice(s, startOf(s), startOf(s) + static_cast<size_t>(removed) * widthOf(s), "");
}

void EStrRemoveCharAt(_EStrRec* s, i32 index) {
  // The end has a byte position too, so it must be ruled out here: no character stands there to
  // remove.
  if (index < 0 || index >= EStrGetCharLen(s)) return;
  const auto at = static_cast<size_t>(getBytePosForCharIndex(s, index));
  splice(s, at, at + widthOf(s), "");
}

void EStrStrip(_EStrRec* s) {
  const auto isSpace = spaceIn(s);
  i32 end = EStrGetCharLen(s), start = 0;
  while (end > 0 && isSpace(EStrCharAt(s, end - 1))) --end;
  while (start < end && isSpace(EStrCharAt(s, start))) ++start;
  // The end is cut first because `end` counts from the old start. For " ab " end is 3 and start is
  // 1: " ab" remains, then "ab".
  EStrCharTrunc(s, end);
  EStrTruncFront(s, start);
}

void EStrStripAll(_EStrRec* s) { removeCharacters(s, spaceIn(s)); }

void EStrStripChar(_EStrRec* s, u16 character) {
  removeCharacters(s, [wanted = asStored(s, character)](u16 other) { return other == wanted; });
}

// --- replacing and inserting ---

void EStrSubstr(_EStrRec* to, const _EStrRec* from, i32 start, i32 count) {
  const i32 length = EStrGetCharLen(from);
  start = std::clamp(start, 0, length);
  // Comparing with length - start avoids the overflow of start + count. With 5 characters, start 3
  // and count 10 the end is 5.
  const i32 end = count < 0 || count > length - start ? length : start + count;
  // The part is complete before the swap, so `to` and `from` may be the same string. `to` takes on
  // encoding, language and country as well, and its old content goes with the temporary.
  swapEStrs(to, part(from, static_cast<size_t>(getBytePosForCharIndex(from, start)),
                     static_cast<size_t>(getBytePosForCharIndex(from, end))));
}

void EStrReplace(_EStrRec* s, _EStrRec* pattern, _EStrRec* replacement) {
  EStrSetEncoding(pattern, s->encoding);
  EStrSetEncoding(replacement, s->encoding);
  const size_t width = s->encoding == kESTwoByte ? 2 : widthOf(s);
  const std::string_view wanted = withoutMark(pattern), by = withoutMark(replacement);
  // An empty pattern would be found without moving on, and the loop wouldn't end.
  if (wanted.empty()) return;
  const std::string_view content = EStrGetContent(s);
  const size_t start = content.size() - withoutMark(s).size();
  miBasicString result;
  size_t from = 0;
  // The search starts behind FE FF, but `from` is still 0 then, so the first append carries the
  // mark along. It goes on behind the match in the old content, so a replacement that contains the
  // pattern isn't replaced again.
  for (size_t at; (at = find(content, wanted, std::max(from, start), width)) != kNowhere;) {
    result.append(content, from, at - from).append(by);
    from = at + wanted.size();
  }
  // `from` is still 0 when there was no match; the string is left alone then.
  if (from) splice(s, 0, s->length, result.append(content, from));
}

void EStrReplaceByIndex(_EStrRec* s, _EStrRec* replacement, i32 from, i32 to) {
  EStrSetEncoding(replacement, s->encoding);
  const i32 length = EStrGetCharLen(s);
  // Both indexes are forced into the string, since the -1 for an outside position would become a
  // huge size_t. If `to` lies before `from`, nothing is removed and the replacement is inserted at
  // `from`.
  from = std::clamp(from, 0, length);
  to = std::clamp(to, from, length);
  splice(s, static_cast<size_t>(getBytePosForCharIndex(s, from)),
         static_cast<size_t>(getBytePosForCharIndex(s, to)), charactersOf(replacement));
  s->language = s->country = 0;
}

void EStrReplaceChar(_EStrRec* s, u16 character, i32 index) {
  if (index < 0 || index >= EStrGetCharLen(s)) return;
  char* at = s->bytes + getBytePosForCharIndex(s, index);
  if (s->encoding == kESUCS2)
    putUCSUnit(at, character);
  else
    *at = static_cast<char>(character);
  // The byte is written directly, so a hash computed earlier has to be dropped here.
  s->hash = 0;
}

void EStrInsertChar(_EStrRec* s, u16 character, i32 index) {
  if (index < 0) return;
  if (index >= EStrGetCharLen(s)) return EStrCatChar(s, character);
  const auto at = static_cast<size_t>(getBytePosForCharIndex(s, index));
  // Opens a gap of one character that EStrReplaceChar fills. The literal has a terminator behind
  // its zero, so two bytes can be taken from it.
  splice(s, at, at, std::string_view("\0", widthOf(s)));
  EStrReplaceChar(s, character, index);
}

void EStrReplaceDigits(_EStrRec* s, u32 zero) {
  if (EStrIsNull(s) || !zero || zero == '0' || zero > 0xFFFF) return;
  // Works on a copy so that a string without digits keeps its encoding.
  const CEStr copy = EStrCopySetEncodingImpl(s, kESUCS2);
  bool changed = false;
  for (i32 i = 0; i < EStrGetCharLen(copy); ++i) {
    const u16 digit = EStrCharAt(copy, i);
    if (digit < '0' || digit > '9') continue;
    // With a zero of 0x0660, "3" becomes 0x0663.
    EStrReplaceChar(copy, static_cast<u16>(digit - '0' + zero), i);
    changed = true;
  }
  if (changed) EStrAssign(s, copy);
}

void EStrIffyCharsToCharEntities(_EStrRec* s) {
  EStrSetEncoding(s, kESUCS2);
  miBasicString out;
  for (i32 i = 0; i < EStrGetCharLen(s); ++i) {
    u32 character = EStrCharAt(s, i);
    // Behind the last character this is 0, which can't complete a surrogate pair.
    const u32 next = EStrCharAt(s, i + 1);
    if ((character & 0xFC00) == 0xD800 && (next & 0xFC00) == 0xDC00) {
      // D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600, written as "&#128512;".
      character = 0x10000 + ((character & 0x3FF) << 10) + (next & 0x3FF);
      ++i;
    }
    // The cast to char is reached only below 0x80, so it can't turn a wide character into one of
    // the four.
    if (character >= 0x80 || std::string_view("<>/&").find(static_cast<char>(character)) != kNowhere)
      appendReference(out, character);
    else
      out += static_cast<char>(character);
  }
  EStrSetBytesWithSize(s, out.data(), kESPDFDoc, static_cast<u32>(out.size()));
}

void EStrFlipBytes(_EStrRec* s) {
  if (s->encoding != kESUCS2) return;
  // The encoding remains kESUCS2 although the content begins FF FE afterwards; a second call
  // restores it.
  mdSwab(s->bytes, s->bytes, s->length);
  s->hash = 0;
}

// Exchanges the records' contents, not their addresses: whoever holds a record keeps it and finds
// the other's content in it. Neither may be null.
void swapEStrs(_EStrRec* a, _EStrRec* b) { std::swap(*a, *b); }

// --- searching ---

i32 EStrIndexOf(const _EStrRec* s, u16 character, bool forward) {
  // Backwards in an empty string the start is -1, and the search ends at once.
  return EStrIndexOfStartAt(s, character, forward ? 0 : EStrGetCharLen(s) - 1, forward);
}

i32 EStrIndexOfStartAt(const _EStrRec* s, u16 character, i32 start, bool forward) {
  // Whoever looks for a byte may have dropped the sign that it is read with.
  if (character < 0x100) character = asStored(s, character);
  if (!forward) start = std::min(start, EStrGetCharLen(s) - 1);
  for (i32 i = start; i >= 0 && i < EStrGetCharLen(s); i += forward ? 1 : -1)
    if (EStrCharAt(s, i) == character) return i;
  return -1;
}

i32 EStrFindStr(const _EStrRec* s, _EStrRec* text, i32 start) {
  if (!text || start < 0 || start >= EStrGetCharLen(s)) return -1;
  EStrSetEncoding(text, s->encoding);
  if (EStrIsNull(text)) return -1;
  const size_t width = widthOf(s);
  // The view has no FE FF, so offsets are plain multiples of the width. In UCS-2 "ab", "b" is
  // found at byte 2, which is character 1.
  const size_t at = find(charactersOf(s), charactersOf(text), static_cast<size_t>(start) * width, width);
  return at == kNowhere ? -1 : static_cast<i32>(at / width);
}

CEStr EStrrStr(const _EStrRec* s, const _EStrRec* text) {
  if (s->encoding == kESUCS2 || s->encoding != text->encoding) return {};
  // An empty text is found at the very end and gives an empty string, not a missing one.
  const size_t at = EStrGetContent(s).rfind(EStrGetContent(text));
  return at == kNowhere ? CEStr() : part(s, at, s->length);
}

i32 EStrSnarf(const _EStrRec* s, _EStrRec* open, _EStrRec* close, i32 start, _EStrRec* out) {
  i32 from = start;
  if (open) {
    from = EStrFindStr(s, open, start);
    if (from < 0) return -1;
    from += EStrGetCharLen(open);
  }
  // EStrFindStr answers -1 for a null `close`, and the tests below then keep its length from being
  // asked for. In "a<b>c" with "<" and ">", from is 2, to is 3, `out` gets "b" and the answer is
  // 4, where a next search can start.
  const i32 to = EStrFindStr(s, close, from);
  const i32 end = to < 0 ? EStrGetCharLen(s) : to + EStrGetCharLen(close);
  EStrSubstr(out, s, from, to < 0 ? -1 : to - from);
  return end;
}

// --- splitting ---

miVector<CEStr> EStrSplitNum(const _EStrRec* s, _EStrRec* delimiters, i32 count) {
  EStrSetEncoding(delimiters, s->encoding);
  miVector<CEStr> pieces;
  const auto add = [&](i32 from, i32 to) {
    CEStr piece = EStrNewImpl(nullptr, s->encoding);
    EStrSubstr(piece, s, from, to - from);
    pieces.push_back(std::move(piece));
  };
  const i32 end = EStrGetCharLen(s), most = EStrGetCharLen(delimiters);
  const auto isDelimiter = [&](i32 at) {
    return at < end && EStrIndexOf(delimiters, EStrCharAt(s, at)) >= 0;
  };
  i32 start = 0;
  // `left` counts the pieces still wanted, and at 1 the rest stays whole: "a,b,c" with a count of
  // 2 gives "a" and "b,c". A count of 0 stays 0, so the loop runs to the end.
  for (i32 at = 0, left = count; at < end && left != 1; ++at) {
    if (!isDelimiter(at)) continue;
    add(start, at);
    if (left) --left;
    // Swallows at most as many delimiters in a row as are given. With ", " the space behind the
    // comma goes too; with "," nothing more does, and "a,,b" keeps its empty piece.
    for (i32 more = 1; more < most && isDelimiter(at + 1); ++more) ++at;
    start = at + 1;
  }
  if (start < end) add(start, end);
  while (static_cast<i64>(pieces.size()) < count) add(end, end);
  return pieces;
}

miVector<CEStr> EStrSplit(const _EStrRec* s, _EStrRec* delimiters) { return EStrSplitNum(s, delimiters, 0); }

miVector<CEStr> EStrSplitKeep(const _EStrRec* s, _EStrRec* delimiters) {
  EStrSetEncoding(delimiters, s->encoding);
  miVector<CEStr> pieces;
  const i32 end = EStrGetCharLen(s);
  for (i32 start = 0, at = 0; at < end; ++at) {
    // The last character closes a piece whether it is a delimiter or not, so no text is lost:
    // "a,,b" gives "a,", "," and "b".
    if (at + 1 < end && EStrIndexOf(delimiters, EStrCharAt(s, at)) < 0) continue;
    CEStr piece = EStrNewImpl(nullptr, s->encoding);
    EStrSubstr(piece, s, start, at + 1 - start);
    pieces.push_back(std::move(piece));
    start = at + 1;
  }
  return pieces;
}

// --- comparing ---

i32 EStrCmp(const _EStrRec* a, const _EStrRec* b) { return compare(a, b, false); }
i32 EStrICmp(const _EStrRec* a, const _EStrRec* b) { return compare(a, b, true); }

i32 EStrCmpStrict(const _EStrRec* a, const _EStrRec* b) {
  if (a->encoding == b->encoding) return EStrCmp(a, b);
  // UCS-2 comes after the other encodings, against its place in the enumeration.
  if (a->encoding == kESUCS2 || b->encoding == kESUCS2) return a->encoding == kESUCS2 ? 1 : -1;
  return a->encoding > b->encoding ? 1 : -1;
}

i32 EStrLexicalCmp(const _EStrRec* a, const _EStrRec* b, ESEncoding encoding) {
  const auto converted = [&](const _EStrRec* s) {
    CEStr copy = EStrCopySetEncodingImpl(s, kESUCS2);
    const bool fits = EStrGetBestEncodingWithPref(copy, encoding) == encoding;
    // Copies are converted, so the caller's strings stay as they are.
    EStrSetEncoding(copy, fits ? encoding : kESBest);
    return copy;
  };
  const CEStr x = converted(a), y = converted(b);
  if (x->encoding != y->encoding) return static_cast<i32>(x->encoding) - static_cast<i32>(y->encoding);
  return ComparePtfmString(x->bytes, y->bytes, ConvertEncodingToPtfm(x->encoding));
}

bool EStrLessNumbersFirst(const _EStrRec* a, const _EStrRec* b) {
  std::string_view x, y;
  const bool isFirst = isNumber(a, &x), isSecond = isNumber(b, &y);
  // Without leading zeros the longer number is the greater one, and equal lengths compare digit by
  // digit: "9" comes before "10", whatever the number of digits. "7" and "007" are equivalent, so
  // they are one key in an ordered container.
  if (isFirst && isSecond) return x.size() != y.size() ? x.size() < y.size() : x < y;
  if (isFirst || isSecond) return isFirst;
  return a->encoding != b->encoding ? a->encoding < b->encoding : EStrCmp(a, b) < 0;
}
