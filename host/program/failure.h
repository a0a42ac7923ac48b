// What ends a run: in words for the person at the terminal, who is told what is wrong and what to do.
#pragma once

#include <string>

#include "host/core/files.h"
#include "host/core/work.h"

struct Failure {
  std::string text;
};

std::string wordsOf(const HostError& error);

inline constexpr char kTooMuchWork[] = "It takes too much work to ";
inline std::string tooMuchWork() { return std::string(kTooMuchWork) + host::Purpose::current() + "."; }
// Stands before all that is told or kept. Much carries on after an error, and takes what wasn't read for
// absent.
inline void requireAllRead() {
  if (host::work.isSpent()) throw Failure{tooMuchWork()};
}

// Does it. A host error becomes a Failure, which begins with what couldn't be done.
template <class Action>
auto attempt(const std::string& otherwise, Action action) {
  try {
    return action();
  } catch (const HostError& error) {
    throw Failure{otherwise + ". " + wordsOf(error)};
  }
}

inline constexpr char kNoLanguages[] =
    "Chinese, Japanese and Korean text can't be read in full. Install the package poppler-data.";

// For after a trouble. What the system lacked may be the reason, and members don't tell it.
void requireResources();

// To the host a folder is just the wrong kind of file.
void requireNoFolder(const std::string& name);

// A file that the person names.
inline _t_QSFileRec openToRead(const std::string& name) {
  requireNoFolder(name);
  return attempt(name + " can't be read", [&] { return _t_QSFileRec(name, kFileRead); });
}
