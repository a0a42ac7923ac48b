// SHA-256 digests of PDF objects with all that they lead to. Objects that give the same digest say the same,
// in whatever document. Each is read once, however many others refer to it.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "plugin/foundation/cos/cos_object.h"

using Sha256 = std::array<char, 32>;
Sha256 sha256Of(std::string_view bytes);

// Only good as long as the objects don't change.
class ObjectDigests {
 public:
  // Programs that write a file anew round numbers otherwise, and choose how to encode a text. Loosely that
  // says the same, and so do an empty text and none.
  enum Strictness { kExact, kLoose };
  explicit ObjectDigests(Strictness strictness = kExact) : m_strictness(strictness) {}

  // Appends bytes that stand for the object. Raises for what can't be read or lies too deep.
  void describe(std::string& to, CosObj object);

 private:
  // A container that is being described.
  struct Description {
    std::string text;
    size_t position = 0;  // among the open ones
    size_t reach = 0;     // the lowest position that it leads back to
    i32 depth = 0;
  };

  void add(Description& to, CCosObj object);
  void addContainer(Description& to, CCosObj container);
  void addEntries(Description& to, CCosDict dict, std::initializer_list<Atom> without);
  void addStream(Description& to, CCosStream stream);
  void close(size_t position, const Sha256& digest);

  Strictness m_strictness;
  std::unordered_map<u64, Sha256> m_known;
  // Containers that lead to one which isn't finished yet: a form often names the resources that name it.
  std::vector<u64> m_open;
  std::unordered_map<u64, size_t> m_positions;
};
