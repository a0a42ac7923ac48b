// The names and fonts that a document draws with, as far as new resources could take their place.
#pragma once

#include <string>

#include "plugin/modanalysis/objects/revision.h"

namespace modanalysis {

class DrawnResources {
 public:
  // Finds all that pages, templates and annotations draw.
  explicit DrawnResources(const Revision& revision);

  // Whether something is drawn with this name of a Font or an XObject and doesn't define it: whoever supplies
  // that makes it appear. May be true for a name that is used for something else. Readers look for what a
  // stream's own resources lack in those of whatever draws it.
  bool lack(Atom category, Atom name);
  // Whether pages may have a whole category of resources from the nodes above them. Some readers take those
  // that the page lacks from there, so one that comes hides the other.
  bool comeFromNodes(Atom category) const { return m_categoriesOfNodes.contains(category); }
  // Fonts that have no number.
  const std::vector<CosObj>& directFonts() const { return m_directFonts; }

 private:
  using Names = std::unordered_set<std::string>;
  // Streams that are drawn as one, and with what.
  struct Drawing {
    CCosObj streams, resources;
  };

  void addPage(CosObj page, CosObj resources);
  void addNodesAbove(CosObj page);
  void addForm(CosObj stream);
  void addFont(CCosObj font);
  void addResources(CosObj resources);
  void read(const Drawing& drawing);
  const Names& namesIn(CosObj streams);

  std::vector<Drawing> m_unread;  // until somebody asks for names
  Objects m_seenNodes, m_seenForms, m_seenFonts, m_seenResources;
  std::unordered_map<CosObj, Names, CosObjHash> m_used;
  Names m_lackingFonts, m_lackingObjects;
  std::unordered_set<Atom> m_categoriesOfNodes;
  std::vector<CosObj> m_directFonts;
};

}  // namespace modanalysis
