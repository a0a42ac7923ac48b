/*
 * Moves an embedded font to a new name so that its old one can go to a new font.
 * MakeDocSafeForFont first makes its checks, which change nothing, then picks a free prefix,
 * renames the font's own entries, enters it in the store under the new name, corrects the default
 * appearances page by page, and at last makes the new font. Adding and removing a prefix share
 * renameEntries and differ in the function that turns one name into another. The text of an
 * appearance is edited in place of being rebuilt, so all but the font's name stays as it was
 * written.
 */
#include "plugin/library/fonts/font_renaming.h"

#include <algorithm>
#include <random>

#include "plugin/appearance/fonts/font_store.h"
#include "plugin/core/wait_cursor.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_stream.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/library/fonts/da_parser.h"
#include "plugin/library/fonts/embedded_fonts.h"

namespace {

constexpr size_t kPrefixLetters = 6;

using Rename = Atom(Atom name, const std::string& prefix);

// `rename` answers kNoAtom to leave an entry alone, as RemovePrefix does for a name without the
// prefix. A missing entry or one that isn't a name is left alone too.
void renameEntry(CCosDict dict, Atom key, const std::string& prefix, Rename rename) {
  const CCosName old = dict.get(key);
  const Atom name = old.getType() == kCosName ? rename(old.value(), prefix) : kNoAtom;
  if (name != kNoAtom) dict.put(key, CCosDoc(dict).newName(name));
}

bool renameEntries(CosObj font, const std::string& prefix, Rename rename) {
  // Looked up before the first change, so that a font is renamed in both dictionaries or in
  // neither.
  const CosObj descriptor = descriptorOfSimpleFont(font);
  if (descriptor == CosObj()) return false;
  renameEntry(font, Name_K, prefix, rename);
  renameEntry(font, BaseFont_K, prefix, rename);
  renameEntry(descriptor, FontName_K, prefix, rename);
  return true;
}

// Whether it goes on with this name, a size and "Tf". Brackets count for nothing, as in the parser.
bool selectsFont(std::string_view text, Atom font) {
  // The text must begin at the name and run on to the end of the appearance, because the size and
  // operator follow it. For "/Helv 12 Tf" the words are the name, a size that is skipped, and the
  // operator.
  const CQSStm stream(text);
  const auto nextWord = [&] {
    PDStmToken token;
    do hostPDModel_StmReadToken(stream, 1, 0, 0, &token);
    while (token.type == kTokenWord && (token.text[0] == '[' || token.text[0] == ']'));
    return std::string(token.text);
  };
  if (nextWord() != std::string("/") + hostCore_AtomGetString(font)) return false;
  nextWord();
  return nextWord() == "Tf";
}

// Counts the outer bracket as depth 1 and skips the byte after a backslash, so in "(a\)b)" the
// escaped bracket doesn't close it and the length is 6. For a string that isn't closed the result
// can exceed the text by one, which substr cuts off.
size_t lengthOfString(std::string_view text) {
  size_t at = 1;
  for (i64 depth = 1; depth > 0 && at < text.size(); ++at) {
    if (text[at] == '(') ++depth;
    if (text[at] == ')') --depth;
    if (text[at] == '\\') ++at;
  }
  return at;
}

// The name, string or comment that it begins with, as it is written; else one byte.
std::string_view firstPieceOf(std::string_view text) {
  // The length is given because the literal begins with a zero byte and would otherwise count as
  // empty.
  constexpr std::string_view kEndsName("\0\t\n\f\r ()<>[]{}/%", 16);
  switch (text.front()) {
    case '/':
      return text.substr(0, text.find_first_of(kEndsName, 1));
    case '(':
      return text.substr(0, lengthOfString(text));
    case '%':
      return text.substr(0, text.find_first_of("\r\n"));
    default:
      return text.substr(0, 1);
  }
}

// Strings and comments are copied whole, so in "/Helv 12 Tf (/Helv 9 Tf)" only the first name is
// replaced. Every piece has at least one byte, which is what ends the loop.
std::string withFontReplaced(std::string_view text, Atom font, Atom replacement) {
  std::string result;
  while (!text.empty()) {
    const std::string_view piece = firstPieceOf(text);
    if (piece.front() == '/' && selectsFont(text, font))
      result += WritePDFAtom(replacement);
    else
      result += piece;
    text.remove_prefix(piece.size());
  }
  return result;
}

void fixUpPage(_t_PDDoc* document, i32 index, const std::string& prefix, Atom fontName) {
  const CSmartPDPage page(hostPDModel_DocAcquirePage(document, index));
  // Guarded one by one, so that an annotation that raises doesn't keep the rest of the page from
  // being corrected.
  for (i32 i = 0; i < hostPDModel_PageGetAnnotCount(page); ++i)
    guard([&] { FixupDAForAnnot(prefix, fontName, hostPDModel_PageGetAnnot(page, i)); }, swallow);
}

bool isStillBeingFetched(_t_PDDoc* document) {
  constexpr u32 kFetching = 0x1 | 0x2;
  _t_QSFileRec* const file = document ? hostPDModel_DocGetFile(document) : nullptr;
  return file && hostCoreTool_FileGetStatusFlags(file) & kFetching;
}

}  // namespace

