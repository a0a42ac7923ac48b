#include "host/cos/updates/growth.h"

#include <cmath>
#include <cstdlib>

#include "host/cos/updates/breach.h"

namespace host::cos {
namespace {

constexpr size_t kFarthestLength = 1 << 14;

// Whether a word is this number, even in an odd spelling.
bool isNumber(std::string word, i64 wanted) {
  for (int tries = 0; tries < 2; ++tries) {
    if (std::abs(std::strtod(word.c_str(), nullptr) - double(wanted)) < 1) return true;
    std::erase(word, '-');  // readers skip it inside a number
  }
  return false;
}

// As the length of a linearization. Readers forgive an odd spelling of all around it, each in its own way. No
// honest file says its later length.
bool saysItsLength(const FileBytes& file) {
  const std::string text = file.read(0, kFarthestLength);
  std::string key;  // the last name
  for (Scanner scanner(text); !scanner.atEnd();) {
    const std::string_view word = scanner.word();
    // poppler ends a name at a zero.
    const bool isLength = key == "L" || key.starts_with("L#") || key.starts_with(std::string_view("L\0", 2));
    if (isLength && isNumber(std::string(word), file.size())) return true;
    if (!word.empty()) continue;
    const bool isName = scanner.peek() == '/';
    scanner.skip();
    if (isName) key = scanner.name();
  }
  return false;
}

}  // namespace

void checkGrowth(const FileReader& reader, const CrossReferences& then, i64 signedEnd) {
  require(reader.beginsWithHeader(), "other bytes stand before the header");
  require(!saysItsLength(*reader.file()), "a linearization holds only since the file grew");
  for (const Entry& entry : then.entries())
    require(!entry.isPlain() || entry.place < signedEnd, "a signed object reaches into what was appended");
}

}  // namespace host::cos
