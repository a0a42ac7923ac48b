// Extensions: loading, the handshake, the phases of the start, the end, and what each of them owns.
#pragma once

#include <string>
#include <vector>

#include "host/api/extension.h"

namespace host {

struct Extension {
  ExtID id = 0;
  std::string path;            // of its shared object, or of the program that it is linked into
  void* module = nullptr;      // null when linked in
  const void* base = nullptr;  // where its code was loaded
  ExtensionSetUp* setUp = nullptr;
  Callback<i32(u32 version, HandshakeRecord* record)> handshake{};
  HandshakeRecord steps{};         // its name and the procedures of its phases
  void* resourceModule = nullptr;  // where its texts and layouts are looked up now

  // Whether the address lies in its code or its constants.
  bool owns(const void* address) const;
};

// Loads the shared objects in this order and takes them through the start, phase by phase. An empty path is
// the plug-in that `linked` sets up. Answers why extensions were refused, one line each; the others run.
std::vector<std::string> startExtensions(const std::vector<std::string>& paths,
                                         ExtensionSetUp* linked = nullptr);
// Closes what is open, terminates the extensions, last loaded first, and unloads them.
void endExtensions();

// The running extension with this id, or the one whose code this address lies in; null when there is none.
Extension* findExtension(ExtID id);
Extension* findExtension(const void* address);

// What other folders do about extensions. Each makes such an object once, in a source file of its own.

// Called when an extension has ended, to forget all that it registered.
struct WhenExtensionGone {
  explicit WhenExtensionGone(void (*forget)(const Extension& extension));
};
// Called at the end of the run, in the order of these steps. Notification 0x74 goes out after the first one,
// and before the last one the extensions terminate.
enum class EndStep { kDocuments, kCommands, kScripts, kPreferences };
struct AtEnd {
  AtEnd(EndStep step, void (*procedure)());
};

}  // namespace host
