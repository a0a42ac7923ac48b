// The command `run`: a person's own script at work on a copy of a document.
#include <optional>
#include <sstream>

#include "host/api/pdmodel.h"
#include "host/core/paths.h"
#include "host/program/commands.h"
#include "host/program/credentials.h"
#include "host/program/documents.h"
#include "host/program/output_file.h"
#include "host/program/running/signed_files.h"
#include "host/program/terminal.h"
#include "host/script/scripts.h"
#include "host/script/strings.h"

namespace {

using namespace host::script;

// --- files ---

void copyBytes(const _t_QSFileRec& from, const std::string& path) {
  _t_QSFileRec to(path, kFileWrite);
  std::vector<char> piece(1 << 20);
  for (i64 done = 0; const size_t count = from.readAt(done, piece.data(), piece.size());
       done += static_cast<i64>(count))
    to.writeAt(done, piece.data(), count);
  to.flush();
}

std::string textIn(const std::string& name) {
  const _t_QSFileRec file = openToRead(name);
  return attempt(name + " can't be read", [&] {
    std::string text(static_cast<size_t>(file.length()), '\0');
    text.resize(file.readAt(0, text.data(), text.size()));
    return text;
  });
}

KeptFiles filesReadFor(const ScriptRequest& request) {
  KeptFiles files = request.trusted;
  files.insert(files.end(), {request.file, request.script, request.identity});
  return files;
}

// --- the script ---

// Nothing of an object whose field or document is gone.
std::string shown(const Value& value) {
  if (value.type == kJVUndefined || hostJV_ObjectGetPrivateData(value.object.get(), "Dead")) return "";
  return utf8Of(value.type == kJVObject ? toJson(value) : toString(value));
}

// "fill.js:3: error 11: …". Scripts can throw anything, also what can't say what it is.
std::string describe(const Value& thrown, const std::string& script) {
  try {
    if (!thrown.object || std::string_view(kindOf(thrown.object.get())) != "Error")
      return script + ": error: " + shown(thrown);
    const std::string line = textOf(thrown.object, "lineNumber"), code = textOf(thrown.object, "code"),
                      message = textOf(thrown.object, "message");
    return script + (line.empty() ? "" : ":" + line) + ": " +
           (code.empty() ? textOf(thrown.object, "name") : "error " + code) +
           (message.empty() ? "" : ": " + message);
  } catch (const ScriptException&) {
    return script + ": error";
  }
}

// Answers what is to be printed.
std::string runOn(const Document& document, const std::string& text, const std::string& name) {
  const Context::Call bracket;
  try {
    return shown(run(engineString(text.c_str()), engineString(name.c_str()), newEvent("Console", "Exec"),
                     document.object().get()));
  } catch (const ScriptException& exception) {
    throw Failure{describe(exception.value, name)};
  } catch (const HostError& error) {
    throw Failure{name + ": error " + std::to_string(kScriptFailed) + ": " + wordsOf(error)};
  }
}

// --- what it has changed ---

bool isUnsaved(const Document& document) {
  return hostPDModel_DocGetFlags(document.handle()) & kDocNeedsSave;
}

void save(const Document& document, OutputFile& output) {
  output.writing([&] {
    if (!isUnsaved(document)) return copyBytes(document.file(), output.unfinishedPath());
    const host::OwnedPath path(host::newPath(output.unfinishedPath()));
    const i64 before = document.file().length();
    hostPDModel_DocSave(document.handle(), 0, path.get(), nullptr, nullptr, nullptr);
    if (document.file().length() == before)
      throw Failure{"The changes can't be saved. The document is certified, and its author allows none."};
  });
}

}  // namespace

int runScript(const ScriptRequest& request) {
  const InputFile original(request.file);
  const std::string text = textIn(request.script);
  std::optional<OutputFile> output;
  if (!request.output.empty()) output.emplace(request.output, filesReadFor(request), request.mayReplace);
  if (!request.identity.empty()) signAs(request.identity);
  trust(request.trusted);

  const std::string uncopied = request.file + " can't be copied to " + host::temporaryFolder();
  _t_QSFileRec copy = attempt(uncopied, [] {
    return _t_QSFileRec(host::makeTemporaryFile(host::temporaryFolder(), ".pdf"), kFileRead);
  });
  const std::string copyPath = copy.path();
  copy.temporaryFiles.push_back(copyPath);
  attempt(uncopied, [&] { copyBytes(original.file(), copyPath); });
  original.requireUnchanged();

  const Session session;
  KeptFiles temporary{copyPath};
  if (output) temporary.push_back(output->unfinishedPath());
  SignedFiles signedFiles(original, filesReadFor(request), request.mayReplace, temporary);
  const Document document(copyPath, request.file);
  // Without an identity, a script writes no file by itself.
  if (output || !request.identity.empty())
    signedFiles.signaturesOf(document.handle()) = Signatures(copyPath, request.file);
  std::istringstream lines(runOn(document, text, request.script));
  if (output) {
    output->acceptFrom(document.file());
    save(document, *output);
    requireIntact(signedFiles.signaturesOf(document.handle()), output->unfinishedPath(), request.output);
  }
  for (std::string line; std::getline(lines, line);) printLine(stdout, line);
  if (output) {
    deliverResult(request.output + " isn't written.");
    output->finish({&original});
  }

  const bool isOnlyInCopy =
      !signedFiles.hasNamed(document.file()) && document.file().length() != original.file().length();
  if (!output && (isUnsaved(document) || isOnlyInCopy))
    printLine(stderr, "What the script has changed is dropped. Keep it with --save OUT.");
  return 0;
}
