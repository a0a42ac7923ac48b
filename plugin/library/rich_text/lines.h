// The lines of a wrapped rich text: of each its runs, its plain text, and the form that draws it, if one was
// made. A value, which outlives wraps and is brought up to date by each.
#pragma once

#include "plugin/library/rich_text/run_vector.h"

class CRichTextLines {
 public:
  i32 size() const { return static_cast<i32>(m_lines.size()); }

  // --- of a line that exists ---

  CRichTextRunVector& operator[](i32 line) { return m_lines.begin()[line].runs; }
  const CRichTextRunVector& operator[](i32 line) const { return m_lines.begin()[line].runs; }
  const CEStr& getText(i32 line) const { return m_lines.begin()[line].text; }
  CosObj getXObjApp(i32 line) const { return m_lines.begin()[line].appearance; }
  void setXObjApp(i32 line, CosObj form) { m_lines.begin()[line].appearance = form; }
  void erase(i32 line) { m_lines.erase(m_lines.begin() + line); }

  // --- lines that have to be added on the way are empty ---

  // At least so many lines, and exactly so many.
  void check(i32 count) { resize(std::max(count, size())); }
  void resize(i32 count) { m_lines.resize(static_cast<size_t>(std::max(count, 0))); }
  void clear() { m_lines.clear(); }

  void setData(CRichTextRunVector runs, CosObj form, CEStr text, i32 line);
  // In front of the line.
  void insertData(CRichTextRunVector runs, CosObj form, CEStr text, i32 line);
  void append(CRichTextRunVector runs, CosObj form, CEStr text) {
    insertData(std::move(runs), form, std::move(text), size());
  }
  void push_back(CRichTextRunVector runs, CosObj form, CEStr text) {
    append(std::move(runs), form, std::move(text));
  }
  // Becomes `count` of the other's lines, as far as it has them.
  void assign(const CRichTextLines& other, i32 first, i32 count);

 private:
  struct Line {
    CRichTextRunVector runs;
    CosObj appearance;
    CEStr text = EStrNewImpl(nullptr, kESUCS2);
  };

  miVector<Line> m_lines;
};

// Stores the size of a box that holds the lines, and a further one when they end in a carriage return.
// Answers the alignment of the widest.
RichTextAlignment GetExtentsForRichTextLines(const CRichTextLines& lines, QSFixed* width, QSFixed* height);
