// A document that a command reads. It is read piece by piece until the end, and what somebody writes to it
// meanwhile would be mixed into the result.
#pragma once

#include <string>

#include "host/core/files.h"
#include "host/core/unfinished_file.h"

class InputFile {
 public:
  // What must stay as it is until the end: the file of this name, for a result that belongs beside or in
  // place of it, or what was in the file at the beginning.
  enum Part { kNamedFile, kContents };

  // Throws a Failure when it can't be read. What the command writes from now on is as private as this file.
  explicit InputFile(const std::string& name, Part part = kNamedFile);

  // Leads to that part.
  const std::string& path() const { return path_; }
  const _t_QSFileRec& file() const { return file_; }
  // Throws a Failure when it isn't the file that it was at the beginning, as it was.
  void requireUnchanged() const;
  // Does it. When that fails, what was written into the file meanwhile may be the reason.
  template <class Reading>
  auto reading(Reading read) const {
    try {
      return read();
    } catch (...) {
      requireUnchanged();
      throw;
    }
  }

 private:
  const std::string name_;
  const Part part_;
  const _t_QSFileRec file_;  // open until the end, so that no other file gets its number
  const std::string path_;
  const std::optional<host::FileState> state_;
};
