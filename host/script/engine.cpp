#include "host/script/engine.h"

#include <duktape.h>

#include <algorithm>

#include "host/api/support.h"
#include "host/script/members.h"
#include "host/script/prelude.h"
#include "host/script/strings.h"

namespace host::script {
namespace {

constexpr duk_idx_t kStackRoom = 48;           // more than any piece of work here pushes
constexpr duk_size_t kMostArguments = 100000;  // of one call

duk_context* engine = nullptr;

// Kept alive in the engine's stash.
struct Kept {
  void* recordKey = nullptr;         // hidden entry of an object: its carrier; of a carrier: its record
  void* memberKey = nullptr;         // hidden entry of a native function: its member
  void* carrierPrototype = nullptr;  // has the finaliser that all carriers inherit
  void* heldObjects = nullptr;       // array of the objects that native code holds references to
  void* getTime = nullptr;           // the methods that tell dates and String objects from others
  void* stringValueOf = nullptr;
  void* stringify = nullptr;
} kept;

std::vector<u32> freeSlots;  // of heldObjects
u32 slotCount = 0;

duk_context* running() {
  if (!engine) throw HostError{kErrNotAvailable, "script engine"};
  return engine;
}

// What is left on the engine's stack goes at the end.
class Frame {
 public:
  Frame() : top_(duk_get_top(running())) {}
  ~Frame() { duk_set_top(engine, top_); }
  Frame(const Frame&) = delete;

