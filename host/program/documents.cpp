/*
 * Starts and ends the host with its two plug-ins, opens documents, and works on them through
 * script objects. A Session must exist before a Document is opened and must outlive it. Document
 * hands out script objects for itself and its signature fields; call runs a member on such an
 * object and turns a script exception into a MemberError, while textOf and integerOf read
 * properties of objects and answers. fieldNamed uses them to find the field that a person typed.
 */
#include "host/program/documents.h"

#include <filesystem>
#include <map>
#include <memory>

#include "host/api/core.h"
#include "host/api/pdmodel.h"
#include "host/api/signing.h"
#include "host/api/support.h"
#include "host/api/userinterface.h"
#include "host/core/extensions.h"
#include "host/core/paths.h"
#include "host/core/settings.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/documents/scripts.h"
#include "host/forms/field_tree.h"
#include "host/forms/fields.h"
#include "host/program/names.h"
#include "host/script/document_objects.h"
#include "host/script/scripts.h"
#include "host/script/strings.h"

using namespace host::script;
using host::operator""_name;

// --- the host ---

// The plug-ins lie beside the program where it was built, and below lib/ where it is installed.
static std::string extensionFolder() {
  const std::string folder = host::parentPath(host::programPath());
  std::error_code isUnknown;
  // With the program in /opt/x/bin and no verane.so there, this gives /opt/x/lib/verane. The error
  // code keeps exists from throwing, and a folder that can't be looked into counts as one without
  // the file.
  return std::filesystem::exists(folder + "/verane.so", isUnknown) ? folder
                                                                   : host::parentPath(folder) + "/lib/verane";
}

Session::Session(Kind kind) {
  if (kind == kHeadless) host::setConfiguration("Product", "Sollenar");
  host::setSpecialFolder(0, 2, "");
  const std::string folder = extensionFolder();
  const std::vector<std::string> refusals =
      host::startExtensions({folder + "/verane.so", folder + "/handler.so"});
  if (!refusals.empty()) {
    // The destructor doesn't run for an object whose constructor throws, so what did start is
    // ended here.
    host::endExtensions();
    throw Failure{
        "The program isn't complete: verane.so and handler.so must lie beside it, or in ../lib/verane. " +
        refusals.front()};
  }
  // Signatures of other programs name handlers that aren't here.
  hostQuenViewUserInterface_PrefSetAtom("Security", "Handlers:Verify",
                                        hostCore_AtomFromString(kCertificateHandler));
  hostQuenViewUserInterface_PrefSetBool("Security", "Handlers:VerifyUseAlways", 1);
  if (kind == kWithUserInterface)
    hostQuenViewUserInterface_PrefSetBool("Security", "Verane:ValidateOnOpen", 0);
}

Session::~Session() { host::endExtensions(); }

// --- documents ---

static bool needsPassword = false;

Document::Document(const std::string& path, const std::string& name) {
  const host::OwnedPath file(host::newPath(host::absolutePath(path)));
  // All openings share this flag. Left over from an earlier file, it would blame a password for a
  // damaged one.
  needsPassword = false;
  // Captures nothing, so that it converts to a plain function pointer; that is why it reports
  // through a static variable. It gives no password and only notes that one was asked for.
  const auto refuse = [](_t_PDDoc*, void*) -> HostBool {
    needsPassword = true;
    return 0;
  };
  try {
    document_ = hostPDModel_DocOpen(file.get(), nullptr, refuse, 1);
  } catch (const HostError& error) {
    // Only this code is put into words about the file. Other errors, such as a lack of memory,
    // pass on to the caller as they are.
    if (error.code != kErrCannotOpen) throw;
    if (needsPassword) throw Failure{name + " needs a password to be opened. Make a copy without one first."};
    throw Failure{name + " can't be opened. It is no PDF file, or damaged, or encrypted for others."};
  }
}

Document::~Document() { hostPDModel_DocRelease(document_); }

const _t_QSFileRec& Document::file() const { return *hostPDModel_DocGetFile(document_); }

ObjectRef Document::object() const { return documentObject(document_); }

