/*
 * Turns the words of the command line into one request, or throws a Failure that says what is
 * wrong with them. readCommandLine looks for a call for help, then takes the first word as the
 * command and gives the rest to the reader of that command. Each reader ties the names of its
 * options to members of its request, lets readOptions fill them, and gets back the file names,
 * whose number it checks. No file is opened here, so a request may still name one that doesn't
 * exist.
 */
#include "host/program/command_line.h"

#include <functional>
#include <map>

#include "host/program/failure.h"

// Nothing ties this text to the tables of options below: an option or level that is added, renamed
// or dropped there has to be changed here too.
const char kHelp[] =
    R"(verane signs PDF files, verifies their signatures, compares them, and runs scripts on them.

  verane sign IN OUT --identity ID.p12 [--field NAME] [--reason TEXT] [--location TEXT]
                     [--certify no-changes|forms|comments] [--replace]
  verane verify FILE [--trust CA.pem]...
  verane compare A B REPORT [--sensitivity detailed|normal|coarse | --text [--fonts]] [--consolidated]
                            [--a-at FIELD] [--b-at FIELD] [--replace]
  verane run FILE SCRIPT.js [--save OUT] [--replace] [--identity ID.p12] [--trust CA.pem]...

A file that exists already is never written over, unless you add --replace. With it, sign can also write to IN.

sign writes IN with your signature to OUT.
  --identity ID.p12  your key and certificate, a PKCS #12 file. Its password is asked for, or taken from
                     the environment variable VERANE_PASSWORD.
  --field NAME       the field to sign. Without it the one that waits for a signature, or else a new,
                     invisible one.
  --reason TEXT      why you sign.
  --location TEXT    where you sign.
  --certify LEVEL    vouches for the document as its author, and allows others no changes at all, to fill in
                     and sign forms, or to write comments too. Only the first signature can do that. A field
                     in which others are to sign visibly must be there before.

verify prints a line for each signature, and below it what was done to the document since. The exit status is
  1  without a signature, or when one isn't valid, its certification or lock is broken, or its changes can't
     be listed; else
  3  when more was done after a signature that doesn't certify than filling in fields and signing; else
  0  when all is as it was signed, or as a certification allows.
  --trust CA.pem     certificates to trust beside the system's. May be given several times.

compare writes a PDF file that shows what differs between the older document A and the newer one B, which may
be one file. The exit status is 0 when they are the same, 1 when they differ, and 2 after any trouble.
  --sensitivity HOW  how closely the pages are looked at; detailed without it. coarse may miss small things.
  --text             compares the words instead, but no pictures, scans, comments or form values.
  --fonts            with --text: their fonts too. Not in a consolidated report.
  --consolidated     the report is B with comments, instead of pages side by side. Its signatures stay valid.
  --a-at FIELD       takes A as it was when this field was signed. --b-at does so for B.

run runs a script with the document as `this`, and prints the value of its last statement. FILE stays as it is.
Run only scripts that you trust: a script can sign with the identity, and write PDF files.
  --save OUT         writes the document with what the script has changed. If that would break a signature,
                     it is named, OUT isn't written, and the exit status is 1.
  --identity ID.p12  as for sign.
  --trust CA.pem     as for verify.

Even with --replace no command writes over its identity, its script, a certificate named with --trust, or the
files that compare and run only read.
)";

