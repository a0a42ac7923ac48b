/*
 * Holds the one list of noted lines, built at its first use.
 */
#include "host/core/journal.h"

namespace host {

std::vector<std::string>& journal() {
  static std::vector<std::string> lines;
  return lines;
}

}  // namespace host
