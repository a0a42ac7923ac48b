// The fonts that a document draws with, as far as new ones could take their place.
#pragma once

#include <string>

#include "plugin/modanalysis/objects/revision.h"

namespace modanalysis {

class DrawnFonts {
 public:
  // Reads all that pages, templates and annotations draw.
  explicit DrawnFonts(const Revision& revision);

  // Whether something is drawn with this name and doesn't define it: whoever supplies the font makes a text
  // appear. May be true for a name that is used for something else. Readers look for what a stream's own
  // resources lack in those of whatever draws it.
  bool lack(Atom name) const;
  // Those that have no number.
  const std::vector<CosObj>& direct() const { return m_direct; }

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
  Names m_lacking;
  std::vector<CosObj> m_direct;
};

}  // namespace modanalysis
