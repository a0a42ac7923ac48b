// What nobody has written since the signature, with all that it leads to. Most fields of a large form are so,
// and each signature has all of them compared.
#pragma once

#include <unordered_map>

#include "plugin/modanalysis/objects/revision.h"

namespace modanalysis {

class Untouched {
 public:
  Untouched(const Revision& current, const Revision& revision, const ObjectSets& sets)
      : m_current(current), m_revision(revision), m_sets(sets) {}

  // Whether a field with a single widget, in one object, says and inherits what it did. Its page may have
  // changed, and the form. False for what takes long to find out.
  bool isField(CosObj now, CosObj before);

 private:
  bool isSameInItself(CosObj now, CosObj before, int depth);
  bool isSame(CCosObj object, int depth);
  bool areMembersSame(CCosObj object, int depth);

  const Revision &m_current, &m_revision;
  const ObjectSets& m_sets;
  std::unordered_map<CosObj, bool, CosObjHash> m_known;  // of indirect objects
};

}  // namespace modanalysis
