#include "host/cos/updates/readers.h"

#include <algorithm>
#include <functional>

namespace host::cos {
namespace {

// Leaves all as they are when there is none such.
template <class Test>
void prefer(Copies& copies, Test test) {
  if (std::ranges::any_of(copies, test)) std::erase_if(copies, std::not_fn(test));
}

}  // namespace

std::span<const Reader> readers() {
  using enum Reader::Preferred;
  using enum Reader::Trailer;
  using Generation = Reader::Generation;
  using Habit = Reader::Habit;
  // clang-format off
  static constexpr Reader kReaders[] = {
      {kPlain,  Generation::kHighest, true,  kLastTable,  Habit::kLosesObjects},          // poppler
      {kPlain,  Generation::kFirst,   true,  kFirstTable, Habit::kNone},                  // pdf.js
      {kPacked, Generation::kAny,     false, kLast,       Habit::kKeepsFirstDictionary},  // MuPDF up to 1.25
      {kNone,   Generation::kAny,     false, kLast,       Habit::kKeepsFirstDictionary},  // MuPDF since 1.28
      {kNone,   Generation::kHighest, false, kLast,       Habit::kMayLoseUpdates},        // PDFium
      {kNone,   Generation::kHighest, false, kLast,       Habit::kNeedsNoRepair}};        // PDFium at any time
  // clang-format on
  return kReaders;
}

const Entry* chosenBy(const Reader& reader, Copies copies) {
  if (reader.preferred == Reader::Preferred::kPlain) prefer(copies, std::mem_fn(&Entry::isPlain));
  if (reader.preferred == Reader::Preferred::kPacked) prefer(copies, std::mem_fn(&Entry::isPacked));
  if (copies.empty()) return nullptr;
  if (reader.generation != Reader::Generation::kAny) {
    const Entry* const like = reader.generation == Reader::Generation::kFirst
                                  ? copies.back()
                                  : *std::ranges::max_element(copies, {}, &Entry::generation);
    prefer(copies, [like](const Entry* copy) { return copy->generation == like->generation; });
  }
  // A section may have taken back a later change. Repairing, readers go by the order of the file.
  if (reader.habit != Reader::Habit::kNeedsNoRepair && copies.front()->isPlain())
    return *std::ranges::max_element(copies, {},
                                     [](const Entry* copy) { return copy->isPlain() * copy->place; });
  if (!copies.front()->isPacked()) return copies.front();
  // Of object streams MuPDF preferred that with the highest number, and pdf.js takes the oldest.
  if (reader.preferred == Reader::Preferred::kPacked)
    return *std::ranges::max_element(copies, {}, &Entry::place);
  return reader.preferred == Reader::Preferred::kPlain ? copies.back() : copies.front();
}

}  // namespace host::cos
