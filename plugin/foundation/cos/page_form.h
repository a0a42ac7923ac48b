// Pages as form XObjects: a page's contents as one stream of another document, with its resources, centred on
// the origin and turned upright. Revisions, templates and the pages of a report are compared and shown so.
// QFCreateWrapperContents says how such a form is drawn.
#pragma once

#include "host/api/pdmodel.h"

struct PageFormOptions {
  bool whiteBackground = false;
  // Becomes the form's box; elements of the page that lie outside are left out. May be null.
  const _t_QSFixedRect* clip = nullptr;
  // Draws the visible annotations too, whose number `flattened` gets when it isn't null.
  bool flatten = false;
  i32* flattened = nullptr;
  // Also those that their handlers hide.
  bool ignoreLayers = false;
  // Shares its copies of fonts, pictures and colours with the pages of the destination, and leaves hidden
  // layers out. Only for a document with pages.
  bool sharesCopies = false;
};

// The null object when the document may not be copied from or the host raises. The box is that of the marks
// on the page, within its crop box; for a page known by its dictionary alone it is the crop box.
CosObj QFPDFormFromPage(_t_CosDoc* destination, _t_PDPage* page, const PageFormOptions& options = {});
CosObj QFPDFormFromCoPage(_t_CosDoc* destination, CosObj pageDict);
