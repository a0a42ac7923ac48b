#include "host/program/output_file.h"

#include <fcntl.h>

#include <cstdio>
#include <filesystem>
#include <tuple>

#include "host/core/paths.h"

namespace {

constexpr char kStandardOutput[] = "/dev/stdout";

bool leadToOneFile(const std::string& name, const std::string& other) {
  std::error_code absent;
  return std::filesystem::equivalent(name, other, absent);
}

}  // namespace

const std::string* findKept(const KeptFiles& kept, const std::string& path) {
  for (const std::string& name : kept)
    if (leadToOneFile(name, path)) return &name;
  return nullptr;
}

OutputFile::OutputFile(const std::string& name, const KeptFiles& kept, bool mayReplace)
    : name_(name), path_(findPlace()), unfinished_(begin(kept)), folder_(openFolder()) {
  // A shell has made it, empty, for what is printed. That would be written into it until the end.
  const bool isForOutput = leadToOneFile(kStandardOutput, path_);
  const bool isNew = !unfinished_.place().isTaken() || (isForOutput && std::filesystem::is_empty(path_));
  if (!isNew && !mayReplace)
    throw Failure{name_ +
                  " exists already. Name another file for the result, or add --replace to replace it."};
  if (isForOutput) std::ignore = std::freopen("/dev/null", "w", stdout);
}

// A link stays one, also while it leads to no file yet.
std::string OutputFile::findPlace() const {
  return writing([&] {
    std::filesystem::path path = host::absolutePath(name_);
    std::error_code error;
    const std::filesystem::file_type type = std::filesystem::status(path, error).type();
    const bool isNew = type == std::filesystem::file_type::not_found;
    if (!isNew && error) throw HostError{host::fileErrorCode(error.value()), "path"};
    if (!isNew && type != std::filesystem::file_type::regular) throw HostError{kErrFileKind, "path"};
    while (isNew && std::filesystem::is_symlink(path))
      path = path.parent_path() / std::filesystem::read_symlink(path);
    path = std::filesystem::weakly_canonical(path, error);
    if (error) throw HostError{host::fileErrorCode(error.value()), "path"};
    return path.string();
  });
}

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

void OutputFile::acceptFrom(const _t_QSFileRec& own) {
  if (leadToOneFile(own.path(), path_)) writing([&] { unfinished_.lookAgain(); });
}

void OutputFile::finish(const std::vector<const InputFile*>& documents) {
  requireAllRead();
  writing([&] {
    try {
      unfinished_.finish([&] {
        for (const InputFile* document : documents) document->requireUnchanged();
      });
    } catch (const HostError& error) {
      if (error.code != kErrFileExists) throw;
      throw Failure{name_ + " was changed after the program had begun. Nothing was written."};
    }
  });
}
