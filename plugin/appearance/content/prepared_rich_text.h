// A rich text that the host's text services have read once, for a writer to flow as often as it likes.
#pragma once

#include "plugin/appearance/content/layout.h"

class CLRichText {
 public:
  // Raises kErrFailed unless the writer is ready for complex text. When the host can't read the spans, the
  // text stays unprepared.
  CLRichText(CLayout& layout, const CAgg& spans, const QTSTextAttributesRec& attributes);

  // Null when it is unprepared.
  _t_RichText* prepared() const { return m_prepared.get(); }

 private:
  struct Destroy {
    void operator()(_t_RichText* text) const;
  };

  std::unique_ptr<_t_RichText, Destroy> m_prepared;
};
