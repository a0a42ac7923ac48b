#include "host/cos/updates/start_of_file.h"

#include <cmath>

#include "host/cos/updates/breach.h"

namespace host::cos {
namespace {

bool isLinearizedForItsLength(const FileBytes& file) {
  NameTable names;
  ObjectStore store(names, nullptr);
  TextWindow window(file, 0, 1024);
  // Readers aren't strict about the first two words.
  const size_t start = window.scan(0, [](Scanner& head) {
    return !head.word().empty() && !head.word().empty() && head.take("obj") ? head.position() : 0;
  });
  if (!start) return false;
  const size_t end = window.endOfObject(start);
  const Slot dict = store.add();
  std::vector<Reference> references;
  Parser parser(window.text(), store, start);
  parser.noteReferences(references);
  parser.object(dict);

  const bool isLinearized = store.value(dict, "Linearized") != 0;
  if (parser.slips() & (kStrayToken | kMissingBracket | kBadEscape | kRepeatedKey))
    return isLinearized || window.text().substr(0, end).find("Linearized") != std::string::npos;
  const Object& length = store[store.value(dict, "L")];
  if (const double* real = length.as<double>())
    return isLinearized && std::abs(*real - double(file.size())) < 1;
  return isLinearized && length.as<i32>() && *length.as<i32>() == file.size();
}

}  // namespace

void checkStartOfFile(const FileReader& reader) {
  require(reader.beginsWithHeader(), "other bytes stand before the header");
  require(!isLinearizedForItsLength(*reader.file()), "a linearization holds only since the file grew");
}

}  // namespace host::cos
