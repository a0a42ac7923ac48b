// Documents as the program sees them: through the script members of the host and the plug-ins, which it calls
// as a script does that the user runs himself.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "host/program/failure.h"
#include "host/script/engine.h"

using host::script::ObjectRef;
using host::script::Value;

// The host with both plug-ins, for as long as this lives. It knows nothing of a viewer's preferences, and
// leaves none behind.
class Session {
 public:
  enum Kind { kHeadless, kWithUserInterface };
  explicit Session(Kind kind = kHeadless);
  ~Session();
  Session(const Session&) = delete;
};

// An open file. A session must be there.
class Document {
 public:
  // Failures call the file by this name.
  Document(const std::string& path, const std::string& name);
  ~Document();
  Document(const Document&) = delete;

  _t_PDDoc* handle() const { return document_; }
  // That which was opened or last saved, whatever has its name by now.
  const _t_QSFileRec& file() const;
  ObjectRef object() const;
  i32 countPages() const;
  std::vector<ObjectRef> signatureFields() const;

 private:
  _t_PDDoc* document_;
};

// What a member refuses, in its own words.
struct MemberError : Failure {};

Value call(const ObjectRef& object, const char* member, const std::vector<Value>& arguments = {});

// Strings are UTF-8. Null reads as an empty one.
Value textValue(const std::string& text);
std::string textOf(const ObjectRef& object, const char* property);
i32 integerOf(const ObjectRef& object, const char* property);
Value objectValue(const std::vector<std::pair<const char*, Value>>& properties);

// "Buyer, Seller".
std::string namesOf(const std::vector<ObjectRef>& fields);
// The one that a person names, in full or as it is shown; the first of those that share their name. Null when
// there is none, and a failure when it isn't clear which is meant.
ObjectRef fieldNamed(const std::vector<ObjectRef>& fields, const std::string& typed);

// What a signature that certifies the document still allows others, from its `signatureInfo`. Empty for one
// that doesn't certify.
std::string allowedBy(const ObjectRef& info);
