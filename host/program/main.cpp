// The program: signs PDF files, verifies their signatures, compares them, and runs scripts on them.
#include <exception>
#include <new>

#include "host/core/shortage.h"
#include "host/program/commands.h"
#include "host/program/failure.h"
#include "host/program/signals.h"
#include "host/program/terminal.h"
#include "host/script/engine.h"

namespace {

int run(const HelpRequest&) {
  std::fputs(kHelp, stdout);
  return 0;
}
int run(const SigningRequest& request) { return sign(request); }
int run(const VerifyingRequest& request) { return verify(request); }
int run(const ComparingRequest& request) { return compare(request); }
int run(const ScriptRequest& request) { return runScript(request); }

// Most who catch the error don't tell of it.
void noteThatMemoryIsGone() {
  host::noteShortage(kErrOutOfMemory);
  std::set_new_handler(nullptr);  // it is raised now
}

}  // namespace

int main(int count, char** words) {
  // After comparing, 1 says that the files differ.
  const int failed = count > 1 && std::string_view(words[1]) == "compare" ? 2 : 1;
  const auto fail = [&](const std::string& why) {
    printLine(stderr, "verane: " + (host::work.isSpent() ? tooMuchWork() : why));
    return failed;
  };
  try {
    fillClosedStreams();
    tidyUpAtSignals(failed);
    std::set_new_handler(noteThatMemoryIsGone);
    const int status = std::visit([](const auto& request) { return run(request); },
                                  readCommandLine({words + 1, words + count}));
    requireAllRead();
    deliverResult();
    return status;
  } catch (const Failure& failure) {
    return fail(failure.text);
  } catch (const HostError& error) {
    return fail(wordsOf(error));
  } catch (const host::script::ScriptException&) {
    return fail("The answer of a script member can't be read.");
  } catch (const std::bad_alloc&) {
    return fail("There is not enough memory.");
  } catch (const std::exception& error) {
    return fail(error.what());
  }
}
