#include "host/cos/updates/updates.h"

#include <algorithm>

#include "host/cos/characters.h"
#include "host/cos/updates/breach.h"
#include "host/cos/updates/content_references.h"
#include "host/cos/updates/growth.h"
#include "host/cos/updates/histories.h"
#include "host/cos/updates/look_ups.h"
#include "host/cos/updates/misread_streams.h"
#include "host/cos/updates/new_comments.h"
#include "host/cos/updates/null_values.h"

namespace host::cos {
namespace {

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
  std::vector<i64> misread = checkRevisions(signedEnd, signedSection);
  checkMisreadStreams(objects_, now(), signedAge);
  checkDisputed(signedAge);
  checkLookUps(objects_, now(), signedSection);
  if (PartsOfContent parts(objects_, signedAge); parts.haveChanged())
    parts.check(inContents_([&] { return referencesInContents(objects_, now()); }));
  checkNullValues(objects_, {now(), reader_.references().ageOf(0)}, {then, signedAge});
  std::vector<ReaderView> views = viewsSince(objects_, signedSection, now());
  if (misread.empty()) return views;
  std::ranges::sort(misread);
  if (!belongToNewComments(misread, objects_, now(), signedAge))
    views.emplace_back().trailer = reader_.references().sections().front().trailer;
  for (ReaderView& view : views) view.misread = misread;
  return views;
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
  const auto wasInUse = [&](const Entry& entry) {
    return entry.isInUse() && isSigned(entry, whole.ageOf(index));
  };
  require(std::ranges::count_if(whole.entries(), wasInUse) ==
              std::ranges::count_if(then.entries(), &Entry::isInUse),
          kOtherChain);
  for (const Section& section : then.sections()) {
    const i64 side = objects_.values().integer(objects_.valueOf(section.trailer), "XRefStm").value_or(0);
    require(side < signedEnd || side >= size_, kOtherChain);
  }
  return index;
}

std::vector<i64> Updates::checkRevisions(i64 signedEnd, size_t signedSection) {
  std::vector<i64> unended;
  i64 at = signedEnd;
  std::vector<std::pair<u32, i32>> unlisted;
  for (size_t section = signedSection; section > 0;) {
    at = objects_.behindSpace(at);
    const AppendedRevision& revision =
        revisions_[{at, section}]([&] { return checkAppendedRevision(objects_, at, section - 1); });
    section -= revision.sections;
    for (const u32 number : revision.unlisted)
      unlisted.emplace_back(number, reader_.references().ageOf(section));
    at = revision.end;
    unended.insert(unended.end(), revision.unended.begin(), revision.unended.end());
  }
  require(hasOnlySpaceFrom(*file_, at), "it has bytes that belong to no object");
  for (const auto& [number, age] : unlisted)
    require(!isOfAnotherObject(number, age), "cross-references have the number of another object");
  return unended;
}

// Readers that repair the file find the cross-references in the place of an earlier object, or for a
// reference that leads nowhere.
bool Updates::isOfAnotherObject(u32 number, i32 age) {
  const auto isInUse = [](const Entry* entry) { return entry && entry->isInUse(); };
  const CrossReferences& references = reader_.references();
  return isInUse(references.find(number, age)) ||
         (now().numbers.contains(number) && !isInUse(references.find(number)));
}

// Readers differ in whether they take the word of a table or of the stream beside it.
void Updates::checkDisputed(i32 signedAge) {
  const CrossReferences& references = reader_.references();
  const auto isDisputed = [&](const Entry& entry) { return references.isDisputed(entry); };
  eachHistory(references.entries(), signedAge, [&](const History& history) {
    require(std::ranges::none_of(history.then, isDisputed) ||
                std::ranges::none_of(history.later, &Entry::isInUse),
            "an object was signed as free and in use");
  });
}

Reach Updates::reachOfTrailer(const std::string& text, size_t section) {
  const CrossReferences& references = reader_.references();
  StoredObject trailer = objects_.trailer(text);
  requireSpelling(trailer, Spelling::kSigned);
  // When MuPDF changes a title that stood in an object stream, it writes the object in another generation
  // than the trailer names. Other readers then show no title, and with a stream of cross-references none
  // rebuilds.
  const Entry* const title = references.find(objects_.infoOf(text), references.ageOf(section));
  if (title && title->generation > 0 && references.sections()[section].isStream)
    std::erase(trailer.references, Reference{title->number, 0});
  return reachFrom(trailer.references, objects_, references.ageOf(section));
}

const Reach& Updates::now() {
  return now_([&] { return reachNow(); });
}

// Other readers go by the last trailer alone.
Reach Updates::reachNow() {
  const CrossReferences& references = reader_.references();
  const Section& last = references.sections().front();
  require(objects_.catalogOf(last) > 0, "the last trailer names no catalog");
  // Some programs leave out the last object, or count only as far as they have just written. Readers find the
  // other objects all the same, but for poppler behind a stream of cross-references.
  const Reach reach = reachOfTrailer(last.trailer, 0);
  const i64 size = objects_.sizeOf(last);
  const auto counts = [&](const Reach::Found& found) { return found.entry->number < size; };
  require(!last.isStream || std::ranges::all_of(reach.objects, counts), "/Size doesn't fit the objects");
  return reach;
}

}  // namespace host::cos
