// A module that carries texts only: a string dictionary, and one that is damaged.
#include "host/api/resources.h"

namespace {

// Two keys with the same hash, one with another.
// clang-format off
constexpr char kTexts[] =
    "ZString Binary Format\1\5\0"
    "\0\0\0\2"                           // hashes
    "\0\0\0\2" "\0\0\0\6"              // where their entries end
    "\0\0\0\1" "\0\0\0\2"              // lengths of key and text
    "\0\0\0\2" "\0\0\0\6"
    "\0\0\0\2" "\0\0\0\6"
    "\0\x43" "\x08\x40"
    "C" "\0\xE9"
    "Aa" "\0o\0n\0e"
    "BB" "\0t\0w\0o";
// clang-format on
constexpr char kDamaged[] = "ZString Binary Format\1\5\0\xFF\xFF\xFF\xFF\0\0\0\2";

}  // namespace

const ResourceRow _resourceData[] = {
    {10001, "ZDCT", "", sizeof kDamaged - 1, kDamaged},
    {10000, "ZDCT", "", sizeof kTexts - 1, kTexts},
    {0, "", "", 0, nullptr},
};
