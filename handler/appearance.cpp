#include "handler/appearance.h"

#include <vector>

#include "handler/host_values.h"
#include "host/api/pdmodel.h"
#include "host/api/verane.h"

void drawAppearance(CosObj field, CosObj widget, const Statement& statement) {
  if (hostCos_ObjGetType(widget) != kCosDict) return;
  _t_QSFixedRect rect;
  hostPDModel_AnnotGetRect(widget, &rect);
  if (rect.left == rect.right || rect.top == rect.bottom) return;

  std::vector<Text> texts;
  const auto add = [&](const char* label, const std::string& words) {
    if (!words.empty()) texts.push_back(makeText(label + words));
  };
  add("Digitally signed by ", statement.name);
  add("Date: ", statement.shownDate);
  add("Reason: ", statement.reason);
  add("Location: ", statement.location);

  std::vector<_t_VRAPTextEntryRec> lines(texts.size());
  for (size_t i = 0; i < lines.size(); ++i) {
    lines[i] = {nullptr, static_cast<QSFixed>(0x10000 / lines.size()), texts[i].get()};
    if (i > 0) lines[i - 1].next = &lines[i];
  }
  _t_CosDoc* const document = hostCos_ObjGetDoc(widget);
  const CosObj form = hostVerane_VRAPCreateCompositeTextXObj(document, lines.data(), &rect, field, widget);
  if (form == CosObj()) return;
  const CosObj appearances = hostCos_NewDict(document, 0, 1);
  hostCos_DictPut(appearances, atom("N"), form);
  hostCos_DictPut(widget, atom("AP"), appearances);
}
