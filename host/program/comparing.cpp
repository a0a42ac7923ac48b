// The command `compare`. The program compares nothing itself: it opens both files in windows, and answers the
// plug-in's dialog as a person would.
#include <unistd.h>

#include <tuple>

#include "host/api/pdmodel.h"
#include "host/api/verane.h"
#include "host/api/view.h"
#include "host/core/paths.h"
#include "host/core/shortage.h"
#include "host/dialogs/objects.h"
#include "host/dialogs/user.h"
#include "host/documents/permissions.h"
#include "host/program/commands.h"
#include "host/program/documents.h"
#include "host/program/output_file.h"
#include "host/program/signals.h"
#include "host/program/terminal.h"
#include "host/values/encodings.h"
#include "host/viewer/comparison.h"
#include "host/viewer/idle.h"
#include "host/viewer/menu.h"
#include "host/viewer/user.h"
#include "host/viewer/window.h"

using namespace host::dialogs;

namespace {

// runDialog queues its answer under this number, so it has to be the one that the dialog opens
// with.
constexpr i32 kCompareDialog = 130;

// --- the documents ---

void requirePages(const Document& document, const std::string& file) {
  if (document.countPages() == 0)
    throw Failure{file + " has no pages. It is damaged, or only a part of the file."};
}

void show(const Document& document) {
  hostPDModel_DocAcquire(document.handle());
  host::openWindow(document.handle(), nullptr, false);
}

// In the dialog's list of revisions; none for the document as it is.
std::optional<i32> entryOfSignature(const Document& document, const std::string& file,
                                    const std::optional<std::string>& name) {
  if (!name) return std::nullopt;
  std::vector<ObjectRef> signedFields;
  // Blank fields are left out, so neither the lookup nor the message below offers a field without
  // a signature.
  for (const ObjectRef& field : document.signatureFields())
    if (integerOf(call(field, "signatureInfo").object, "status") != kSigBlank) signedFields.push_back(field);
  // The entry is one less than the revision: a signature of revision 3 is entry 2. fieldNamed
  // throws by itself when the name fits several fields.
  if (const ObjectRef field = fieldNamed(signedFields, *name))
    return integerOf(call(field, "signatureInfo").object, "revision") - 1;
  throw Failure{file + " has no signature in a field " + *name + "." +
                (signedFields.empty() ? "" : " It has them in: " + namesOf(signedFields))};
}

// The plug-in would only say that there are restrictions.
void requireCommentsToBeAllowed(const Document& document, const std::string& file) {
  if (hostPDModel_DocPermRequest(document.handle(), host::kComments, host::kCreate, nullptr) != 0)
    throw Failure{file + " allows no comments, which a consolidated report adds. Leave --consolidated out."};
}

// --- the dialog ---

// One line of the terminal, which is empty again in the end. Nothing anywhere else.
class ProgressLine {
 public:
  ProgressLine() {
    // When the error stream is redirected, clearing_ stays empty, and follow and the destructor
    // then do nothing.
    if (isatty(STDERR_FILENO)) clearing_.emplace(clear);
  }
  ~ProgressLine() {
    if (clearing_) clear();
  }

  void follow(const Element& bar, const Element& status) {
    if (!clearing_) return;
    // The i64 makes the product 64 bits wide. A value of 30 with a maximum of 40 gives 75%, and a
    // maximum of 0 shows 0% instead of dividing by it.
    const std::string line = std::to_string(bar.maximum > 0 ? i64{100} * bar.value / bar.maximum : 0) + "% " +
                             host::encode(status.text, host::Encoding::Utf8);
    if (line != shown_) std::fprintf(stderr, "\r\033[K%s", (shown_ = line).c_str());
  }

 private:
  // Uses write and not stdio because UndoAtSignal gets this function too, and stdio must not be
  // called within a signal handler. The 4 bytes are the carriage return, the escape, the bracket
  // and the K.
  static void clear() { std::ignore = write(STDERR_FILENO, "\r\033[K", 4); }

  std::optional<UndoAtSignal> clearing_;
  std::string shown_;
};

struct Choices {
  const ComparingRequest& request;
  std::optional<i32> revisionA, revisionB;

