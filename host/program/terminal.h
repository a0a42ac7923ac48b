// What people read at the terminal.
#pragma once

#include <cstdio>
#include <string_view>

// One line. Texts out of files can't begin another one, turn its direction or move the cursor.
void printLine(std::FILE* stream, std::string_view text);
