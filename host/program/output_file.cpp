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
  // "missing/../a.pdf" opens nothing, but a.pdf is meant. Below a closed folder there are no true names.
  std::error_code isUnknown;
  const std::string known = std::filesystem::weakly_canonical(path, isUnknown);
  const std::string& meant = isUnknown ? path : known;
  for (const std::string& name : kept)
    if (leadToOneFile(name, meant)) return &name;
  return nullptr;
}

OutputFile::OutputFile(const std::string& name, const KeptFiles& kept, bool mayReplace)
    : name_(name), unfinished_(begin(kept, mayReplace)), folder_(openFolder()) {
  if (leadToOneFile(kStandardOutput, unfinished_.place().path()))
    std::ignore = std::freopen("/dev/null", "w", stdout);
}

host::UnfinishedFile OutputFile::begin(const KeptFiles& kept, bool mayReplace) const {
  requireNoFolder(name_);
  const std::string path = host::absolutePath(name_);
  if (const std::string* name = findKept(kept, path))
    throw Failure{*name + " stays as it is. Name another file for the result."};
  if (name_.ends_with('/') || name_.ends_with("/."))
    throw Failure{name_ + " can't be written. There is no such folder."};
  // A shell has made it, empty, for what is printed. That would be written into it until the end.
  const bool isNew = leadToOneFile(kStandardOutput, path) && std::filesystem::is_empty(path);
  return writing([&] {
    host::Place place = openPlace(path, mayReplace || isNew);
    if (place.isTaken() && !host::mayWrite(place.path())) throw HostError{kErrFileAccess, "path"};
    if (const std::string folder = host::parentPath(place.path()); !std::filesystem::is_directory(folder))
      throw Failure{name_ + " can't be written. There is no folder " + folder + "."};
    return host::UnfinishedFile(std::move(place), ".pdf");
  });
}

host::Place OutputFile::openPlace(const std::string& path, bool mayReplace) const {
  try {
    return host::Place(path, mayReplace);
  } catch (const HostError& error) {
    if (error.code != kErrFileExists) throw;
    throw Failure{name_ +
                  " exists already. Name another file for the result, or add --replace to replace it."};
  }
}

host::Descriptor OutputFile::openFolder() const {
  host::Descriptor folder(
      open(host::parentPath(unfinished_.place().path()).c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
  if (folder.get() < 0) writing([] { host::raiseFileError("folder"); });
  return folder;
}

std::string OutputFile::unfinishedPathAsText() {
  return host::pathOfDescriptor(folder_.get()) / std::filesystem::path(unfinishedPath()).filename();
}

void OutputFile::acceptFrom(const _t_QSFileRec& own) {
  if (leadToOneFile(own.path(), unfinished_.place().path())) writing([&] { unfinished_.lookAgain(); });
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
      const char* const reason = unfinished_.place().lock() ? " was changed after the program had begun"
                                                            : " is locked by another program";
      throw Failure{name_ + reason + ". Nothing was written."};
    }
  });
}
