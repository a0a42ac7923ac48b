#include "host/program/password.h"

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

#include <cstdlib>
#include <optional>
#include <tuple>
#include <utility>

#include "host/core/descriptor.h"
#include "host/core/leftovers.h"
#include "host/program/failure.h"
#include "host/program/signals.h"

namespace {

// While it lives, what is typed isn't shown. The terminal is itself again also while the program is stopped,
// and when a signal ends it.
class Question {
 public:
  Question(int terminal, const std::string& text) {
    terminal_ = terminal;
    text_ = text;
    const host::WithoutSignals undisturbed;
    undo_.emplace(end, ask);
    ask();
  }
  ~Question() {
    const host::WithoutSignals undisturbed;
    end();
    undo_.reset();
  }

 private:
  // In the background the terminal is another program's. To read from it stops this one until it is in front.
  static void ask() {
    if (isAsked_ || tcgetpgrp(terminal_) != getpgrp()) return;
    isAsked_ = true;
    tcgetattr(terminal_, &shown_);
    termios hidden = shown_;
    hidden.c_lflag &= ~static_cast<tcflag_t>(ECHO);
    tcsetattr(terminal_, TCSAFLUSH, &hidden);
    std::ignore = write(terminal_, text_.data(), text_.size());
  }
  // Nor was the end of the line shown.
  static void end() {
    if (!std::exchange(isAsked_, false)) return;
    tcsetattr(terminal_, TCSAFLUSH, &shown_);
    std::ignore = write(terminal_, "\n", 1);
  }

  static inline int terminal_ = -1;
  static inline std::string text_;
  static inline termios shown_{};
  static inline bool isAsked_ = false;
  std::optional<UndoAtSignal> undo_;
};

}  // namespace

std::string passwordOf(const std::string& identity) {
  if (const char* password = std::getenv("VERANE_PASSWORD")) return password;
  const host::Descriptor terminal(open("/dev/tty", O_RDWR | O_CLOEXEC));
  if (terminal.get() < 0)
    throw Failure{"There is no terminal to ask for the password at. Put it into VERANE_PASSWORD."};
  const Question question(terminal.get(), "Password of " + identity + ": ");
  std::string password;
  ssize_t count = 0;
  for (char letter = 0; (count = read(terminal.get(), &letter, 1)) == 1 && letter != '\n';)
    password += letter;
  if (count < 0) throw Failure{"The password can't be read from the terminal."};
  return password;
}
