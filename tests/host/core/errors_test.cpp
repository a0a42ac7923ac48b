/*
 * Checks that failures keep their code on the way through C++ exceptions, that codes turn into
 * texts, and that strings turn into atoms and back. A code is read either from a caught HostError
 * or by asking the host inside a handler, which also works for standard exceptions. The atom tests
 * compare atoms by number and read their bytes back through the host.
 */
#include <gtest/gtest.h>

#include <new>
#include <set>
#include <stdexcept>
#include <string>

#include "host/api/core.h"
#include "host/api/support.h"
#include "host/test/driver.h"

namespace {

TEST(HostErrors, AnswerTheCodeBeingHandled) {
  struct Case {
    void (*raise)();
    i32 code;
  };
  const Case cases[] = {
      {[] { hostCore_Raise(0); }, 0},
      {[] { hostCore_Raise(kErrCannotOpen); }, kErrCannotOpen},
      {[] { throw std::bad_alloc(); }, kErrOutOfMemory},
      {[] { throw std::runtime_error("from elsewhere"); }, kErrGeneral},
  };
  // Raising 0 has to throw too, or FAIL would end the test. The answer follows the innermost
  // exception being handled: kErrExists inside the nested handler, then each.code again once that
  // handler is left. It stays each.code after the outer handler ends.
  for (const Case& each : cases) {
    try {
      each.raise();
      FAIL();
    } catch (...) {
      try {
        hostCore_Raise(kErrExists);
      } catch (const HostError&) {
        EXPECT_EQ(hostCore_GetExceptionErrorCode(), kErrExists);
      }
      EXPECT_EQ(hostCore_GetExceptionErrorCode(), each.code);
    }
    EXPECT_EQ(hostCore_GetExceptionErrorCode(), each.code);
  }
}

std::string errorText(i32 code, i32 size = 200) {
  char buffer[200];
  return hostQuenSupport_GetErrorString(code, buffer, size);
}

TEST(HostErrors, HaveTexts) {
  const i32 mine = hostQuenSupport_RegisterErrorString(3, "Ungültig");
  const i32 other = hostQuenSupport_RegisterErrorString(3, "Other");
  // Three distinct members mean that the two codes differ from each other and from -1, although
  // both were registered with the same first argument.
  EXPECT_EQ(std::set({mine, other, -1}).size(), 3u);
  EXPECT_EQ(errorText(mine), "Ungültig");
  // The size includes the closing zero, so 5 leaves four bytes. "Ung" takes three and the two-byte
  // "ü" would need five, so the cut falls before it.
  EXPECT_EQ(errorText(mine, 5), "Ung");  // no half character
  EXPECT_EQ(errorText(kErrDiskFull), "The disk is full.");
  EXPECT_NE(errorText(0x12345678).find("12345678"), std::string::npos);
}

TEST(HostMemory, CanFail) {
  hostTest_Replace(hostQuenSupport_Malloc, [](size_t) -> void* { return nullptr; });
  try {
    hostQuenSupport_FileSysCreatePath(nullptr, hostCore_AtomFromString("Cstring"), "/a", nullptr);
    FAIL();
  } catch (const HostError& error) {
    EXPECT_EQ(error.code, kErrOutOfMemory);
  }
}

TEST(Atoms, StandForExactBytes) {
  // Single zero bytes occur inside this string, so a reader that stopped at the first one would
  // take wide and wider for the same text.
  const char wide[] = "\xFE\xFF\0A\0B\0";  // the compiler adds the last zero
  const char wider[] = "\xFE\xFF\0A\0B\0C\0";
  const Atom atom = hostCore_AtomFromString(wide);
  EXPECT_EQ(atom, hostCore_AtomFromString(wide));
  EXPECT_EQ(std::string(hostCore_AtomGetString(atom), sizeof wide), std::string(wide, sizeof wide));
  EXPECT_FALSE(hostCore_AtomExistsForString(wider));
  EXPECT_NE(atom, hostCore_AtomFromString(wider));
  EXPECT_NE(hostCore_AtomFromString("a"), hostCore_AtomFromString("A"));
  for (const Atom none : {Atom{0}, kNoAtom, Atom{0xFFFFFFFF}}) EXPECT_STREQ(hostCore_AtomGetString(none), "");
}

TEST(Atoms, NeverGetTheNumberThatMeansNone) {
  // These 65552 names are more than 16 bits can number. The last one is name65551, so name65600 is
  // new and shows that later atoms keep their text.
  for (int i = 0; i < 0x10010; ++i)
    ASSERT_NE(hostCore_AtomFromString(("name" + std::to_string(i)).c_str()), kNoAtom);
  EXPECT_STREQ(hostCore_AtomGetString(hostCore_AtomFromString("name65600")), "name65600");
}

}  // namespace
