// What widgets looked like before they were drawn anew for a document that allows no changes. Such a drawing
// is only for the screen, and must not count as a change since the certification.
#pragma once

#include "host/api/forms.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_object.h"

class RedrawnWidgets {
 public:
  // Has the host draw the field's widgets anew.
  void redraw(_t_PDDoc* document, CPDField* field);

  // While this lives, the widgets are as they were. It changes objects, and so the document's marks.
  class Undone {
   public:
    Undone(RedrawnWidgets& widgets, _t_PDDoc* document);
    Undone(const Undone&) = delete;
    ~Undone();

   private:
    RedrawnWidgets& m_widgets;
  };

 private:
  struct Entry {
    CCosDict holder;
    Atom key = kNoAtom;
    CosObj before, redrawn;
  };

  // What was drawn under an earlier certification has long been saved, or signed.
  void forgetOtherCertification(_t_PDDoc* document);
  // Leaves what somebody else has put there meanwhile.
  void replace(CosObj Entry::*from, CosObj Entry::*to) const;

  CosObj m_certification;
  miVector<Entry> m_entries;
};
