// The file that a command is asked to write. It is whole or not there: until it is finished it has another
// name, and what stood in its place stays.
#pragma once

#include <string>

#include "host/core/files.h"
#include "host/program/failure.h"

class OutputFile {
 public:
  // Throws a Failure when it can't be written.
  explicit OutputFile(const std::string& name);

  // Where to write it.
  std::string unfinishedPath() { return unfinished_.file().path(); }
  void finish();

  // Runs a step of the writing; an error of the host becomes a Failure that names the file.
  template <class Step>
  auto writing(Step step) const {
    return attempt(name_ + " can't be written", step);
  }

 private:
  host::UnfinishedFile begin() const;

  const std::string name_, path_;
  host::UnfinishedFile unfinished_;
};

// Also under another name. False when one of them isn't there.
bool isSameFile(const std::string& a, const std::string& b);
