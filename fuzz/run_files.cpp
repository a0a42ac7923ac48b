// Runs a target without a fuzzer: on the files that it is given, in folders too, and on as many damaged
// copies of them as it is told to. The same seed makes the same copies.
//
//   fuzz_documents [--rounds COUNT] [--seed NUMBER] PATH…
#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <random>
#include <vector>

#include "fuzz/target.h"

namespace {

std::vector<std::string> inputsIn(const std::filesystem::path& path) {
  std::vector<std::filesystem::path> files;
  if (std::filesystem::is_directory(path)) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(path))
      if (entry.is_regular_file()) files.push_back(entry.path());
  } else {
    files.push_back(path);
  }
  std::ranges::sort(files);
  std::vector<std::string> inputs;
  for (const auto& file : files) {
    std::ifstream stream(file, std::ios::binary);
    inputs.emplace_back(std::istreambuf_iterator<char>(stream), std::istreambuf_iterator<char>());
  }
  return inputs;
}

class Damage {
 public:
  Damage(const std::vector<std::string>& inputs, unsigned seed) : inputs_(inputs), random_(seed) {}

  std::string next() {
    std::string input = inputs_[below(inputs_.size())];
    for (size_t left = 1 + below(8); left > 0; --left) damage(input);
    return input;
  }

 private:
  size_t below(size_t limit) { return limit ? random_() % limit : 0; }

  void damage(std::string& input) {
    const size_t at = below(input.size()), length = std::min(below(64), input.size() - at);
    const std::string& other = inputs_[below(inputs_.size())];
    switch (below(7)) {
      case 0:
        if (!input.empty()) input[at] = static_cast<char>(random_());
        break;
      case 1:
        if (!input.empty()) input[at] = static_cast<char>(input[at] ^ 1 << below(8));
        break;
      case 2:
        input.erase(at, length);
        break;
      case 3:
        input.insert(at, input.substr(below(input.size()), length));
        break;
      case 4:
        input.replace(at, length, other.substr(below(other.size()), below(64)));
        break;
      case 5:
        input.insert(at, nested());
        break;
      default:  // another number
        if (const size_t digit = input.find_first_of("0123456789", at); digit != input.npos)
          input[digit] = static_cast<char>('0' + below(10));
    }
  }

  // As deep as readers go, or a little less or more.
  std::string nested() {
    constexpr size_t kLimits[] = {32, 50, 500};
    const size_t depth = kLimits[below(std::size(kLimits))] + below(5) - 2;
    std::string opening, closing;
    for (size_t i = 0; i < depth; ++i) {
      const bool isArray = below(2);
      opening += isArray ? "[" : "<</A";
      closing.insert(0, isArray ? "]" : ">>");
    }
    return opening + "(x)" + closing;
  }

  const std::vector<std::string>& inputs_;
  std::mt19937 random_;
};

void run(const std::string& input) {
  LLVMFuzzerTestOneInput(reinterpret_cast<const u8*>(input.data()), input.size());
}

}  // namespace

int main(int count, char** arguments) {
  const std::string program = std::filesystem::absolute(arguments[0]);  // targets may go to another folder
  unsigned long rounds = 0, seed = 1;
  std::vector<std::string> inputs;
  for (int i = 1; i < count; ++i) {
    const std::string argument = arguments[i];
    if (argument == "--rounds" && i + 1 < count) {
      rounds = std::strtoul(arguments[++i], nullptr, 10);
    } else if (argument == "--seed" && i + 1 < count) {
      seed = std::strtoul(arguments[++i], nullptr, 10);
    } else {
      std::ranges::move(inputsIn(argument), std::back_inserter(inputs));
    }
  }
  if (inputs.empty()) {
    std::fprintf(stderr, "%s: no files to run\n", arguments[0]);
    return 2;
  }
  for (const std::string& input : inputs) run(input);

  // Whoever looks for the reason of a crash finds its input here.
  const std::string kept = program + ".input";
  Damage damage(inputs, static_cast<unsigned>(seed));
  for (; rounds > 0; --rounds) {
    const std::string input = damage.next();
    std::ofstream(kept, std::ios::binary) << input;
    run(input);
  }
  std::filesystem::remove(kept);
  std::printf("%s: %zu files\n", arguments[0], inputs.size());
  return 0;
}
