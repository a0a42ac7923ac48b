// PDF objects that outlive their document. Variant values and scripts hold shadows, since an object's handle
// ends with its document and names the new state after a save.
//
// A shadow names the object itself while the document is open and unsaved. When the document is about to
// close or to be saved, the object moves, as a copy with everything that it refers to, into a private
// document that all shadows share. Objects that belong to no PDF document are copied at once, since nobody
// would tell of their end. The private document closes when the host is idle and no shadow needs it.
#pragma once

#include <memory>

#include "plugin/foundation/cos/cos_document.h"

struct CCosObjShadowData;

// Copies share the object, and so do shadows that are made of the same one.
class CCosObjShadow {
 public:
  CCosObjShadow() = default;
  CCosObjShadow(CosObj object);

  // The null object for an empty shadow, and for an object that was lost with its document because it
  // couldn't be copied.
  CCosObj getCosObj() const;
  // Where the object's handle stands, and is kept up to date, while the shadow lives; null for an empty one.
  const CosObj* place() const;

  // The private document, for objects of the caller's own. It stays open as long as the answer is held.
  static std::shared_ptr<const CCosDoc> acquireTempCosDoc();

 private:
  std::shared_ptr<CCosObjShadowData> m_data;
};
