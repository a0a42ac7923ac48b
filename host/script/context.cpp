/*
 * Runs the one script context from its first use to the end of the program, and decides when items
 * given to the engine are freed. Items made while a bracket or engine call is open go to one list
 * and the rest to another, with depth_ choosing between them. Call raises that depth around an
 * operation, while Scope sets a floor below which a called procedure can close neither brackets
 * nor events. Uncaught exceptions travel through pending, which a reporter clears to claim them.
 */
#include "host/script/context.h"

#include <algorithm>

#include "host/api/support.h"
#include "host/core/extensions.h"
#include "host/core/memory.h"
#include "host/script/document_objects.h"
#include "host/script/host_objects.h"
#include "host/script/members.h"
#include "host/script/strings.h"

using namespace host::script;

void _s_JVContextRec::start() {
  startEngine();
  addDocumentClasses();
  makeHostObjects();
}

void _s_JVContextRec::end() {
  if (std::exchange(hasEnded_, true)) return;
  // The list is emptied before the walk, so an ending that registers another can't disturb the
  // loop. One registered that late is not run.
  for (const Ending& ending : std::exchange(endings_, {})) {
    const Scope scope;
    try {
      ending.procedure(this, ending.data);
    } catch (...) {  // the others must end too
    }
  }
  // Events, the pending exception, owned items and document objects all hold references to script
  // objects, so they are let go while the engine still runs.
  events_.clear();
  pending.reset();
  destroyAll(madeInside_);
  destroyAll(madeOutside_);
  dropDocumentObjects();
  stopEngine();
  runFinalisers();
}

// --- Brackets

void _s_JVContextRec::leave() {
  // At the floor nothing is closed or counted. With depth_ 3 and lowestDepth_ 2, a first call goes
  // down to 2 and frees nothing, and a second does nothing at all.
  if (depth_ <= lowestDepth_ || --depth_ > 0) return;
  destroyAll(madeInside_);
  destroyAll(madeOutside_);
  runFinalisers();
}

void _s_JVContextRec::own(void* item, void (*destroy)(void*)) {
  (depth_ > 0 ? madeInside_ : madeOutside_).push_back({item, destroy});
}

void _s_JVContextRec::disown(void* item) {
  for (std::vector<Owned>* items : {&madeInside_, &madeOutside_}) {
    // Mostly it is among the last, while a long script may have left thousands.
    const auto at =
        std::find_if(items->rbegin(), items->rend(), [&](const Owned& owned) { return owned.item == item; });
    if (at == items->rend()) continue;
    // The base of a reverse iterator lies one past its element, hence the step: for the last item
    // this gives end() - 1. The item's destroy is not called.
    items->erase(std::next(at).base());
    return;
  }
}

void _s_JVContextRec::destroyAll(std::vector<Owned>& items, std::size_t butFirst) noexcept {
  // Newest first, and each item leaves the list before its destroy runs, so a destroy that itself
  // adds or removes items finds the list in order.
  while (items.size() > butFirst) {
    const Owned owned = items.back();
    items.pop_back();
    owned.destroy(owned.item);
  }
}

_s_JVContextRec::Call::Call() {
  ++context().depth_;
  ++context().calls_;
}

_s_JVContextRec::Call::~Call() {
  _s_JVContextRec& context = host::script::context();
  // What was made before this call outlives it: its caller has opened no bracket and still works with it.
  if (--context.depth_ == 0) destroyAll(context.madeInside_);
  // calls_ leaves out plain brackets, so finalisers run here even when a bracket is still open
  // around the outermost call.
  if (--context.calls_ == 0) runFinalisers();
}

// Remembers only a length: with 5 items now and 8 at the end, the last three are freed.
_s_JVContextRec::Temporaries::Temporaries() : madeBefore_(context().madeInside_.size()) {}

_s_JVContextRec::Temporaries::~Temporaries() { destroyAll(context().madeInside_, madeBefore_); }

_s_JVContextRec::Scope::Scope()
    : outerDepth_(std::exchange(context().lowestDepth_, context().depth_)),
      outerEvents_(std::exchange(context().lowestEvents_, context().events_.size())) {}

_s_JVContextRec::Scope::~Scope() {
  _s_JVContextRec& context = host::script::context();
  while (context.events_.size() > context.lowestEvents_) context.popEvent();
  while (context.depth_ > context.lowestDepth_) context.leave();
  // The outer floors come back last. Restored earlier, they would let the loops above close
  // brackets and events that belong to the caller.
  context.lowestDepth_ = outerDepth_;
  context.lowestEvents_ = outerEvents_;
}

// --- Events

void _s_JVContextRec::popEvent() {
  if (events_.size() > lowestEvents_) events_.pop_back();
}

// --- Exceptions

