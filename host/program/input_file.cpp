/*
 * Remembers the state of a file when a command begins to read it, and compares that with a fresh
 * look when asked whether it has changed.
 */
#include "host/program/input_file.h"

#include "host/core/access_rights.h"
#include "host/core/paths.h"
#include "host/program/failure.h"

namespace {

// Backups and synchronised folders change the rights, links and attributes of files, but nothing that is
// read.
std::optional<host::FileState> stateOfContents(const std::string& path) {
  std::optional<host::FileState> state = host::stateOf(path);
  if (state) state->changed = 0;
  return state;
}

}  // namespace

// Members are initialised in the order in which the class declares them: path_ is made from file_
// and state_ from path_, so that order must stay.
InputFile::InputFile(const std::string& name, Part part)
    : name_(name),
      part_(part),
      file_(openToRead(name)),
      path_(part == kContents ? file_.pathOfContents() : host::absolutePath(name)),
      state_(stateOfContents(path_)) {
  attempt(name_ + " can't be read", [&] { host::keepAsPrivateAs(path_); });
}

void InputFile::requireUnchanged() const {
  if (stateOfContents(path_) != state_)
    throw Failure{name_ + " was changed while it was read. " +
                  (part_ == kContents ? "Verify it again." : "Nothing was written.")};
}
