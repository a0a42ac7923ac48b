// The engine that runs the scripts, behind plain functions: nothing else in the host talks to Duktape.
//
// Duktape is written in C and leaves its calls by longjmp. Here each access to it is protected, so that no
// destructor is skipped, and no C++ exception enters its frames. What a script throws and doesn't catch
// arrives as ScriptException; a host error that a native member raised arrives as itself.
#pragma once

#include <cmath>
#include <limits>
#include <span>
#include <string>
#include <vector>

#include "host/script/object.h"

namespace host::script {

struct ScriptException {
  Value value;
};

// Thrown by native members: the script gets an Error with this code and message (as the engine keeps it).
struct ScriptError {
  i32 code = kScriptFailed;
  std::string message;
  bool isTypeError = false;
};

void startEngine();
// Everything that scripts made is gone afterwards. Handles can still be released.
void stopEngine();
void collectGarbage();

// Whether the engine keeps the object although no script can reach it. Raises 2 when it has no room.
void hold(_s_JVObjectRec& object);
void letGo(_s_JVObjectRec& object) noexcept;

// --- Objects

ObjectRef globalObject();
ObjectRef newObject(_s_JVObjectRec* prototype = nullptr);
ObjectRef newArray(std::span<const Value> elements);
ObjectRef newStringObject(const std::string& string);
ObjectRef newError(const ScriptError& error);

// One of "Object", "Array", "String", "Date", "Function" and "Error". Runs no script.
const char* kindOf(_s_JVObjectRec* object);
bool isArray(_s_JVObjectRec* object);
bool isCallable(const Value& value);

Value getProperty(_s_JVObjectRec* object, const Value& key);
inline Value getProperty(_s_JVObjectRec* object, const char* key) {
  return getProperty(object, Value::ofString(key));
}
void setProperty(_s_JVObjectRec* object, const Value& key, const Value& value);
inline void setProperty(_s_JVObjectRec* object, const char* key, const Value& value) {
  setProperty(object, Value::ofString(key), value);
}
bool hasOwnProperty(_s_JVObjectRec* object, const Value& key);
void deleteProperty(_s_JVObjectRec* object, const Value& key);
// Own enumerable properties: indices in numeric order, then names in order of creation.
std::vector<std::string> propertyNames(_s_JVObjectRec* object);

enum class Attribute { ReadOnly, Permanent, Enumerable };
void setAttribute(_s_JVObjectRec* object, const Value& key, Attribute attribute, bool on);
bool isReadOnly(_s_JVObjectRec* object, const Value& key);

// The member must live as long as the engine.
void defineMember(_s_JVObjectRec* object, const Member& member);
// Whether the object or one that it inherits from got this member.
bool hasMember(_s_JVObjectRec* object, const Member& member);

// --- Running

// A function that runs the text and answers the value of its last statement.
ObjectRef compile(const std::string& text, const std::string& name);
// The arguments are an array's elements; null: none.
Value call(const Value& function, _s_JVObjectRec* self, _s_JVObjectRec* arguments);

// Conversions as scripts make them; those of objects run scripts.
std::string toString(const Value& value);
double toNumber(const Value& value);
bool toBoolean(const Value& value);
// By the engine's own JSON.stringify, whatever scripts have put in its place. Empty for what JSON leaves out.
std::string toJson(const Value& value);

// Truncated and saturated; NaN gives 0.
template <class Integer>
Integer saturated(double number) {
  using Limits = std::numeric_limits<Integer>;
  if (std::isnan(number)) return 0;
  return number <= Limits::min()   ? Limits::min()
         : number >= Limits::max() ? Limits::max()
                                   : static_cast<Integer>(number);
}

}  // namespace host::script
