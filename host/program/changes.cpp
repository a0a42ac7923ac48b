/*
 * Tells in lines of text what was done to a document after one of its signatures. changesSince
 * gets a listing from the script object of the signed field, counts pages and annotations, and has
 * sortFields divide the fields by where the ranges of their signatures end. Those ends come from
 * Namesakes, which finds fields by name and remembers each end, so that one Namesakes can serve
 * all signatures of a document. A line that isn't marked as harmless also sets differsFromSigned.
 */
#include "host/program/changes.h"

#include <algorithm>

#include "host/forms/fields.h"
#include "host/program/names.h"
#include "host/script/document_objects.h"
#include "host/script/strings.h"

using namespace host::script;

namespace {

using Names = std::vector<std::string>;

// A property that holds no object gives an empty list, so callers needn't ask whether the listing
// has it.
std::vector<Value> elementsOf(const ObjectRef& object, const char* property) {
  const ObjectRef array = getProperty(object.get(), property).object;
  std::vector<Value> elements(array ? static_cast<size_t>(integerOf(array, "length")) : 0);
  for (size_t i = 0; i < elements.size(); ++i)
    elements[i] = getProperty(array.get(), std::to_string(i).c_str());
  return elements;
}

struct FieldChanges {
  Names filledIn, changed, added, removed, signatures;
};

std::string nameOf(const Value& field) { return field.object ? textOf(field.object, "name") : ""; }

FieldChanges sortFields(const ObjectRef& listing, i64 signedEnd, Namesakes& namesakes) {
  // An end one byte behind this signature's still isn't later: with 1000 here, 1001 is older and
  // 1002 later. An end of 0, for no signature, is neither.
  const auto isLater = [&](i64 end) { return end > signedEnd + 1; };
  const auto isOlder = [&](i64 end) { return end > 0 && !isLater(end); };

  FieldChanges changes;
  for (const Value& field : elementsOf(listing, "formFieldsFilledIn")) {
    // One listed name may stand for several fields. A single later signature among them makes it a
    // signature, else a single older one makes it a change; only without either is it filled in.
    const std::vector<i64> ends = namesakes.signedEnds(field);
    // What an older signature shows is no blank to fill in.
    Names& names = std::ranges::any_of(ends, isLater)   ? changes.signatures
                   : std::ranges::any_of(ends, isOlder) ? changes.changed
                                                        : changes.filledIn;
    names.push_back(nameOf(field));
  }
  // Here all ends have to be later, not just one. A new name shared by a signature and a plain
  // field, whose end is 0, is told as added, which isn't harmless.
  for (const Value& field : elementsOf(listing, "formFieldsCreated")) {
    // One that only holds others is told by them.
    if (const std::vector<i64> ends = namesakes.signedEnds(field); !ends.empty())
      (std::ranges::all_of(ends, isLater) ? changes.signatures : changes.added).push_back(nameOf(field));
  }
  for (const Value& field : elementsOf(listing, "formFieldsModified"))
    changes.changed.push_back(nameOf(field));
  for (const Value& label : elementsOf(listing, "formFieldsDeleted")) {
    const std::string nameAndType = utf8Of(toString(label));
    // Cuts at the last separator, so that a name which contains one stays whole: "a : b : Text"
    // gives "a : b". A label without any is kept as it is.
    changes.removed.push_back(nameAndType.substr(0, nameAndType.rfind(" : ")));
  }
  return changes;
}

std::string joined(Names names) {
  // Merges equal names that are neighbours, and keeps the order of the listing.
  names.erase(std::unique(names.begin(), names.end()), names.end());
  std::string text;
  // The first name is known by its address and not by its text, so an equal one further on still
  // gets its comma.
  for (const std::string& name : names) text += (&name == names.data() ? "" : ", ") + shortFieldLabel(name);
  return text;
}

// The listing has comments and links alike: as objects, or as labels that end with what it is.
bool isLink(const Value& annotation) {
  if (annotation.object) return annotation.object->datum("IsLink");
  return annotation.string.ends_with(" : Link");
}

// "1 page changed": a number behind the words would read like a page's own.
std::string counted(i64 count, const char* thing, const char* done) {
  return std::to_string(count) + " " + thing + (count == 1 ? " " : "s ") + done;
}

}  // namespace

