#include "host/cos/plain_reader.h"

#include <charconv>

#include "host/cos/parser.h"

namespace host::cos {

bool PlainReader::find(const Entry& entry) {
  constexpr size_t kUsualObject = 1 << 12;
  streamStart_ = -1;
  if (entry.kind == Entry::Kind::kCompressed) {
    const std::optional<std::string_view> text = reader_.compressedText(entry);
    return text && object_.read(*text, 0);
  }
  const std::string_view text = file_.at(entry.place, kUsualObject);
  Scanner head(text);
  if (head.integer() != entry.number || head.integer() != entry.generation || !head.take("obj")) return false;
  if (!object_.read(text, head.position())) return false;
  Scanner rest(text, object_.end());
  if (!rest.take("stream")) return rest.take("endobj");
  if (rest.peek() == '\r') rest.skip();
  streamStart_ = entry.place + static_cast<i64>(rest.position()) + 1;
  const std::string_view length = object_.entry("/Length");
  const auto [end, error] = std::from_chars(length.begin(), length.end(), streamLength_);
  return rest.peek() == '\n' && error == std::errc{} && end == length.end();
}

}  // namespace host::cos
