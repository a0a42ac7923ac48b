// The one script context: what the engine frees by itself, which event runs, and what becomes of exceptions.
#pragma once

#include <optional>

#include "host/script/engine.h"
#include "host/script/object.h"

namespace host {
struct Extension;
}

struct _s_JVContextRec {
 private:
  using Value = host::script::Value;
  using ObjectRef = host::script::ObjectRef;

 public:
  // Starts the engine and makes the objects that scripts find.
  void start();
  // After the documents have closed: ends all that plug-ins registered, then every object.
  void end();

  // An extension is about to be unloaded: nothing of it may be called any more.
  void forget(const host::Extension& extension);

  // --- Brackets. Items given to the engine live until the outermost one closes. A running engine call counts
  // as a bracket for what is made inside it.
  void enter() { ++depth_; }
  void leave();
  void own(void* item, void (*destroy)(void*));
  // The item is nobody's but the caller's from now on, whoever owned it.
  void disown(void* item);

  // --- Events, the running one last.
  void pushEvent(ObjectRef event) { events_.push_back(std::move(event)); }
  void popEvent();
  _s_JVObjectRec* event() const { return events_.empty() ? nullptr : events_.back().get(); }

  // --- Exceptions.
  // A script threw this and nobody caught it: it becomes pending, and every reporter hears of it.
  void report(const Value& exception);
  void insertReporter(Callback<JVReporterProc> procedure, void* data);
  void eraseReporter(Callback<JVReporterProc> procedure, void* data);
  std::optional<Value> pending;
  // The first error of the running member; null while none runs.
  std::optional<host::script::ScriptError>* memberError = nullptr;

  // --- Classes.
  JVClass* classNamed(const char* name);
  JVClass* classOf(_s_JVObjectRec* object);
  // The procedure completes every object of the class, those first that exist.
  void addAdder(Callback<JVAdderProc> procedure, const char* className);
  void runAdders(_s_JVObjectRec* object);

  void addProcedures(Callback<JVInitProc> init, Callback<JVTermProc> term, void* data);

  bool documentScriptsEnabled = true;

  // Around each operation that may run scripts. Finalisers run at the end of the outermost one.
  class Call {
   public:
    Call();
    ~Call();
    Call(const Call&) = delete;
  };

  // Around work that keeps nothing of what the engine was given to own meanwhile. Else that would pile up
  // while a script runs outside.
  class Temporaries {
   public:
    Temporaries();
    ~Temporaries();
    Temporaries(const Temporaries&) = delete;

   private:
    std::size_t madeBefore_;
  };

  // Around each procedure that the engine calls: closes the brackets and ends the events that it left open.
  class Scope {
   public:
    Scope();
    ~Scope();
    Scope(const Scope&) = delete;

   private:
    u32 outerDepth_;
    std::size_t outerEvents_;
  };

 private:
  struct Owned {
    void* item;
    void (*destroy)(void*);
  };
  struct Reporter {
    Callback<JVReporterProc> procedure;
    void* data;
    friend bool operator==(const Reporter&, const Reporter&) = default;
  };
  struct Adder {
    Callback<JVAdderProc> procedure;
    const JVClass* objectClass;
  };
  struct Ending {
    Callback<JVTermProc> procedure;
    void* data;
  };
  static void destroyAll(std::vector<Owned>& items, std::size_t butFirst = 0) noexcept;

  bool hasEnded_ = false;
  u32 depth_ = 0;
  u32 calls_ = 0;
  std::vector<Owned> madeInside_, madeOutside_;
  std::vector<ObjectRef> events_;
  // What the running procedure found and must leave.
  u32 lowestDepth_ = 0;
  std::size_t lowestEvents_ = 0;

  std::vector<Reporter> reporters_;
  std::map<std::string, JVClass, std::less<>> classes_;
  std::vector<Adder> adders_;
  std::vector<Ending> endings_;
};

namespace host::script {

using Context = _s_JVContextRec;

// Started at the first call.
Context& context();

// Around a native member, and around finalisers, whose errors go nowhere.
class MemberScope {
 public:
  MemberScope() : outer_(std::exchange(context().memberError, &error)) {}
  ~MemberScope() { context().memberError = outer_; }
  MemberScope(const MemberScope&) = delete;

  std::optional<ScriptError> error;

 private:
  std::optional<ScriptError>* outer_;
  Context::Scope scope_;
};

// For the operations of the script table: does the work as one engine call. An exception that a script didn't
// catch is reported, and the answer is then `failure`.
template <class Work, class Result = std::invoke_result_t<Work>>
Result attempt(const Work& work, std::type_identity_t<Result> failure = {}) {
  const Context::Call call;
  try {
    return work();
  } catch (const ScriptException& exception) {
    context().report(exception.value);
    return failure;
  }
}

// Gives the engine what the caller doesn't want to own.
template <class T>
T* owned(u16 byEngine, T* item, void (*destroy)(void*)) {
  if (byEngine && item) context().own(item, destroy);
  return item;
}
inline _s_JVObjectRec* owned(u16 byEngine, ObjectRef object) {
  return owned(byEngine, object.detach(), [](void* item) { release(static_cast<_s_JVObjectRec*>(item)); });
}

// A block of host memory with these bytes, ended by zeros for either form of string.
char* newString(u16 ownedByEngine, std::string bytes);

}  // namespace host::script
