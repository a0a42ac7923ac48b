// Image XObjects of raw pixels.
#include "plugin/appearance/content/layout.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/flated_stream.h"

namespace {

constexpr i32 kARGBSize = 4;
constexpr u8 kOpaque = 255;

// A width or height below one raises. The product is formed in 64 bits and compared before the
// 32-bit one is used: at four bytes a pixel the limit is 536870911 pixels, so 23170 by 23170
// passes and 23171 by 23171 raises.
i32 byteCount(i32 width, i32 height, i32 pixelSize) {
  if (width <= 0 || height <= 0) hostCore_Raise(kErrBadParameter);
  if (i64{width} * height > INT32_MAX / pixelSize) hostCore_Raise(kErrOutOfMemory);
  return width * height * pixelSize;
}

CosObj createImage(CCosDoc doc, i32 width, i32 height, _t_QSStmRec* data, Atom colourSpace, i32 pixelSize) {
  // The byte count is worked out before the stream is created, so bad dimensions raise without
  // leaving a stream in the document.
  const CCosStream image = createFlatedCosStream(doc, data, byteCount(width, height, pixelSize));
  image.put(Subtype_K, doc.newName(Image_K));
  image.put(Width_K, doc.newInteger(width));
  image.put(Height_K, doc.newInteger(height));
  image.put(ColorSpace_K, doc.newName(colourSpace));
  image.put(BitsPerComponent_K, doc.newInteger(8));
  return image;
}

// False when the data end first.
bool readPixels(std::span<u8> pixels, _t_QSStmRec* data) {
  while (!pixels.empty()) {
    const i32 missing = static_cast<i32>(pixels.size()) / kARGBSize;
    // A read may bring fewer pixels than asked for, so the loop goes on behind them. If 6 of 10
    // pixels arrive, the next read asks for 4 and writes from byte 24.
    const i32 read = hostQuenSupport_StreamRead(pixels.data(), kARGBSize, missing, data);
    if (read < 1) return false;
    pixels = pixels.subspan(static_cast<size_t>(read * kARGBSize));
  }
  return true;
}

bool isOpaque(std::span<const u8> pixels) {
  for (size_t at = 0; at < pixels.size(); at += kARGBSize)
    if (pixels[at] != kOpaque) return false;
  return true;
}

// Hands out either the alpha bytes of ARGB pixels or all the others, without a copy of them.
struct PixelSource {
  // The pixels are only viewed, so their block must outlive the source. The position moves forward
  // only, which is why colours and alphas each need a source of their own.
  std::span<const u8> pixels;
  bool wantsAlpha = false;
  size_t at = 0;
};

i32 ImageReaderStmProc(char* buffer, i32 size, void* data) {
  PixelSource& source = *static_cast<PixelSource*>(data);
  i32 count = 0;
  // The position survives between calls, so a buffer may end in the middle of a pixel. From the
  // bytes A R G B the colour source gives R G B and the alpha source gives A. A count of zero
  // tells the end.
  for (; count < size && source.at < source.pixels.size(); ++source.at) {
    const bool isAlpha = source.at % kARGBSize == 0;
    if (isAlpha == source.wantsAlpha) buffer[count++] = static_cast<char>(source.pixels[source.at]);
  }
  return count;
}

// The stream keeps the address of the source, which must therefore stay in place for as long as
// the stream is read.
CQSStm streamOf(PixelSource& source) {
  return CQSStm(hostQuenSupport_ProcReadStreamOpen(ImageReaderStmProc, &source));
}

}  // namespace

CosObj CLayout::createGrayImageXObject(_t_CosDoc* doc, i32 width, i32 height, _t_QSStmRec* data) {
  return createImage(doc, width, height, data, DeviceGray_K, 1);
}

CosObj CLayout::createRGBImageXObject(_t_CosDoc* doc, i32 width, i32 height, _t_QSStmRec* data) {
  return createImage(doc, width, height, data, DeviceRGB_K, 3);
}

CosObj CLayout::createARGBImageXObject(_t_CosDoc* doc, i32 width, i32 height, _t_QSStmRec* data) {
  const auto size = static_cast<size_t>(byteCount(width, height, kARGBSize));
  const HostBlock<u8> block(static_cast<u8*>(QSSureMalloc(size)));
  const std::span pixels(block.get(), size);
  if (!readPixels(pixels, data)) return {};

  PixelSource colours{pixels, false}, alphas{pixels, true};
  const CCosStream image = createRGBImageXObject(doc, width, height, streamOf(colours));
  // A soft mask is added only if some alpha byte is below 255, since a fully opaque image looks
  // the same without one.
  if (!isOpaque(pixels)) image.put(SMask_K, createGrayImageXObject(doc, width, height, streamOf(alphas)));
  return image;
}

CosObj CLayout::createLayeredARGBImageXObject(_t_CosDoc* doc, i32 width, i32 height, _t_QSStmRec* data) {
  CLayout layers;
  const auto nextImage = [&] { return createARGBImageXObject(doc, width, height, data); };
  // The data hold one image after another, and each is drawn over those before it. The end of the
  // data and a failure both give the null object, which ends the loop and keeps the layers read so
  // far.
  for (CosObj image; (image = guard(nextImage, fail(CosObj()))) != CosObj();) {
    const Atom name = layers.generateResourceName(XObject_K, "Layer");
    layers.addXObjectResource(name, kNoAtom, image);
    layers.doForm(name, false);
  }
  // An image fills the unit square in PDF, whatever its size in pixels, so one square covers all
  // the layers.
  layers.growBoxBy({0, kFixedOne, kFixedOne, 0}, false);
  return layers.createStream(doc, 0);
}
