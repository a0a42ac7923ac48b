/*
 * Checks that an object stands exactly where its entry says, with the usual head and end, and
 * notes where its text and the data of its stream lie. For an entry in an object stream, reading
 * the value is enough.
 */
#include "host/cos/plain_reader.h"

#include <charconv>

#include "host/cos/parser.h"

namespace host::cos {

bool PlainReader::find(const Entry& entry) {
  constexpr size_t kUsualObject = 1 << 12;
  streamStart_ = -1;
  hasObject_ = false;
  withNumber_ = {};
  if (entry.kind == Entry::Kind::kCompressed) {
    const std::optional<std::string_view> text = reader_.compressedText(entry);
    return hasObject_ = text && object_.read(*text, 0);
  }
  const std::string_view text = file_.at(entry.place, kUsualObject);
  const ObjectHead head(entry.number, entry.generation);
  if (!text.starts_with(head.text()) || !object_.read(text, head.text().size())) return false;
  hasObject_ = true;
  withNumber_ = text.substr(0, object_.end());
  Scanner rest(text, object_.end());
  rest.skipSpace();
  if (rest.peek() == 'e') return rest.take("endobj");
  if (!rest.take("stream")) return false;
  if (rest.peek() == '\r') rest.skip();
  streamStart_ = entry.place + static_cast<i64>(rest.position()) + 1;
  const std::string_view length = object_.entry("/Length");
  // A length such as "5 0 R" leaves characters behind the number, and a missing one is an empty
  // text, which is no number. Either makes the answer false.
  const auto [end, error] = std::from_chars(length.begin(), length.end(), streamLength_);
  return rest.peek() == '\n' && error == std::errc{} && end == length.end();
}

}  // namespace host::cos
