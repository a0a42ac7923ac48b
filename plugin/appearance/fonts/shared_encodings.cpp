/*
 * Builds the encoding dictionaries and ToUnicode CMaps that simple fonts share, from the entries
 * that findEncodingInfo answers, and keeps them in the store by name. The two GetOrNew functions
 * look in the store first, so that fonts asking for the same name share one object. EncodingNew
 * turns an error of the host into the null object, while ToUnicodeNew lets it through, so a caller
 * that is to go on needs a guard.
 */
#include "plugin/appearance/fonts/shared_encodings.h"

#include <sstream>
#include <string>

#include "plugin/appearance/fonts/encoding_table.h"
#include "plugin/appearance/fonts/store_entries.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/flated_stream.h"
#include "plugin/foundation/text/strings.h"

namespace {

// Splits the table's text at blanks: a word that begins with a digit becomes a code, others become
// names. "24 breve caron" gives 24, /breve, /caron, where breve has code 24 and caron 25.
CosObj newDifferences(CCosDoc document, const EncodingInfo& encoding) {
  const CCosArray differences = document.newArray(0);
  std::istringstream words{std::string(encoding.differences)};
  for (std::string word; words >> word;) {
    const bool isCode = word[0] >= '0' && word[0] <= '9';
    differences.put(differences.size(), isCode ? document.newInteger(miAtoi(word.c_str()))
                                               : document.newName(hostCore_AtomFromString(word.c_str())));
  }
  return differences;
}

CosObj newEncoding(CCosDoc document, const EncodingInfo& encoding) {
  const CCosDict dict = document.newDict(3, true);
  dict.put(Type_K, document.newName(Encoding_K));
  dict.put(Differences_K, newDifferences(document, encoding));
  if (encoding.baseEncoding)
    dict.put(BaseEncoding_K, document.newName(hostCore_AtomFromString(encoding.baseEncoding)));
  return dict;
}

std::string unicodeMapOf(const EncodingInfo& encoding) {
  const std::string name = encoding.name;
  std::string map = "/CIDInit /ProcSet findresource begin\n12 dict begin\nbegincmap\n";
  map += "/CIDSystemInfo\n<<\n/Registry (" + name + ")\n/Ordering (" + name + ")\n/Supplement 0\n>> def\n";
  map += "/CMapName /" + name + " def\n";

  // Room for the longest line and its final null, which sizeof counts too: codes take two hex
  // digits, characters four.
  char line[sizeof "<00> <00> <0000>\n"];
  // The count must equal the number of lines that follow, so both come from the same list.
  map += std::to_string(encoding.codes.size()) + " begincodespacerange\n";
  for (const auto& range : encoding.codes) {
    miSnprintfSAFE(line, sizeof line, "<%.2X> <%.2X>\n", range.first, range.last);
    map += line;
  }
  map += "endcodespacerange\n\n";

  map += std::to_string(encoding.characters.size()) + " beginbfrange\n";
  // Codes after the first get the characters that follow: <41> <43> <0041> maps 41, 42 and 43 to
  // A, B and C.
  for (const auto& range : encoding.characters) {
    miSnprintfSAFE(line, sizeof line, "<%.2X> <%.2X> <%.4X>\n", range.first, range.last, range.character);
    map += line;
  }
  return map + "endbfrange\nendcmap\nCMapName currentdict /CMap defineresource pop\nend\nend\n";
}

}  // namespace

CosObj EncodingGet(CosObj store, Atom name) { return getStoreEntry(store, Encoding_K, name); }

CosObj EncodingNew(CosObj store, Atom name) {
  const EncodingInfo* const encoding = findEncodingInfo(name);
  if (!encoding) return {};
  return guard(
      [&] {
        const CCosDict encodings = PICosDictEnsure(store, Encoding_K);
        const CosObj made = newEncoding(CCosDoc(store), *encoding);
        encodings.put(name, made);
        return made;
      },
      fail(CosObj()));
}

CosObj EncodingGetOrNew(CosObj store, Atom name) {
  const CosObj encoding = EncodingGet(store, name);
  return encoding != CosObj() ? encoding : EncodingNew(store, name);
}

void EncodingDelete(CosObj store, Atom name) { removeStoreEntry(store, Encoding_K, name); }

CosObj ToUnicodeGet(CosObj store, Atom name) { return getStoreEntry(store, ToUnicode_K, name); }

CosObj ToUnicodeNew(CosObj store, Atom name) {
  const EncodingInfo* const encoding = findEncodingInfo(name);
  // Asked before the store is touched, so that a name without a map leaves no empty /ToUnicode
  // behind.
  if (!encoding || encoding->characters.empty()) return {};
  const CCosDict maps = PICosDictEnsure(store, ToUnicode_K);
  const CosObj map = createCosStreamOfBytes(CCosDoc(store), unicodeMapOf(*encoding));
  maps.put(name, map);
  return map;
}

CosObj ToUnicodeGetOrNew(CosObj store, Atom name) {
  const CosObj map = ToUnicodeGet(store, name);
  return map != CosObj() ? map : ToUnicodeNew(store, name);
}

void ToUnicodeDelete(CosObj store, Atom name) { removeStoreEntry(store, ToUnicode_K, name); }
