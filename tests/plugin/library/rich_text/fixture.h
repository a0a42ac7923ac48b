// Spans and runs on an empty page of a document that has no form yet.
#pragma once

#include "plugin/appearance/fonts/font_store.h"
#include "plugin/library/rich_text/run_vector.h"
#include "tests/support/written_page.h"

class RichTextPage : public WrittenPage {
 protected:
  using Entries = std::vector<std::pair<const char*, CAgg>>;

  RichTextPage() { openWithFonts({}); }

  // In Courier of 10 points, whose characters are 6 points wide, unless the entries say otherwise.
  static CAgg span(std::u16string_view text, const Entries& entries = {}) {
    CAgg span;
    span["text"] = ucs(text);
    span["textFont"] = atom("Cour");
    span["textSize"] = 10;
    for (const auto& [key, value] : entries) span[key] = value;
    return span;
  }
  static CAgg listOf(const std::vector<CAgg>& values) {
    CAgg list;
    list.toVector().assign(values.begin(), values.end());
    return list;
  }
  CosObj store() const { return FontGetDefaultStore(objects()); }

  // "ab|_cd¶|e" is three runs, of which the second is underlined and ends a paragraph.
  CRichTextRunVector runsOf(std::u16string_view picture) const {
    CRichTextRunVector runs;
    for (size_t start = 0, end = 0; start <= picture.size(); start = end + 1) {
      end = std::min(picture.find(u'|', start), picture.size());
      std::u16string text(picture.substr(start, end - start));
      const bool isUnderlined = std::erase(text, u'_'), endsParagraph = std::erase(text, u'¶');
      runs.emplace_back(span(text), 0, store()).setUnderlined(isUnderlined);
      runs.back().setParagraphTag(endsParagraph);
    }
    runs.updateIndices();
    runs.realizeFonts(objects(), nullptr, false, false);
    return runs;
  }
  static std::string pictureOf(const CRichTextRunVector& runs) {
    std::string picture;
    for (const CRichTextRun& run : runs) {
      if (&run != &runs.front()) picture += '|';
      if (run.isUnderlined()) picture += '_';
      picture.append(run.units().begin(), run.units().end());
      if (run.getParagraphTag()) picture += "¶";
    }
    return picture;
  }
  static double inPoints(QSFixed length) { return length / 65536.0; }
};
