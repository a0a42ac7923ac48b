/*
 * Gives scripts their Doc and Field objects and carries out what is called on them. A map keeps
 * one object for each document and field that was asked for, so asking again yields the same
 * object, until the document closes. The objects hold plain pointers to the host's data, so
 * members that use these first have markIfDead check them and throw when they are gone. Members
 * that change the document check its permissions before they touch it. The members themselves are
 * attached by adders, which addDocumentClasses must register with the context.
 */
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
#include "host/script/given_values.h"
#include "host/script/host_objects.h"
#include "host/script/members.h"
#include "host/script/strings.h"

namespace host::script {
namespace {

struct DocumentObjects {
  ObjectRef document;
  // Keyed by the field's address. The reference keeps the script object until the document's entry
  // is erased.
  std::unordered_map<CPDField*, ObjectRef> fields;
};

std::unordered_map<_t_PDDoc*, DocumentObjects>& documents() {
  // Never deleted, so that it can still be used while static objects are destroyed at the end of
  // the program.
  static auto* const all = new std::unordered_map<_t_PDDoc*, DocumentObjects>;
  return *all;
}

// Drops the document's object and those of its fields together. A script may still hold them,
// which is why documentIsThere asks again at each use.
void documentClosed(_t_PDDoc* document, void*) { documents().erase(document); }

const bool isTold = (addNotificationHandler(kNotifyPDDocDidClose, {0, &documentClosed, nullptr}), true);

bool documentIsThere(const _s_JVObjectRec& object) {
  return findDocument(static_cast<_t_PDDoc*>(object.datum("PDDoc")));
}

bool fieldIsThere(const _s_JVObjectRec& object) {
  // The document goes first: once it has closed, the pointer to its field must not be followed.
  return documentIsThere(object) && hostQuenForm_FieldIsValid(static_cast<CPDField*>(object.datum("Field")));
}

// --- Members of the host, which take their arguments by position

template <Value (*member)(_s_JVObjectRec* self, _s_JVObjectRec* arguments)>
HostBool method(_s_JVObjectRec* self, const char*, _s_JVObjectRec* arguments, _s_JVValRec* result) {
  // Members fail by throwing, so 1 is returned only when there is a result.
  result->content = member(self, arguments);
  return 1;
}

template <Value (*member)(const CPDField& field)>
HostBool fieldGetter(_s_JVObjectRec* self, const char*, _s_JVValRec* result) {
  markIfDead(*self);
  const auto* field = static_cast<const CPDField*>(self->datum("Field"));
  if (!field) throw ScriptError{kScriptDeadObject, "The field is gone"};
  result->content = member(*field);
  return 1;
}

_t_PDDoc* documentOf(_s_JVObjectRec* self) {
  markIfDead(*self);
  auto* document = static_cast<_t_PDDoc*>(self->datum("PDDoc"));
  // Throws rather than returning null, so the methods of Doc can use the answer without a test.
  if (!document) throw ScriptError{kScriptDeadObject, "The document is closed"};
  return document;
}

Value argument(_s_JVObjectRec* arguments, i32 index) {
  return getProperty(arguments, Value::ofNumber(index));
}

std::string nameArgument(_s_JVObjectRec* arguments, i32 index) {
  const Value name = argument(arguments, index);
  // Without this, a missing argument would be turned into text and looked up as if it were a name.
  if (!name.isGiven()) refuse("cName", "must be a name");
  return utf8Of(toString(name));
}

// Left, top, right and bottom.
_t_QSFixedRect rectArgument(_s_JVObjectRec* arguments, i32 index) {
  const std::optional<std::vector<double>> sides = numbersIn(argument(arguments, index));
  if (!sides || sides->size() != 4) refuse("oCoords", "must be four numbers: [left, top, right, bottom]");
  // To 16.16 fixed point: 72.5 becomes 4751360.
  const auto side = [&](size_t i) { return saturated<QSFixed>((*sides)[i] * 0x10000); };
  return {side(0), side(1), side(2), side(3)};
}

// --- What the document permits

void requirePermission(_t_PDDoc* document, PermissionObject object, PermissionOperation operation) {
  // 0 means permitted. userMay is asked only after a refusal, to choose the message: if the user's
  // own rights would allow the operation, it is the certification that forbids it.
  if (hostPDModel_DocPermRequest(document, object, operation, nullptr) == 0) return;
  throw ScriptError{kScriptNotAllowed, userMay(document, object, operation)
                                           ? "Operation not permitted: the document is certified"
                                           : "Operation not permitted by the document's owner"};
}

// Both width and height must be zero. [100, 200, 100, 200] is invisible, while [100, 200, 100,
// 150] has a height and counts as seen.
bool isInvisible(const _t_QSFixedRect& rect) { return rect.left == rect.right && rect.top == rect.bottom; }

// A field that nobody sees is nothing but a place to sign in, and whoever a certification lets sign may make
// one. An encrypted file that lets its user sign means the fields that are there.
void requireFieldPermission(_t_PDDoc* document, PermissionOperation operation, bool isSignature,
                            bool isSeen) {
  // For such a field the request below is for kFillIn instead of the operation. Adding a signature
  // with [0, 0, 0, 0] asks for kFillIn if userMay grants kCreate; with [0, 0, 100, 20] it asks for
  // kCreate itself.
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
  // Field kids or a value make a field seen even if all its widgets are empty, so removing it
  // needs the full permission. The value may come from a parent. With no widgets, kids or value it
  // is unseen.
  return field.hasFieldKids || !isNull(inheritedEntry(field, "V"_name)) ||
         std::ranges::any_of(field.widgets, isVisible);
}

// --- Doc

Value getField(_s_JVObjectRec* self, _s_JVObjectRec* arguments) {
  _t_PDDoc* document = documentOf(self);
  // An unknown name is no error here, unlike in removeField: fieldObject answers a null field with
  // an empty reference.
  return Value::ofObject(fieldObject(document, fieldNamed(document, nameArgument(arguments, 0))));
}

Value addField(_s_JVObjectRec* self, _s_JVObjectRec* arguments) {
  _t_PDDoc* document = documentOf(self);
  const std::string name = nameArgument(arguments, 0);
  if (name.empty()) refuse("cName", "must not be empty");
  // A period separates the levels of a full field name, so "a.b" would mean a field b under a
  // parent a.
  if (name.find('.') != name.npos) refuse("cName", "must have no period");
  if (hostQuenForm_DocGetFieldByName(document, name.c_str()))
    refuse("cName", "is taken: there is a field " + engineString(name.c_str()));
  if (toString(argument(arguments, 1)) != "signature") {
    // Asked before the type is refused, so that where fields can't be created the script hears of
    // that first.
    requirePermission(document, kFormFields, kCreate);
    refuse("cFieldType", "must be \"signature\"");
  }
  const i32 page = pageIn(document, argument(arguments, 2), "nPage");
  const _t_QSFixedRect rect = rectArgument(arguments, 3);
  // Comes after the rectangle is read, because its size decides which permission is needed.
  requireFieldPermission(document, kCreate, true, !isInvisible(rect));
  return Value::ofObject(fieldObject(document, addSignatureField(document, name, page, rect)));
}

Value removeField(_s_JVObjectRec* self, _s_JVObjectRec* arguments) {
  _t_PDDoc* document = documentOf(self);
  const std::string name = nameArgument(arguments, 0);
  const CPDField* const field = fieldNamed(document, name);
  if (!field) refuse("cName", "names no field: there is no " + engineString(name.c_str()));
  requireFieldPermission(document, kDelete, isSignatureField(*field), isSeen(*field));
  // Qualified, since the plain name would find the function we are in.
  host::removeField(document, name);
  return {};
}

Value getAnnot(_s_JVObjectRec* self, _s_JVObjectRec* arguments) {
  _t_PDDoc* document = documentOf(self);
  const i32 page = pageIn(document, argument(arguments, 0), "nPage");
  // nameArgument gives UTF-8, while findAnnotation expects a script string, so the name is
  // converted back.
  return findAnnotation(document, page, engineString(nameArgument(arguments, 1).c_str()));
}

Value addAnnot(_s_JVObjectRec* self, _s_JVObjectRec* arguments) {
  _t_PDDoc* document = documentOf(self);
  const Value properties = argument(arguments, 0);
  if (!properties.object)
    refuse("type", "is missing: addAnnot takes an object with the comment's properties");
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
  // The type may be inherited from a parent field. Whatever is neither a signature, a button nor a
  // choice is reported as text, a missing type included.
  const Atom type = host::nameOf(inheritedEntry(field, "FT"_name));
  return Value::ofString(isSignatureField(field) ? "signature"
                         : type == "Btn"_name    ? "button"
                         : type == "Ch"_name     ? "choice"
                                                 : "text");
}

// Else a script would take an empty field for filled in, and one that it has set for changed.
HostBool refuseValue(_s_JVObjectRec*, const char*, _s_JVValRec*) {
  throw ScriptError{kScriptFailed, "Scripts can't read or set the value of a field here"};
}

Value fieldName(const CPDField& field) { return Value::ofString(engineString(field.name.c_str())); }

void addFieldMembers(_s_JVContextRec*, _s_JVObjectRec* object) {
  addMember(object, Member::Kind::Getter, "type", &fieldGetter<fieldType>);
  addMember(object, Member::Kind::Getter, "name", &fieldGetter<fieldName>);
  addMember(object, Member::Kind::Getter, "value", &refuseValue);
  addMember(object, Member::Kind::Setter, "value", &refuseValue);
  // Fields can still be shown as JSON.
  setAttribute(object, Value::ofString("value"), Attribute::Enumerable, false);
}

// --- The script table

_s_JVObjectRec* docObjFromPDDoc(_t_PDDoc* document) { return documentObject(document).detach(); }

HostBool checkSavePath(_t_QSFileSysRec* fileSystem, _t_QSPathNameRec* path, const char* extension) {
  if (!path) return 0;
  const std::string_view name = pathText(path);
  const std::string ending = std::string(".") + extension;
  const auto sameLetter = [](char a, char b) {
    // tolower is undefined for negative values, which the bytes of a UTF-8 name can be where char
    // is signed.
    return std::tolower(static_cast<u8>(a)) == std::tolower(static_cast<u8>(b));
  };
  // Compared from the end, period included: for "pdf", "A.PDF" passes and "Apdf" doesn't. The
  // length test keeps the comparison from running off a shorter name.
  if (name.size() < ending.size() || !std::equal(ending.rbegin(), ending.rend(), name.rbegin(), sameLetter))
    return 0;
  const OwnedPath folder(hostQuenSupport_FileSysGetParent(fileSystem, path));
  // Making a file in a folder takes both the right to write and the right to search it. Whether
  // the file itself exists or can be written isn't looked at.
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
  // Must come before the map is touched: operator[] would add an entry for a document that isn't
  // open, and no closing notice would take it out.
  if (!findDocument(document)) return {};
  ObjectRef& object = documents()[document].document;
  // The reference stays valid even if making the object adds other documents, since an
  // unordered_map doesn't move its elements when it grows.
  if (!object) object = newClassObject("Doc", {{"PDDoc", document}}, documentIsThere);
  return object;
}

ObjectRef fieldObject(_t_PDDoc* document, CPDField* field) {
  // The call to documentObject also makes the document's entry, without which at() below would
  // throw.
  if (!field || !documentObject(document)) return {};
  ObjectRef& object = documents().at(document).fields[field];
  if (!object) object = newClassObject("Field", {{"PDDoc", document}, {"Field", field}}, fieldIsThere);
  return object;
}

}  // namespace host::script
