#include "host/cos/updates/updates.h"

#include <algorithm>

#include "host/cos/characters.h"
#include "host/cos/updates/breach.h"
#include "host/cos/updates/content_references.h"
#include "host/cos/updates/growth.h"
#include "host/cos/updates/histories.h"
#include "host/cos/updates/look_ups.h"
#include "host/cos/updates/null_values.h"
#include "host/cos/updates/pdfium_entries.h"

namespace host::cos {
namespace {

constexpr char kDisputed[] = "an object was signed as free and in use";
constexpr char kOtherChain[] = "the cross-references don't go on with those that were signed";

}  // namespace

bool hasOnlySpaceFrom(const FileBytes& file, i64 from) {
  constexpr size_t kStep = 1 << 12;
  for (std::string text; !(text = file.read(from, kStep)).empty(); from += std::ssize(text))
    if (!std::ranges::all_of(text, [](char c) { return classOf(c) == kSpace; })) return false;
  return true;
}

template <class Result>
template <class Check>
Result& Updates::Once<Result>::operator()(Check check) {
  try {
    if (!result && !breach) result = check();
  } catch (const HostError& error) {
    if (error.code != kErrFailed) throw;
    breach = error.detail;
  }
  require(result.has_value(), breach);
  return *result;
}

Updates::Updates(FileReader& reader)
    : reader_(reader), file_(reader.file()), size_(file_->size()), objects_(reader) {}

void Updates::check(i64 signedEnd, const FileReader& signedRevision) {
  verdicts_[signedEnd]([&] { return checkAnew(signedEnd, signedRevision); });
}

std::vector<ReaderView> Updates::checkAnew(i64 signedEnd, const FileReader& signedRevision) {
  checkGrowth(reader_, signedRevision.references(), signedEnd);
  if (hasOnlySpaceFrom(*file_, signedEnd)) return {};
  const size_t signedSection = sectionOf(signedRevision, signedEnd);
  const i32 signedAge = reader_.references().ageOf(signedSection);
  // The forger may have prepared the file that was signed.
  const Reach then = reachOfTrailer(signedRevision.trailer(), signedSection);
  checkRevisions(signedEnd, signedSection);
  checkPdfiumEntries(reader_.references(), signedAge);
  checkDisputed(then, signedAge);

  checkSignedObjects(then, signedAge, signedEnd);
  checkSignedObjects(now(), signedAge, signedEnd);
  checkLookUps(objects_, now(), signedSection);
  if (PartsOfContent parts(objects_, signedAge); parts.haveChanged())
    parts.check(inContents_([&] { return referencesInContents(objects_, now()); }));
  checkNullValues(objects_, {now(), reader_.references().ageOf(0)}, {then, signedAge});
  return viewsSince(objects_, signedSection, now(), then);
}

// Its index in the chain of the whole file. From there on the chain must say what it said when it was signed:
// an offset that pointed beyond the end may have come to life.
size_t Updates::sectionOf(const FileReader& signedRevision, i64 signedEnd) {
  const CrossReferences &whole = reader_.references(), &then = signedRevision.references();
  require(whole.sections().size() >= then.sections().size(), kOtherChain);
  const size_t index = whole.sections().size() - then.sections().size();
  require(objects_.behindSpace(whole.sections()[index].start) ==
              objects_.behindSpace(then.sections().front().start),
          kOtherChain);

  // Of what we wrote ourselves, not all free entries are kept in memory.
  const auto isSigned = [&](const Entry& entry) {
    return entry.isInUse() && entry.age >= whole.ageOf(index);
  };
  require(std::ranges::count_if(whole.entries(), isSigned) ==
              std::ranges::count_if(then.entries(), &Entry::isInUse),
          kOtherChain);
  for (const Section& section : then.sections()) {
    const i64 side = objects_.values().integer(objects_.valueOf(section.trailer), "XRefStm").value_or(0);
    require(side < signedEnd || side >= size_, kOtherChain);
  }
  return index;
}

void Updates::checkRevisions(i64 signedEnd, size_t signedSection) {
  i64 at = signedEnd;
  std::vector<std::pair<u32, i32>> unlisted;
  for (size_t section = signedSection; section-- > 0;) {
    at = objects_.behindSpace(at);
    const AppendedRevision& revision =
        revisions_[{at, section}]([&] { return checkAppendedRevision(objects_, at, section); });
    for (const u32 number : revision.unlisted)
      unlisted.emplace_back(number, reader_.references().ageOf(section));
    at = revision.end;
  }
  require(hasOnlySpaceFrom(*file_, at), "it has bytes that belong to no object");
  for (const auto& [number, age] : unlisted)
    require(!isOfAnotherObject(number, age), "cross-references have the number of another object");
}

// Readers that repair the file find the cross-references in the place of an earlier object, or for a
// reference that leads nowhere.
bool Updates::isOfAnotherObject(u32 number, i32 age) {
  const auto entries = std::ranges::equal_range(reader_.references().entries(), number, {}, &Entry::number);
  const auto isOther = [&](const Entry& entry) {
    const StoredObject* const object =
        entry.kind == Entry::Kind::kPlain ? objects_.at(entry.place, entry.age) : nullptr;
    return entry.age > age && entry.isInUse() &&
           !(object && object->type == StoredObject::Type::kCrossReferences);
  };
  const bool isReplaced = !entries.empty() && entries.front().age < age;
  return (now().numbers.contains(number) && !isReplaced) || std::ranges::any_of(entries, isOther);
}

// Readers differ in whether they take the word of a table or of the stream beside it. Programs hide only
// object streams from old readers so, with what they hold.
void Updates::checkDisputed(const Reach& then, i32 signedAge) const {
  const CrossReferences& references = reader_.references();
  for (const Reach::Found& found : then.objects)
    require(found.entry->isPacked() || found.object->type == StoredObject::Type::kContainer ||
                !references.isDisputed(*found.entry),
            kDisputed);
  eachHistory(references.entries(), signedAge, [&](const History& history) {
    const auto isDisputed = [&](const Entry& entry) { return references.isDisputed(entry); };
    require(std::ranges::none_of(history.then, isDisputed) ||
                std::ranges::none_of(history.later, &Entry::isInUse),
            kDisputed);
  });
}

Reach Updates::reachOfTrailer(const std::string& text, size_t section) {
  StoredObject trailer = objects_.trailer(text);
  requireSpelling(trailer, Spelling::kSigned);
  const u32 info = objects_.infoOf(text);
  const auto reference = std::ranges::find(trailer.references, Reference{info, 0});
  if (reference != trailer.references.end() && isLostInfo(info, section)) trailer.references.erase(reference);
  return reachFrom(trailer.references, objects_, reader_.references().ageOf(section));
}

// When MuPDF changes a title that stood in an object stream, it writes the object in another generation than
// the trailer names. Other readers then show no title, and with a stream of cross-references none rebuilds.
// A fork of pdf-lib names an object that has never been there.
bool Updates::isLostInfo(u32 number, size_t section) const {
  const CrossReferences& references = reader_.references();
  const Entry* entry = references.find(number, references.ageOf(section));
  return number > 0 && (!entry || (references.sections()[section].isStream &&
                                   entry->kind == Entry::Kind::kPlain && entry->generation > 0));
}

const Reach& Updates::now() {
  return now_([&] { return reachNow(); });
}

// Other readers go by the last trailer alone.
Reach Updates::reachNow() {
  const CrossReferences& references = reader_.references();
  const std::string& text = references.sections().front().trailer;
  ObjectStore& values = objects_.values();
  const Slot trailer = objects_.valueOf(text);
  require(values[values.value(trailer, "Root")].number, "the last trailer names no catalog");
  const i64 size = values.integer(trailer, "Size").value_or(0);
  i64 highest = 0, highestOfSection = 0;
  for (const Entry& entry : references.entries()) {
    if (references.find(entry.number)->isInUse()) highest = entry.number;
    if (entry.age == references.ageOf(0)) highestOfSection = entry.number;
  }
  // Some programs leave out the last object, or count only as far as they have just written. Readers find the
  // other objects all the same, but for poppler behind a stream of cross-references.
  const bool isTable = !references.sections().front().isStream;
  require(size >= highest || (isTable && size == highestOfSection + 1), "/Size doesn't fit the objects");
  return reachOfTrailer(text, 0);
}

// An entry that was signed may point into what is appended, and an object go on there.
void Updates::checkSignedObjects(const Reach& reach, i32 signedAge, i64 signedEnd) const {
  for (const Reach::Found& found : reach.objects) {
    if (found.end <= signedEnd) continue;
    const Entry* then = reader_.references().find(found.entry->number, signedAge);
    require(!then || !then->isSamePlace(*found.entry), "a signed object reaches into what was appended");
  }
}

}  // namespace host::cos
