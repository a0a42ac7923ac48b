// New streams that the host compresses, with the filter named in an array. They belong to the document.
#pragma once

#include <string_view>

#include "host/api/cos.h"

// Of this many bytes of the data, or of all for -1.
CosObj createFlatedCosStream(_t_CosDoc* doc, _t_QSStmRec* data, i32 length);
// Left as they are up to 256 bytes, where compressing gains nothing.
CosObj createCosStreamOfBytes(_t_CosDoc* doc, std::string_view bytes);
