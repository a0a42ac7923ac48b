// Entries of shared cabinets, read and written through proxies.
#include "plugin/library/cabinets/smart_cabinet.h"

#include "host/test/driver.h"
#include "tests/plugin/foundation/files/folder.h"

namespace {

// One cabinet is filled with an entry of each type and copied entry by entry through the proxies.
// The copy is then compared as a whole and read back type by type.
TEST(SmartCabinets, HoldEachTypeAndCopyAllButPointers) {
  // The cabinets can be const because writing goes through the proxy that operator[] returns.
  const CQS::Cab from, to, inner;
  inner["deep"] = 5;
  // The second assignment has to replace the type as well as the value; kCabBool is checked below.
  from["bool"] = "a string first";
  from["bool"] = true;
  from["int"] = -7;
  from["atom"] = hostCore_AtomFromString("Name");
  from["double"] = 0.5;
  from["string"] = "plain";
  from["text"] = static_cast<_t_QSTextRec*>(text("Café"));
  from["cabinet"] = static_cast<_t_QSCabinet*>(inner);
  // The length is given because the data has a zero byte in the middle. Taken as a C string it
  // would end after "a", and the 'b' at index 2 would be lost.
  from["binary"].setBinary("a\0b", 3);
  from["null"].setNull();
  // "missing" has no entry in the source. Copying it must not add one, or the two cabinets would
  // differ.
  for (const char* key :
       {"bool", "int", "atom", "double", "string", "text", "cabinet", "binary", "null", "missing"})
    to[key] = from[key];
  EXPECT_TRUE(to == static_cast<_t_QSCabinet*>(from));

  i32 size = 0;
  EXPECT_EQ(to["bool"].operator CabinetType(), kCabBool);
  EXPECT_EQ(i32(to["int"]), -7);
  EXPECT_EQ(to["atom"].operator Atom(), hostCore_AtomFromString("Name"));
  EXPECT_EQ(double(to["double"]), 0.5);
  EXPECT_EQ(to["string"].operator std::string(), "plain");
  EXPECT_EQ(to["missing"].operator std::string(), "");
  EXPECT_EQ(text("Café").compare(to["text"].operator CQS::Text()), 0);
  EXPECT_EQ(i32(to["cabinet"]["deep"]), 5);
  EXPECT_EQ(static_cast<const char*>(to["binary"].getBinary(&size))[2], 'b');
  EXPECT_EQ(size, 3);

  from["pointer"].setPointer("Size", &size, nullptr);
  EXPECT_EQ(from["pointer"].getPointer("Size"), &size);
  // Copying from a pointer entry does nothing: the target is neither changed nor removed, and the
  // earlier -7 stays.
  to["int"] = from["pointer"];
  EXPECT_EQ(i32(to["int"]), -7);
}

TEST(SmartCabinets, TakeTheValueOfTheEntryThatTheyReplace) {
  const CQS::Cab cabinet;
  cabinet["key"] = "long enough to be found missing";
  // The new value points into the string that is being replaced, five characters in, past "long ".
  // The entry must take its copy before the old string is let go.
  cabinet["key"] = hostQSExtra_CabGetString(cabinet, "key") + 5;
  EXPECT_EQ(cabinet["key"].operator std::string(), "enough to be found missing");
}

// Nested entries can be read through a chain of brackets but not written. The write is lost
// without an error, whether the outer entry is a cabinet, a number or absent, and reading gives 0.
// Fill an inner cabinet before putting it in, as the first test does.
TEST(SmartCabinets, StayAsTheyAreWhenANestedEntryIsWritten) {
  const CQS::Cab outer, inner;
  outer["cabinet"] = static_cast<_t_QSCabinet*>(inner);
  outer["number"] = 1;
  for (const char* key : {"cabinet", "number", "missing"}) {
    outer[key]["deep"] = 5;
    EXPECT_EQ(i32(outer[key]["deep"]), 0) << key;
  }
}

TEST(SmartCabinets, ThrowACabinetWhenTheHostFailsEvenWithoutMemory) {
  const CQS::Cab cabinet;
  // Gives the "text" of the cabinet that was thrown. The other answer, "nothing thrown", keeps a
  // missing exception apart from one with an empty text.
  const auto thrownText = [&] {
    try {
      cabinet["n"] = 1;
    } catch (const CQS::Cab& thrown) {
      return thrown["text"].operator std::string();
    }
    return std::string("nothing thrown");
  };
  hostTest_Replace(hostQSExtra_CabPutInt,
                   [](_t_QSCabinet*, const char*, i32) { hostCore_Raise(0x40000000); });
  EXPECT_EQ(thrownText(), "Internal Exception");
  // Writing still fails as above, and now no cabinet can be made to describe it. A CQS::Cab is
  // thrown all the same, with no text to read. The cabinet under test was made earlier, so it
  // isn't affected.
  hostTest_Replace(hostQSExtra_CabNew, []() -> _t_QSCabinet* { throw HostError{kErrOutOfMemory}; });
  EXPECT_EQ(thrownText(), "");
}

}  // namespace
