#include "host/program/running/signatures.h"

#include "host/program/names.h"
#include "host/program/terminal.h"
#include "host/program/verifying.h"

Signatures::Signatures(const std::string& path, const std::string& name) {
  const Document document(path, name);
  const i64 fileSize = document.file().length();
  Judge judge;
  try {
    for (const ObjectRef& field : document.signatureFields()) {
      const std::optional<std::string> fault = faultOf(field, judge, fileSize);
      if (!fault) continue;
      std::string& known = faults_[{textOf(field, "name"), judge.judge(field).signedEnd}];
      if (known.empty()) known = *fault;
    }
  } catch (const host::script::ScriptException&) {
    // From what a script has put into the prototypes of the members' answers.
    throw Failure{"The signatures of " + name + " can't be checked after this script."};
  }
}

std::vector<std::string> Signatures::brokenSince(const Signatures& before) const {
  std::vector<std::string> lines;
  for (const auto& [key, fault] : faults_) {
    const auto earlier = before.faults_.find(key);
    const bool wasBroken = earlier != before.faults_.end() && !earlier->second.empty();
    if (!fault.empty() && !wasBroken) lines.push_back(shortFieldLabel(key.first) + ": " + fault);
  }
  return lines;
}

std::vector<std::string> Signatures::removedSince(const Signatures& before) const {
  std::vector<std::string> names;
  for (const auto& [key, fault] : before.faults_)
    if (!faults_.contains(key)) names.push_back(key.first);
  return names;
}

// The members refuse most of what a certification or lock forbids, but only the saved file tells for sure.
Signatures requireIntact(const Signatures& before, const std::string& path, const std::string& name) {
  Signatures after(path, name);
  std::string broken;
  for (const std::string& line : after.brokenSince(before)) broken += " " + line;
  if (!broken.empty())
    throw Failure{name + " isn't written, as the script's changes break what was signed." + broken};
  for (const std::string& field : after.removedSince(before))
    printLine(stderr, "The script has removed the signature in the field " + fieldLabel(field) + ".");
  return after;
}
