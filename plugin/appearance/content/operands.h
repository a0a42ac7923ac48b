// Values as a content stream spells them, without the blank behind them. Names are WritePDFAtom's.
#pragma once

#include <string>
#include <string_view>

#include "host/api/cos.h"

// With four decimals at most.
std::string numberOperand(QSFixed number);
// <…>
std::string hexOperand(std::string_view bytes);
// (…), with nothing but printable ASCII inside.
std::string literalOperand(std::string_view bytes);
// With a length above 0 that many bytes, in hexadecimal. Else up to the terminator: the units behind FE FF in
// hexadecimal, any other string literally.
std::string stringOperand(const char* bytes, i32 length);
// The object with everything it refers to, since a content has no references. Raises kErrBadParameter for
// what can't be spelled out: a stream, or nesting without end.
std::string objectOperand(CosObj object);
