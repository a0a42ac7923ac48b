#include "host/program/input_file.h"

#include "host/core/access_rights.h"
#include "host/core/paths.h"
#include "host/program/failure.h"

namespace {

// Documents are opened to be written where that is allowed, and on a layered file system the first who does
// so gets a copy of the file, with times of its own.
_t_QSFileRec openAsDocument(const std::string& name) {
  host::fileCodeOf([&] { _t_QSFileRec(name, kFileWrite); });
  return openToRead(name);
}

}  // namespace

InputFile::InputFile(const std::string& name)
    : name_(name),
      path_(host::absolutePath(name)),
      file_(openAsDocument(name)),
      state_(host::stateOf(path_)) {
  attempt(name_ + " can't be read", [&] { host::keepAsPrivateAs(path_); });
}

void InputFile::requireUnchanged() const {
  if (host::stateOf(path_) != state_)
    throw Failure{name_ + " was changed while it was read. Nothing was written."};
}
