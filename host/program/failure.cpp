/*
 * Puts host errors, shortages of the system and folders given as files into words for the person.
 */
#include "host/program/failure.h"

#include <filesystem>

#include "host/api/support.h"
#include "host/core/shortage.h"

std::string wordsOf(const HostError& error) {
  char text[256];
  return hostQuenSupport_GetErrorString(error.code, text, sizeof text);
}

void requireNoFolder(const std::string& name) {
  std::error_code absent;
  // With the error code a missing path doesn't throw but counts as no folder, so it is left to the
  // opening to report it.
  if (std::filesystem::is_directory(name, absent)) throw Failure{name + " is a folder. Name a file."};
}

void requireResources() {
  switch (host::shortage) {
    case 0:
      return;
    case kErrOutOfMemory:
      throw Failure{wordsOf({host::shortage})};
    case kErrNoLanguage:
      throw Failure{kNoLanguages};
    default:
      throw Failure{"Temporary files can't be written in " + host::temporaryFolder() + ". " +
                    wordsOf({host::shortage})};
  }
}