 private:
  duk_idx_t top_;
};

// Does work that the engine may end with an error. Afterwards its topmost `results` values are on the stack,
// or, when it answers false, the error. The work may leave by longjmp: it must not make anything that has a
// destructor, nor throw.
template <class Work>
bool protect(duk_idx_t results, const Work& work) {
  static_assert(std::is_trivially_destructible_v<Work>);
  if (!duk_check_stack(running(), kStackRoom)) throw HostError{kErrOutOfMemory, "script engine's stack"};
  struct Call {
    const Work* work;
    duk_idx_t results;
  } call{&work, results};
  const auto run = [](duk_context* d, void* data) -> duk_ret_t {
    const Call& call = *static_cast<Call*>(data);
    (*call.work)(d);
    return call.results;
  };
  return duk_safe_call(engine, run, &call, 0, std::max(results, 1)) == DUK_EXEC_SUCCESS;
}

// The object's own record; null when native code hasn't met it. Reads two hidden entries by keys that exist,
// which neither runs a script nor takes memory, so that it can't fail.
_s_JVObjectRec* recordAt(duk_idx_t index) {
  if (!duk_check_stack(engine, kStackRoom)) throw HostError{kErrOutOfMemory, "script engine's stack"};
  index = duk_normalize_index(engine, index);
  _s_JVObjectRec* record = nullptr;
  duk_push_heapptr(engine, kept.recordKey);
  if (duk_get_prop(engine, index)) {
    duk_push_heapptr(engine, kept.recordKey);
    duk_get_prop(engine, -2);
    record = static_cast<_s_JVObjectRec*>(duk_get_pointer(engine, -1));
    duk_pop(engine);
  }
  duk_pop(engine);
  // An object inherits the entry of its prototype.
  return record && record->engineObject == duk_get_heapptr(engine, index) ? record : nullptr;
}

ObjectRef objectAt(duk_idx_t index) {
  if (_s_JVObjectRec* record = recordAt(index)) return ObjectRef(record);
  const Frame frame;
  void* object = duk_get_heapptr(engine, index);
  _s_JVObjectRec& record = addRecord(object);
  // The carrier lives as long as the object, which itself may be frozen and then takes no finaliser.
  const auto attachCarrier = [&](duk_context* d) {
    duk_push_heapptr(d, object);
    duk_push_heapptr(d, kept.recordKey);
    duk_push_bare_object(d);
    duk_push_heapptr(d, kept.recordKey);
    duk_push_pointer(d, &record);
    duk_put_prop(d, -3);
    duk_push_heapptr(d, kept.carrierPrototype);
    duk_set_prototype(d, -2);
    duk_def_prop(d, -3, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_CLEAR_WEC | DUK_DEFPROP_FORCE);
  };
  if (!protect(0, attachCarrier)) {
    removeRecord(record);
    throw HostError{kErrOutOfMemory, "script object"};
  }
  return ObjectRef(&record);
}

Value valueAt(duk_idx_t index) {
  switch (duk_get_type(engine, index)) {
    case DUK_TYPE_NULL:
      return Value::null();
    case DUK_TYPE_BOOLEAN:
      return Value::ofBoolean(duk_get_boolean(engine, index));
    case DUK_TYPE_NUMBER:
      return Value::ofNumber(duk_get_number(engine, index));
    case DUK_TYPE_OBJECT:
      return Value::ofObject(objectAt(index));
    case DUK_TYPE_STRING: {
      if (duk_is_symbol(engine, index)) return {};
      duk_size_t size = 0;
      const char* bytes = duk_get_lstring(engine, index, &size);
      return Value::ofString({bytes, size});
    }
    default:
      return {};
  }
}

// Only inside protected work.
void push(duk_context* d, const std::string& string) { duk_push_lstring(d, string.data(), string.size()); }

void push(duk_context* d, const _s_JVObjectRec* object) {
  if (object && object->engineObject)
    duk_push_heapptr(d, object->engineObject);
  else
    duk_push_null(d);
}

void push(duk_context* d, const Value& value) {
  switch (value.type) {
    case kJVBoolean:
      duk_push_boolean(d, value.number != 0);
      break;
    case kJVNumber:
      duk_push_number(d, value.number);
      break;
    case kJVObject:
      push(d, value.object.get());
      break;
    case kJVString:
    case kJVText:
      push(d, value.string);
      break;
    case kJVNull:
      duk_push_null(d);
      break;
    case kJVUndefined:
      duk_push_undefined(d);
      break;
  }
}

// Makes the value on top element `index` of the array below it, whatever scripts did to the arrays'
// prototype.
void appendTo(duk_context* d, duk_size_t index) {
  duk_push_number(d, static_cast<double>(index));
  duk_insert(d, -2);
  duk_def_prop(d, -3, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_SET_WEC);
}

[[noreturn]] void throwErrorOnTop() {
  Value error = valueAt(-1);
  if (error.object && error.object->carried) std::rethrow_exception(error.object->carried);
  throw ScriptException{std::move(error)};
}

template <class Work>
Value evaluate(const Work& work) {
  const Frame frame;
  if (!protect(1, work)) throwErrorOnTop();
  return valueAt(-1);
}

template <class Work>
void perform(const Work& work) {
  const Frame frame;
  if (!protect(0, work)) throwErrorOnTop();
}

// Whether this method of a built-in class accepts the object.
bool accepts(void* method, const _s_JVObjectRec* object) {
  const Frame frame;
  return protect(0, [&](duk_context* d) {
    duk_push_heapptr(d, method);
    push(d, object);
    duk_call_method(d, 0);
  });
}

// --- Native members called by scripts

// What stands for the exception being handled when it goes through a script.
Value exceptionForScript() {
  const auto carrying = [](i32 code, const char* message) {
    ObjectRef error = newError({kScriptFailed, engineString(message)});
    error->carried = std::current_exception();
    error->privateData["QSRaiseERRORCODE"] = reinterpret_cast<void*>(static_cast<std::intptr_t>(code));
    return Value::ofObject(std::move(error));
  };
  try {
    throw;
  } catch (const ScriptException& exception) {
    return exception.value;
  } catch (const ScriptError& error) {
    return Value::ofObject(newError(error));
  } catch (const HostError& error) {
    char message[512] = "";
    return carrying(error.code, hostQuenSupport_GetErrorString(error.code, message, sizeof message));
  } catch (const std::bad_alloc&) {
    return carrying(kErrOutOfMemory, "out of memory");
  } catch (const std::exception& exception) {
    return carrying(kErrGeneral, exception.what());
  } catch (...) {
    return carrying(kErrGeneral, "");
  }
}

// Leaves the member's result on the stack, or, when it answers false, what the script gets thrown.
bool answerCall(const Member& member) noexcept {
  const auto pushed = [](const Value& value) { return protect(1, [&](duk_context* d) { push(d, value); }); };
  try {
    Value self, result;
    ObjectRef arguments;
    {
      const Frame frame;
      const duk_idx_t count = duk_get_top(engine);
      const auto collect = [&](duk_context* d) {
        duk_push_array(d);
        for (duk_idx_t i = 0; i < count; ++i) {
          duk_dup(d, i);
          appendTo(d, i);
        }
      };
      if (!protect(1, collect)) throwErrorOnTop();
      arguments = objectAt(-1);
      duk_push_this(engine);
      self = valueAt(-1);
    }
    result = callMember(member, self, arguments.get());
    return pushed(result);
  } catch (...) {
    try {
      pushed(exceptionForScript());
    } catch (...) {
      duk_push_undefined(engine);  // no memory for more
    }
    return false;
  }
}

// Called by the engine, which must find only plain data here when an error leaves.
duk_ret_t memberCalled(duk_context* d) {
  duk_push_current_function(d);
  duk_push_heapptr(d, kept.memberKey);
  duk_get_prop(d, -2);
  const auto* member = static_cast<const Member*>(duk_get_pointer(d, -1));
  duk_pop_2(d);
  if (!answerCall(*member)) duk_throw(d);
  return 1;
}

duk_ret_t carrierFinalised(duk_context* d) {
  duk_push_heapptr(d, kept.recordKey);
  duk_get_prop(d, 0);
  if (auto* record = static_cast<_s_JVObjectRec*>(duk_get_pointer(d, -1))) becameUnreachable(*record);
  return 0;
}

// Leaves the value on top in the stash for good.
void* keep(duk_context* d) {
  static duk_uarridx_t count = 0;
  void* pointer = duk_get_heapptr(d, -1);
  duk_push_heap_stash(d);
  duk_insert(d, -2);
  duk_put_prop_index(d, -2, count++);
  duk_pop(d);
  return pointer;
}

}  // namespace

// --- Start and end

void startEngine() {
  engine = duk_create_heap_default();
  if (!engine) throw HostError{kErrOutOfMemory, "script engine"};
  perform([](duk_context* d) {
    duk_push_string(d, "\xFFrecord");
    kept.recordKey = keep(d);
    duk_push_string(d, "\xFFmember");
    kept.memberKey = keep(d);
    duk_push_bare_object(d);
    duk_push_c_function(d, carrierFinalised, 1);
    duk_set_finalizer(d, -2);
    kept.carrierPrototype = keep(d);
    duk_push_bare_array(d);
    kept.heldObjects = keep(d);
    duk_eval_string(d, "Date.prototype.getTime");
    kept.getTime = keep(d);
    duk_eval_string(d, "String.prototype.valueOf");
    kept.stringValueOf = keep(d);
    duk_eval_string(d, "JSON.stringify");
    kept.stringify = keep(d);
    duk_eval_string_noresult(d, kPrelude);
  });
}

void stopEngine() {
  if (!engine) return;
  duk_destroy_heap(std::exchange(engine, nullptr));
  everythingBecameUnreachable();
}

void collectGarbage() {
  perform([](duk_context* d) {
    duk_gc(d, 0);
    duk_gc(d, 0);  // what the finalisers of the first round set free
  });
}

void hold(_s_JVObjectRec& object) {
  if (freeSlots.empty()) {
    freeSlots.reserve(2 * slotCount + 16);  // room for every slot, so that letGo needs none
    freeSlots.push_back(slotCount++);
  }
  const u32 slot = freeSlots.back();
  const Frame frame;
  const bool isHeld = protect(0, [&](duk_context* d) {
    duk_push_heapptr(d, kept.heldObjects);
    push(d, &object);
    duk_put_prop_index(d, -2, slot);
  });
  if (!isHeld) throw HostError{kErrOutOfMemory, "script object"};
  freeSlots.pop_back();
  object.holdingSlot = slot;
}

void letGo(_s_JVObjectRec& object) noexcept {
  const u32 slot = object.holdingSlot;
  const Frame frame;
  try {
    const bool isFree = protect(0, [&](duk_context* d) {
      duk_push_heapptr(d, kept.heldObjects);
      duk_push_undefined(d);
      duk_put_prop_index(d, -2, slot);
    });
    if (isFree) freeSlots.push_back(slot);
  } catch (const HostError&) {  // a script has used up the stack: the object stays until the engine ends
  }
}

// --- Objects

ObjectRef globalObject() {
  return evaluate([](duk_context* d) { duk_push_global_object(d); }).object;
}

ObjectRef newObject(_s_JVObjectRec* prototype) {
  return evaluate([&](duk_context* d) {
           duk_push_object(d);
           if (!prototype) return;
           push(d, prototype);
           duk_set_prototype(d, -2);
         })
      .object;
}

ObjectRef newArray(std::span<const Value> elements) {
  return evaluate([&](duk_context* d) {
           duk_push_array(d);
           for (std::size_t i = 0; i < elements.size(); ++i) {
             push(d, elements[i]);
             appendTo(d, i);
           }
         })
      .object;
}

ObjectRef newStringObject(const std::string& string) {
  return evaluate([&](duk_context* d) {
           push(d, string);
           duk_to_object(d, -1);
         })
      .object;
}

ObjectRef newError(const ScriptError& error) {
  return evaluate([&](duk_context* d) {
           duk_push_error_object_raw(d, error.isTypeError ? DUK_ERR_TYPE_ERROR : DUK_ERR_ERROR, nullptr, 0,
                                     "%s", "");
           push(d, error.message);
           duk_put_prop_literal(d, -2, "message");
           duk_push_int(d, error.code);
           duk_put_prop_literal(d, -2, "code");
         })
      .object;
}

bool isArray(_s_JVObjectRec* object) {
  bool answer = false;
  perform([&](duk_context* d) {
    push(d, object);
    answer = duk_is_array(d, -1);
  });
  return answer;
}

bool isCallable(const Value& value) {
  bool answer = false;
  perform([&](duk_context* d) {
    push(d, value);
    answer = duk_is_callable(d, -1);
  });
  return answer;
}

const char* kindOf(_s_JVObjectRec* object) {
  const char* kind = nullptr;
  perform([&](duk_context* d) {
    push(d, object);
    kind = duk_is_array(d, -1)      ? "Array"
           : duk_is_callable(d, -1) ? "Function"
           : duk_is_error(d, -1)    ? "Error"
                                    : nullptr;
  });
  if (kind) return kind;
  return accepts(kept.getTime, object) ? "Date" : accepts(kept.stringValueOf, object) ? "String" : "Object";
}

// --- Properties

Value getProperty(_s_JVObjectRec* object, const Value& key) {
  return evaluate([&](duk_context* d) {
    push(d, object);
    push(d, key);
    duk_get_prop(d, -2);
  });
}

void setProperty(_s_JVObjectRec* object, const Value& key, const Value& value) {
  perform([&](duk_context* d) {
    push(d, object);
    push(d, key);
    push(d, value);
    duk_put_prop(d, -3);
  });
}

void deleteProperty(_s_JVObjectRec* object, const Value& key) {
  perform([&](duk_context* d) {
    push(d, object);
    push(d, key);
    duk_del_prop(d, -2);
  });
}

bool hasOwnProperty(_s_JVObjectRec* object, const Value& key) {
  bool answer = false;
  perform([&](duk_context* d) {
    push(d, object);
    push(d, key);
    duk_get_prop_desc(d, -2, 0);
    answer = !duk_is_undefined(d, -1);
  });
  return answer;
}

std::vector<std::string> propertyNames(_s_JVObjectRec* object) {
  const Frame frame;
  const auto list = [&](duk_context* d) {
    duk_push_bare_array(d);
    push(d, object);
    duk_enum(d, -1, DUK_ENUM_OWN_PROPERTIES_ONLY | DUK_ENUM_SORT_ARRAY_INDICES);
    for (duk_uarridx_t i = 0; duk_next(d, -1, 0); ++i) duk_put_prop_index(d, -4, i);
    duk_pop_2(d);
  };
  if (!protect(1, list)) throwErrorOnTop();
  std::vector<std::string> names(duk_get_length(engine, -1));
  for (std::size_t i = 0; i < names.size(); ++i) {
    duk_get_prop_index(engine, -1, static_cast<duk_uarridx_t>(i));
    names[i] = valueAt(-1).string;
    duk_pop(engine);
  }
  return names;
}

void setAttribute(_s_JVObjectRec* object, const Value& key, Attribute attribute, bool on) {
  perform([&](duk_context* d) {
    push(d, object);
    push(d, key);
    duk_dup_top(d);
    duk_get_prop_desc(d, -3, 0);
    if (duk_is_undefined(d, -1)) return;
    const bool isAccessor = duk_has_prop_literal(d, -1, "get");
    duk_pop(d);
    duk_uint_t change = DUK_DEFPROP_FORCE;
    switch (attribute) {
      case Attribute::Permanent:
        change |= on ? DUK_DEFPROP_CLEAR_CONFIGURABLE : DUK_DEFPROP_SET_CONFIGURABLE;
        break;
      case Attribute::Enumerable:
        change |= on ? DUK_DEFPROP_SET_ENUMERABLE : DUK_DEFPROP_CLEAR_ENUMERABLE;
        break;
      case Attribute::ReadOnly:
        if (!isAccessor) {
          change |= on ? DUK_DEFPROP_CLEAR_WRITABLE : DUK_DEFPROP_SET_WRITABLE;
        } else if (on) {
          change |= DUK_DEFPROP_HAVE_SETTER;
          duk_push_undefined(d);
        }
    }
    duk_def_prop(d, change & DUK_DEFPROP_HAVE_SETTER ? -3 : -2, change);
  });
}

bool isReadOnly(_s_JVObjectRec* object, const Value& key) {
  bool answer = false;
  perform([&](duk_context* d) {
    push(d, object);
    push(d, key);
    duk_get_prop_desc(d, -2, 0);
    if (duk_is_undefined(d, -1)) return;
    duk_get_prop_string(d, -1, duk_has_prop_literal(d, -1, "get") ? "set" : "writable");
    answer = !duk_to_boolean(d, -1);
  });
  return answer;
}

void defineMember(_s_JVObjectRec* object, const Member& member) {
  const std::string name = engineString(member.name.c_str());
  perform([&](duk_context* d) {
    push(d, object);
    push(d, name);
    duk_push_c_function(d, memberCalled, DUK_VARARGS);
    duk_push_heapptr(d, kept.memberKey);
    duk_push_pointer(d, const_cast<Member*>(&member));
    duk_put_prop(d, -3);
    duk_uint_t how = DUK_DEFPROP_FORCE | DUK_DEFPROP_SET_CONFIGURABLE;
    switch (member.kind) {
      case Member::Kind::Getter:
        how |= DUK_DEFPROP_HAVE_GETTER | DUK_DEFPROP_SET_ENUMERABLE;
        break;
      case Member::Kind::Setter:
        how |= DUK_DEFPROP_HAVE_SETTER;
        break;
      case Member::Kind::Method:
        how |= DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_SET_WRITABLE | DUK_DEFPROP_CLEAR_ENUMERABLE;
    }
    duk_def_prop(d, -3, how);
  });
}

bool hasMember(_s_JVObjectRec* object, const Member& member) {
  const Frame frame;
  if (!protect(1, [&](duk_context* d) { push(d, object); })) throwErrorOnTop();
  while (duk_is_object(engine, -1)) {
    const _s_JVObjectRec* record = recordAt(-1);
    if (record && std::find(record->members.begin(), record->members.end(), &member) != record->members.end())
      return true;
    duk_get_prototype(engine, -1);
    duk_remove(engine, -2);
  }
  return false;
}

// --- Running

ObjectRef compile(const std::string& text, const std::string& name) {
  try {
    return evaluate([&](duk_context* d) {
             push(d, text);
             push(d, name);
             duk_compile(d, DUK_COMPILE_EVAL);
           })
        .object;
  } catch (const ScriptException& exception) {
    // The parser has no word for what is only missing here, such as `let`.
    _s_JVObjectRec* const error = exception.value.object.get();
    if (toString(getProperty(error, "name")) == "SyntaxError")
      setProperty(error, "message",
                  Value::ofString(toString(getProperty(error, "message")) + ". Scripts are ECMAScript 5."));
    throw;
  }
}

Value call(const Value& function, _s_JVObjectRec* self, _s_JVObjectRec* arguments) {
  return evaluate([&](duk_context* d) {
    push(d, arguments);
    const duk_idx_t list = duk_get_top_index(d);
    const duk_size_t count = arguments ? duk_get_length(d, list) : 0;
    if (count > kMostArguments) duk_range_error(d, "too many arguments");
    duk_require_stack(d, static_cast<duk_idx_t>(count) + kStackRoom);
    push(d, function);
    push(d, self);
    for (duk_size_t i = 0; i < count; ++i) duk_get_prop_index(d, list, static_cast<duk_uarridx_t>(i));
    duk_call_method(d, static_cast<duk_idx_t>(count));
  });
}

std::string toString(const Value& value) {
  if (value.isString()) return value.string;
  return evaluate([&](duk_context* d) {
           push(d, value);
           duk_to_string(d, -1);
         })
      .string;
}

double toNumber(const Value& value) {
  if (value.type == kJVNumber || value.type == kJVBoolean) return value.number;
  return evaluate([&](duk_context* d) {
           push(d, value);
           duk_to_number(d, -1);
         })
      .number;
}

bool toBoolean(const Value& value) {
  if (value.isString()) return !value.string.empty();
  return value.type == kJVObject || (value.number != 0 && !std::isnan(value.number));
}

std::string toJson(const Value& value) {
  return evaluate([&](duk_context* d) {
           duk_push_heapptr(d, kept.stringify);
           push(d, value);
           duk_call(d, 1);
         })
      .string;
}

}  // namespace host::script
