#include "host/forms/button_states.h"

#include <algorithm>
#include <string>

#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/field_flags.h"
#include "host/forms/texts.h"
#include "host/values/encodings.h"

namespace host {
namespace {

// Some programs write a string for the name, and some the name's slash into it.
Atom stateNamedBy(CosObj value) {
  const auto bytes = bytesOf(value);
  if (!bytes) return nameOf(value);
  const std::string name = encode(fromPdfText(*bytes), Encoding::Utf8);
  return name.empty() ? "Off"_name : hostCore_AtomFromString(name.c_str() + name.starts_with('/'));
}

}  // namespace

CosObj statesOf(CosObj widget) { return entryOf(entryOf(widget, "AP"_name), "N"_name); }

void chooseState(CosObj widget, Atom value) {
  const CosObj states = statesOf(widget);
  if (!isDict(states)) return;
  const Atom state = hostCos_DictKnown(states, value) ? value : "Off"_name;
  if (nameOf(entryOf(widget, "AS"_name)) != state)
    hostCos_DictPut(widget, "AS"_name, hostCos_NewName(hostCos_ObjGetDoc(widget), 0, state));
}

Atom stateOf(const CPDField& field, CosObj widget) {
  const auto shownBy = [](CosObj any) { return nameOf(entryOf(any, "AS"_name)); };
  const Atom value = stateNamedBy(inheritedEntry(field, "V"_name));
  if (value == kNoAtom) return shownBy(widget) == kNoAtom ? "Off"_name : shownBy(widget);
  if (value == "Off"_name) return value;

  const bool isRadio = flagsOf(field) & kRadio;
  const auto has = [&](CosObj any) {
    return isDict(statesOf(any)) ? bool(hostCos_DictKnown(statesOf(any), value))
                                 : !isRadio || shownBy(any) == value;
  };
  const auto shows = [&](CosObj any) { return has(any) && shownBy(any) == value; };
  // Several radio buttons may stand for one value.
  if (isRadio && std::ranges::any_of(field.widgets, shows)) return shows(widget) ? value : "Off"_name;
  if (has(widget)) return value;
  if (std::ranges::any_of(field.widgets, has)) return "Off"_name;
  // A value such as /No, or that of a button that is gone: viewers show the state that the widget names.
  const Atom shown = shownBy(widget);
  if (shown == "Off"_name || (shown != kNoAtom && !isNull(entryOf(statesOf(widget), shown)))) return shown;
  // The value names one of several buttons, or none, as in forms of LaTeX that nobody has filled in.
  if (isRadio) return "Off"_name;
  throw HostError{kErrFailed, "its value is no state that it has"};
}

}  // namespace host