i64 signedEndOf(const ObjectRef& field) {
  // The range is a row of pairs, offset and length, and the furthest end counts: 0, 100, 300, 200
  // ends at 500. A last number without a partner is passed over.
  const std::vector<Value> range = elementsOf(call(field, "signatureInfo").object, "byteRange");
  i64 end = 0;
  for (size_t i = 0; i + 1 < range.size(); i += 2)
    end = std::max(end, saturated<i64>(toNumber(range[i]) + toNumber(range[i + 1])));
  return end;
}

std::vector<i64> Namesakes::signedEnds(const Value& listed) {
  const auto* const field = listed.object ? static_cast<CPDField*>(listed.object->datum("Field")) : nullptr;
  // One 0 and not an empty list, which sortFields would take for a field that only holds others
  // and leave out.
  if (!field) return {0};
  // Filled at the first call, from the document of that field, and not again; hence one object for
  // each document.
  if (fields_.empty())
    for (CPDField* each : host::fieldsOf(field->document))
      if (!each->hasFieldKids || !each->widgets.empty()) fields_[each->name].push_back({each, {}});
  std::vector<i64> ends;
  for (auto& [each, end] : fields_[field->name]) {
    // No value means not asked yet, and 0 means no signature, so that signatureInfo is called at
    // most once for each field.
    if (!end) end = host::isSignatureField(*each) ? signedEndOf(fieldObject(each->document, each)) : 0;
    ends.push_back(*end);
  }
  return ends;
}

LaterChanges changesSince(const ObjectRef& field, Namesakes& namesakes, bool isBroken) {
  const ObjectRef listing = call(field, "signatureGetModifications").object;
  LaterChanges changes;
  // The flag is only ever raised: one line that isn't harmless decides for all.
  const auto say = [&](const std::string& line, bool isHarmless = false) {
    changes.lines.push_back(line);
    changes.differsFromSigned |= !isHarmless;
  };
  const auto sayCount = [&](const char* thing, const char* done, i64 count) {
    if (count > 0) say(counted(count, thing, done));
  };
  const auto sayNames = [&](const char* what, const Names& names, bool isHarmless = false) {
    if (!names.empty()) say(what + (": " + joined(names)), isHarmless);
  };
  // The listing mixes links with comments, so the links are counted first and taken off the rest.
  // A count of 0 gives no line.
  const auto sayAnnotations = [&](const char* done, const char* list) {
    const std::vector<Value> all = elementsOf(listing, list);
    const i64 links = std::ranges::count_if(all, isLink);
    sayCount("comment", done, std::ssize(all) - links);
    sayCount("link", done, links);
  };
  const auto countOf = [&](const char* list) { return std::ssize(elementsOf(listing, list)); };

  // Pages and spawned pages are added up, so that one line tells of both.
  sayCount("page", "changed", integerOf(listing, "numPagesModified") + countOf("spawnedPagesModified"));
  sayCount("page", "added", integerOf(listing, "numPagesCreated") + countOf("spawnedPagesCreated"));
  sayCount("page", "removed", integerOf(listing, "numPagesDeleted") + countOf("spawnedPagesDeleted"));
  const FieldChanges fields = sortFields(listing, signedEndOf(field), namesakes);
  sayNames("Fields filled in", fields.filledIn, true);
  sayNames("Fields changed", fields.changed);
  sayNames("Fields added", fields.added);
  sayNames("Fields removed", fields.removed);
  sayNames("Signatures added", fields.signatures, true);
  sayAnnotations("added", "annotsCreated");
  sayAnnotations("changed", "annotsModified");
  sayAnnotations("removed", "annotsDeleted");
  sayAnnotations("added and removed again", "annotsCreatedAndDeleted");
  sayAnnotations("changed and changed back", "annotsModifiedAndRestored");
  sayAnnotations("removed and put back", "annotsDeletedAndRestored");
  Names others;
  for (const Value& change : elementsOf(listing, "documentChanges"))
    others.push_back(utf8Of(toString(change)));
  sayNames("Document changes", others);
  // Goes through say, and so counts as a difference. It has to come before the next line, which
  // would otherwise report that nothing has changed.
  if (changes.lines.empty() && isBroken) say("Document changes: other");
  // Put in directly, since say would set differsFromSigned.
  if (changes.lines.empty()) changes.lines.push_back("Nothing that it shows has changed.");
  return changes;
}
