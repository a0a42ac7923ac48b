/*
 * Translates rectangles and colours between the host's fixed-point numbers and script arrays of
 * doubles. A colour's array has the name of its space in element 0 and the components behind it.
 * One table of spaces serves both directions and decides how many components are written or read.
 * The two readers open an engine bracket for the values that they fetch; the functions that make
 * arrays open none.
 */
#include "plugin/script/conversions/shapes.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/base/saturate.h"
#include "plugin/foundation/geometry/colour.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/script/engine/script_event.h"

namespace {

// The number 1 with 16 bits behind the point; 0x8000 is 0.5.
constexpr QSFixed kOne = 0x10000;

// In single precision, as scripts have always got them: 0.1 reads 0.10000000149011612.
double toNumber(QSFixed fixed) { return static_cast<float>(static_cast<double>(fixed) / kOne); }
// What is no number counts as 0.
QSFixed toFixed(double number) { return std::isnan(number) ? 0 : saturate<QSFixed>(number * kOne + 0.5); }

struct Space {
  const char* name;
  u8 space;
  int components;
};
// The entry for no colour has to stay: QJVUtilUnloadColor counts on finding it, and its 0
// components make the loops there and in QJVUtilNewColor do nothing.
constexpr Space kSpaces[] = {{"G", kGray, 1}, {"RGB", kRGB, 3}, {"CMYK", kCMYK, 4}, {"T", kNoColour, 0}};

template <class Matches>
const Space* findSpace(Matches matches) {
  // The pointer leads into the static table, so callers may keep it.
  const auto found = std::ranges::find_if(kSpaces, matches);
  return found != std::end(kSpaces) ? found : nullptr;
}

_s_JVObjectRec* arrayOf(_s_JVContextRec* context, miVector<_s_JVValRec*> elements) {
  return hostJV_ObjectCreateArrayFromVals(context, elements.data(), static_cast<i32>(elements.size()), 1);
}

// Null when it can't be read. The engine's.
_s_JVValRec* element(_s_JVObjectRec* array, i32 index) {
  _s_JVContextRec* const context = hostJV_ObjectGetContext(array);
  _s_JVValRec* const value = hostJV_ValCreate(context, 1);
  return hostJV_ObjectGet(array, hostJV_ValCreateInt32(context, 1, index), value) ? value : nullptr;
}

}  // namespace

_s_JVObjectRec* QJVObjectFromFixedRect(_s_JVContextRec* context, const _t_QSFixedRect& rect) {
  miVector<_s_JVValRec*> elements;
  // The order of the sides is the array's layout, and QJVValueToFixedRect reads them back in the
  // same one.
  for (const QSFixed side : {rect.left, rect.top, rect.right, rect.bottom})
    elements.push_back(hostJV_ValCreateDouble(context, 1, toNumber(side)));
  return arrayOf(context, std::move(elements));
}

bool QJVValueToFixedRect(_s_JVValRec* value, _t_QSFixedRect* rect) {
  // The engine owns the values that element() makes; the bracket ends their use on whichever
  // return is taken.
  const EngineBracket bracket(hostJV_ValGetContext(value));
  // The type is asked first, so that a number or a string is turned down and not treated as an
  // object.
  _s_JVObjectRec* const array =
      hostJV_ValGetType(value) == kJVObject ? hostJV_ValGetObject(value, 1) : nullptr;
  if (!array) return false;
  i32 index = 0;
  for (QSFixed* side : {&rect->left, &rect->top, &rect->right, &rect->bottom}) {
    _s_JVValRec* const number = element(array, index++);
    if (!number) return false;
    *side = toFixed(hostJV_ValGetDouble(number));
  }
  return true;
}

_s_JVObjectRec* QJVUtilNewColor(_s_JVContextRec* context, const _t_PDColorValueRec& colour) {
  // A space that isn't in the table has no name to write, hence the null below.
  const Space* const space = findSpace([&](const Space& space) { return space.space == colour.space; });
  if (!space) return nullptr;
  miVector<_s_JVValRec*> elements{hostJV_ValCreateString(context, 1, space->name)};
  // An RGB colour of 0x10000, 0 and 0x8000 becomes ["RGB", 1, 0, 0.5].
  for (int i = 0; i < space->components; ++i)
    elements.push_back(hostJV_ValCreateDouble(context, 1, toNumber(colour.value[i])));
  return arrayOf(context, std::move(elements));
}

bool QJVUtilUnloadColor(_s_JVValRec* value, _t_PDColorValueRec* colour) {
  *colour = {.space = kNoColour};
  // The colour has been reset by now, so a return from here on leaves no colour, and a component
  // that can't be read stays 0.
  const EngineBracket bracket(hostJV_ValGetContext(value));
  _s_JVObjectRec* const array = hostJV_ValGetObject(value, 1);
  if (!hostJV_ObjectIsArrayObject(array)) return false;

  if (_s_JVValRec* const name = element(array, 0))
    QJVUtilInitPDColorValue(colour, hostJV_ValGetString(name, 1));
  // Can't come back null: the space is either kNoColour from the reset or one that
  // QJVUtilInitPDColorValue took from the same table. That is why it is used without a test.
  // Components are then clipped: ["RGB", 2, -1, 0] gives 0x10000, 0 and 0.
  const Space* const space = findSpace([&](const Space& space) { return space.space == colour->space; });
  for (int i = 0; i < space->components; ++i)
    if (_s_JVValRec* const number = element(array, i + 1))
      colour->value[i] = std::clamp(toFixed(hostJV_ValGetDouble(number)), 0, kOne);
  return true;
}

void QJVUtilInitPDColorValue(_t_PDColorValueRec* colour, const char* name) {
  const Space* const space = findSpace([&](const Space& space) { return miStrEq(space.name, name); });
  // Sets nothing but the space; the components keep what they had.
  colour->space = space ? space->space : u8{kNoColour};
}
