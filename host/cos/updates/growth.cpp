#include "host/cos/updates/growth.h"

#include <algorithm>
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
    std::erase_if(word, [](char c) { return c == '-' || c == '+'; });  // readers may skip them
  }
  return false;
}

bool hasNumber(std::string_view text, i64 wanted) {
  for (Scanner scanner(text); !scanner.atEnd();) {
    const std::string_view word = scanner.word();
    if (isNumber(std::string(word), wanted)) return true;
    if (word.empty()) scanner.skip();
  }
  return false;
}

bool isLinearizedForItsLength(const FileBytes& file) {
  NameTable names;
  ObjectStore store(names, nullptr);
  TextWindow window(file, 0, kFarthestLength);
  const size_t start = window.scan(0, [](Scanner& head) {
    return head.integer() && head.integer() && head.take("obj") ? head.position() : 0;
  });
  const Slot dict = store.add();
  std::vector<Reference> references;
  Parser parser(window.text(), store, start);
  parser.noteReferences(references);
  if (start) parser.object(dict);

  // Readers forgive an odd spelling, each in its own way. References are null here.
  if (!start || (parser.slips() & ~Slips{kNullValue}) || parser.atEnd())
    return hasNumber(window.text(), file.size());
  const Object& length = store[store.value(dict, "L")];
  const i32* integer = length.as<i32>();
  const Real* real = length.as<Real>();
  return store.value(dict, "Linearized") &&
         ((integer && *integer == file.size()) || (real && std::abs(real->value - double(file.size())) < 1));
}

}  // namespace

void checkGrowth(const FileReader& reader, const CrossReferences& then, i64 signedEnd) {
  require(reader.beginsWithHeader(), "other bytes stand before the header");
  require(!isLinearizedForItsLength(*reader.file()), "a linearization holds only since the file grew");
  for (const Entry& entry : then.entries())
    require(entry.kind != Entry::Kind::kPlain || entry.place < signedEnd,
            "a signed object reaches into what was appended");
}

}  // namespace host::cos
