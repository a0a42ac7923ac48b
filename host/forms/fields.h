// The form fields of a document, built as a whole from the file's field tree when they are first needed, and
// kept in line with it.
//
// A field lives until its document closes, so that a handle kept too long is never a wild pointer; one that
// left the form has no dictionary any more.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "host/api/forms.h"

struct CPDField {
  _t_PDDoc* document = nullptr;
  CosObj dict;
  CPDField* parent = nullptr;
  bool hasFieldKids = false;
  std::vector<CosObj> widgets;  // the dictionary itself when field and widget are one
  std::string name;             // full name as PDF text, its terminator included
};

namespace host {

// Makes an empty signature field and its widget, and tells everybody. The name is UTF-8; the rectangle is in
// the space of the page as displayed, and one without width and height makes an invisible field. Raises 1 for
// a name that is empty, in use, or has a period.
CPDField* addSignatureField(_t_PDDoc* document, std::string_view name, i32 page, const _t_QSFixedRect& rect);

// The first field of this full name, in UTF-8; failing that, one whose maker wrote the name in UTF-8. Null
// when there is none.
CPDField* fieldNamed(_t_PDDoc* document, std::string_view name);

// Removes the field that `fieldNamed` finds, with its widgets and all fields below it. Nothing when there
// is none.
void removeField(_t_PDDoc* document, std::string_view name);

// In tree order. Announces new ones first.
std::vector<CPDField*> fieldsOf(_t_PDDoc* document);

// The value under the key in the field or the nearest one above it that has it, else the null object.
CosObj inheritedEntry(const CPDField& field, Atom key);
bool isSignatureField(const CPDField& field);

}  // namespace host