  // False when the dialog doesn't offer one of them.
  bool makeIn(IKDMDialog dialog) const {
    // An entry that isn't given counts as done and leaves the dialog's own selection. A
    // sensitivity of 0 is given, and so it is chosen.
    const auto chooseIfGiven = [&](i32 item, std::optional<i32> entry) {
      return !entry || choose(dialog, item, *entry);
    };
    // Entries 0 and 1 rely on compareInto showing a before b. The chain stops at the first item
    // that can't be set, and runDialog then doesn't press OK.
    return choose(dialog, "DocA"_item, 0) && choose(dialog, "DocB"_item, 1) &&
           chooseIfGiven("VerA"_item, revisionA) && chooseIfGiven("RevB"_item, revisionB) &&
           press(dialog, request.byText ? "Word"_item : "Page"_item) &&
           chooseIfGiven("Sens"_item, request.sensitivity) &&
           press(dialog, request.isConsolidated ? "newr"_item : "oldr"_item) &&
           (!request.withFonts || press(dialog, "WdFn"_item));
  }
};

// Finding an item takes longer than many a step of the comparison, so it is done once.
void waitForTheEnd(IKDMDialog dialog) {
  Element& items = *behind<Dialog>(dialog).top;
  if (items.findItem(kKDMOK)->isEnabled) return;  // nothing has begun, and so nothing would end
  const Element &bar = *items.findItem("pbar"_item), &status = *items.findItem("stat"_item);
  ProgressLine progress;
  while (!hasEnded(dialog) && host::passIdleTime()) progress.follow(bar, status);
}

void printAlerts() {
  const std::vector<std::string> alerts = std::exchange(host::user().alertsRead, {});
  // In an alert of nothing but blanks the search gives npos, and npos + 1 is 0, so all of it is
  // erased.
  for (std::string alert : alerts) printLine(stderr, alert.erase(alert.find_last_not_of("\r\n ") + 1));
}

host::ComparisonResult runDialog(const Choices& choices) {
  // Queued before the menu item is executed, as the dialog that this opens is answered while it
  // runs.
  dialogUser().answers[kCompareDialog].push_back([&](IKDMDialog dialog) {
    if (choices.makeIn(dialog) && press(dialog, kKDMOK)) waitForTheEnd(dialog);
    press(dialog, kKDMCancel);
  });
  host::executeItem(host::findItem(host::menubar().menus, "VERANE:CompareDocuments"));
  // The result gets its window once the dialog has gone, and may still fail then.
  host::passIdleTime();

  // Settled before printAlerts, which empties the list that is looked at here.
  const bool hasFailed = !host::user().alertsRead.empty() || !host::lastComparison();
  // A shortage throws at this point, and its words then stand in place of the alerts.
  if (hasFailed) requireResources();
  printAlerts();
  if (hasFailed) throw Failure{"The files weren't compared. There is no report."};
  return *host::lastComparison();
}

host::ComparisonResult compareInto(OutputFile& report, const ComparingRequest& request) {
  const Document a(request.a, request.a), b(request.b, request.b);
  requirePages(a, request.a);
  requirePages(b, request.b);
  const Choices choices{request, entryOfSignature(a, request.a, request.fieldA),
                        entryOfSignature(b, request.b, request.fieldB)};
  if (request.isConsolidated) requireCommentsToBeAllowed(b, request.b);
  show(a);
  show(b);
  // Alerts from opening the files must be gone before runDialog, which takes any alert for a
  // failed comparison.
  printAlerts();
  const host::ComparisonResult result = runDialog(choices);
  // Only the unfinished file is written here. compare finishes it once the inputs have proved
  // unchanged and the result is delivered.
  report.writing([&] {
    const host::OwnedPath path(host::newPath(report.unfinishedPath()));
    hostPDModel_DocSave(result.document, !request.isConsolidated, path.get(), nullptr, nullptr, nullptr);
  });
  return result;
}

}  // namespace

int compare(const ComparingRequest& request) {
  // The states of both files are taken before the session opens them, so the check at the end
  // covers all of the work.
  const InputFile fileA(request.a), fileB(request.b);
  OutputFile report(request.report, {request.a, request.b}, request.mayReplace);

  const Session session(Session::kWithUserInterface);
  const host::Purpose purpose("compare the files");
  // When the work fails, B is checked and then A, and a change in either takes the place of the
  // error.
  const host::ComparisonResult result =
      fileA.reading([&] { return fileB.reading([&] { return compareInto(report, request); }); });
  for (const InputFile* file : {&fileA, &fileB}) file->requireUnchanged();

  // In a line of blanks the search gives npos. min turns that into the line's size, so substr
  // gives an empty text instead of throwing.
  for (const std::string& line : result.lines)
    printLine(stdout, line.substr(std::min(line.find_first_not_of(' '), line.size())));
  if (result.isSame && request.byText)
    printLine(stdout, "Pictures, scans, comments and form values were not compared.");
  if (host::shortage == kErrNoLanguage) printLine(stderr, kNoLanguages);
  // Comes before finish, since its words are true only as long as the report isn't finished.
  deliverResult("There is no report.");
  report.finish({&fileA, &fileB});
  return result.isSame ? 0 : 1;
}
