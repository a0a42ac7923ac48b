/*
 * Writes objects as PDF syntax into one growing string. ObjectText::content chooses the form by
 * type; dictionaries and arrays hand their values to member, which writes a reference for a
 * numbered object and returns to content for a direct one. The public settings are read along the
 * way, so they must be set before content is called. Span offsets count from the start of text,
 * including whatever stood there before.
 */
#include "host/cos/object_text.h"

#include <algorithm>
#include <charconv>

#include "host/api/error.h"
#include "host/cos/document_state.h"
#include "host/cos/encryption.h"
#include "host/cos/form_entry.h"
#include "host/cos/parser.h"
#include "host/cos/rebuild_marks.h"

namespace host::cos {
namespace {

constexpr std::string_view kDigits = "0123456789ABCDEF";
// With its sign and ".0" it fits into the longest number.
constexpr double kLargestReal = 1e28;

void appendLiteral(std::string& text, std::string_view bytes) {
  text += '(';
  for (const char c : bytes) {
    if (c == '(' || c == ')' || c == '\\') text += '\\';
    // Readers turn a bare carriage return inside a literal string into a line feed, so it has to
    // be escaped.
    if (c == '\r') {
      text += "\\r";
    } else {
      text += c;
    }
  }
  text += ')';
}

// No longer than all readers can take.
void appendReal(std::string& text, const Real& real) {
  if (real.spelling[0]) {
    text.append(real.spelling.begin(), std::ranges::find(real.spelling, '\0'));
    return;
  }
  // Fixed notation gets long for tiny values: 5e-324 takes 326 characters.
  char digits[400];
  const double value = std::clamp(real.value, -kLargestReal, kLargestReal);
  const auto end = std::to_chars(digits, digits + sizeof digits, value, std::chars_format::fixed).ptr;
  const std::string_view number(digits, std::min(kLongestNumber, static_cast<size_t>(end - digits)));
  text += number;
  if (number.find('.') == number.npos) text += ".0";  // else it would come back as an integer
}

}  // namespace

std::string textOf(CosObj obj) {
  _t_CosDoc* const doc = documentOf(obj);
  if (!doc) return "null";
  ObjectText written(doc->objects);
  written.content(obj.slot);
  return std::move(written.text);
}

void appendHex(std::string& text, std::string_view bytes) {
  text += '<';
  for (const char c : bytes) {
    text += kDigits[static_cast<u8>(c) >> 4];
    text += kDigits[static_cast<u8>(c) & 15];
  }
  text += '>';
}

void appendName(std::string& text, std::string_view name) {
  constexpr std::string_view kSpecial = "()<>[]{}/%#";
  text += '/';
  for (const char c : name) {
    // Bytes from 0x80 fail this test whether char is signed or not. A space is written as #20.
    if (c > ' ' && c < 0x7F && kSpecial.find(c) == kSpecial.npos) {
      text += c;
    } else {
      text += '#';
      text += kDigits[static_cast<u8>(c) >> 4];
      text += kDigits[static_cast<u8>(c) & 15];
    }
  }
}

void ObjectText::content(Slot slot, bool isPlain) {
  // References aren't followed, so only direct nesting counts, and a stream's dictionary is one
  // level below it.
  if (++depth_ > kDeepestNesting) throw HostError{kErrBadParameter, "objects nested too deep for a file"};
  const Object& object = store_[slot];
  const size_t start = text.size();
  if (const i32* integer = object.as<i32>()) {
    text += std::to_string(*integer);
  } else if (const Real* real = object.as<Real>()) {
    appendReal(text, *real);
  } else if (const bool* boolean = object.as<bool>()) {
    text += *boolean ? "true" : "false";
  } else if (const NameId* name = object.as<NameId>()) {
    appendName(text, store_.names().text(*name));
  } else if (object.as<String>()) {
    string(object, isPlain);
  } else if (const Dict* dict = object.as<Dict>()) {
    // The holder tells a stream's dictionary from others; only that one gets a Length of its own
    // accord.
    dictionary(*dict, slot == catalog, store_.unread(object.holder).as<Stream>());
  } else if (const Array* items = object.as<Array>()) {
    array(*items);
  } else if (const Stream* stream = object.as<Stream>()) {
    content(stream->dict);
  } else {
    text += "null";
  }
  if (object.isPatchable) spans.push_back({slot, start, text.size() - start});
  --depth_;
}

void ObjectText::string(const Object& object, bool isPlain) {
  const std::string_view bytes = object.as<String>()->bytes();
  const bool isEncrypted = !isPlain && cipher.method != Cipher::Method::kNone;
  const std::string encrypted = isEncrypted ? cipher.encrypt(bytes) : std::string();
  const std::string_view stored = isEncrypted ? encrypted : bytes;
  // Hex gives n bytes exactly 2n + 2 characters, whatever their values, so a patchable string can
  // be overwritten in place. The word is looked for in the stored bytes, since encryption changes
  // them.
  const bool isHex = object.isHex || object.isPatchable || hasRebuildWord(stored);
  (isHex ? appendHex : appendLiteral)(text, stored);
}

void ObjectText::dictionary(const Dict& dict, bool isCatalog, bool isOfStream) {
  const std::string_view plain = plainEntry(store_, dict);
  bool needsLength = isOfStream;
  text += "<<";
  for (const auto& [key, value] : dict.entries) {
    const std::string_view name = store_.names().text(key);
    const bool isLength = isOfStream && name == "Length";
    // Length is written even if its value is a reference to an object that is gone, because
    // dataLength takes its place.
    if (!isLength && !isKept(value)) continue;
    appendName(text, isCatalog && name == kFormEntry ? kFormEntryInFiles : name);
    text += ' ';
    if (isLength) {
      text += std::to_string(dataLength);
      needsLength = false;
    } else {
      member(value, name == plain);
    }
  }
  if (isUpdate) {
    for (const NameId key : dict.nulls) {
      appendName(text, store_.names().text(key));
      text += " null";
    }
  }
  if (needsLength) text += "/Length " + std::to_string(dataLength);
  text += ">>";
}

void ObjectText::array(const Array& array) {
  text += '[';
  for (size_t i = 0; i < array.items.size(); ++i) {
    if (i > 0) text += ' ';
    // An element that is gone leaves null, so that the ones behind it keep their index; a
    // dictionary drops the whole entry.
    if (isKept(array.items[i])) {
      member(array.items[i]);
    } else {
      text += "null";
    }
  }
  text += ']';
}

bool ObjectText::isKept(Slot slot) const {
  const Object& object = store_.unread(slot);
  return object.number ? !keepsReference || keepsReference(slot) : !object.isNull();
}

void ObjectText::member(Slot slot, bool isPlain) {
  // Unread is enough: number and generation are known before the value, so writing a reference
  // loads nothing.
  const Object& object = store_.unread(slot);
  if (object.number) {
    text += std::to_string(object.number) + ' ' + std::to_string(object.generation) + " R";
  } else {
    content(slot, isPlain);
  }
}

}  // namespace host::cos
