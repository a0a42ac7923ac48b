/*
 * Tells from a dictionary key what kind of place its number stands in. The table below lists keys
 * by kind, and the first call turns it into a hash map that later calls only look into.
 */
#include "plugin/modanalysis/objects/number_places.h"

#include <unordered_map>

#include "plugin/modanalysis/objects/known_keys.h"

namespace modanalysis {
namespace {

// Keys that aren't here count, or are private.
constexpr struct {
  // Keys are split at single spaces, so each must be parted from the next by exactly one. Should a
  // key stand in two rows, the later row wins.
  NumberPlace place;
  std::string_view keys;
} kPlaces[] = {
    {NumberPlace::kInBoxOrColour, "MediaBox CropBox BleedBox TrimBox ArtBox Rect BBox Matrix"},
    {NumberPlace::kZeroByDefault, "Rotate R Q F Ff"},
    // pages and annotations
    {NumberPlace::kMeasuring, "UserUnit Dur PZ Border W D C IC CA ca RD CL L LL LLE LLO CO QuadPoints"},
    {NumberPlace::kMeasuring, "Vertices InkList Path I BC BG A SS"},
    // places on maps and drawings
    {NumberPlace::kMeasuring, "GPTS LPTS O CYX"},
    // destinations
    {NumberPlace::kMeasuring, "Dest Names OpenAction"},
    // graphics states, colours, functions, shadings and patterns
    {NumberPlace::kMeasuring, "LW ML FL SM Font WhitePoint BlackPoint Gamma Range Domain C0 C1 N Bounds"},
    {NumberPlace::kMeasuring, "Encode Decode Background Coords XStep YStep Frequency Angle"},
    // fonts
    {NumberPlace::kMeasuring, "Widths FontMatrix FontBBox Ascent Descent Leading CapHeight XHeight StemV"},
    {NumberPlace::kMeasuring, "StemH AvgWidth MaxWidth MissingWidth ItalicAngle FontWeight"},
    // the layout of the tagged structure
    {NumberPlace::kMeasuring, "Width Height SpaceBefore SpaceAfter StartIndent EndIndent TextIndent Padding"},
    {NumberPlace::kMeasuring, "BorderThickness LineHeight BaselineShift"},
};

}  // namespace

NumberPlace numberPlaceOf(Atom key) {
  // Atoms come from the host at run time, so the map can't be a constant as the table is.
  static const auto places = [] {
    std::unordered_map<Atom, NumberPlace> byKey;
    for (const auto& [place, keys] : kPlaces)
      for (const Atom each : atomsOf(keys)) byKey[each] = place;
    return byKey;
  }();
  const auto known = places.find(key);
  // Rotate gives kZeroByDefault and StemV kMeasuring, while Count is in no row and gives
  // kCounting, which lets nothing be rewritten. No row has kPrivate or kInStream, so a caller must
  // find those out by other means.
  return known == places.end() ? NumberPlace::kCounting : known->second;
}

}  // namespace modanalysis
