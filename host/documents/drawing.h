// Pages as pixels and as words. Only poppler/ knows the library behind it, which reads files: the document's
// own, and what changed since it was saved.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <unordered_set>
#include <vector>

#include "host/api/types.h"

namespace host {

struct Document;
namespace cos {
class MisplacedObjects;
}

struct WordStyle {
  u32 fontObject = 0;    // object number of the font, 0 when it has none of its own
  std::string fontName;  // with its subset prefix
  QSFixed size = 0;
  _t_PDColorValueRec colour;
};

struct PageWord {
  std::string text;  // UTF-8
  bool isHyphenated = false;
  std::vector<_t_QSFixedQuad> quads;  // one for each line
  std::vector<WordStyle> styles;      // one for each run
};

struct PageWords {
  std::vector<PageWord> words;
  bool isComplete = true;  // nothing on the page was damaged or unknown
};

class Drawing {
 public:
  explicit Drawing(Document& document);
  ~Drawing();

  // As the page draws them, each line and paragraph in reading order. The same contents give the same words
  // in every document.
  PageWords words(CosObj page);
  // Draws area into width x height pixels, which cover it at this resolution. False when something on the
  // page is damaged or unknown, or a glyph is missing.
  bool draw(CosObj page, const _t_QSFixedRect& area, i32 dpi, u16* pixels, i32 width, i32 height);
  // Of the contents' marks; empty when there are none.
  std::optional<_t_QSFixedRect> contentsBox(CosObj page);
  // What the library makes up for a comment of the page that has no appearance: a new form XObject in page
  // space, or the null object.
  CosObj comment(CosObj page, CosObj annot);
  // False when it needs an object that isn't where the file says. Neither words nor pixels are complete then.
  bool isInPlace(CosObj page);

  std::unordered_set<u64> overlooked;  // annotations that aren't drawn

 private:
  struct Library;
  Library& library();

  Document& document_;
  std::unique_ptr<Library> library_;
  std::unique_ptr<cos::MisplacedObjects> misplaced_;
  u64 readAt_ = 0, searchedAt_ = 0;
};

// The same for a comment that isn't on a page yet, on one that isn't turned. It refers to no other object.
CosObj drawNewComment(CosObj annot);

}  // namespace host
