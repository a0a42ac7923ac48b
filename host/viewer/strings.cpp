// Localised strings: those that were added in this run, then the dictionaries that the modules carry.
#include <array>
#include <cstring>
#include <map>
#include <string>
#include <unordered_map>

#include "host/api/extra.h"
#include "host/api/resources.h"
#include "host/api/userinterface.h"
#include "host/core/extensions.h"
#include "host/core/provide.h"

namespace host {
namespace {

constexpr std::string_view kTagMark = "$$$";
constexpr std::array<u32, 2> kDictionaries{10000, 10001};

using Dictionary = std::unordered_map<std::string, std::string>;  // key to text in UTF-16BE

Dictionary& added() {
  static Dictionary texts;
  return texts;
}

// "ZString Binary Format", the version, N hashes; for each the end of its entries in a table of key and text
// lengths; the table; the hashes; the keys and texts. All numbers are big-endian. The hashes only speed up
// searches in place, which isn't how it is used here. A damaged dictionary ends at the damage.
Dictionary readDictionary(std::string_view data) {
  constexpr std::string_view kHeader("ZString Binary Format\1\5\0", 24);
  const auto number = [&](size_t at) {
    u32 value = 0;
    for (size_t i = at; i < at + 4; ++i) value = value << 8 | u8(data[i]);
    return value;
  };
  Dictionary texts;
  if (!data.starts_with(kHeader) || data.size() < kHeader.size() + 4) return texts;
  const u64 hashCount = number(kHeader.size());
  const u64 ends = kHeader.size() + 4, lengths = ends + 4 * hashCount;
  if (hashCount == 0 || lengths > data.size()) return texts;
  const u64 entryCount = number(lengths - 4) / 2;
  u64 at = lengths + 8 * entryCount + 2 * hashCount;
  for (u64 i = 0; i < entryCount && at <= data.size(); ++i) {
    const u64 keyLength = number(lengths + 8 * i), textLength = number(lengths + 8 * i + 4);
    if (keyLength + textLength > data.size() - at) break;
    texts.emplace(data.substr(at, keyLength), data.substr(at + keyLength, textLength));
    at += keyLength + textLength;
  }
  return texts;
}

const Dictionary& dictionary(void* module, u32 id) {
  // By the bytes, since another module may come to stand at the same handle.
  static std::map<std::pair<const void*, u32>, Dictionary> read;
  void* resource = KvlFindResource(module, id, "ZDCT", 0);
  const void* data = KvlLoadResource(module, resource);
  const u32 size = KvlSizeofResource(module, resource);
  const auto [at, isNew] = read.try_emplace({data, size});
  if (isNew && data) at->second = readDictionary({static_cast<const char*>(data), size});
  return at->second;
}

const std::string* findText(void* module, const std::string& key) {
  for (u32 id : kDictionaries) {
    const Dictionary& texts = dictionary(module, id);
    const auto found = texts.find(key);
    if (found != texts.end()) return &found->second;
  }
  return nullptr;
}

// An access reference is the plug-in's own one, as the suites hand it on.
void getZString(void* accessRef, const char* tag, _t_QSTextRec* out) {
  if (!out) return;
  std::string_view key = tag ? tag : "";
  if (key.starts_with(kTagMark)) key.remove_prefix(kTagMark.size());
  const std::string wanted(key);
  const std::string* text = nullptr;
  if (const auto found = added().find(wanted); found != added().end()) text = &found->second;
  const auto* extension = static_cast<const Extension*>(accessRef);
  if (!text && extension) text = findText(extension->resourceModule, wanted);
  if (!text && extension) text = findText(extension->module, wanted);
  hostQSExtra_TextSetSizedUnicode(out, text ? text->data() : "", text ? i32(text->size()) : 0, kTextUtf16BE);
}

// The text may come from a document: it is only ever a text.
void addZString(void*, const char* entry) {
  const std::string_view whole = entry ? entry : "";
  const size_t equals = whole.find('=');
  if (equals == std::string_view::npos) return;
  std::string_view key = whole.substr(0, equals);
  if (key.starts_with(kTagMark)) key.remove_prefix(kTagMark.size());
  _t_QSTextRec* text =
      hostQSExtra_TextFromEncoded(std::string(whole.substr(equals + 1)).c_str(), kPlatformEncoding);
  std::string& bytes = added()[std::string(key)];
  bytes.clear();
  for (const char16_t* unit = hostQSExtra_TextGetUnicode(text); *unit; ++unit)
    bytes += {char(*unit >> 8), char(*unit)};
  hostQSExtra_TextDestroy(text);
}

const Provided provided{{hostQuenViewUserInterface_GetZString, getZString},
                        {hostQuenViewUserInterface_AddZString, addZString}};

}  // namespace
}  // namespace host
