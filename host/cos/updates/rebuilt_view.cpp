#include "host/cos/updates/rebuilt_view.h"

#include <algorithm>

#include "host/cos/characters.h"
#include "host/cos/updates/breach.h"

namespace host::cos {
namespace {

constexpr char kOtherObjects[] = "a reference leads nowhere, and readers that repair this find other objects";
// Lines are read in short pieces, and what is cut by that gets lost.
constexpr i64 kLongestLead = 32, kLongestHead = 64;

}  // namespace

RebuiltView::RebuiltView(StoredObjects& objects) : objects_(objects) {
  eachRebuildMark(objects.file(), 0, objects.file().size(), [&](const RebuildMark& mark) {
    if (mark.isTrailer) {
      lastTrailer_ = mark.start;
    } else {
      noteHead(mark);
    }
  });
}

void RebuiltView::noteHead(const RebuildMark& mark) {
  isUnclear_ |= mark.number < 0 || mark.generation < 0;
  const bool isFirst = beginsLine(mark.start), followsEnd = textBefore(mark.start).ends_with("endobj");
  const auto note = [&](i64 number) {
    Head& head = heads_[number];
    head = {mark.start, std::max(head.generation, mark.generation), isFirst, followsEnd};
  };
  note(mark.number);
  // A long line may be cut between the digits.
  if (!isFirst && !followsEnd)
    for (i64 power = 10; power <= mark.number; power *= 10) note(mark.number % power);
}

// Without the blanks at its end.
std::string_view RebuiltView::textBefore(i64 place) {
  const size_t count = static_cast<size_t>(std::min(place, kLongestLead));
  const std::string_view text = objects_.bytesAt(place - static_cast<i64>(count), count).substr(0, count);
  return text.substr(0, text.find_last_not_of(" \t") + 1);
}

bool RebuiltView::beginsLine(i64 place) {
  const std::string_view text = textBefore(place);
  return !text.empty() && isLineEnd(text.back());
}

void RebuiltView::requireFound(const Reach::Found& found, i64 signedEnd) {
  const StoredObject& object = *found.object;
  const auto head = heads_.find(object.number);
  require(head != heads_.end() && head->second.start == object.start &&
              head->second.generation == object.generation && object.value - object.start <= kLongestHead,
          kOtherObjects);
  const bool isSigned = object.start < signedEnd;
  require(head->second.beginsLine || (isSigned && head->second.followsEndOfObject), kOtherObjects);
  if (isSigned || !object.isStream() || clearEnds_.contains(object.start)) return;
  const std::string data =
      objects_.file().read(object.data, static_cast<size_t>(object.endMark - object.data));
  require(hasClearEnd(data, object.isDeflated), kOtherObjects);
  clearEnds_.insert(object.start);
}

void RebuiltView::requireSame(const Reach& now, i32 signedAge, i64 signedEnd) {
  require(!isUnclear_ && lastTrailer_ > 0 && isLineEnd(objects_.bytesAt(lastTrailer_ - 1, 1)[0]),
          kOtherObjects);
  for (const Reach::Found& found : now.objects) {
    require(found.entry->kind == Entry::Kind::kPlain,
            "a reference leads nowhere, and readers that repair this lose compressed objects");
  }
  for (const Reach::Found& found : now.objects) requireFound(found, signedEnd);

  // What was freed comes back, with all that it leads to. That must be what was signed.
  std::vector<Reference> freed;
  for (const u32 number : now.nowhere) {
    const Entry* then = objects_.references().find(number, signedAge);
    if (then && then->kind == Entry::Kind::kPlain) {
      freed.push_back({number, then->generation});
    } else {
      require(number == 0 || !heads_.contains(number), kOtherObjects);
    }
  }
  Reach inUse;
  for (const Reach::Found& found : now.objects) inUse.numbers.insert(found.entry->number);
  const Reach revived = reachFrom(freed, objects_, signedAge, inUse);
  for (const Reach::Found& found : revived.objects) {
    if (found.entry->kind == Entry::Kind::kPlain) {
      requireFound(found, signedEnd);
    } else {
      require(!heads_.contains(found.entry->number), kOtherObjects);
    }
  }
  for (const u32 number : revived.nowhere) require(number == 0 || !heads_.contains(number), kOtherObjects);
}

}  // namespace host::cos
