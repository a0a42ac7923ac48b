// What the library draws for comments.
#include <Annot.h>
#include <Gfx.h>
#include <OutputDev.h>
#include <Page.h>

#include <array>
#include <optional>

#include "host/api/coretool.h"
#include "host/api/support.h"
#include "host/core/work.h"
#include "host/cos/object_text.h"
#include "host/cos/small_file.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/poppler/coordinates.h"
#include "host/documents/poppler/library.h"
#include "host/documents/poppler/releases.h"

namespace host {
namespace {

// Makes objects of a document from those of the library.
class ObjectMaker {
 public:
  ObjectMaker(_t_CosDoc* document, XRef* references) : document_(document), references_(references) {}

  // With everything in place of references. What lies too deep, or is too much, is left out.
  CosObj make(const Object& any, int depth = 0) {
    constexpr int kDeepest = 16, kMost = 10'000;
    const Object object = any.fetch(references_);
    if (depth > kDeepest || ++count_ > kMost) return {};
    if (object.isBool()) return hostCos_NewBoolean(document_, 0, object.getBool());
    if (object.isInt()) return hostCos_NewInteger(document_, 0, object.getInt());
    if (object.isNum()) return hostCos_NewFixed(document_, 0, toFixed(object.getNum()));
    if (object.isName()) return hostCos_NewName(document_, 0, hostCore_AtomFromString(object.getName()));
    if (object.isString()) {
      const std::string& bytes = bytesOf(object.getString());
      return hostCos_NewString(document_, 0, bytes.data(), static_cast<i32>(bytes.size()));
    }
    if (object.isDict()) return makeDict(*object.getDict(), depth);
    if (object.isStream()) return makeStream(*object.getStream(), depth);
    if (!object.isArray()) return {};
    const CosObj array = hostCos_NewArray(document_, 0, object.arrayGetLength());
    for (int i = 0; i < object.arrayGetLength(); ++i)
      hostCos_ArrayPut(array, i, make(object.getArray()->getNF(i), depth + 1));
    return array;
  }

 private:
  CosObj makeDict(const Dict& source, int depth) {
    const CosObj dict = hostCos_NewDict(document_, 0, source.getLength());
    for (int i = 0; i < source.getLength(); ++i)
      if (const CosObj value = make(source.getValNF(i), depth + 1); !isNull(value))
        hostCos_DictPut(dict, hostCore_AtomFromString(std::string(source.getKey(i)).c_str()), value);
    return dict;
  }

  CosObj makeStream(Stream& source, int depth) {
    std::string data;
    source.fillString(data);
    source.close();
    const CosObj attributes = makeDict(*source.getDict(), depth);
    for (const Atom packing : {"Length"_name, "Filter"_name, "DecodeParms"_name})
      hostCos_DictRemove(attributes, packing);
    _t_QSStmRec* stream = hostQuenSupport_MemReadStreamOpen(data.data(), static_cast<u32>(data.size()));
    const CosObj made = hostCos_NewStream(document_, 1, stream, 0, 1, attributes, {}, -1);
    hostQuenSupport_StreamClose(stream);
    return made;
  }

  _t_CosDoc* document_;
  XRef* references_;
  int count_ = 0;
};

// Draws nothing, but notes where a form is put: its box is the first clip.
class FormPlace : public OutputDev {
 public:
  bool upsideDown() override { return false; }
  bool useDrawChar() override { return true; }
  bool interpretType3Chars() override { return false; }
  void clip(GfxState* state) override {
    if (matrix_) return;
    matrix_.emplace();
    std::copy_n(&state->getCTM()[0], matrix_->size(), matrix_->begin());
  }
  const std::optional<std::array<double, 6>>& matrix() const { return matrix_; }

 private:
  std::optional<std::array<double, 6>> matrix_;
};

// By its number, or by its place among those that have none.
Annot* findAnnotation(Page& page, CosObj annots, CosObj annot) {
  const auto number = static_cast<int>(hostCoreTool_CosObjGetID(annot));
  i32 before = 0;
  for (i32 i = 0; number == 0 && elementOf(annots, i) != annot && i < lengthOf(annots); ++i)
    before += isDict(elementOf(annots, i)) && !hostCos_ObjIsIndirect(elementOf(annots, i));
  const auto& all = page.getAnnots()->getAnnots();
  work.spend(kReached * std::ssize(all));
  for (const auto& each : all)
    if (each->getHasRef() ? number > 0 && each->getRef().num == number : number == 0 && before-- == 0)
      return &*each;
  return nullptr;
}

// The form belongs to `owner`.
CosObj lookOf(Annot& comment, PDFDoc& document, int page, _t_CosDoc* owner) {
  FormPlace place;
  const PDFRectangle onePoint(0, 0, 1, 1);
  Gfx gfx(&document, &place, page, nullptr, kPointsPerInch, kPointsPerInch, lent(onePoint), nullptr, 0);
  comment.draw(&gfx, false);
  const Object appearance = comment.getAppearance();
  if (!appearance.isStream() || !place.matrix()) return {};
  const CosObj form = ObjectMaker(owner, document.getXRef()).make(appearance);
  const CosObj matrix = hostCos_NewArray(owner, 0, 6);
  for (i32 i = 0; i < 6; ++i)
    hostCos_ArrayPut(matrix, i, hostCos_NewFixed(owner, 0, toFixed((*place.matrix())[i])));
  hostCos_DictPut(form, "Matrix"_name, matrix);
  return form;
}

}  // namespace

CosObj Drawing::comment(CosObj dict, CosObj annot) {
  Library& library = this->library();
  const TimedWork timed;
  Page& page = *library.page(dict);
  Annot* const found = findAnnotation(page, entryOf(dict, "Annots"_name), annot);
  return found ? lookOf(*found, *library.document, page.getNum(), document_.cos) : CosObj();
}

CosObj drawNewComment(CosObj annot) {
  startLibrary();
  const TimedWork timed;
  const std::string objects[] = {
      "<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Annots[" + cos::textOf(annot) + "]>>"};
  const std::string file = cos::smallFile(objects);
  PDFDoc document(Given<BaseStream>{new MemStream(file.data(), 0, static_cast<Goffset>(file.size()), {})});
  Page* const page = document.isOk() ? document.getPage(1) : nullptr;
  if (!page || page->getAnnots()->getAnnots().empty()) return {};
  return lookOf(*page->getAnnots()->getAnnots().front(), document, 1, hostCos_ObjGetDoc(annot));
}

}  // namespace host
