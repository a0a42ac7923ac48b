/*
 * Puts the objects one behind another and notes where each begins, for the table that follows
 * them.
 */
#include "host/cos/small_file.h"

namespace host::cos {

std::string smallFile(std::span<const std::string> objects, const std::string& trailerEntries) {
  constexpr size_t kDigits = 10;
  std::string file = "%PDF-1.7\n", places;
  for (size_t i = 0; i < objects.size(); ++i) {
    const std::string place = std::to_string(file.size());
    // Entries have a fixed width of 20 bytes: the first object stands behind the 9 bytes of the
    // header, at 0000000009.
    places += std::string(kDigits - place.size(), '0') + place + " 00000 n \n";
    file += std::to_string(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
  }
  const std::string size = std::to_string(objects.size() + 1), table = std::to_string(file.size());
  return file + "xref\n0 " + size + "\n0000000000 65535 f \n" + places + "trailer\n<</Size " + size +
         "/Root 1 0 R" + trailerEntries + ">>\nstartxref\n" + table + "\n%%EOF\n";
}

}  // namespace host::cos
