// What a person asks the program for.
#pragma once

#include <optional>
#include <string>
#include <variant>
#include <vector>

struct HelpRequest {};

// Texts are empty where nothing is said.
struct SigningRequest {
  std::string input, output, identity;
  std::string field, reason, location;
  std::string level;  // of a certification, as scripts name it
  bool mayReplace = false;
};

struct VerifyingRequest {
  std::string file;
  std::vector<std::string> trusted;  // files with certificates
};

struct ComparingRequest {
  std::string a, b, report;
  std::optional<std::string> fieldA, fieldB;  // whose signed revisions are compared
  std::optional<int> sensitivity;             // 0 is the finest
  bool byText = false, withFonts = false, isConsolidated = false;
  bool mayReplace = false;
};

struct ScriptRequest {
  std::string file, script;
  std::string output, identity;
  std::vector<std::string> trusted;
  bool mayReplace = false;
};

using Request = std::variant<HelpRequest, SigningRequest, VerifyingRequest, ComparingRequest, ScriptRequest>;

extern const char kHelp[];

// From the words behind the program's name. Throws a Failure for what can't be meant.
Request readCommandLine(const std::vector<std::string>& words);
