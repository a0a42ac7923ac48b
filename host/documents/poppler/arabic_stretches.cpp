#include "host/documents/poppler/arabic_stretches.h"

#include <Parser.h>
#include <XRef.h>

#include <string>

#include "host/documents/poppler/releases.h"

namespace host {

bool ArabicStretches::isGuessed(const GfxFont& font, CharCode code) {
  if (font.isCIDFont() || !font.hasToUnicodeCMap()) return false;
  std::unique_ptr<GfxFont>& map = fonts_[&font].map;
  if (!map) map = readMap(font);
  if (!map) return false;
  const char byte = static_cast<char>(code);
  const Unicode* unicode = nullptr;
  int length = 0;
  double dx, dy, ox, oy;
  map->getNextChar(&byte, 1, &code, &unicode, &length, &dx, &dy, &ox, &oy);
  return length == 0;
}

bool ArabicStretches::contains(const GfxFont* font, Unicode character) const {
  const auto found = fonts_.find(font);
  // Where several glyphs mean nothing, some are letters.
  return found != fonts_.end() && found->second.unknown.size() == 1 &&
         found->second.unknown.contains(character);
}

std::unique_ptr<GfxFont> ArabicStretches::readMap(const GfxFont& font) const {
  const Object whole = objects_->fetch(*font.getID());
  if (!whole.isDict()) return nullptr;
  std::string text = "<</Subtype/Type1/Encoding<</Differences[0";
  for (int code = 0; code < 256; ++code) text += "/.notdef";
  text += "]>>>>";
  Parser parser(objects_, Given<Stream>{new MemStream(text.data(), 0, text.size(), {})}, true);
  Object dict = parser.getObj();
  dict.dictSet("ToUnicode", whole.dictLookupNF("ToUnicode").copy());
  return GfxFont::makeFont(objects_, "F", *font.getID(), lent(*dict.getDict()));
}

}  // namespace host
