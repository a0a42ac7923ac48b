// What poppler finds when it searches a file to repair it: objects, and the ends of streams. Up to version 25
// it looks for them only where a line begins, or behind "endobj", and takes the rest of a long line for
// another one.
#pragma once

#include <functional>
#include <string_view>

#include "host/cos/file_bytes.h"

namespace host::cos {

struct FoundByPoppler {
  i64 place = 0;  // of the number of an object, or of "endstream"
  i32 number = 0, generation = 0;
  bool isObject() const { return number > 0; }
};

// In the order of the file, from the line on in which a place is.
void searchAsPoppler(const FileBytes& file, i64 from, i64 to,
                     const std::function<void(const FoundByPoppler&)>& procedure);
// The same since version 26, which finds objects behind any white space.
void searchAsNewPoppler(const FileBytes& file, i64 from, i64 to,
                        const std::function<void(const FoundByPoppler&)>& procedure);

// Whether it finds the end of a stream with such data. It may take the word for the rest of a number.
bool popplerFindsEndBehind(std::string_view data);

}  // namespace host::cos
