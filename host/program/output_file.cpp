#include "host/program/output_file.h"

#include <filesystem>

#include "host/core/paths.h"

OutputFile::OutputFile(const std::string& name)
    : name_(name), path_(std::filesystem::weakly_canonical(host::absolutePath(name))), unfinished_(begin()) {}

host::UnfinishedFile OutputFile::begin() const {
  if (std::filesystem::exists(path_))
    writing([&] { return _t_QSFileRec(path_, kFileWrite); });
  else if (!std::filesystem::is_directory(host::parentPath(path_)))
    throw Failure{name_ + " can't be written. There is no folder " + host::parentPath(path_) + "."};
  return writing([&] { return host::UnfinishedFile(path_, ".pdf"); });
}

void OutputFile::finish() {
  writing([&] { unfinished_.replace(path_); });
}

bool isSameFile(const std::string& a, const std::string& b) {
  std::error_code absent;
  return std::filesystem::equivalent(a, b, absent);
}
