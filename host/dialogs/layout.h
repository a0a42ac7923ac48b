// Layouts: texts that say what is in a dialog, kept by plug-ins as resources of type "EXVW".
//
//   dialog "$$$/Dialogs/Ask" margin=pad        options: keys=LABEL, target=ID, margin=EXPR
//   let W = max(20*em, text("/Question"))      `use 146` takes over the names of another layout
//   row middle                                 one element a line: KIND [ID] [LABEL] {OPTION}
//     picture 'icon'                           children are indented
//     text "/Question" width=W                 options: width, height, indent, group=ID, multi, middle
//   buttons ok="/Yes" cancel other help
//
// The kinds are in host/dialogs/kinds.h. A label that begins "$$$" is the key of a string, and one that
// begins
// "/" continues the title's key, or `keys`. Expressions know + - * /, max(…), text(LABEL) for the width of a
// text, and the sizes em, line, edit, button, radio, gap, pad and panel. Items without an id get 1001, 1002,
// …
#pragma once

#include <map>
#include <string>

#include "host/dialogs/objects.h"

namespace host::dialogs {

// Layouts by id that are found before those of the plug-ins.
std::map<i32, std::string>& addedLayouts();

// The text of a layout: an added one, else from the module now set for the plug-in, else from the plug-in.
std::optional<std::string_view> findLayout(TQPlugin* plugin, i32 id);

// Gives an empty dialog its title, its size and its elements, each in its place. False for a faulty layout;
// the journal says why, and names each key that has no text.
bool layOut(Dialog& dialog, std::string_view layout, TQPlugin* plugin);

}  // namespace host::dialogs