void _s_JVContextRec::report(const Value& exception) {
  pending = exception;
  if (reporters_.empty()) return;
  std::string message;
  i32 line = 0;
  try {
    message = utf8Of(toString(exception));
    if (exception.object) line = saturated<i32>(toNumber(getProperty(exception.object.get(), "lineNumber")));
  } catch (const ScriptException&) {  // an exception that can't even be described
  }
  bool isTaken = false;
  // A reporter may insert or erase reporters, so a copy is walked. Those erased meanwhile are
  // skipped, and new ones don't hear of this exception.
  for (const Reporter& reporter : std::vector(reporters_)) {
    if (std::find(reporters_.begin(), reporters_.end(), reporter) == reporters_.end()) continue;
    // Set again for each reporter, since an earlier one may have cleared it. One that clears it is
    // enough: the exception is then no longer pending after the loop.
    pending = exception;
    const Scope scope;
    reporter.procedure(this, line, 0, message.c_str(), reporter.data);
    isTaken |= !pending;
  }
  if (isTaken) pending.reset();
}

void _s_JVContextRec::insertReporter(Callback<JVReporterProc> procedure, void* data) {
  reporters_.push_back({procedure, data});
}

void _s_JVContextRec::eraseReporter(Callback<JVReporterProc> procedure, void* data) {
  // Both procedure and data must match. A pair inserted twice has to be erased twice.
  const auto at = std::find(reporters_.begin(), reporters_.end(), Reporter{procedure, data});
  if (at != reporters_.end()) reporters_.erase(at);
}

// --- Classes

JVClass* _s_JVContextRec::classNamed(const char* name) {
  if (!name) name = "Object";
  // Addresses in a std::map stay valid as it grows, so classes can be kept and compared by
  // pointer.
  return &classes_.try_emplace(name, JVClass{name}).first->second;
}

JVClass* _s_JVContextRec::classOf(_s_JVObjectRec* object) {
  if (!object->objectClass) object->objectClass = classNamed(object->engineObject ? kindOf(object) : nullptr);
  return object->objectClass;
}

void _s_JVContextRec::addAdder(Callback<JVAdderProc> procedure, const char* className) {
  const JVClass* objectClass = classNamed(className);
  adders_.push_back({procedure, objectClass});
  for (const ObjectRef& object : livingObjects()) {
    if (object->objectClass != objectClass) continue;
    const Scope scope;
    procedure(this, object.get());
  }
}

void _s_JVContextRec::runAdders(_s_JVObjectRec* object) {
  // An index, because a procedure that registers another adder may move the vector's elements.
  for (std::size_t i = 0; i < adders_.size(); ++i) {
    const Adder adder = adders_[i];  // more may be registered meanwhile
    if (adder.objectClass != object->objectClass) continue;
    const Scope scope;
    adder.procedure(this, object);
  }
}

void _s_JVContextRec::addProcedures(Callback<JVInitProc> init, Callback<JVTermProc> term, void* data) {
  // Recorded before init runs, so the ending is still called if init throws.
  if (term) endings_.push_back({term, data});
  const Scope scope;
  if (init) init(this, data);
}

void _s_JVContextRec::forget(const host::Extension& extension) {
  const auto isTheirs = [&](auto procedure) {
    return extension.owns(reinterpret_cast<const void*>(procedure.get()));
  };
  std::erase_if(adders_, [&](const Adder& adder) { return isTheirs(adder.procedure); });
  std::erase_if(reporters_, [&](const Reporter& reporter) { return isTheirs(reporter.procedure); });
  std::erase_if(endings_, [&](const Ending& ending) { return isTheirs(ending.procedure); });
  // Once the engine has stopped there are no objects to go through, but the lists above still had
  // to lose the extension's procedures.
  if (hasEnded_) return;
  for (const ObjectRef& object : livingObjects()) {
    for (const Member* member : std::vector(object->members))
      if (isTheirs(member->procedure)) removeMember(object.get(), *member);
    if (isTheirs(object->destruct)) object->destruct = nullptr;
  }
}

namespace host::script {
namespace {

Context* primary = nullptr;  // outlives whatever is released at the end of the program

const AtEnd atEnd(EndStep::kScripts, [] {
  if (primary) primary->end();
});
const WhenExtensionGone whenGone([](const Extension& extension) {
  if (primary) primary->forget(extension);
});

}  // namespace

Context& context() {
  if (!primary) {
    // Stored before start, which itself reaches context() through addDocumentClasses. Otherwise
    // each such call would make another context.
    primary = new Context;
    primary->start();
  }
  return *primary;
}

char* newString(u16 ownedByEngine, std::string bytes) {
  return owned(ownedByEngine, newBlock(bytes.append(2, '\0')),
               [](void* block) { hostQuenSupport_Free(block); });
}

}  // namespace host::script
