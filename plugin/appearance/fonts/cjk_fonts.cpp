#include "plugin/appearance/fonts/cjk_fonts.h"

#include <array>
#include <string_view>

#include "plugin/appearance/fonts/cjk_widths.h"
#include "plugin/appearance/fonts/font_descriptor.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"

namespace {

using namespace std::string_view_literals;

struct Collection {
  const char* ordering;
  i32 supplement;
};
constexpr Collection kJapan{"Japan1", 2}, kCNS{"CNS1", 0}, kGB{"GB1", 2}, kKorea{"Korea1", 1};

struct Metrics {
  i32 ascent, capHeight, descent, flags, stemV, xHeight;
};
constexpr Metrics kGothicMetrics{752, 737, -221, 4, 114, 553}, kMinchoMetrics{723, 709, -241, 6, 69, 450},
    kCommonMetrics{752, 737, -271, 6, 58, 553};

constexpr std::string_view kGothicPanose = "\x08\x01\x02\x0B\x06\0\0\0\0\0\0\0"sv,
                           kMinchoPanose = "\x01\x05\x02\x02\x04\0\0\0\0\0\0\0"sv;

struct Descendant {
  CLazyAtom& baseName;
  CLazyAtom& name;
  CJKFace face;
  Collection collection;
  Metrics metrics;
  std::array<i32, 4> box;
  std::string_view panose = {};
};
// clang-format off
constexpr Descendant
    kGothic{KanjiGothic_K, KanjiGothicDescendant_K, CJKFace::kGothic, kJapan, kGothicMetrics,
            {-92, -250, 1010, 922}, kGothicPanose},
    kMincho{KanjiMincho_K, KanjiMinchoDescendant_K, CJKFace::kMincho, kJapan, kMinchoMetrics,
            {-123, -257, 1001, 910}, kMinchoPanose},
    kMHei{MHeiMed_K, MHeiDescendant_K, CJKFace::kMHei, kCNS, kCommonMetrics, {-45, -250, 1015, 887}},
    kMSung{MSung_K, MSungDescendant_K, CJKFace::kMSung, kCNS, kCommonMetrics, {-160, -249, 1015, 888}},
    kSTSong{STSong_K, STSongDescendant_K, CJKFace::kSTSong, kGB, kCommonMetrics, {-25, -254, 1000, 880}},
    kHYSMyeongJo{HYSMyeongJo_K, HYSMyeongJoDescendant_K, CJKFace::kHYSMyeongJo, kKorea, kCommonMetrics,
                 {0, -148, 1001, 880}},
    kHYGoThic{HYGoThic_K, HYGoThicDescendant_K, CJKFace::kHYGoThic, kKorea, kCommonMetrics,
              {-6, -145, 1003, 880}};
// clang-format on

CosObj newDescriptor(CCosDoc document, const Descendant& font) {
  const CCosArray box = document.newArray(4);
  for (const i32 edge : font.box) box.put(box.size(), document.newInteger(edge));
  const CCosDict style = document.newDict(1);
  if (!font.panose.empty()) style.put(Panose_K, document.newString(font.panose));

  const CCosDict descriptor = document.newDict(10);
  descriptor.put(Type_K, document.newName(FontDescriptor_K));
  descriptor.put(FontName_K, document.newName(font.name));
  descriptor.put(ItalicAngle_K, document.newInteger(0));
  descriptor.put(FontBBox_K, box);
  descriptor.put(Style_K, style);
  descriptor.put(Ascent_K, document.newInteger(font.metrics.ascent));
  descriptor.put(CapHeight_K, document.newInteger(font.metrics.capHeight));
  descriptor.put(Descent_K, document.newInteger(font.metrics.descent));
  descriptor.put(Flags_K, document.newInteger(font.metrics.flags));
  descriptor.put(StemV_K, document.newInteger(font.metrics.stemV));
  descriptor.put(XHeight_K, document.newInteger(font.metrics.xHeight));
  return descriptor;
}

CosObj newSystemInfo(CCosDoc document, Collection collection) {
  const CCosDict info = document.newDict(3);
  nameCharacterCollection(info, collection.ordering, collection.supplement);
  return info;
}

// "first last width" for a range, "cid [width]" for a single one.
CosObj newWidths(CCosDoc document, CJKFace face) {
  const CCosArray widths = document.newArray(0);
  const auto append = [&](CosObj element) { widths.put(widths.size(), element); };
  for (const CIDWidthRange& range : cidWidthsOf(face)) {
    append(document.newInteger(range.first));
    if (range.first == range.last) {
      const CCosArray single = document.newArray(1);
      single.put(0, document.newInteger(range.width));
      append(single);
    } else {
      append(document.newInteger(range.last));
      append(document.newInteger(range.width));
    }
  }
  return widths;
}

CosObj newDescendants(CosObj store, const Descendant& font) {
  const CCosDoc document(store);
  const CCosDict descendant = document.newDict(7);
  descendant.put(Type_K, document.newName(Font_K));
  descendant.put(Subtype_K, document.newName(CIDFontType0_K));
  descendant.put(BaseFont_K, document.newName(font.name));
  descendant.put(FontDescriptor_K, newDescriptor(document, font));
  descendant.put(CIDSystemInfo_K, newSystemInfo(document, font.collection));
  descendant.put(DW_K, document.newInteger(1000));
  descendant.put(W_K, newWidths(document, font.face));
  const CCosArray descendants = document.newArray(1);
  descendants.put(0, descendant);
  return descendants;
}

bool isNamed(const Descendant& font, Atom baseName) { return Atom(font.baseName) == baseName; }

}  // namespace

Atom DescendantFontOf(Atom baseName) {
  for (const Descendant* font : {&kGothic, &kMincho, &kMHei, &kMSung, &kSTSong, &kHYSMyeongJo, &kHYGoThic})
    if (isNamed(*font, baseName)) return font->name;
  return kNoAtom;
}

CosObj FontGetKanjiDescendant(CosObj store, Atom baseName) {
  return newDescendants(store, isNamed(kGothic, baseName) ? kGothic : kMincho);
}

CosObj FontGetCHTDescendant(CosObj store, Atom baseName) {
  return newDescendants(store, isNamed(kMSung, baseName) ? kMSung : kMHei);
}

CosObj FontGetCHSDescendant(CosObj store, Atom) { return newDescendants(store, kSTSong); }

CosObj FontGetKORDescendant(CosObj store, Atom baseName) {
  return newDescendants(store, isNamed(kHYSMyeongJo, baseName) ? kHYSMyeongJo : kHYGoThic);
}
