/*
 * Signs one field of a PDF and puts the result in the place asked for. The input, the output and
 * the signer's identity are made ready first, then the document is opened in a session and a field
 * is found by name, picked as the single one that can be signed, or added. Signing writes to the
 * output's unfinished path, and the signature is read back before the output is finished and the
 * message printed. What the members of the document's objects refuse arrives as a MemberError and
 * leaves as a Failure with the name of the file and, where there is some, advice.
 */
#include <algorithm>

#include "host/api/core.h"
#include "host/api/pdmodel.h"
#include "host/api/verane.h"
#include "host/documents/pages.h"
#include "host/documents/permissions.h"
#include "host/forms/fields.h"
#include "host/program/commands.h"
#include "host/program/credentials.h"
#include "host/program/documents.h"
#include "host/program/names.h"
#include "host/program/output_file.h"
#include "host/program/terminal.h"

namespace {

// --- the field ---

// Of any kind.
ObjectRef fieldIn(const Document& document, const std::string& name) {
  return call(document.object(), "getField", {textValue(name)}).object;
}

// Signature fields come first, by the matching of fieldNamed; after them a field of any kind with
// that name. Null for an empty name as well as for one that nobody has, so chooseField must tell
// these two apart.
ObjectRef wantedField(const Document& document, const std::string& name) {
  if (name.empty()) return ObjectRef();
  const ObjectRef field = fieldNamed(document.signatureFields(), name);
  return field ? field : fieldIn(document, name);
}

// Blank means that the field holds no signature yet.
bool isEmptySignatureField(const ObjectRef& field) {
  return integerOf(call(field, "signatureInfo").object, "status") == kSigBlank;
}

// The widget's own P entry decides when it is a dictionary. Otherwise the pages are searched for
// the widget. A negative page number means that it is on none.
bool isOnAPage(_t_PDDoc* document, CosObj widget) {
  const CosObj named = hostCos_DictGet(widget, hostCore_AtomFromString("P"));
  const bool namesPage = hostCos_ObjGetType(named) == kCosDict;
  return (namesPage ? hostPDModel_PageNumFromCosObj(named)
                    : hostQuenForm_DocFindWidgetPage(document, widget)) >= 0;
}

// What keeps a signature field from being signed; null when nothing does.
const char* obstacleOf(const ObjectRef& object) {
  // The lowest bit of a field's flags, as the PDF standard has it.
  constexpr u32 kReadOnly = 1;
  auto* const field = static_cast<CPDField*>(object->datum("Field"));
  if (hostQuenForm_FieldGetFlags(field, 1) & kReadOnly) return "is read-only";
  // One widget on a page is enough. A field without widgets is refused too, as any_of finds
  // nothing in an empty list.
  const auto isShown = [&](CosObj widget) { return isOnAPage(field->document, widget); };
  return std::ranges::any_of(field->widgets, isShown) ? nullptr : "has no place on any page";
}

// Counts up past names that fields of any kind have: with Signature1 and Signature2 taken it adds
// Signature3. It goes on page 0, so the document must have a page, which chooseField has made sure
// of.
ObjectRef addInvisibleField(const Document& document) {
  int number = 1;
  while (fieldIn(document, "Signature" + std::to_string(number))) ++number;
  // A rectangle of four zeros has no area, so nothing shows on the page.
  const std::vector<Value> corners(4, Value::ofNumber(0));
  return call(document.object(), "addField",
              {textValue("Signature" + std::to_string(number)), textValue("signature"), Value::ofNumber(0),
               Value::ofObject(host::script::newArray(corners))})
      .object;
}

ObjectRef chooseField(const Document& document, const SigningRequest& request) {
  // Before all else, since a field added below needs a page to go on.
  if (document.countPages() == 0) throw Failure{request.input + " has no pages, and a signature needs one."};
  if (const ObjectRef named = wantedField(document, request.field)) {
    // A field that isn't blank skips the question of obstacles and is returned. The refusal then
    // comes from signatureSign, and withAdvice knows its words.
    if (const char* obstacle = isEmptySignatureField(named) ? obstacleOf(named) : nullptr)
      throw Failure{request.input + ": The field " + request.field + " " + obstacle +
                    ", so it can't be signed. Leave --field out, or choose another one."};
    return named;
  }

  std::vector<ObjectRef> unsignedFields;
  // Read-only fields and those on no page are left out here, so they neither count as a choice nor
  // appear among the names that the messages offer.
  for (const ObjectRef& field : document.signatureFields())
    if (isEmptySignatureField(field) && !obstacleOf(field)) unsignedFields.push_back(field);
  const std::string names = namesOf(unsignedFields);
  // A name that gets this far belongs to no field at all.
  if (!request.field.empty())
    throw Failure{request.input + " has no field " + request.field + ". " +
                  (names.empty() ? "Leave --field out, and it gets one." : "It can be signed in: " + names)};
  if (unsignedFields.size() > 1)
    throw Failure{request.input + " has several fields to sign. Choose one with --field: " + names};
  // None left means a new field, and exactly one is taken without asking.
  return unsignedFields.empty() ? addInvisibleField(document) : unsignedFields.front();
}

// --- the signature ---

Value informationFrom(const SigningRequest& request) {
  // Holds only what was given, so that an empty option doesn't become an empty entry of the
  // signature.
  std::vector<std::pair<const char*, Value>> said;
  for (const auto& [name, text] :
       {std::pair("reason", request.reason), {"location", request.location}, {"mdp", request.level}})
    if (!text.empty()) said.emplace_back(name, textValue(text));
  return objectValue(said);
}

// What a person can do about a refusal.
std::string withAdvice(const std::string& refusal) {
  // Found by a part of the refusal's text, so these must match the words that signing uses. The
  // advice begins with the full stop that ends the refusal.
  static constexpr std::pair<const char*, const char*> kAdvice[] = {
      {"Cannot certify a signed document", ". Leave --certify out to sign it."},
      {"Field is already signed", ". Leave --field out, or choose another one."},
  };
  for (const auto& [reason, advice] : kAdvice)
    if (refusal.find(reason) != std::string::npos) return refusal + advice;
  return refusal;
}

// One signature with the level "allowNone" is enough, whichever field holds it.
bool allowsNoChanges(const Document& document) {
  return std::ranges::any_of(document.signatureFields(), [](const ObjectRef& field) {
    return textOf(call(field, "signatureInfo").object, "mdp") == "allowNone";
  });
}

// Says why the document doesn't permit it. Returns when that isn't the reason.
void refuseIfRestricted(const Document& document, const std::string& name) {
  if (allowsNoChanges(document)) throw Failure{name + " is certified, and its author allows no changes."};
  if (!host::userMay(document.handle(), host::kSignatureFields, host::kCreate))
    throw Failure{name + " is protected with a password, and its owner allows no such signature."};
}

// Whoever made the field may have decided that the signature certifies.
std::string resultFor(const std::string& field, const ObjectRef& info) {
  // Taken from the finished signature and not from the request, so a certification shows even when
  // --certify wasn't given.
  const std::string allowed = allowedBy(info);
  if (allowed.empty()) return " is signed, in the field " + fieldLabel(field) + ".";
  return " is signed, and certified: " + allowed + ". The signature is in the field " + fieldLabel(field) +
         ".";
}

// Writes the signed document there, and answers what became of it.
std::string signDocument(const SigningRequest& request, const std::string& path) {
  // Outside the try block, so what opening the document throws isn't reworded below.
  const Document document(request.input, request.input);
  try {
    // Asked first, or the advice is to choose another field, which can't be signed either.
    if (hostPDModel_DocPermRequest(document.handle(), host::kSignatureFields, host::kFillIn, nullptr) != 0)
      refuseIfRestricted(document, request.input);
    const ObjectRef field = chooseField(document, request);
    call(field, "signatureSign",
         {objectValue({{"oInfo", informationFrom(request)}, {"cDIPath", textValue(path)}})});
    // Read again after signing, as the outcome is judged by what the field now holds.
    const ObjectRef info = call(field, "signatureInfo").object;
    // A signer who isn't trusted here is no failure: the statuses from kSigIdentityUnknown up
    // count as success.
    if (integerOf(info, "status") < kSigIdentityUnknown) throw MemberError{{"The signature didn't succeed."}};
    // The field may have settled another level than the one asked for. Throwing here keeps `sign`
    // from finishing the output.
    if (!request.level.empty() && textOf(info, "mdp") != request.level)
      throw MemberError{{"This field is not for a certification of that kind."}};
    return resultFor(textOf(field, "name"), info);
  } catch (const MemberError& error) {
    // A second look at the restrictions, for a refusal that came only while signing. If neither
    // applies, the refusal's own words are reported.
    if (error.text.find("not permitted") != std::string::npos) refuseIfRestricted(document, request.input);
    throw Failure{request.input + ": " + withAdvice(error.text)};
  }
}

}  // namespace

// The order matters: the identity is set before the session starts, and the output is finished
// only after signDocument has returned. An exception before that leaves out both the finishing and
// the message.
int sign(const SigningRequest& request) {
  openToRead(request.input);
  OutputFile output(request.output, {request.identity}, request.mayReplace);
  // Only now: in place, the result's place has been opened to be written, and a layered file system may have
  // made another file of the document for that.
  const InputFile input(request.input);
  signAs(request.identity);

  const Session session;
  const std::string path = output.unfinishedPathAsText();
  const std::string result = input.reading([&] { return signDocument(request, path); });
  // Before the message, which would otherwise speak of a result that isn't in its place yet.
  output.finish({&input});
  printLine(stdout, request.output + result);
  // The file is already complete here, so a failing standard output must not make people think
  // that it isn't signed.
  deliverResult(request.output + " is signed all the same.");
  return 0;
}
