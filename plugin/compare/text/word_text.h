// What the host tells of a word on a page: its text, and the fonts that it is shown in. All answer from the
// buffer: nothing here takes memory, since it is done for every word of a document.
#pragma once

#include <array>
#include <string_view>

#include "host/api/pdmodel.h"

using WordBuffer = std::array<char, 258>;

// In UTF-8, with hyphens for soft ones.
std::string_view textOfWord(_t_PDWord* word, WordBuffer& buffer);
// It goes on in the next line, behind the hyphen in its text.
bool isHyphenated(_t_PDWord* word);
// Without the prefix of a subset.
std::string_view fontNameOf(_t_PDStyle* style, WordBuffer& buffer);
