// The file that a command is asked to write. It is whole or not there: until it is finished it has another
// name, and what stood in its place stays.
#pragma once

#include <string>
#include <vector>

#include "host/core/descriptor.h"
#include "host/core/unfinished_file.h"
#include "host/program/failure.h"
#include "host/program/input_file.h"

// Files that a command reads and never writes, as the person named them.
using KeptFiles = std::vector<std::string>;

// The one that the path leads to, also by another name or a link; null when it leads to none.
const std::string* findKept(const KeptFiles& kept, const std::string& path);

class OutputFile {
 public:
  // Throws a Failure when it can't be written, is one of those to keep, or exists though it may not be
  // replaced.
  OutputFile(const std::string& name, const KeptFiles& kept, bool mayReplace);

  const std::string& name() const { return name_; }
  // Where to write it.
  std::string unfinishedPath() { return unfinished_.file().path(); }
  // The same place in ASCII. Members take paths as text, and a folder's name may be any bytes.
  std::string unfinishedPathAsText();
  // The run itself may have written this file, and in that very place.
  void acceptFrom(const _t_QSFileRec& own);
  // Throws a Failure when somebody has changed a document that it was made from, or what stood in its place.
  void finish(const std::vector<const InputFile*>& documents);

  // Runs a step of the writing; an error of the host becomes a Failure that names the file.
  template <class Step>
  auto writing(Step step) const {
    return attempt(name_ + " can't be written", step);
  }

 private:
  host::UnfinishedFile begin(const KeptFiles& kept, bool mayReplace) const;
  host::Place openPlace(const std::string& path, bool mayReplace) const;
  host::Descriptor openFolder() const;

  const std::string name_;
  host::UnfinishedFile unfinished_;
  const host::Descriptor folder_;
};
