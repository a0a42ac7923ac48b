// Packs texts, dialog layouts and icons into the resource table of a module.
//
//   pack_resources OUTPUT FILE…
//
// writes the data to OUTPUT.bin and the table, which takes that file in, to OUTPUT.cpp. The ending of a file
// says what it is: .txt texts, .exv a layout, .png an icon.
#include <glib.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <memory>
#include <set>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "plugin/resources/name_hash.h"

namespace {

using Path = std::filesystem::path;

// The dictionaries of a module: texts of dialog layouts, whose keys are paths, and those that code asks for.
enum DictionaryId : u32 { kLayoutTexts = 10000, kTexts = 10001 };

constexpr size_t kAlignment = 16;

struct Resource {
  u32 id;
  const char* type;
  std::string data;
};

struct Text {
  std::string key;
  std::string utf16;
};

[[noreturn]] void refuse(const std::string& where, const std::string& why) {
  throw std::runtime_error(where + ": " + why);
}

std::string readFile(const Path& file) {
  std::ifstream in(file, std::ios::binary);
  if (!in) refuse(file, "can't be read");
  return {std::istreambuf_iterator<char>(in), {}};
}

// --- texts: key=text, one a line ---

void putBigEndian(std::string& out, u32 value, int bytes) {
  while (bytes--) out += static_cast<char>(value >> 8 * bytes);
}

std::string toUtf16(const std::string& where, const std::string& text) {
  glong length = 0;
  const std::unique_ptr<gunichar2, decltype(&g_free)> units(
      g_utf8_to_utf16(text.data(), static_cast<glong>(text.size()), nullptr, &length, nullptr), g_free);
  if (!units) refuse(where, "isn't UTF-8");
  std::string bytes;
  for (glong i = 0; i < length; ++i) putBigEndian(bytes, units.get()[i], 2);
  return bytes;
}

std::string withoutEscapes(const std::string& where, const std::string& text) {
  static const std::map<char, char> kEscapes{{'n', '\n'}, {'r', '\r'}, {'s', ' '}, {'\\', '\\'}};
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '\\') {
      plain += text[i];
      continue;
    }
    const auto escape = kEscapes.find(++i < text.size() ? text[i] : '\0');
    if (escape == kEscapes.end()) refuse(where, "has a backslash without n, r, s or another one behind it");
    plain += escape->second;
  }
  return plain;
}

std::vector<Text> readTexts(const Path& file) {
  std::vector<Text> texts;
  std::set<std::string> known;
  std::ifstream in(file);
  if (!in) refuse(file, "can't be read");
  std::string line;
  for (int number = 1; std::getline(in, line); ++number) {
    if (line.empty() || line[0] == '#') continue;
    const std::string where = file.string() + ":" + std::to_string(number);
    const size_t equals = line.find('=');
    if (equals == std::string::npos) refuse(where, "has no =");
    const std::string key = line.substr(0, equals), text = line.substr(equals + 1);
    if (!key.starts_with("IDS_") && !key.starts_with('/'))
      refuse(where, "begins neither with IDS_ nor with /");
    if (!known.insert(key).second) refuse(where, "has the key of an earlier line");
    if (text.starts_with(' ') || text.ends_with(' ')) refuse(where, "has a space at an end; write \\s");
    texts.push_back({key, toUtf16(where, withoutEscapes(where, text))});
  }
  return texts;
}

std::string packDictionary(const std::vector<Text>& texts) {
  std::map<u16, std::vector<const Text*>> byHash;
  for (const Text& text : texts) byHash[static_cast<u16>(nameHash(text.key))].push_back(&text);
  std::string ends, lengths, hashes, contents;
  u32 end = 0;
  for (const auto& [hash, group] : byHash) {
    for (const Text* text : group) {
      putBigEndian(lengths, static_cast<u32>(text->key.size()), 4);
      putBigEndian(lengths, static_cast<u32>(text->utf16.size()), 4);
      contents += text->key + text->utf16;
    }
    putBigEndian(ends, end += 2 * static_cast<u32>(group.size()), 4);
    putBigEndian(hashes, hash, 2);
  }
  std::string packed("ZString Binary Format\1\5\0", 24);
  putBigEndian(packed, static_cast<u32>(byHash.size()), 4);
  return packed + ends + lengths + hashes + contents;
}

void addDictionaries(const Path& file, std::vector<Resource>& out) {
  std::map<DictionaryId, std::vector<Text>> dictionaries;
  for (Text& text : readTexts(file))
    dictionaries[text.key[0] == '/' ? kLayoutTexts : kTexts].push_back(std::move(text));
  for (const auto& [id, texts] : dictionaries) out.push_back({id, "ZDCT", packDictionary(texts)});
}

// --- layouts and icons: as they are ---

// "129-VeraneSelHandler.exv" is layout 129.
u32 layoutId(const Path& file) {
  const u32 id = static_cast<u32>(std::strtoul(file.filename().c_str(), nullptr, 10));
  if (!id) refuse(file, "has a name without the layout's id in front");
  return id;
}

std::vector<Resource> readResources(const std::vector<Path>& files) {
  std::vector<Resource> resources;
  for (const Path& file : files) {
    if (file.extension() == ".txt")
      addDictionaries(file, resources);
    else if (file.extension() == ".exv")
      resources.push_back({layoutId(file), "EXVW", readFile(file)});
    else if (file.extension() == ".png")
      resources.push_back({nameHash(file.filename().native()), "PNGI", readFile(file)});
    else
      refuse(file, "is neither .txt, .exv nor .png");
  }
  std::set<std::pair<u32, std::string>> known;
  for (const Resource& resource : resources)
    if (!known.emplace(resource.id, resource.type).second)
      refuse(std::string(resource.type) + " " + std::to_string(resource.id), "is there twice");
  return resources;
}

// --- the table ---

void write(const Path& output, const std::vector<Resource>& resources) {
  const std::string dataFile = output.string() + ".bin";
  std::string data, rows;
  for (const Resource& resource : resources) {
    rows += "    {" + std::to_string(resource.id) + "u, \"" + resource.type + "\", \"\", " +
            std::to_string(resource.data.size()) + ", packed + " + std::to_string(data.size()) + "},\n";
    data += resource.data;
    // At least one zero byte: layouts may be read as C strings.
    data.append(kAlignment - data.size() % kAlignment, '\0');
  }
  std::ofstream(dataFile, std::ios::binary) << data;
  std::ofstream table(output.string() + ".cpp");
  table << "#include \"host/api/resources.h\"\n\n"
        << "asm(\".section .rodata\\n.balign " << kAlignment << "\\npacked: .incbin \\\"" << dataFile
        << "\\\"\\n.previous\");\n"
        << "extern \"C\" __attribute__((visibility(\"hidden\"))) const char packed[];\n\n"
        << "const ResourceRow _resourceData[] = {\n"
        << rows << "    {},\n};\n";
  if (!table.flush()) refuse(output, "can't be written");
}

}  // namespace

int main(int count, char** arguments) try {
  if (count < 3) refuse(arguments[0], "OUTPUT FILE…");
  write(arguments[1], readResources({arguments + 2, arguments + count}));
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
