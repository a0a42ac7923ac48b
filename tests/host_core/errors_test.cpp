/*
 * Checks that a HostError caught from hostCore_Raise holds the raised code unchanged.
 */
#include <gtest/gtest.h>

#include "host/api/core.h"

TEST(HostErrors, KeepTheirCodeOnTheWayToTheGuard) {
  for (i32 code : {0, 1, 0x400A0012}) {
    try {
      hostCore_Raise(code);
    } catch (const HostError& error) {
      EXPECT_EQ(error.code, code);
    }
  }
}
