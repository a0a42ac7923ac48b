#include "host/program/password.h"

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>

#include "host/program/failure.h"

namespace {

volatile std::sig_atomic_t interrupted = 0;

// While it lives, what is typed isn't shown. Ctrl-C ends the reading first, so that the terminal is itself
// again before the program ends.
class HiddenTyping {
 public:
  explicit HiddenTyping(int terminal) : terminal_(terminal) {
    struct sigaction stop {};
    stop.sa_handler = [](int) { interrupted = 1; };
    sigaction(SIGINT, &stop, &before_);
    tcgetattr(terminal_, &shown_);
    termios hidden = shown_;
    hidden.c_lflag &= ~static_cast<tcflag_t>(ECHO);
    tcsetattr(terminal_, TCSAFLUSH, &hidden);
  }
  ~HiddenTyping() {
    tcsetattr(terminal_, TCSAFLUSH, &shown_);
    sigaction(SIGINT, &before_, nullptr);
    if (interrupted) std::raise(SIGINT);
  }
  HiddenTyping(const HiddenTyping&) = delete;

 private:
  int terminal_;
  termios shown_{};
  struct sigaction before_ {};
};

void write(int terminal, const std::string& text) {
  if (::write(terminal, text.data(), text.size()) < 0) throw Failure{"The terminal can't be written to."};
}

}  // namespace

std::string passwordOf(const std::string& identity) {
  if (const char* password = std::getenv("VERANE_PASSWORD")) return password;
  const int terminal = open("/dev/tty", O_RDWR | O_CLOEXEC);
  if (terminal < 0)
    throw Failure{"There is no terminal to ask for the password at. Put it into VERANE_PASSWORD."};
  std::string password;
  {
    const HiddenTyping hidden(terminal);
    write(terminal, "Password of " + identity + ": ");
    for (char letter = 0; read(terminal, &letter, 1) == 1 && letter != '\n';) password += letter;
    write(terminal, "\n");
  }
  close(terminal);
  return password;
}