bool MakeDocSafeForFont(_t_CosDoc* document, Atom fontName, Atom* newName, bool force) {
  if (isStillBeingFetched(CCosDoc(document).getPDDoc())) return false;
  const CCosDict store = FontGetDefaultStore(document);
  const CCosObj font = FontGet(store, fontName);
  if (!IsSingleByteFontEmbedded(font) || IsLegallyEmbeddedForEdit(font)) return false;
  if (!force && !clashesWithInstalledFont(font, fontName)) return false;

  // Drawn again until the prefixed name is free in the store, as the put below would otherwise
  // replace another font.
  std::string prefix = GetRenamePrefix();
  while (FontGet(store, PrependStr(fontName, prefix)) != CosObj()) prefix = GetRenamePrefix();
  const Atom renamed = PrependStr(fontName, prefix);
  // Has to come before the copy below: a direct font is copied with its names already changed.
  RenameFont(prefix, font);
  if (newName) *newName = renamed;
  // A direct object can stand in one place only.
  CCosDict(store.get(Font_K))
      .put(renamed, font.isIndirect() ? CosObj(font) : hostCos_ObjCopy(font, document, 0));
  FixupDAForAnnotsInDoc(document, prefix, fontName);
  // Comes last, when the old font can be reached by its new name and the old name can be given
  // away.
  FontNew(store, fontName);
  return true;
}

// --- names ---

std::string GetRenamePrefix() {
  // Static, so that later calls continue one sequence. Six letters give 26^6, about 309 million
  // prefixes.
  static std::minstd_rand random(std::random_device{}());
  std::string prefix;
  while (prefix.size() < kPrefixLetters) prefix += static_cast<char>('A' + random() % 26);
  return prefix + '-';
}

std::optional<std::string> FontWasRenamed(Atom name) {
  const std::string prefix = std::string(hostCore_AtomGetString(name)).substr(0, kPrefixLetters + 1);
  // The first byte that isn't a capital must be the seventh. "KQZBAX-Helv" passes, while
  // "ABC-Helv" stops at 3 and "ABCDEFG" has no such byte. It also guards back() against an empty
  // name.
  const bool hasLetters = prefix.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ") == kPrefixLetters;
  return hasLetters && (prefix.back() == '-' || prefix.back() == '+') ? std::optional(prefix) : std::nullopt;
}

Atom PrependStr(Atom name, const std::string& prefix) {
  return hostCore_AtomFromString((prefix + hostCore_AtomGetString(name)).c_str());
}

Atom RemovePrefix(Atom name, const std::string& prefix) {
  const std::string_view text = hostCore_AtomGetString(name);
  return text.starts_with(prefix) ? hostCore_AtomFromString(text.data() + prefix.size()) : kNoAtom;
}

void RenameKey(CosObj dict, Atom key, const std::string& prefix) {
  renameEntry(dict, key, prefix, PrependStr);
}
void RemovePrefixFromKey(CosObj dict, Atom key, const std::string& prefix) {
  renameEntry(dict, key, prefix, RemovePrefix);
}
bool RenameFont(const std::string& prefix, CosObj font) { return renameEntries(font, prefix, PrependStr); }
bool RemoveRenamePrefixFromFont(const std::string& prefix, CosObj font) {
  return renameEntries(font, prefix, RemovePrefix);
}

// --- default appearances ---

CosObj RenameFontInDefaultAppearance(const std::string& prefix, Atom fontName, CosObj defaultAppearance) {
  return guard(
      [&]() -> CosObj {
        TextAppearance_t appearance;
        DAParser(defaultAppearance).parseString(&appearance);
        // The null object tells the caller that there is nothing to replace; a failure gives the
        // same answer.
        if (appearance.font != fontName) return {};
        const std::string renamed =
            withFontReplaced(CCosString(defaultAppearance).value(), fontName, PrependStr(fontName, prefix));
        return CCosDoc(defaultAppearance).newString(std::string_view(renamed));
      },
      fail(CosObj()));
}

bool FixupDAForAnnot(const std::string& prefix, Atom fontName, CosObj annotation) {
  const Atom subtype = hostPDModel_AnnotGetSubtype(annotation);
  if (subtype != Widget_K && subtype != FreeText_K) return false;
  const CosObj renamed =
      RenameFontInDefaultAppearance(prefix, fontName, PICosObjInheritedValue(annotation, DA_K, true));
  // True says that the annotation is of the right kind, not that it was changed.
  if (renamed == CosObj()) return true;
  // Its style would name the old font again.
  if (subtype == FreeText_K) CCosDict(annotation).remove(DS_K);
  // Put on the annotation itself even if the value came from a parent, whose own entry stays as it
  // is.
  CCosDict(annotation).put(DA_K, renamed);
  return true;
}

void FixupDAForAnnotsInDoc(_t_CosDoc* objects, const std::string& prefix, Atom fontName) {
  const WaitCursor wait;
  _t_PDDoc* const document = CCosDoc(objects).getPDDoc();
  for (i32 page = 0; document && page < hostPDModel_DocGetNumPages(document); ++page)
    guard([&] { fixUpPage(document, page, prefix, fontName); }, swallow);
}

CosObj PICosObjInheritedValueEx(CosObj* dict, Atom key, bool useFormDefault, CosObj* foundIn) {
  CosObj holder;
  const CosObj value = PICosObjInheritedValue(*dict, key, useFormDefault, &holder);
  // Climbs to the dictionary that has the value. A dictionary without a parent stays put and fails
  // the second insert, which ends the loop; the same set stops a circle of parents. If the value
  // came from the form, the climb ends at the topmost ancestor.
  for (miSet<CosObj, CosObjLess> passed; *dict != holder && passed.insert(*dict).second;)
    if (const CCosObj parent = CCosDict(*dict).get(Parent_K); parent.getType() == kCosDict) *dict = parent;
  *foundIn = holder == CosObj() ? *dict : holder;
  return value;
}
