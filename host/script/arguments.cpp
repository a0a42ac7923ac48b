// Arguments of native members, given by name or by position.
#include "host/api/extra.h"
#include "host/core/provide.h"
#include "host/script/context.h"
#include "host/script/strings.h"

namespace host::script {
namespace {

// A table ends at an entry with no name whose type is kArgEnd. Each loop over a table here stops
// only there, so a table without it would be read past its end.
bool isLast(const ArgSpec& spec) { return !spec.name && spec.type == kArgEnd; }

// Whether nothing else may be given by name.
bool isComplete(const ArgSpec* specs) {
  while (!isLast(*specs)) ++specs;
  // The flag is read from the end entry and so speaks for the whole table. On a number entry,
  // flag1 means something else: see store.
  return specs->flag1;
}

ArgSpec* findArgument(ArgSpec* specs, const char* name) {
  for (ArgSpec* spec = specs; name && !isLast(*spec); ++spec)
    if (std::string_view(spec->name) == name) return spec;
  return nullptr;
}

// What the caller gave for the entries of a table.
class Given {
 public:
  // Arguments count as named only when there is exactly one and isNamed accepts it. Without args,
  // count_ stays 0 and each entry is found not given.
  Given(const ArgSpec* specs, _s_JVObjectRec* args) : args_(args) {
    if (!args) return;
    count_ = saturated<i32>(toNumber(getProperty(args, "length")));
    if (count_ != 1) return;
    const Value only = getProperty(args, Value::ofNumber(0));
    if (only.object && isNamed(specs, only.object.get())) named_ = only.object;
  }

  Value operator()(const ArgSpec& spec, i32 position) const {
    if (named_) {
      // Only own properties count, so that nothing inherited from a prototype is taken for an
      // argument.
      const Value name = Value::ofString(engineString(spec.name));
      return hasOwnProperty(named_.get(), name) ? getProperty(named_.get(), name) : Value{};
    }
    return position < count_ ? getProperty(args_, Value::ofNumber(position)) : Value{};
  }

  // One that the table doesn't have; null when there is none. The engine's.
  const char* strangeName(ArgSpec* specs) const {
    if (!named_) return nullptr;
    for (const std::string& name : propertyNames(named_.get()))
      if (const std::string utf8 = utf8Of(name); !findArgument(specs, utf8.c_str()))
        return newString(1, utf8);
    return nullptr;
  }

 private:
  static bool isNamed(const ArgSpec* specs, _s_JVObjectRec* object) {
    const std::string& kind = context().classOf(object)->name;
    if (kind == "Array" || kind == "Function") return false;
    for (const ArgSpec* spec = specs; !isLast(*spec); ++spec)
      if (hasOwnProperty(object, Value::ofString(engineString(spec->name)))) return true;
    // Dates, documents and the like have no entries of their own either, but they mean something.
    if (kind != "Object") return false;
    // An empty object means named arguments with none given. One that has only unknown names is
    // named too, unless the first entry wants an object: then {a: 1} is itself that argument, at
    // position 0.
    return propertyNames(object).empty() || specs->type != kArgObject;
  }

  _s_JVObjectRec* args_;
  i32 count_ = 0;
  ObjectRef named_;
};

// False when the value has the wrong type.
bool store(const ArgSpec& spec, const Value& value) {
  const bool isNumber = value.type == kJVNumber || value.type == kJVBoolean;
  switch (spec.type) {
    case kArgBoolean:
      if (!isNumber) return false;
      *static_cast<HostBool*>(spec.dest) = toBoolean(value);
      return true;
    case kArgNumber:
      // On a number, flag1 says that dest points to an i32, else to a double, so a wrong flag
      // writes the wrong size. NaN is refused only for the i32.
      if (!isNumber || (spec.flag1 && std::isnan(value.number))) return false;
      if (spec.flag1)
        *static_cast<i32*>(spec.dest) = saturated<i32>(value.number);
      else
        *static_cast<double*>(spec.dest) = value.number;
      return true;
    case kArgObject:
      if (!value.object) return false;
      *static_cast<_s_JVObjectRec**>(spec.dest) = owned(1, value.object);
      return true;
    case kArgString:
    case kArgText: {
      const bool isStringObject = value.object && context().classOf(value.object.get())->name == "String";
      // Numbers and String objects are converted to text, but booleans and other objects are
      // refused.
      if (!value.isString() && value.type != kJVNumber && !isStringObject) return false;
      const std::string string = toString(value);
      if (spec.type == kArgString) {
        *static_cast<const char**>(spec.dest) = newString(1, utf8Of(string));
      } else {
        // The length is passed in bytes: 5 units make 10.
        const std::u16string units = unitsOf(string);
        _t_QSTextRec* text =
            hostQSExtra_TextFromSizedUnicode(units.data(), static_cast<i32>(units.size() * 2), kTextUtf16);
        *static_cast<_t_QSTextRec**>(spec.dest) =
            owned(1, text, [](void* item) { hostQSExtra_TextDestroy(static_cast<_t_QSTextRec*>(item)); });
      }
      return true;
    }
    default:
      return false;
  }
}

HostBool parseArguments(ArgSpec* specs, _s_JVContextRec*, _s_JVObjectRec* args, i32* count, i32* errorCode,
                        const char** errorMessage) {
  i32 supplied = 0;
  // Reading the arguments may throw before the loop names an entry, so the first entry's name
  // stands ready. In an empty table it is null.
  const char* refused = specs->name;
  // A getter of the caller's that throws is a bad argument too.
  const auto parse = [&] {
    const Given given(specs, args);
    if (const char* const strange = isComplete(specs) ? given.strangeName(specs) : nullptr) {
      refused = strange;
      return false;
    }
    for (ArgSpec* spec = specs; !isLast(*spec); ++spec) {
      // Set before the value is read, so that a getter that throws is reported under this entry's
      // name.
      refused = spec->name;
      spec->supplied = 0;
      const Value value = given(*spec, static_cast<i32>(spec - specs));
      // An optional entry that is left out keeps what dest held before, so the caller can put its
      // default there.
      if (!value.isGiven() && spec->flag2) continue;
      if (!value.isGiven() || !store(*spec, value)) return false;
      spec->supplied = 1;
      ++supplied;
    }
    return true;
  };
  bool isParsed = false;
  {
    // What store hands to the engine outlives this block only while an outer bracket or call is
    // open, since the end of the outermost Call frees it.
    const Context::Call call;
    try {
      isParsed = parse();
    } catch (const ScriptException&) {
    }
  }
  // Written on failure too: if the third entry is refused after two were stored, count is 2 and
  // those two destinations have changed.
  if (count) *count = supplied;
  if (isParsed) return 1;
  if (errorCode) *errorCode = kScriptBadArgument;
  if (errorMessage) *errorMessage = refused;
  return 0;
}

const Provided provided{{hostJV_ParseArguments, parseArguments}, {hostJV_FindArgument, findArgument}};

}  // namespace
}  // namespace host::script
