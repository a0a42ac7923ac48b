// The words of a rich text string, which is XHTML, without its styles.
#pragma once

#include <string>
#include <string_view>

namespace host {

// Paragraphs and breaks become line ends. A text that doesn't begin with a tag stays as it is.
std::u16string wordsOfMarkup(std::u16string_view markup);

}  // namespace host
