// The program: signs PDF files, verifies their signatures, and runs scripts on them.
#include <exception>

#include "host/program/commands.h"
#include "host/program/failure.h"
#include "host/program/terminal.h"

namespace {

int run(const HelpRequest&) {
  std::fputs(kHelp, stdout);
  return 0;
}
int run(const SigningRequest& request) { return sign(request); }
int run(const VerifyingRequest& request) { return verify(request); }
int run(const ScriptRequest& request) { return runScript(request); }

int fail(const std::string& why) {
  printLine(stderr, "verane: " + why);
  return 1;
}

}  // namespace

int main(int count, char** words) {
  try {
    return std::visit([](const auto& request) { return run(request); },
                      readCommandLine({words + 1, words + count}));
  } catch (const Failure& failure) {
    return fail(failure.text);
  } catch (const HostError& error) {
    return fail(wordsOf(error));
  } catch (const std::exception& error) {
    return fail(error.what());
  }
}
