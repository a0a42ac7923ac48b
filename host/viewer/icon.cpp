#include "host/viewer/icon.h"

#include <cstdio>
#include <deque>
#include <map>
#include <vector>

#include "host/api/support.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/core/provide.h"
#include "host/viewer/noted.h"
#include "host/viewer/records.h"

namespace host {
namespace {

using Bytes = std::vector<u8>;

struct Bundle {
  _t_QVIconBundleRec6 record;
  std::map<i32, Bytes> images;  // by state

  // Of the normal state when there is none for this one.
  const Bytes& image(i32 state) const {
    auto at = images.find(state);
    return at == images.end() ? images.begin()->second : at->second;
  }
};

Bytes readAll(_t_QSStmRec* stream) {
  Bytes all, part(4096);
  while (i32 count = hostQuenSupport_StreamRead(part.data(), 1, i32(part.size()), stream))
    all.insert(all.end(), part.begin(), part.begin() + count);
  return all;
}

const Bundle& bundleOf(_t_QVIconBundleRec6* icon) { return *static_cast<const Bundle*>(icon->data); }

// A PNG file says its size right behind the signature, big-endian. Anything else has none.
void measure(_t_QVIconBundleRec6* icon, i32* width, i32* height) {
  const Bytes& png = bundleOf(icon).image(0);
  const auto number = [&](size_t at) {
    return png.size() < at + 4 ? 0
                               : i32(u32{png[at]} << 24 | png[at + 1] << 16 | png[at + 2] << 8 | png[at + 3]);
  };
  const bool isPng = png.size() > 4 && png[0] == 0x89 && png[1] == 'P' && png[2] == 'N' && png[3] == 'G';
  if (width) *width = isPng ? number(16) : 0;
  if (height) *height = isPng ? number(20) : 0;
}

_t_QSStmRec* openImage(_t_QVIconBundleRec6* icon, i16 state) {
  const Bytes& image = bundleOf(icon).image(state);
  return hostQuenSupport_MemReadStreamOpen(image.data(), u32(image.size()));
}

const IconHandlerRec& handler() {
  static const IconHandlerRec record = [] {
    IconHandlerRec made;
    made.measure = measure;
    made.openStm = openImage;
    made.getFlags = [](_t_QVIconBundleRec6*) -> u32 { return 0; };
    made.release = [](_t_QVIconBundleRec6*) {};  // icons are shared and live for the process
    return made;
  }();
  return record;
}

_t_QVIconBundleRec6* createIconBundle(i32, const _t_IconImageEntry* entries, i32 count) {
  static std::deque<Bundle> bundles;
  Bundle bundle;
  for (i32 i = 0; entries && i < count; ++i) {
    if (!entries[i].data) continue;
    bundle.images[entries[i].state] = readAll(entries[i].data);
    hostQuenSupport_StreamClose(entries[i].data);
  }
  if (bundle.images.empty()) return nullptr;
  Bundle& kept = bundles.emplace_back(std::move(bundle));
  kept.record.handler = &handler();
  kept.record.data = &kept;
  return &kept.record;
}

void drawIcon(_t_QVPageView* view, _t_QVIconBundleRec6* icon, i32 left, i32 top, i32) {
  if (view && icon) noteCall("draw", icon, left, top);
}
void drawIconInRect(_t_QVIconBundleRec6* icon, const _t_QSRect* rect, void*, i32) {
  if (icon) noteCall("draw", icon, rect);
}
_t_QVIconBundleRec6* imageData(_t_QVIconBundleRec6* icon) { return icon; }

const Provided view{{hostQuenView_CreateIconBundle, createIconBundle}};
const Provided userInterface{{hostQuenViewUserInterface_PageViewDrawIcon, drawIcon},
                             {hostQuenViewUserInterface_IconDrawInRect, drawIconInRect},
                             {hostQuenViewUserInterface_IconGetImageData, imageData}};

}  // namespace

std::string describeIcon(_t_QVIconBundleRec6* icon) {
  const IconHandlerRec procedures = readRecord(icon->handler);
  i32 width = 0, height = 0;
  if (procedures.measure) procedures.measure(icon, &width, &height);
  u32 sum = 2166136261;  // FNV-1a
  if (_t_QSStmRec* stream = procedures.openStm ? procedures.openStm(icon, 0) : nullptr) {
    for (u8 byte : readAll(stream)) sum = (sum ^ byte) * 16777619;
    hostQuenSupport_StreamClose(stream);
  }
  char text[48];
  std::snprintf(text, sizeof text, "icon %dx%d %08x", width, height, sum);
  return text;
}

}  // namespace host
