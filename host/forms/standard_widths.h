// The fonts that every viewer brings along: their names and character widths.
#pragma once

#include <string_view>

#include "host/api/types.h"

namespace host {

// The full name for a full or short one ("Helv" gives "Helvetica"); empty for any other font.
std::string_view standardFontName(std::string_view name);
// The same the other way.
std::string_view standardFontShortName(std::string_view name);

// In 1/1000 em, of a code in PDFDocEncoding; Symbol and ZapfDingbats: in their own. Any other font counts as
// Helvetica.
int standardFontWidth(std::string_view name, u8 code);

}  // namespace host
