#include "plugin/foundation/cos/cos_stream.h"

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/foundation/geometry/geometry.h"

namespace {

constexpr size_t kShortText = 300;  // not worth compressing
constexpr _t_QSFixedRect kDefaultBox{0, 100 * kFixedOne, 100 * kFixedOne, 0};

std::string numberText(QSFixed number) {
  char text[32];
  hostQuenSupport_FixedToCString(number, text, sizeof text, 4);
  return text;
}

}  // namespace

// --- content streams ---

CosObj PKCreateStreamFromString(_t_CosDoc* doc, std::string_view text, const _t_QSFixedRect* box,
                                CosObj* outResources, bool compress) {
  const CCosDoc in(doc);
  CCosDict attributes;
  if (compress && text.size() > kShortText) {
    attributes = in.newDict(2);
    attributes.put(Filter_K, in.newName(FlateDecode_K));
  }
  const CCosStream stream = in.newStream(CQSStm(text), attributes);
  PICosPutRect(doc, stream.dict(), BBox_K, box ? box : &kDefaultBox);

  const CCosArray procedures = in.newArray(1);
  procedures.put(0, in.newName(PDF_K));
  const CCosDict resources = in.newDict(1);
  resources.put(ProcSet_K, procedures);
  stream.put(Resources_K, resources);
  if (outResources) *outResources = resources;
  return stream;
}

CosObj PKCreateStreamFromStringArray(_t_CosDoc* doc, std::span<const char* const> lines,
                                     const _t_QSFixedRect* box, CosObj* outResources, bool newlines,
                                     bool compress) {
  std::string text;
  for (const char* line : lines) {
    if (!line || !*line) break;
    text += line;
    if (newlines) text += '\n';
  }
  return PKCreateStreamFromString(doc, text, box, outResources, compress);
}

// --- form XObjects ---

CosObj PKStreamToXObject(CosObj stream, const _t_QSFixedMatrix* matrix, const _t_QSFixedRect* box,
                         bool inPlace) {
  if (stream == CosObj()) return stream;
  const CCosDoc doc(stream);
  const CCosStream form = inPlace ? stream : hostCos_ObjCopy(stream, doc, 1);
  form.put(Type_K, doc.newName(XObject_K));
  form.put(Subtype_K, doc.newName(Form_K));
  form.put(FormType_K, doc.newInteger(1));
  if (box) PICosPutRect(doc, form, BBox_K, box);

  if (!matrix && form.known(Matrix_K)) return form;
  _t_QSFixedMatrix combined;
  PICosGetMatrix(form, Matrix_K, &combined);
  if (matrix) hostQuenSupport_FixedMatrixConcat(&combined, matrix, &combined);
  PICosPutMatrix(doc, form, Matrix_K, &combined);
  return form;
}

std::string operatorsToDrawForm(Atom name, const _t_QSFixedMatrix& m) {
  std::string text = "q ";
  for (const QSFixed number : {m.a, m.b, m.c, m.d, m.h, m.v}) text += numberText(number) + ' ';
  return text + "cm " + WritePDFAtom(name) + " Do Q";
}

CosObj PKXObjectToStream(CosObj form, const _t_QSFixedMatrix* matrix, const _t_QSFixedRect* box) {
  const std::string text = operatorsToDrawForm(FRM_K, matrix ? *matrix : kIdentityMatrix);
  CosObj resources;
  const CosObj stream = PKCreateStreamFromString(hostCos_ObjGetDoc(form), text, box, &resources, false);
  hostCos_DictPut(PICosDictEnsure(resources, XObject_K), FRM_K, form);
  return stream;
}

_t_QSFixedRect drawnBoxOf(CosObj form) {
  _t_QSFixedRect box;
  _t_QSFixedMatrix matrix;
  PICosGetRect(form, BBox_K, &box);
  PICosGetMatrix(form, Matrix_K, &matrix);
  hostQuenSupport_FixedMatrixTransformRect(&box, &matrix, &box);
  return box;
}

CosObj QFPDFormMakeStampAppearance(CosObj form, i16 rotation, const _t_QSFixedMatrix* extra) {
  _t_QSFixedMatrix matrix;
  PICosGetMatrix(form, Matrix_K, &matrix);
  QFFixedMatrixRotate(&matrix, static_cast<i16>(-rotation));
  if (extra) hostQuenSupport_FixedMatrixConcat(&matrix, extra, &matrix);

  _t_QSFixedRect box;
  PICosGetRect(form, BBox_K, &box);
  hostQuenSupport_FixedMatrixTransformRect(&box, &matrix, &box);
  QFFixedMatrixTranslate(&matrix, saturate<QSFixed>(-i64{box.left}), saturate<QSFixed>(-i64{box.bottom}));
  PICosPutMatrix(hostCos_ObjGetDoc(form), form, Matrix_K, &matrix);
  return form;
}

// --- drawing a form on its page ---

std::string QFCreateWrapperContents(CosObj page, const char* formName) {
  _t_QSFixedRect box;
  QFCosGetCropBox(page, &box);
  const auto toOrigin = [](i64 from, i64 to) { return saturate<QSFixed>(-((from + to) / 2)); };
  _t_QSFixedMatrix matrix = kIdentityMatrix;
  QFFixedMatrixTranslate(&matrix, toOrigin(box.left, box.right), toOrigin(box.bottom, box.top));

  i32 rotation = QFCosGetGetRotate(page);
  if (rotation == 90 || rotation == 270) rotation = 360 - rotation;
  if (rotation != 0) QFFixedMatrixRotate(&matrix, static_cast<i16>(rotation % 360));
  hostQuenSupport_FixedMatrixInvert(&matrix, &matrix);

  // Whole numbers: pages that were drawn so are found again by comparing this very text.
  std::string text = "q ";
  for (const i64 number : {matrix.a, matrix.b, matrix.c, matrix.d, matrix.h, matrix.v})
    text += std::to_string((number + kFixedOne / 2) >> 16) + ' ';
  return text + "cm " + WritePDFAtom(hostCore_AtomFromString(formName)) + " Do Q";
}

std::string WritePDFAtom(Atom name) {
  constexpr std::string_view kDigits = "0123456789ABCDEF", kEscaped = "#%()/<>[]{}";
  std::string text = "/";
  for (const char* at = hostCore_AtomGetString(name); *at; ++at) {
    const u8 byte = static_cast<u8>(*at);
    if (byte > 0x20 && byte < 0x7F && kEscaped.find(*at) == kEscaped.npos) {
      text += *at;
    } else {
      text += {'#', kDigits[byte >> 4], kDigits[byte & 15]};
    }
  }
  return text;
}
