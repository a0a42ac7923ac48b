#include "host/script/document_objects.h"

#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <unordered_map>

#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/core/notifications.h"
#include "host/core/paths.h"
#include "host/core/provide.h"
#include "host/documents/document.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/fields.h"
#include "host/script/annotations.h"
#include "host/script/context.h"
#include "host/script/host_objects.h"
#include "host/script/members.h"
#include "host/script/strings.h"

namespace host::script {
namespace {

struct DocumentObjects {
  ObjectRef document;
  std::unordered_map<CPDField*, ObjectRef> fields;
};

std::unordered_map<_t_PDDoc*, DocumentObjects>& documents() {
  static auto* const all = new std::unordered_map<_t_PDDoc*, DocumentObjects>;
  return *all;
}

void documentClosed(_t_PDDoc* document, void*) { documents().erase(document); }

const bool isTold = (addNotificationHandler(kNotifyPDDocDidClose, {0, &documentClosed, nullptr}), true);

bool documentIsThere(const _s_JVObjectRec& object) {
  return findDocument(static_cast<_t_PDDoc*>(object.datum("PDDoc")));
}

bool fieldIsThere(const _s_JVObjectRec& object) {
  return documentIsThere(object) && hostQuenForm_FieldIsValid(static_cast<CPDField*>(object.datum("Field")));
}

// --- Members of the host, which take their arguments by position

template <Value (*member)(_s_JVObjectRec* self, _s_JVObjectRec* arguments)>
HostBool method(_s_JVObjectRec* self, const char*, _s_JVObjectRec* arguments, _s_JVValRec* result) {
  result->content = member(self, arguments);
  return 1;
}

template <Value (*member)(const CPDField& field)>
HostBool fieldGetter(_s_JVObjectRec* self, const char*, _s_JVValRec* result) {
  markIfDead(*self);
  const auto* field = static_cast<const CPDField*>(self->datum("Field"));
  if (!field) throw ScriptError{kScriptDeadObject, {}};
  result->content = member(*field);
  return 1;
}

_t_PDDoc* documentOf(_s_JVObjectRec* self) {
  markIfDead(*self);
  auto* document = static_cast<_t_PDDoc*>(self->datum("PDDoc"));
  if (!document) throw ScriptError{kScriptDeadObject, {}};
  return document;
}

Value argument(_s_JVObjectRec* arguments, i32 index) {
  return getProperty(arguments, Value::ofNumber(index));
}

std::string nameArgument(_s_JVObjectRec* arguments, i32 index) {
  const Value name = argument(arguments, index);
  if (!name.isGiven()) throw ScriptError{kScriptBadArgument, "cName"};
  return utf8Of(toString(name));
}

i32 pageArgument(_t_PDDoc* document, _s_JVObjectRec* arguments, i32 index) {
  const double page = toNumber(argument(arguments, index));
  if (!(page >= 0 && page < hostPDModel_DocGetNumPages(document)))
    throw ScriptError{kScriptBadArgument, "nPage"};
  return static_cast<i32>(page);
}

// --- What the document permits

void requirePermission(_t_PDDoc* document, PermissionObject object, PermissionOperation operation) {
  if (hostPDModel_DocPermRequest(document, object, operation, nullptr) != 0)
    throw ScriptError{kScriptNotAllowed, "Operation not permitted"};
}

bool isInvisible(const _t_QSFixedRect& rect) { return rect.left == rect.right && rect.top == rect.bottom; }

// A field that nobody sees is nothing but a place to sign in, and whoever a certification lets sign may make
// one. An encrypted file that lets its user sign means the fields that are there.
void requireFieldPermission(_t_PDDoc* document, PermissionOperation operation, bool isSignature,
                            bool isSeen) {
  const bool isPlaceToSign = isSignature && !isSeen && userMay(document, kSignatureFields, operation);
  requirePermission(document, isSignature ? kSignatureFields : kFormFields,
                    isPlaceToSign ? kFillIn : operation);
}

// A signature in it counts too.
bool isSeen(const CPDField& field) {
  const auto isVisible = [](CosObj widget) {
    _t_QSFixedRect rect;
    hostPDModel_AnnotGetRect(widget, &rect);
    return !isInvisible(rect);
  };
  return field.hasFieldKids || !isNull(inheritedEntry(field, "V"_name)) ||
         std::ranges::any_of(field.widgets, isVisible);
}

// --- Doc

Value getField(_s_JVObjectRec* self, _s_JVObjectRec* arguments) {
  _t_PDDoc* document = documentOf(self);
  return Value::ofObject(fieldObject(document, fieldNamed(document, nameArgument(arguments, 0))));
}

Value addField(_s_JVObjectRec* self, _s_JVObjectRec* arguments) {
  _t_PDDoc* document = documentOf(self);
  const std::string name = nameArgument(arguments, 0);
  if (name.empty() || name.find('.') != name.npos || hostQuenForm_DocGetFieldByName(document, name.c_str()))
    throw ScriptError{kScriptBadArgument, "cName"};
  if (toString(argument(arguments, 1)) != "signature") {
    requirePermission(document, kFormFields, kCreate);
    throw ScriptError{kScriptBadArgument, "cFieldType"};
  }
  const i32 page = pageArgument(document, arguments, 2);
  const Value corners = argument(arguments, 3);
  if (!corners.object || !isArray(corners.object.get())) throw ScriptError{kScriptBadArgument, "oCoords"};
  QSFixed sides[4];
  for (i32 i = 0; i < 4; ++i)
    sides[i] = saturated<QSFixed>(toNumber(argument(corners.object.get(), i)) * 0x10000);
  const _t_QSFixedRect rect{sides[0], sides[1], sides[2], sides[3]};
  requireFieldPermission(document, kCreate, true, !isInvisible(rect));
  return Value::ofObject(fieldObject(document, addSignatureField(document, name, page, rect)));
}

Value removeField(_s_JVObjectRec* self, _s_JVObjectRec* arguments) {
  _t_PDDoc* document = documentOf(self);
  const std::string name = nameArgument(arguments, 0);
  if (const CPDField* field = fieldNamed(document, name))
    requireFieldPermission(document, kDelete, host::nameOf(inheritedEntry(*field, "FT"_name)) == "Sig"_name,
                           isSeen(*field));
  host::removeField(document, name);
  return {};
}

Value getAnnot(_s_JVObjectRec* self, _s_JVObjectRec* arguments) {
  _t_PDDoc* document = documentOf(self);
  const i32 page = pageArgument(document, arguments, 0);
  return findAnnotation(document, page, engineString(nameArgument(arguments, 1).c_str()));
}

Value addAnnot(_s_JVObjectRec* self, _s_JVObjectRec* arguments) {
  _t_PDDoc* document = documentOf(self);
  const Value properties = argument(arguments, 0);
  if (!properties.object) throw ScriptError{kScriptBadArgument, "type"};
  requirePermission(document, kComments, kCreate);
  return newAnnotation(document, properties.object.get());
}

void addDocumentMembers(_s_JVContextRec*, _s_JVObjectRec* object) {
  addMember(object, Member::Kind::Method, "getField", &method<getField>);
  addMember(object, Member::Kind::Method, "addField", &method<addField>);
  addMember(object, Member::Kind::Method, "removeField", &method<removeField>);
  addMember(object, Member::Kind::Method, "getAnnot", &method<getAnnot>);
  addMember(object, Member::Kind::Method, "addAnnot", &method<addAnnot>);
}

// --- Field

Value fieldType(const CPDField& field) {
  const Atom type = host::nameOf(inheritedEntry(field, "FT"_name));
  return Value::ofString(type == "Sig"_name   ? "signature"
                         : type == "Btn"_name ? "button"
                         : type == "Ch"_name  ? "choice"
                                              : "text");
}

Value fieldName(const CPDField& field) { return Value::ofString(engineString(field.name.c_str())); }

void addFieldMembers(_s_JVContextRec*, _s_JVObjectRec* object) {
  addMember(object, Member::Kind::Getter, "type", &fieldGetter<fieldType>);
  addMember(object, Member::Kind::Getter, "name", &fieldGetter<fieldName>);
}

// --- The script table

_s_JVObjectRec* docObjFromPDDoc(_t_PDDoc* document) { return documentObject(document).detach(); }

HostBool checkSavePath(_t_QSFileSysRec* fileSystem, _t_QSPathNameRec* path, const char* extension) {
  if (!path) return 0;
  const std::string_view name = pathText(path);
  const std::string ending = std::string(".") + extension;
  const auto sameLetter = [](char a, char b) {
    return std::tolower(static_cast<u8>(a)) == std::tolower(static_cast<u8>(b));
  };
  if (name.size() < ending.size() || !std::equal(ending.rbegin(), ending.rend(), name.rbegin(), sameLetter))
    return 0;
  const OwnedPath folder(hostQuenSupport_FileSysGetParent(fileSystem, path));
  return folder && access(pathText(folder.get()), W_OK | X_OK) == 0;
}

const Provided provided{{hostJV_DocObjFromPDDoc, docObjFromPDDoc}, {hostJV_CheckSavePath, checkSavePath}};

}  // namespace

void addDocumentClasses() {
  context().addAdder(addDocumentMembers, "Doc");
  context().addAdder(addFieldMembers, "Field");
}

void dropDocumentObjects() { documents().clear(); }

ObjectRef documentObject(_t_PDDoc* document) {
  if (!findDocument(document)) return {};
  ObjectRef& object = documents()[document].document;
  if (!object) object = newClassObject("Doc", {{"PDDoc", document}}, documentIsThere);
  return object;
}

ObjectRef fieldObject(_t_PDDoc* document, CPDField* field) {
  if (!field || !documentObject(document)) return {};
  ObjectRef& object = documents().at(document).fields[field];
  if (!object) object = newClassObject("Field", {{"PDDoc", document}, {"Field", field}}, fieldIsThere);
  return object;
}

}  // namespace host::script
