/*
 * Prints lines in which text from files can't act on the terminal, and reports output that got
 * lost. Control characters are found by their UTF-8 bytes and become blanks before printing.
 */
#include "host/program/terminal.h"

#include <fcntl.h>
#include <unistd.h>

#include "host/program/failure.h"

namespace {

// Of the control character in UTF-8 that the text begins with; 0 when it is none.
size_t controlLength(std::string_view text) {
  // A place past the end counts as -1, which fits no range, so a sequence that is cut off matches
  // nothing.
  const auto isBetween = [&](size_t place, int first, int last) {
    const int byte = place < text.size() ? static_cast<unsigned char>(text[place]) : -1;
    return byte >= first && byte <= last;
  };
  // Reads the first byte unasked, so the text must not be empty.
  if (isBetween(0, 0x00, 0x1F) || text[0] == 0x7F) return 1;
  // U+0080 to U+009F.
  if (text[0] == '\xC2' && isBetween(1, 0x80, 0x9F)) return 2;
  // U+2028 to U+202E, then U+2066 to U+2069.
  const bool isDirection = (isBetween(1, 0x80, 0x80) && isBetween(2, 0xA8, 0xAE)) ||
                           (isBetween(1, 0x81, 0x81) && isBetween(2, 0xA6, 0xA9));
  return text[0] == '\xE2' && isDirection ? 3 : 0;
}

}  // namespace

// Goes upwards, as the lowest free number must be the stream in question.
void fillClosedStreams() {
  // What is opened gets the lowest free number.
  for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
    if (fcntl(stream, F_GETFD) < 0 && open("/dev/null", O_RDWR) != stream)
      throw Failure{"A standard stream is closed, and /dev/null can't be opened."};
}

// "a\r\n\tb" becomes "a b": a control after a blank adds none.
std::string withoutControls(std::string_view text) {
  std::string line;
  while (!text.empty()) {
    const size_t control = controlLength(text);
    if (!control)
      line += text.front();
    else if (!line.ends_with(' '))
      line += ' ';
    text.remove_prefix(control ? control : 1);
  }
  return line;
}

void printLine(std::FILE* stream, std::string_view text) {
  if (stream == stdout) requireAllRead();
  std::string line = withoutControls(text);
  // In a line of blanks alone nothing is found; npos + 1 is 0, and all of it goes.
  line.erase(line.find_last_not_of(' ') + 1);
  std::fprintf(stream, "%s\n", line.c_str());
}

void deliverResult(const std::string& consequence) {
  // ferror still knows of an earlier write that failed, even if this flush succeeds.
  if (std::fflush(stdout) != 0 || std::ferror(stdout))
    throw Failure{"The result can't be written to standard output. " + consequence};
}
