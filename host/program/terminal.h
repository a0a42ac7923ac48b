// What people read at the terminal.
#pragma once

#include <cstdio>
#include <string>
#include <string_view>

// Before any file is opened, which would take the place of a closed standard stream and be printed into. Such
// a stream leads to /dev/null from now on.
void fillClosedStreams();

// With single blanks in place of what begins a line, turns its direction or moves the cursor.
std::string withoutControls(std::string_view text);

// One line. Texts out of files can't begin another one, turn its direction or move the cursor.
void printLine(std::FILE* stream, std::string_view text);

// Throws a Failure, which ends with these words, unless all that was printed to stdout has arrived.
void deliverResult(const std::string& consequence = "");