i32 Document::countPages() const { return hostPDModel_DocGetNumPages(document_); }

std::vector<ObjectRef> Document::signatureFields() const {
  // Some only hand their type down to the fields below them.
  const auto mayBeSigned = [](const CPDField& field) {
    // A field with fields below it counts only when its own dictionary holds a signature.
    return !field.hasFieldKids || !host::isNull(host::signatureOf(field.dict));
  };
  std::vector<ObjectRef> found;
  for (CPDField* field : host::fieldsOf(document_))
    if (host::isSignatureField(*field) && mayBeSigned(*field)) found.push_back(fieldObject(document_, field));
  return found;
}

// --- members ---

Value call(const ObjectRef& object, const char* member, const std::vector<Value>& arguments) {
  const Context::Call bracket;
  const Context::Temporaries temporaries;
  const Context::Scope scope;  // ends the event
  // Pushed once scope exists, so the event ends on every way out, also when the member throws.
  context().pushEvent(newEvent("Console", "Exec"));
  try {
    return call(getProperty(object.get(), member), object.get(), newArray(arguments).get());
  } catch (const ScriptException& exception) {
    std::string text = textOf(exception.value.object, "message");
    // When the message is empty or only line ends, the code is told instead: a code of 12 gives
    // "Error 12."
    text.erase(text.find_last_not_of('\n') + 1);
    // Some refusals are nothing but their number.
    throw MemberError{{text.empty() ? "Error " + textOf(exception.value.object, "code") + "." : text}};
  }
}

Value textValue(const std::string& text) { return Value::ofString(engineString(text.c_str())); }

std::string textOf(const ObjectRef& object, const char* property) {
  const Value value = getProperty(object.get(), property);
  return value.isGiven() ? utf8Of(toString(value)) : "";
}

i32 integerOf(const ObjectRef& object, const char* property) {
  // A script number can lie far outside the range of i32, where a plain cast would be undefined.
  return saturated<i32>(toNumber(getProperty(object.get(), property)));
}

Value objectValue(const std::vector<std::pair<const char*, Value>>& properties) {
  const ObjectRef object = newObject();
  for (const auto& [name, value] : properties) setProperty(object.get(), name, value);
  return Value::ofObject(object);
}

std::string namesOf(const std::vector<ObjectRef>& fields) {
  std::string names;
  for (const ObjectRef& field : fields)
    names += (names.empty() ? "" : ", ") + fieldLabel(textOf(field, "name"));
  return names;
}

ObjectRef fieldNamed(const std::vector<ObjectRef>& fields, const std::string& typed) {
  // emplace keeps the first field under a name, so several fields of one name count as a single
  // match and the first in the list stands for them.
  std::map<std::string, ObjectRef> meant;
  const auto find = [&](auto isMeant) {
    for (const ObjectRef& field : fields)
      if (const std::string name = textOf(field, "name"); isMeant(name)) meant.emplace(name, field);
  };
  find([&](const std::string& name) { return isMeantBy(typed, name); });
  // Keyboards write a letter and its accent as one character, but some forms as two.
  if (meant.empty())
    find([&](const std::string& name) { return host::composed(typed) == host::composed(name); });
  if (meant.empty()) return ObjectRef();
  if (meant.size() == 1) return meant.begin()->second;
  // Taken from the map, so the message lists the names in sorted order and each of them once.
  std::vector<ObjectRef> several;
  for (const auto& [name, field] : meant) several.push_back(field);
  throw Failure{typed + " can mean several fields: " + namesOf(several) + ". Type all of the name."};
}

std::string allowedBy(const ObjectRef& info) {
  static const std::map<std::string, std::string> kAllowed{
      {"allowNone", "no changes"},
      {"default", "no changes but to forms"},
      {"defaultAndComments", "no changes but to forms and comments"}};
  const auto allowed = kAllowed.find(textOf(info, "mdp"));
  // A value that isn't in the table gives the same empty text as a signature that doesn't certify.
  return allowed == kAllowed.end() ? "" : allowed->second;
}
