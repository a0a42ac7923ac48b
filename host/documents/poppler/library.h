// A document as the library reads it.
#pragma once

#include <Gfx.h>
#include <PDFDoc.h>
#include <SplashOutputDev.h>

#include <memory>

#include "host/documents/drawing.h"
#include "host/documents/poppler/faults.h"

namespace host {

struct Drawing::Library {
  Library() { startLibrary(); }

  std::unique_ptr<PDFDoc> document;
  std::unique_ptr<SplashOutputDev> device;  // made for the first drawing; it keeps fonts and glyphs

  // Null for a page that the library doesn't find.
  Page* findPage(CosObj dict);
  // Raises for such a page.
  Page* page(CosObj dict);

  void showContents(Page& page, OutputDev& out, double dpi, const PDFRectangle& area,
                    const PDFRectangle& clip);
  static void showContents(Page& page, Gfx& gfx);
};

}  // namespace host
