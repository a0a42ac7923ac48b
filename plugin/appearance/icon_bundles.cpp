/*
 * Makes icon bundles from file names or image numbers. The data for the normal, disabled and
 * highlighted states is fetched in that order, collected, and handed to the host, which builds the
 * bundle. The lookup by a single name keeps its results in a map for the whole process, while the
 * two creating functions build a new bundle at each call.
 */
#include "plugin/appearance/icon_bundles.h"

#include <map>
#include <string>
#include <vector>

#include "host/api/view.h"
#include "plugin/foundation/platform/icon_data.h"

namespace {

enum IconKind : i32 { kImageForEachState = 0, kWholeBundle = 1 };

// Takes the streams of the images that exist, one state after the other.
class Images {
 public:
  void addNext(_t_QSStmRec* data) {
    if (data) m_found.push_back({data, m_state});
    // Counts a missing image too, so that the later ones keep their state: with no disabled image,
    // the entries carry 0 and 2.
    ++m_state;
  }
  _t_QVIconBundleRec6* bundle(i32 kind) const {
    if (m_found.empty()) return nullptr;
    return hostQuenView_CreateIconBundle(kind, m_found.data(), static_cast<i32>(m_found.size()));
  }

 private:
  std::vector<_t_IconImageEntry> m_found;
  u16 m_state = 0;
};

_t_QVIconBundleRec6* makeBundle(const std::string& name) {
  const size_t letter = name.rfind('.') - 1;  // wraps without an extension, or with nothing before it
  const bool hasStates = letter < name.size() && std::string_view("NDH").find(name[letter]) != name.npos;
  if (!hasStates) return mdCreateIconBundle6FromName(name.c_str(), nullptr, nullptr);
  // From "okD.png" come "okN.png", "okD.png" and "okH.png", whichever of the three letters the
  // name had.
  const auto with = [&](char state) { return std::string(name).replace(letter, 1, 1, state); };
  return mdCreateIconBundle6FromName(with('N').c_str(), with('D').c_str(), with('H').c_str());
}

}  // namespace

_t_QVIconBundleRec6* miGetIconBundle6FromName(const char* name) {
  if (!name) return nullptr;
  static std::map<std::string, _t_QVIconBundleRec6*> s_iconCache;
  const auto found = s_iconCache.find(name);
  // A null answer is stored as well, so a name without an image is searched for only once.
  return found != s_iconCache.end() ? found->second : s_iconCache[name] = makeBundle(name);
}

_t_QVIconBundleRec6* mdCreateIconBundle6FromName(const char* normal, const char* disabled,
                                                 const char* highlighted) {
  Images images;
  for (const char* name : {normal, disabled, highlighted}) {
    _t_QSStmRec* const data = name ? mdGetIconDataFromName(name) : nullptr;
    images.addNext(data);
    // The first data found under such a name ends the loop, and the names after it aren't looked
    // up.
    if (data && std::string_view(name).find(".bundle") != std::string_view::npos)
      return images.bundle(kWholeBundle);
  }
  return images.bundle(kImageForEachState);
}

_t_QVIconBundleRec6* mdCreateIconBundle6(i32 kind, i32 normal, i32 disabled, i32 highlighted) {
  Images images;
  for (const i32 id : {normal, disabled, highlighted}) images.addNext(mdGetIconDataFromID(id));
  return images.bundle(kind);
}
