// Which scripts have blanks between their words.
#pragma once

// Of a character in UTF-8. Chinese and Japanese have none, nor have Thai and its neighbours. Korean has.
bool isWrittenWithoutBlanks(const char* character);
