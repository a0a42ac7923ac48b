#include "host/program/password.h"

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

#include <cstdlib>
#include <optional>
#include <tuple>

#include "host/core/descriptor.h"
#include "host/program/failure.h"
#include "host/program/signals.h"

namespace {

// While it lives, what is typed isn't shown. The terminal is itself again also when a signal ends the
// program.
class HiddenTyping {
 public:
  explicit HiddenTyping(int terminal) {
    terminal_ = terminal;
    tcgetattr(terminal_, &shown_);
    undo_.emplace(show);
    termios hidden = shown_;
    hidden.c_lflag &= ~static_cast<tcflag_t>(ECHO);
    tcsetattr(terminal_, TCSAFLUSH, &hidden);
  }
  ~HiddenTyping() { show(); }

 private:
  // Nor was the end of the line shown.
  static void show() {
    tcsetattr(terminal_, TCSAFLUSH, &shown_);
    std::ignore = ::write(terminal_, "\n", 1);
  }

  static inline int terminal_ = -1;
  static inline termios shown_{};
  std::optional<UndoAtSignal> undo_;
};

void write(int terminal, const std::string& text) {
  if (::write(terminal, text.data(), text.size()) < 0) throw Failure{"The terminal can't be written to."};
}

}  // namespace

std::string passwordOf(const std::string& identity) {
  if (const char* password = std::getenv("VERANE_PASSWORD")) return password;
  const host::Descriptor terminal(open("/dev/tty", O_RDWR | O_CLOEXEC));
  if (terminal.get() < 0)
    throw Failure{"There is no terminal to ask for the password at. Put it into VERANE_PASSWORD."};
  const HiddenTyping hidden(terminal.get());
  write(terminal.get(), "Password of " + identity + ": ");
  std::string password;
  for (char letter = 0; read(terminal.get(), &letter, 1) == 1 && letter != '\n';) password += letter;
  return password;
}
