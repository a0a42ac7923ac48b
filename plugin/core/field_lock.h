// Which fields a lock is about: /Action and /Fields of a signature field's /Lock, or of the parameters of a
// FieldMDP reference.
#pragma once

#include <string>

#include "host/api/forms.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_object.h"

// The name of a field that holds others stands for all below it.
class FieldLock {
 public:
  // What names no known action locks nothing.
  explicit FieldLock(CCosDict dict);

  // Whether it has an action, and the list that the action needs; or only says what may be done to the
  // document from then on, and locks nothing.
  bool isValid() const { return m_isValid; }
  // All, Include, Exclude, or whatever else it says; kNoAtom when it says nothing.
  Atom action() const { return m_action; }

  // Fields that can have a value, in the order of the form.
  miVector<CPDField*> listedFields(_t_PDDoc* document) const;
  miVector<CPDField*> lockedFields(_t_PDDoc* document) const;

 private:
  bool lists(CPDField* field) const;
  bool locks(CPDField* field) const;

  Atom m_action = kNoAtom;
  miSet<std::u16string, std::less<>> m_names;
  bool m_isValid = false;
};
