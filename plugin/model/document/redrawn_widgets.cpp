#include "plugin/model/document/redrawn_widgets.h"

#include <utility>

#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/base/guard.h"
#include "plugin/mdp/digest/annotation_order.h"
#include "plugin/mdp/digest/entries.h"
#include "plugin/mdp/references/doc_mdp.h"

void RedrawnWidgets::redraw(_t_PDDoc* document, CPDField* field) {
  const CCosDict dict = hostQuenForm_FieldGetCosObj(field);
  miVector<CCosDict> widgets = annotationsOf(arrayOf(dict, Kids_K));
  widgets.push_back(dict);
  miVector<Entry> entries;
  const auto watch = [&](CCosDict holder, Atom key) {
    if (holder.getType() == kCosDict) entries.push_back({holder, key, holder.get(key), {}});
  };
  for (const CCosDict widget : widgets) {
    watch(widget, AP_K);
    watch(widget.get(AP_K), N_K);
    watch(widget, AS_K);
  }

  constexpr i32 kAppearances = 6;
  hostQuenForm_FieldSetFlags(field, kAppearances, 0);

  forgetOtherCertification(document);
  for (Entry& entry : entries) {
    entry.redrawn = entry.holder.get(entry.key);
    if (entry.redrawn != entry.before) m_entries.push_back(entry);
  }
}

void RedrawnWidgets::forgetOtherCertification(_t_PDDoc* document) {
  const CosObj certification = CDocMDPHandler::GetAuthorSig(document);
  if (std::exchange(m_certification, certification) != certification) m_entries.clear();
}

void RedrawnWidgets::replace(CosObj Entry::*from, CosObj Entry::*to) const {
  for (const Entry& entry : m_entries)
    if (entry.holder.getType() == kCosDict && entry.holder.get(entry.key) == entry.*from)
      entry.holder.put(entry.key, entry.*to);
}

RedrawnWidgets::Undone::Undone(RedrawnWidgets& widgets, _t_PDDoc* document) : m_widgets(widgets) {
  m_widgets.forgetOtherCertification(document);
  m_widgets.replace(&Entry::redrawn, &Entry::before);
}

RedrawnWidgets::Undone::~Undone() {
  guard([&] { m_widgets.replace(&Entry::before, &Entry::redrawn); }, swallow);
}
