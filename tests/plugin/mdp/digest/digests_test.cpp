// Digests of bytes, and the record that gathers digests of objects.
#include <gtest/gtest.h>

#include <string>

#include "host/api/verane.h"
#include "host/test/driver.h"
#include "plugin/foundation/base/memory.h"
#include "plugin/mdp/digest/hash_record.h"

// Checks the host's digest call by its answers and HashRec by the bytes it holds, both written as
// hexadecimal text. A HashRec goes through Init, any number of Updates and Final before its digest
// is read. Its quick kind is four bytes long and can also be given its bytes at construction.
static std::string hex(const void* bytes, u32 count) {
  std::string text;
  for (u32 i = 0; i < count; ++i) {
    char digits[3];
    std::snprintf(digits, sizeof digits, "%02x", static_cast<const u8*>(bytes)[i]);
    text += digits;
  }
  return text;
}

TEST(Digests, OfAnyDataBelow64KiB) {
  ASSERT_TRUE(hostTest_Start({""}));
  // One byte more than the longest length accepted, so the row with 65536 fails for its length and
  // not for want of data.
  const std::string data(65536, 'a');
  const struct {
    i32 method;
    u32 length;
    i32 answer;
    const char* digest;
  } cases[] = {
      {kDigestMD5, 0, 1, "d41d8cd98f00b204e9800998ecf8427e"},
      {kDigestMD5, 1, 1, "0cc175b9c0f1b6a831c399e269772661"},
      {kDigestSHA1, 1, 1, "86f7e437faa5a7fce15d1ddcb9eaeaea377667b8"},
      {kDigestSHA1, 65535, 1, "e1d0a18d43d3a689af088e156bd0434aa0c831fc"},
      {kDigestMD5, 65536, -1, ""},
      {3, 1, -1, ""},
  };
  for (const auto& one : cases) {
    _t_VeraneDataParamsRec params;
    params.data = reinterpret_cast<const u8*>(data.data());
    params.length = one.length;
    EXPECT_EQ(hostVeranePriv_DataDigest(one.method, &params), one.answer);
    // Takes over the block that the call allocated and frees it at the end of the round. After a
    // failure the length must be 0, since hex would otherwise read from null.
    const HostBlock<u8> digest(params.digest);
    EXPECT_EQ(hex(digest.get(), params.digestLength), one.digest) << one.length;
  }
  EXPECT_EQ(hostVeranePriv_DataDigest(kDigestMD5, nullptr), -1);
  _t_VeraneDataParamsRec missing;
  missing.length = 1;
  EXPECT_EQ(hostVeranePriv_DataDigest(kDigestMD5, &missing), -1);

  _t_VeraneDataParamsRec params;
  // Running out of memory has its own answer, -2, and must leave the digest null. The real
  // function is put back before anything else needs it.
  hostTest_Replace(hostQuenSupport_Malloc, [](size_t) -> void* { return nullptr; });
  EXPECT_EQ(hostVeranePriv_DataDigest(kDigestMD5, &params), -2);
  hostTest_Replace(hostQuenSupport_Malloc, nullptr);
  EXPECT_EQ(params.digest, nullptr);
  hostTest_End();
}

TEST(Digests, TakeOneNumberAStepWhenQuick) {
  const auto digestOf = [](std::initializer_list<std::string> steps) {
    // The seed must not show in the result: without any step the digest is zero, so Init clears
    // it.
    HashRec record(HashType::kQuick, "seed");
    record.Init();
    for (const std::string& step : steps) record.Update(step.data(), static_cast<i32>(step.size()));
    record.Final();
    return hex(record.digest(), record.length());
  };
  EXPECT_EQ(digestOf({}), "00000000");
  EXPECT_EQ(digestOf({"\x80"}), "00000100");
  EXPECT_EQ(digestOf({std::string("\x80\0\0\0", 4)}), "04c11db7");
  EXPECT_EQ(digestOf({"abc"}), "00000000");
  // These values follow from combining each step's number with the digest by exclusive or and
  // shifting left by one: 0x80 gives 0x100, then 0x0102 leaves 2, which becomes 4. Three bytes in
  // one step count as zero.
  EXPECT_EQ(digestOf({"\x80", "\x01\x02"}), "00000004");
  EXPECT_EQ(HashRec::HashBytes("abc", 3), 0xC2C4C600u);
  EXPECT_EQ(HashRec::HashBytes("abc", -1), 0u);
}

TEST(Digests, KeepWhatTheyHoldWhenCopied) {
  const std::string data(70'000, 'a');
  HashRec record(HashType::kMD5);
  record.Init();
  record.Update(data.data(), 70'000);
  record.Final();
  HashRec first(HashType::kMD5);
  first.Init();
  // 70,000 less 65,536 is 4,464: the length of an update counts in 16 bits only, so both records
  // hold the same digest.
  first.Update(data.data(), 4'464);
  first.Final();
  EXPECT_EQ(hex(record.digest(), 16), hex(first.digest(), 16)) << "what signed documents hold";

  HashRec copy(HashType::kQuick, "\x12\x34\x56\x78");
  // Kept aside because copy is about to change kind, from 4 bytes to 16 and back; kind and length
  // must travel with the bytes.
  const HashRec quick = copy;
  copy = record;
  u8 bytes[16];
  copy.CopyHash(bytes);
  EXPECT_EQ(hex(bytes, 16), hex(record.digest(), 16));
  copy = quick;
  copy.CopyHash(bytes);
  EXPECT_EQ(hex(bytes, 4), "12345678");
  // The third byte decides, 0x56 before 0x57, whatever follows.
  EXPECT_TRUE(quick < HashRec(HashType::kQuick, "\x12\x34\x57\0"));
}
