/*
 * Turns the arguments of a call into the words that stand for them in a journal line, one overload
 * for each kind. The pointer overloads test before they follow, so a null argument reads as null.
 */
#include "host/viewer/noted.h"

#include <cstdio>

#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/values/text.h"
#include "host/viewer/icon.h"
#include "host/viewer/window.h"

namespace host {
namespace {

std::string inQuotes(const std::string& text) { return '"' + text + '"'; }

// Serves both rectangle types, which need only share the names of their sides. Left 1, top 2,
// right 3 and bottom 4 read (1 2 3 4).
template <class Rect>
std::string sides(const Rect* rect) {
  if (!rect) return "null";
  return '(' + std::to_string(rect->left) + ' ' + std::to_string(rect->top) + ' ' +
         std::to_string(rect->right) + ' ' + std::to_string(rect->bottom) + ')';
}

}  // namespace

std::string described(i64 number) { return std::to_string(number); }
std::string described(double number) { return std::to_string(number); }
std::string described(Atom name) { return inQuotes(hostCore_AtomGetString(name)); }
std::string described(const char* text) { return text ? inQuotes(text) : "null"; }
std::string described(const _t_QSTextRec* text) { return text ? inQuotes(utf8(text)) : "null"; }
std::string described(const QVRect* rect) { return sides(rect); }
std::string described(const oldQVRect* rect) { return sides(rect); }
std::string described(CosObj object) {
  return object == CosObj{} ? "null" : "object " + std::to_string(hostCoreTool_CosObjGetID(object));
}
std::string described(_t_QVDoc* document) { return document ? inQuotes(document->window.title) : "null"; }
std::string described(_t_QVIconBundleRec6* icon) { return icon ? describeIcon(icon) : "null"; }
// Takes the pointers that have no overload of their own; as their target is unknown, it tells only
// whether there was one.
std::string described(const void* other) { return other ? "given" : "null"; }

}  // namespace host
