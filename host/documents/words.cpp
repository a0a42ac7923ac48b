// Words of a page, in lists that outlive what happens to their document.
#include <algorithm>
#include <cstring>
#include <memory>
#include <unordered_set>

#include "host/api/coretool.h"
#include "host/api/extra.h"
#include "host/api/pdfedit.h"
#include "host/api/pdmodel.h"
#include "host/core/journal.h"
#include "host/core/provide.h"
#include "host/documents/document.h"
#include "host/documents/drawing.h"
#include "host/documents/objects.h"

struct _t_PDStyle {
  std::shared_ptr<_t_PDFont> font;
  QSFixed size = 0;
  _t_PDColorValueRec colour;
};

struct _t_PDWord {
  host::PageWord word;
  std::vector<_t_PDStyle> styles;
};

struct _t_PDWordFinder {
  _t_PDDoc* doc = nullptr;
  std::vector<_t_PDWord> words;
  bool isComplete = true;
};

namespace host {
namespace {

constexpr u16 kHyphenated = 64;

Drawing& drawingOf(Document& document) {
  if (!document.drawing) document.drawing = std::make_unique<Drawing>(document);
  return *document.drawing;
}

_t_PDWordFinder* docCreateWordFinder(_t_PDDoc* doc, void*, void*, void*, void*, i16, void*) {
  requireDocument(doc);
  return new _t_PDWordFinder{doc, {}};
}

void wordFinderDestroy(_t_PDWordFinder* finder) { delete finder; }

// The document's own handle where the font is an object of its own; one that only knows its name otherwise.
std::shared_ptr<_t_PDFont> fontOf(Document& document, const WordStyle& style) {
  std::shared_ptr<_t_PDFont> font;
  if (style.fontObject)
    font = document.fonts.find(hostCoreTool_CosDocGetObjByID(document.cos, style.fontObject));
  if (!font) font = std::make_shared<_t_PDFont>();
  font->name = style.fontName;
  return font;
}

void wordFinderAcquireWordList(_t_PDWordFinder* finder, i32 page, void**, void*, void*, i32* count) {
  if (!finder) throw HostError{kErrBadParameter, "word finder"};
  Document& document = requireDocument(finder->doc);
  const CosObj dict = document.pages.page(page);
  if (isNull(dict)) throw HostError{kErrBadParameter, "page index"};
  finder->words.clear();
  PageWords read = drawingOf(document).words(dict);
  finder->isComplete = read.isComplete;
  for (PageWord& found : read.words) {
    _t_PDWord word;
    for (const WordStyle& style : found.styles)
      word.styles.push_back({fontOf(document, style), style.size, style.colour});
    word.word = std::move(found);
    finder->words.push_back(std::move(word));
  }
  if (count) *count = static_cast<i32>(finder->words.size());
}

void wordFinderReleaseWordList(_t_PDWordFinder* finder, i32) {
  if (finder) finder->words.clear();
}

HostBool wordFinderListIsComplete(_t_PDWordFinder* finder) { return finder && finder->isComplete; }

_t_PDWord* wordFinderGetNthWord(_t_PDWordFinder* finder, i32 n) {
  return finder && n >= 0 && n < static_cast<i32>(finder->words.size()) ? &finder->words[n] : nullptr;
}

const PageWord& requireWord(_t_PDWord* word) {
  if (!word) throw HostError{kErrBadParameter, "word"};
  return word->word;
}

void wordGetString(_t_PDWord* word, char* buffer, i32 size) {
  const std::string& text = requireWord(word).text;
  if (size <= 0) return;
  const std::size_t copied = std::min<std::size_t>(text.size(), size - 1);
  std::memcpy(buffer, text.data(), copied);
  buffer[copied] = 0;
}

u8 wordGetLength(_t_PDWord* word) { return static_cast<u8>(requireWord(word).text.size()); }
u16 wordGetFlags(_t_PDWord* word) { return requireWord(word).isHyphenated ? kHyphenated : 0; }
void wordGetText(_t_PDWord* word, _t_QSTextRec* out) {
  const std::string& text = requireWord(word).text;
  hostQSExtra_TextSetSizedUnicode(out, text.data(), static_cast<i32>(text.size()), kTextUtf8);
}
i32 wordGetQuadCount(_t_PDWord* word) { return static_cast<i32>(requireWord(word).quads.size()); }

HostBool wordGetQuad(_t_PDWord* word, i32 n, _t_QSFixedQuad* out) {
  const auto& quads = requireWord(word).quads;
  if (n < 0 || n >= static_cast<i32>(quads.size())) return 0;
  *out = quads[n];
  return 1;
}

void wordGetCharInfo(_t_PDWord*, void* buffer) { std::memset(buffer, 0, 32); }

_t_PDStyle* wordGetNthStyle(_t_PDWordFinder*, _t_PDWord* word, i32 n) {
  return word && n >= 0 && n < static_cast<i32>(word->styles.size()) ? &word->styles[n] : nullptr;
}
_t_PDStyle* wordAccessGetNthStyle(_t_WordAccess*, _t_PDWord* word, i32 n) {
  return wordGetNthStyle(nullptr, word, n);
}

const _t_PDStyle& requireStyle(_t_PDStyle* style) {
  if (!style) throw HostError{kErrBadParameter, "style"};
  return *style;
}

_t_PDFont* styleGetFont(_t_PDStyle* style) { return requireStyle(style).font.get(); }
QSFixed styleGetFontSize(_t_PDStyle* style) { return requireStyle(style).size; }

void styleGetColor(_t_PDStyle* style, _t_PDColorValueRec* out) {
  const _t_PDColorValueRec& colour = requireStyle(style).colour;
  std::memset(static_cast<void*>(out), 0, sizeof *out);  // the padding too: callers compare and hash bytes
  out->space = colour.space;
  std::copy(std::begin(colour.value), std::end(colour.value), out->value);
}

void textSelectEnumQuads(void*, Callback<HostBool(void*, i32, const _t_QSFixedQuad*)>, void*) {
  note("hostPDModel_TextSelectEnumQuads");
}
void textSelectEnumText(
    void*, Callback<HostBool(void*, void*, QSFixed, const _t_PDColorValueRec*, const char*, i32)>, void*) {
  note("hostPDModel_TextSelectEnumText");
}

// --- pixels

DrawResult pageDrawToPixels(_t_PDPage* page, const _t_QSFixedRect* area, i32 dpi, u16* pixels, i32 width,
                            i32 height) {
  if (!page || area->left == area->right || area->top == area->bottom) return kNothingDrawn;
  const _t_QSFixedRect box{.left = std::min(area->left, area->right),
                           .top = std::max(area->top, area->bottom),
                           .right = std::max(area->left, area->right),
                           .bottom = std::min(area->top, area->bottom)};
  const auto pixelsIn = [&](QSFixed from, QSFixed to) {
    constexpr i64 kPoint = 0x10000, kInch = 72 * kPoint;
    return std::max<i64>(1, ((i64{to} - from) * dpi + kInch / 2) / kInch);
  };
  if (dpi <= 0 || width != pixelsIn(box.left, box.right) || height != pixelsIn(box.bottom, box.top))
    throw HostError{kErrBadParameter, "size of the pixels"};
  const _t_PDPage& drawn = requirePage(page);
  Drawing& drawing = drawingOf(requireDocument(drawn.doc));
  return drawing.draw(drawn.dict, box, dpi, pixels, width, height) ? kDrawnWholly : kDrawnInPart;
}

void pageGetContentsBBox(_t_PDPage* page, _t_QSFixedRect* out) {
  constexpr QSFixed kHigh = 0x7FFFFFFF, kLow = -kHigh - 1;
  const _t_PDPage& drawn = requirePage(page);
  *out = drawingOf(requireDocument(drawn.doc))
             .contentsBox(drawn.dict)
             .value_or(_t_QSFixedRect{.left = kHigh, .top = kLow, .right = kLow, .bottom = kHigh});
}

HostBool pageIsInPlace(_t_PDPage* page) {
  const _t_PDPage& asked = requirePage(page);
  return drawingOf(requireDocument(asked.doc)).isInPlace(asked.dict);
}

Drawing& drawingOf(CosObj annot) {
  return drawingOf(requireDocument(hostPDModel_DocFromCosDoc(hostCos_ObjGetDoc(annot))));
}
void annotOverlook(CosObj annot) { drawingOf(annot).overlooked.insert(keyOf(annot)); }
HostBool annotIsOverlooked(CosObj annot) { return drawingOf(annot).overlooked.contains(keyOf(annot)); }

CosObj pageDrawComment(_t_PDPage* page, CosObj annot) {
  Document& document = requireDocument(requirePage(page).doc);
  const OnlyNewObjects scope(document);
  return drawingOf(document).comment(page->dict, annot);
}

const Provided provided{
    {hostPDModel_DocCreateWordFinder, docCreateWordFinder},
    {hostPDModel_WordFinderDestroy, wordFinderDestroy},
    {hostPDModel_WordFinderAcquireWordList, wordFinderAcquireWordList},
    {hostPDModel_WordFinderReleaseWordList, wordFinderReleaseWordList},
    {hostPDModel_WordFinderListIsComplete, wordFinderListIsComplete},
    {hostPDModel_WordFinderGetNthWord, wordFinderGetNthWord},
    {hostPDModel_WordGetString, wordGetString},
    {hostPDModel_WordGetLength, wordGetLength},
    {hostPDModel_WordGetFlags, wordGetFlags},
    {hostPDModel_WordGetText, wordGetText},
    {hostPDModel_WordGetQuadCount, wordGetQuadCount},
    {hostPDModel_WordGetQuad, wordGetQuad},
    {hostPDModel_WordGetCharInfo, wordGetCharInfo},
    {hostPDModel_WordGetNthStyle, wordGetNthStyle},
    {hostCoreTool_WordAccessGetNthStyle, wordAccessGetNthStyle},
    {hostPDModel_StyleGetFont, styleGetFont},
    {hostPDModel_StyleGetFontSize, styleGetFontSize},
    {hostPDModel_StyleGetColor, styleGetColor},
    {hostPDModel_TextSelectEnumQuads, textSelectEnumQuads},
    {hostPDModel_TextSelectEnumText, textSelectEnumText},
    {hostPDModel_PageDrawToPixels, pageDrawToPixels},
    {hostPDModel_PageDrawComment, pageDrawComment},
    {hostPDModel_PageGetContentsBBox, pageGetContentsBBox},
    {hostPDFEditRead_PageIsInPlace, pageIsInPlace},
    {hostPDFEditRead_AnnotOverlook, annotOverlook},
    {hostPDFEditRead_AnnotIsOverlooked, annotIsOverlooked},
};

}  // namespace
}  // namespace host
