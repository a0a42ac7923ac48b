/*
 * Covers the function tables that the host hands out by name and version. Lookups are checked
 * against the version a table carries, then entries are replaced so that calls run through a chain
 * of functions, and finally new table names are registered. The replacing functions find the next
 * one in the chain by giving the host their own address, and the test's own replacement sits at
 * the chain's far end.
 */
#include <gtest/gtest.h>

#include <string>

#include "host/api/core.h"
#include "host/api/support.h"
#include "host/api/unix.h"
#include "host/test/driver.h"

namespace {

HostTable* request(const char* name, u32 version) {
  return hostCore_GetFunctionTable(hostCore_AtomFromString(name), version);
}

TEST(Tables, AreFoundFromTheirVersionDown) {
  // A request states the least version that will do. The Core table therefore answers for 0x50000
  // and for 0, but not for 0x50001.
  EXPECT_EQ(request("Core", 0x50000), gCoreHFT);
  EXPECT_EQ(request("Core", 0), gCoreHFT);
  EXPECT_EQ(request("Core", 0x50001), nullptr);
  EXPECT_TRUE(request("Unix", 0x80040001));  // the top bit ranks highest
  EXPECT_EQ(request("XFA", 1), nullptr);

  hostTest_SetTable("XFA", 2, 0);
  EXPECT_EQ(hostQuenSupport_TableIsValid(request("XFA", 2)), 0);
  hostTest_SetTable("QuenView", 0xFFFFFFFF, 1);
  // The version reported is the table's own and not the one asked for.
  EXPECT_EQ(hostQuenSupport_TableGetVersion(request("QuenView", 0x70000)), 0xFFFFFFFF);
  hostTest_SetTable("QuenView", 0, 1);
  // Version 0 takes the table away, even for a request that would accept 0.
  EXPECT_EQ(request("QuenView", 0), nullptr);
}

i32 entryThatRaised(HostTable* table, i32 selector, AnyCallback entry, i32 flags) {
  try {
    hostQuenSupport_ReplaceEntry(table, selector, entry, flags);
    return 0;
  } catch (const HostError& error) {
    return error.code;
  }
}

// Each puts its letter in front of what the one before it answers.
std::string answer;
// Each letter makes a function of its own with its own address, and the host needs that address to
// tell which entry comes next.
template <char letter>
const char* widgetString(void* widget, const char* name, const char* fallback) {
  using Signature = const char*(void*, const char*, const char*);
  const AnyCallback previous = hostQuenSupport_GetPreviousEntry(
      gUnixHFT, hostUnix_GetWidgetResourceString.slot(), &widgetString<letter>);
  // The previous function may return a pointer into this same string. Its text is copied into a
  // new one before answer is overwritten, so nested calls are fine. The pointer returned here
  // lasts until the next call changes answer.
  answer = letter + std::string(previous.as<Signature>()(widget, name, fallback));
  return answer.c_str();
}

TEST(Tables, ReplacedEntriesReachEveryCaller) {
  const i32 slot = hostUnix_GetWidgetResourceString.slot();
  hostQuenSupport_ReplaceEntry(gUnixHFT, slot, &widgetString<'a'>, kReplaceInFront);
  hostQuenSupport_ReplaceEntry(gUnixHFT, slot, &widgetString<'b'>, kReplaceInFront);
  // Adding a function a second time changes nothing: the call runs through b, a and the host's own
  // entry and gives "ba-", not "aba-".
  hostQuenSupport_ReplaceEntry(gUnixHFT, slot, &widgetString<'a'>, kReplaceInFront);  // is there already
  EXPECT_STREQ(hostUnix_GetWidgetResourceString(nullptr, "", "-"), "ba-");

  // The replacement takes the host's own place behind the two letters, which gives "batest". What
  // comes back still calls the former function, and passing null later restores it.
  const auto own = hostTest_Replace(hostUnix_GetWidgetResourceString,
                                    [](void*, const char*, const char*) { return "test"; });
  EXPECT_STREQ(own(nullptr, "", "-"), "-");
  EXPECT_STREQ(hostUnix_GetWidgetResourceString(nullptr, "", "-"), "batest");
  hostTest_Replace(hostUnix_GetWidgetResourceString, nullptr);
  EXPECT_STREQ(hostUnix_GetWidgetResourceString(nullptr, "", "-"), "ba-");

  HostTable stranger;
  // Refused are a table the host doesn't know, the selector 0, and a null entry.
  EXPECT_EQ(entryThatRaised(&stranger, 1, &widgetString<'a'>, kReplaceInFront), kErrBadParameter);
  EXPECT_EQ(entryThatRaised(gUnixHFT, 0, &widgetString<'a'>, kReplaceInFront), kErrBadParameter);
  EXPECT_EQ(entryThatRaised(gUnixHFT, slot, nullptr, kFillOwnEntry), kErrBadParameter);
}

TEST(Tables, NamesAreTakenOnce) {
  // The server raises whenever it is asked for its table. The request below must turn that into
  // null and not let the error out.
  const auto provide = [](HostTableServer*, u32, void*) -> HostTable* { hostCore_Raise(kErrFailed); };
  hostQuenSupport_NewTableServer("Mine", provide, nullptr, nullptr);
  EXPECT_EQ(request("Mine", 1), nullptr);
  // "Mine" was taken just above, "Cos" before this test began.
  for (const char* taken : {"Mine", "Cos"}) {
    try {
      hostQuenSupport_NewTableServer(taken, provide, nullptr, nullptr);
      ADD_FAILURE() << taken;
    } catch (const HostError& error) {
      EXPECT_EQ(error.code, kErrExists);
    }
  }
}

}  // namespace
