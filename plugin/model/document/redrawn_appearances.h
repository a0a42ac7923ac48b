// What annotations looked like before they were drawn anew for somebody to look at a certified document. Such
// a drawing is only for the screen: it is no change since the certification, and is never saved.
#pragma once

#include "host/api/forms.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_object.h"

class RedrawnAppearances {
 public:
  // Has the host draw the field's widgets anew.
  void redraw(_t_PDDoc* document, CPDField* field);
  // Another annotation was drawn anew; this was its /AP.
  void note(_t_PDDoc* document, CosObj annotation, CosObj before);

  // What was drawn anew, so that it isn't again: pages or annotations, and fields.
  bool IsAnnotAPsRegenerated(CosObj object) const { return m_regeneratedAnnots.count(object) != 0; }
  void AddAnnotAPsRegenerated(CosObj object) { m_regeneratedAnnots.insert(object); }
  void EraseAnnotAPsRegenerated(CosObj object) { m_regeneratedAnnots.erase(object); }
  bool IsFieldAPRegenerated(CPDField* field) const;
  void AddFieldAPRegenerated(CPDField* field);
  void EraseFieldAPRegenerated(CPDField* field);

  // While any of these lives, the annotations are as they were. The document doesn't need saving for it.
  class Undone {
   public:
    Undone(RedrawnAppearances& appearances, _t_PDDoc* document);
    Undone(const Undone&) = delete;
    ~Undone();

   private:
    RedrawnAppearances& m_appearances;
    _t_PDDoc* const m_document;
  };

 private:
  struct Entry {
    CCosDict holder;
    Atom key = kNoAtom;
    CosObj before, redrawn;
  };

  void keepRedrawn(_t_PDDoc* document, miVector<Entry>& entries);
  // What was drawn under an earlier certification has long been saved, or signed.
  void forgetOtherCertification(_t_PDDoc* document);
  // Leaves what somebody else has put there meanwhile.
  void replace(_t_PDDoc* document, CosObj Entry::*from, CosObj Entry::*to) const;

  CosObj m_certification;
  miVector<Entry> m_entries;
  i32 m_timesUndone = 0;
  miSet<CosObj, CosObjLess> m_regeneratedAnnots;
  miSet<CosObj, CosObjLess> m_regeneratedFields;
};
