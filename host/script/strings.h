// Script strings as the engine keeps them: every UTF-16 unit as one to three bytes, surrogates too. Nothing
// else may enter the engine, which takes other bytes for the keys of its hidden entries.
#pragma once

#include <string>
#include <string_view>

#include "host/api/types.h"

namespace host::script {

std::string engineString(std::u16string_view units);
// UTF-8, PDFDocEncoding, or FE FF + UTF-16BE ended by 00 00; null reads as "".
std::string engineString(const char* text);
std::string engineString(const _t_QSTextRec* text);

std::u16string unitsOf(std::string_view engineString);
std::string utf8Of(std::string_view engineString);
// FE FF and UTF-16BE, without terminator.
std::string bigEndianOf(std::string_view engineString);

}  // namespace host::script
