#include "host/program/output_file.h"

#include <fcntl.h>

#include <filesystem>

#include "host/core/paths.h"

const std::string* findKept(const KeptFiles& kept, const std::string& path) {
  std::error_code absent;
  for (const std::string& name : kept)
    if (std::filesystem::equivalent(name, path, absent)) return &name;
  return nullptr;
}

OutputFile::OutputFile(const std::string& name, const KeptFiles& kept)
    : name_(name),
      path_(std::filesystem::weakly_canonical(host::absolutePath(name))),
      unfinished_(begin(kept)),
      folder_(openFolder()) {}

host::UnfinishedFile OutputFile::begin(const KeptFiles& kept) const {
  // By the path that will be written: "a.pdf/" and "missing/../a.pdf" open nothing, and yet end there.
  if (const std::string* name = findKept(kept, path_))
    throw Failure{*name + " stays as it is. Name another file for the result."};
  if (std::filesystem::exists(path_))
    writing([&] { return _t_QSFileRec(path_, kFileWrite); });
  else if (!std::filesystem::is_directory(host::parentPath(path_)))
    throw Failure{name_ + " can't be written. There is no folder " + host::parentPath(path_) + "."};
  return writing([&] { return host::UnfinishedFile(path_, ".pdf"); });
}

host::Descriptor OutputFile::openFolder() const {
  host::Descriptor folder(open(host::parentPath(path_).c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
  if (folder.get() < 0) writing([] { host::raiseFileError("folder"); });
  return folder;
}

std::string OutputFile::unfinishedPathAsText() {
  return host::pathOfDescriptor(folder_.get()) / std::filesystem::path(unfinishedPath()).filename();
}

void OutputFile::finish() {
  requireAllRead();
  writing([&] { unfinished_.replace(path_); });
}