namespace {

// Since this never returns, callers can use an iterator or an index right after their check, and
// readCommandLine can end without a return.
[[noreturn]] void misunderstand(const std::string& why) { throw Failure{why + " See verane --help."}; }

using Options = std::map<std::string, std::function<void(const std::string& value)>>;
// Options without a value.
using Switches = std::map<std::string, bool*>;

// The function returned refers to the member, so the request has to stay in place until
// readOptions is done; each reader keeps it as a local variable. When an option is given twice,
// the last value stays.
Options::mapped_type into(std::string& text) {
  return [&text](const std::string& value) { text = value; };
}

// Keeps an option that wasn't given apart from one with an empty value, as in --reason= with
// nothing behind it.
Options::mapped_type into(std::optional<std::string>& text) {
  return [&text](const std::string& value) { text = value; };
}

// Adds instead of replacing, which is what lets --trust be given several times.
Options::mapped_type into(std::vector<std::string>& list) {
  return [&list](const std::string& value) { list.push_back(value); };
}

// Gives each option its value, also in the form --option=value. The other words are names of files; behind
// "--" all are.
std::vector<std::string> readOptions(const std::vector<std::string>& words, const Options& options,
                                     const Switches& switches = {}) {
  std::vector<std::string> files;
  for (auto word = words.begin(); word != words.end(); ++word) {
    // Reached only where an option or a file could stand. Right behind an option that needs a
    // value, "--" is taken as that value.
    if (*word == "--") {
      files.insert(files.end(), word + 1, words.end());
      break;
    }
    // An empty word and a lone "-" are too short for an option and count as file names.
    if (word->size() < 2 || word->front() != '-') {
      files.push_back(*word);
      continue;
    }
    // Compares the whole word, so a switch with a value, like --replace=yes, isn't found here and
    // is refused below as an unknown option.
    if (const auto named = switches.find(*word); named != switches.end()) {
      *named->second = true;
      continue;
    }
    // Without "=" the position is npos and the name is the whole word. Only the first "=" divides:
    // --reason=a=b gives the value a=b.
    const std::string name = word->substr(0, word->find('='));
    const auto option = options.find(name);
    if (option == options.end()) misunderstand("There is no option " + name + " here.");
    if (name.size() < word->size()) {
      option->second(word->substr(name.size() + 1));
    } else {
      // The check keeps ++word from running past the last word. The word behind is the value even
      // when it starts with "-", and as the iterator has moved onto it, the loop doesn't read it
      // again as an option or a file.
      if (word + 1 == words.end()) misunderstand(name + " needs a value.");
      option->second(*++word);
    }
  }
  return files;
}

// Translates the words of the command line into the names that the request carries; a word that
// isn't in the table is refused, never passed on.
std::string levelNamed(const std::string& name) {
  static const std::map<std::string, std::string> kLevels{
      {"no-changes", "allowNone"}, {"forms", "default"}, {"comments", "defaultAndComments"}};
  const auto level = kLevels.find(name);
  if (level == kLevels.end()) misunderstand("--certify is followed by no-changes, forms or comments.");
  return level->second;
}

SigningRequest readSigning(const std::vector<std::string>& words) {
  SigningRequest request;
  const std::vector<std::string> files =
      readOptions(words,
                  {{"--identity", into(request.identity)},
                   {"--field", into(request.field)},
                   {"--reason", into(request.reason)},
                   {"--location", into(request.location)},
                   {"--certify", [&](const std::string& name) { request.level = levelNamed(name); }}},
                  {{"--replace", &request.mayReplace}});
  // Has to come before files[0] and files[1] are read. Too many files are refused like too few, so
  // a value with blanks that lacks its quotes doesn't pass unnoticed.
  if (files.size() != 2) misunderstand("sign needs two files: the one to sign, and where the result goes.");
  // Also met by --identity= with nothing behind it, as the member is a plain text that starts
  // empty.
  if (request.identity.empty()) misunderstand("Say who signs, with --identity ID.p12.");
  request.input = files[0];
  request.output = files[1];
  return request;
}

VerifyingRequest readVerifying(const std::vector<std::string>& words) {
  VerifyingRequest request;
  const std::vector<std::string> files = readOptions(words, {{"--trust", into(request.trusted)}});
  if (files.size() != 1) misunderstand("verify needs one file.");
  request.file = files[0];
  return request;
}

// A higher number means a coarser look. Like the levels of --certify, the words have to be written
// exactly so, in small letters.
int sensitivityNamed(const std::string& name) {
  static const std::map<std::string, int> kSensitivities{{"detailed", 0}, {"normal", 1}, {"coarse", 2}};
  const auto sensitivity = kSensitivities.find(name);
  if (sensitivity == kSensitivities.end())
    misunderstand("--sensitivity is followed by detailed, normal or coarse.");
  return sensitivity->second;
}

ComparingRequest readComparing(const std::vector<std::string>& words) {
  ComparingRequest request;
  const std::vector<std::string> files = readOptions(
      words,
      {{"--a-at", into(request.fieldA)},
       {"--b-at", into(request.fieldB)},
       {"--sensitivity", [&](const std::string& name) { request.sensitivity = sensitivityNamed(name); }}},
      {{"--text", &request.byText},
       {"--fonts", &request.withFonts},
       {"--consolidated", &request.isConsolidated},
       {"--replace", &request.mayReplace}});
  if (files.size() != 3)
    misunderstand("compare needs three files: the older, the newer, and where the report goes.");
  // Combinations are checked once all words are read, so the order of the options makes no
  // difference. Those that don't go together are refused instead of one being quietly ignored.
  if (request.byText && request.sensitivity) misunderstand("--sensitivity is for pages, not for --text.");
  // Comes before the check for a consolidated report: --fonts with --consolidated alone is told
  // first that it lacks --text.
  if (request.withFonts && !request.byText) misunderstand("--fonts goes with --text.");
  if (request.withFonts && request.isConsolidated) misunderstand("A consolidated report can't show --fonts.");
  request.a = files[0];
  request.b = files[1];
  request.report = files[2];
  return request;
}

ScriptRequest readScript(const std::vector<std::string>& words) {
  ScriptRequest request;
  const std::vector<std::string> files = readOptions(words,
                                                     {{"--save", into(request.output)},
                                                      {"--identity", into(request.identity)},
                                                      {"--trust", into(request.trusted)}},
                                                     {{"--replace", &request.mayReplace}});
  // Only the two files are required: unlike sign, run goes ahead without an identity, and without
  // --save too.
  if (files.size() != 2) misunderstand("run needs two files: the document, and the script.");
  request.file = files[0];
  request.script = files[1];
  return request;
}

}  // namespace

Request readCommandLine(const std::vector<std::string>& words) {
  // Help goes before everything else, even a wrong command or missing files. This loop doesn't
  // know which words are values, so --reason -h asks for help too, while --reason=-h doesn't.
  // Words behind "--" aren't looked at, so that a file may be called --help.
  for (const std::string& word : words) {
    if (word == "--") break;
    if (word == "--help" || word == "-h") return HelpRequest{};
  }
  // Has to come before words[0] and begin() + 1, which both need at least one word.
  if (words.empty()) misunderstand("Say what to do: sign, verify, compare or run.");
  // The command has to be the first word: an option in front of it is taken for an unknown
  // command.
  const std::vector<std::string> others(words.begin() + 1, words.end());
  if (words[0] == "sign") return readSigning(others);
  if (words[0] == "verify") return readVerifying(others);
  if (words[0] == "compare") return readComparing(others);
  if (words[0] == "run") return readScript(others);
  misunderstand("There is no command " + words[0] + ".");
}
