// One page of a document: compared by its content, and drawn upon. Annotations can become part of what the
// page itself draws, and reports put their marks on pages.
#pragma once

#include <optional>
#include <vector>

#include "host/api/pdmodel.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/memory.h"
#include "plugin/foundation/cos/smart_page.h"

// What becomes of annotations that are not to be printed.
enum class NonPrintFlattenOption : i32 { kFlatten = 0, kKeep = 1, kRemove = 2 };

class CVeranePage : public CVeraneBase {
 public:
  // A page of the document. A number behind the last page starts again at the first.
  CVeranePage(_t_PDDoc* document, i32 page);
  // A new page behind the one with this number, -2 for the end, of this size, else US Letter.
  CVeranePage(_t_PDDoc* document, i32 page, const _t_QSFixedRect* box);

  operator _t_PDPage*() const { return m_page; }
  _t_QSFixedRect GetMediaBox() const;
  // In whole points.
  void GetSize(i32* width, i32* height) const;
  i32 GetDPI() const { return m_resolution; }
  void SetDPI(i32 resolution);
  // In the order in which they are drawn; nothing when the host raises.
  std::optional<std::vector<CosObj>> GetAnnots() const;

  // Equal for pages with the same content and annotations; with `skipFields` form fields don't count. Only
  // for comparisons within one run.
  u32 ContentHash(bool skipFields) const;
  // The same for pages that look alike. It is kept until the resolution changes.
  u32 VisualHash();
  // The page in two bytes a pixel, as hostPDModel_PageDrawToPixels draws it, in a new block.
  HostBlock<char> RenderPage(i32* width, i32* height) const;
  HostBlock<char> RenderPageSegment(i32* width, i32* height, const _t_QSFixedRect& part) const;

  // Draws a content stream over the page; any other object adds nothing.
  void AddMarkup(CosObj stream);
  // Draws what viewers show of the annotations of another page, of which this is a copy, and removes its own.
  void ShowAnnotationsOf(const CVeranePage& source);

 private:
  CSmartPDPage m_page;
  _t_PDDoc* m_document;
  i32 m_resolution = 72;
  std::optional<u32> m_visualHash;
};
