/*
 * Holds the one shared User, made on first use.
 */
#include "host/viewer/user.h"

namespace host {

User& user() {
  static User one;
  return one;
}

}  // namespace host
