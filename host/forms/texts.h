// Host texts that free themselves, and their bytes as the forms layer needs them.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "host/api/extra.h"

namespace host {

struct DestroyText {
  void operator()(_t_QSTextRec* text) const { hostQSExtra_TextDestroy(text); }
};
using OwnedText = std::unique_ptr<_t_QSTextRec, DestroyText>;

std::u16string fromPdfText(std::string_view bytes);
std::u16string fromUtf8(std::string_view bytes);
// PDF text bytes with the terminator that belongs to them.
std::string toPdfText(std::u16string_view text);

// Bytes of an encoding; characters that it lacks are left out.
std::string encoded(const _t_QSTextRec* text, HostEncoding encoding);

}  // namespace host
