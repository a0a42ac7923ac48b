#include "host/program/running/signatures.h"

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
    if (!fault.empty() && !wasBroken) lines.push_back(key.first + ": " + fault);
  }
  return lines;
}

std::vector<std::string> Signatures::removedSince(const Signatures& before) const {
  std::vector<std::string> names;
  for (const auto& [key, fault] : before.faults_)
    if (!faults_.contains(key)) names.push_back(key.first);
  return names;
}
