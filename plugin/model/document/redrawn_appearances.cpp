#include "plugin/model/document/redrawn_appearances.h"

#include <utility>

#include "plugin/core/saved_state.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/mdp/digest/annotation_order.h"
#include "plugin/mdp/digest/entries.h"
#include "plugin/mdp/references/doc_mdp.h"

void RedrawnAppearances::redraw(_t_PDDoc* document, CPDField* field) {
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
  keepRedrawn(document, entries);
}

void RedrawnAppearances::note(_t_PDDoc* document, CosObj annotation, CosObj before) {
  miVector<Entry> entries{{annotation, AP_K, before, {}}};
  keepRedrawn(document, entries);
}

void RedrawnAppearances::keepRedrawn(_t_PDDoc* document, miVector<Entry>& entries) {
  forgetOtherCertification(document);
  for (Entry& entry : entries) {
    entry.redrawn = entry.holder.get(entry.key);
    if (entry.redrawn != entry.before) m_entries.push_back(entry);
  }
}

void RedrawnAppearances::forgetOtherCertification(_t_PDDoc* document) {
  const CosObj certification = CDocMDPHandler::GetAuthorSig(document);
  if (std::exchange(m_certification, certification) != certification) m_entries.clear();
}

void RedrawnAppearances::replace(_t_PDDoc* document, CosObj Entry::*from, CosObj Entry::*to) const {
  if (m_entries.empty()) return;
  const KeepSavedState state(document);
  for (const Entry& entry : m_entries)
    if (entry.holder.getType() == kCosDict && entry.holder.get(entry.key) == entry.*from)
      entry.holder.put(entry.key, entry.*to);
}

bool RedrawnAppearances::IsFieldAPRegenerated(CPDField* field) const {
  return m_regeneratedFields.count(hostQuenForm_FieldGetCosObj(field)) != 0;
}

void RedrawnAppearances::AddFieldAPRegenerated(CPDField* field) {
  m_regeneratedFields.insert(hostQuenForm_FieldGetCosObj(field));
}

void RedrawnAppearances::EraseFieldAPRegenerated(CPDField* field) {
  m_regeneratedFields.erase(hostQuenForm_FieldGetCosObj(field));
}

RedrawnAppearances::Undone::Undone(RedrawnAppearances& appearances, _t_PDDoc* document)
    : m_appearances(appearances), m_document(document) {
  if (m_appearances.m_timesUndone == 0) {
    m_appearances.forgetOtherCertification(document);
    m_appearances.replace(document, &Entry::redrawn, &Entry::before);
  }
  ++m_appearances.m_timesUndone;
}

RedrawnAppearances::Undone::~Undone() {
  if (--m_appearances.m_timesUndone > 0) return;
  guard([&] { m_appearances.replace(m_document, &Entry::before, &Entry::redrawn); }, swallow);
}
