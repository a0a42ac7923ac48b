#include "host/program/failure.h"

#include <unistd.h>

#include <filesystem>

#include "host/api/support.h"

std::string wordsOf(const HostError& error) {
  char text[256];
  return hostQuenSupport_GetErrorString(error.code, text, sizeof text);
}

void requireNoFolder(const std::string& name) {
  std::error_code absent;
  if (std::filesystem::is_directory(name, absent)) throw Failure{name + " is a folder. Name a file."};
}

void requireTemporaryFolder() {
  const std::string folder = host::temporaryFolder();
  const std::string made =
      attempt("Temporary files can't be made in " + folder, [&] { return host::makeTemporaryFile(folder); });
  unlink(made.c_str());
}
