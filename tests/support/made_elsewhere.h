// A document with one signature, as a small program of somebody else writes it.
#pragma once

#include <functional>
#include <string>
#include <vector>

// The field is called "made". What it signs: offsets and lengths.
using Range = std::vector<long>;
struct Gap {
  long begin, end, fileEnd;
};
inline Range everythingElse(Gap gap) { return {0, gap.begin, gap.end, gap.fileEnd - gap.end}; }

// Room for this many bytes of a signature.
inline constexpr size_t kMostContents = 4000;

// What a maker may write beside what is needed.
struct MoreEntries {
  std::string catalog, signature;
  std::string form = "", fields = "";     // entries of the form, and more elements of its /Fields
  std::vector<std::string> objects = {};  // numbered from 6
};

// `sign` gets the bytes of the range and answers the signature.
std::string makeSigned(const char* form, const std::function<Range(Gap)>& choose,
                       const std::function<std::string(const std::string& bytes)>& sign,
                       const MoreEntries& more = {});
