// The names that a document draws with and doesn't define. Whoever supplies one makes something appear.
//
// They are gathered for the whole document: readers look for what a stream's own resources lack in those of
// whatever draws it.
#pragma once

#include <string>

#include "plugin/modanalysis/objects/revision.h"

namespace modanalysis {

class MissingResources {
 public:
  // Reads all that pages, templates and annotations draw.
  explicit MissingResources(const Revision& revision);

  // The category is Font or XObject. May be true for a name that is used for something else.
  bool contains(Atom category, Atom name) const;
  // Of the fonts that it draws with, those that have no number.
  const std::vector<CosObj>& directFonts() const { return m_directFonts; }

 private:
  using Names = std::unordered_set<std::string>;
  // Streams that are drawn as one, and with what.
  struct Drawing {
    CCosObj streams, resources;
  };

  void addPage(CosObj page, CosObj resources);
  void addForm(CosObj stream);
  void addFont(CCosObj font);
  void addResources(CosObj resources);
  void read(const Drawing& drawing);
  const Names& namesIn(CosObj streams);

  std::vector<Drawing> m_waiting;
  Objects m_seenForms, m_seenFonts, m_seenResources;
  std::unordered_map<CosObj, Names, CosObjHash> m_used;
  Names m_fonts, m_objects;
  std::vector<CosObj> m_directFonts;
};

}  // namespace modanalysis
