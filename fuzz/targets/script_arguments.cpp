// Scripts of documents do with the plug-in's objects whatever they like. The bytes say what they call and
// replace, and choose the arguments, whose getters and functions do the same in the middle of a call.
#include <utility>

#include "fuzz/signed_document.h"
#include "host/api/cos.h"
#include "host/api/script.h"
#include "host/api/view.h"
#include "host/test/driver.h"
#include "host/test/script_driver.h"
#include "tests/support/made_elsewhere.h"

namespace {

constexpr const char* kObjects[] = {"made",
                                    "blank",
                                    "data",
                                    "info",
                                    "doc",
                                    "Date.prototype",
                                    "Array.prototype",
                                    "Object.prototype",
                                    "String.prototype"};
constexpr const char* kMethods[] = {"made.signatureInfo",
                                    "made.signatureValidate",
                                    "made.signatureSign",
                                    "blank.signatureSign",
                                    "blank.signatureInfo",
                                    "blank.signatureValidate",
                                    "data.signatureSign",
                                    "data.signatureValidate",
                                    "data.signatureClear",
                                    "doc.addField",
                                    "doc.removeField",
                                    "doc.getField",
                                    "doc.addAnnot",
                                    "doc.getAnnot",
                                    "blank.signatureSetSeedValue",
                                    "blank.signatureGetSeedValue",
                                    "made.signatureSetSeedValue",
                                    "made.signatureGetModifications",
                                    "blank.setLock",
                                    "blank.getLock",
                                    "doc.flattenPages",
                                    "doc.getLegalWarnings"};

// What callers may name, in the arguments themselves and in the objects among them.
constexpr const char* kArguments[] = {
    "oSig",         "oInfo",  "cDIPath",   "bUI",     "cLegalAttest", "nUI",       "cUISignTitle",
    "cUISelectMsg", "filter", "subFilter", "version", "reasons",      "mdp",       "legalAttestations",
    "flags",        "action", "fields",    "nStart",  "nEnd",         "nNonPrint", "bExecute"};
constexpr const char* kProperties[] = {
    "name",           "uiName",    "oSecHdlr",  "bAltSecHdlr", "reason",      "location", "contactInfo",
    "date",           "mdp",       "type",      "page",        "rect",        "quads",    "gestures",
    "point",          "popupRect", "contents",  "title",       "strokeColor", "width",    "borderEffectStyle",
    "textFont",       "textSize",  "alignment", "noteIcon",    "APCosObj",    "0",        "length",
    "toString",       "valueOf",   "__proto__", "constructor", "getFullYear", "getMonth", "getTimezoneOffset",
    "setMilliseconds"};
constexpr const char* kValues[] = {"undefined",
                                   "null",
                                   "true",
                                   "false",
                                   "0",
                                   "-1",
                                   "1e308",
                                   "NaN",
                                   "Infinity",
                                   "2147483648",
                                   "-0.5",
                                   "''",
                                   "'made'",
                                   "'blank'",
                                   "'signature'",
                                   "'Kelvo.TRKLite'",
                                   "'allowNone'",
                                   "'defaultAndComments'",
                                   "'Square'",
                                   "'Highlight'",
                                   "'Ink'",
                                   "'FreeText'",
                                   "'\\ud800'",
                                   "'x'.repeat(70000)",
                                   "path",
                                   "new Date(0)",
                                   "new Date(NaN)",
                                   "new Date(8.64e15)",
                                   "new String('made')",
                                   "/x/",
                                   "new Array(1000)",
                                   "[0, 0, 9, 9]",
                                   "[1, 2, 3, 4, 5, 6, 7, 8]",
                                   "{length: 4294967295}",
                                   "{name: 'Kelvo.TRKLite', uiName: ''}",
                                   "doc",
                                   "made",
                                   "blank",
                                   "data",
                                   "info",
                                   "this",
                                   "'All'",
                                   "'Include'",
                                   "['made', 'blank']"};

// What was replaced is put back after each round: the engine stays.
constexpr const char kStart[] =
    "var replaced = [], define = Object.defineProperty, describe = Object.getOwnPropertyDescriptor;"
    "var text = JSON.stringify;"
    "function replace(object, key, value) {"
    "  replaced[replaced.length] = [object, key, describe(object, key)];"
    "  define(object, key, {value: value, configurable: true, writable: true});"
    "}"
    "function putBack() {"
    "  for (var i = replaced.length - 1; i >= 0; --i) {"
    "    var old = replaced[i];"
    "    if (old[2]) define(old[0], old[1], old[2]); else delete old[0][old[1]];"
    "  }"
    "  replaced = []; doc = made = blank = data = info = null;"
    "}";

class Script {
 public:
  explicit Script(std::string_view bytes) : bytes_(bytes) {}

  std::string next() {
    action(0);
    return "info = " + std::exchange(text_, "") + "; text(info)";
  }
  bool atEnd() const { return bytes_.empty(); }
  // Few events may sign.
  const char* event() { return byte() % 4 ? "Console" : "Doc"; }

 private:
  enum { kDeepest = 5 };

  u8 byte() {
    if (bytes_.empty()) return 0;
    const u8 first = static_cast<u8>(bytes_.front());
    bytes_.remove_prefix(1);
    return first;
  }
  template <size_t size>
  void pick(const char* const (&choices)[size]) {
    text_ += choices[byte() % size];
  }
  template <class Write>
  void list(int most, Write write) {
    for (int left = byte() % (most + 1); left > 0; --left) {
      write();
      text_ += ",";
    }
  }

  void action(int level) {
    enum { kReplace, kCallOnAnother, kNamedArguments, kKinds = 8 };
    const int kind = byte() % kKinds;
    if (kind == kReplace) return replacement(level);
    pick(kMethods);
    text_ += kind == kCallOnAnother ? ".call(" : "(";
    if (kind == kCallOnAnother) {
      pick(kObjects);
      text_ += ",";
    }
    if (kind <= kNamedArguments + 2) {
      object(level, kArguments);
    } else {
      list(4, [&] { value(level); });
      text_ += "null";
    }
    text_ += ")";
  }
  void replacement(int level) {
    text_ += "replace(";
    pick(kObjects);
    text_ += ",'";
    pick(kProperties);
    text_ += "',";
    value(level);
    text_ += ")";
  }

  // Some of its entries run a script when they are read.
  template <size_t size>
  void object(int level, const char* const (&keys)[size]) {
    text_ += "{";
    list(5, [&] {
      const bool isGetter = byte() % 4 == 0;
      text_ += isGetter ? "get '" : "'";
      pick(keys);
      text_ += isGetter ? "'()" : "':";
      isGetter ? body(level + 1) : value(level + 1);
    });
    text_ += "}";
  }
  void body(int level) {
    text_ += "{";
    if (level < kDeepest) action(level + 1);
    text_ += "; return ";
    value(level);
    text_ += ";}";
  }
  // Without a slash: whoever signs says where the file is to go.
  void characters() {
    text_ += "'";
    for (int left = byte() % 32; left > 0; --left) {
      const u8 character = byte();
      char code[8];
      std::snprintf(code, sizeof code, "\\x%02x", character == '/' ? 0 : character);
      text_ += code;
    }
    text_ += "'";
  }
  void value(int level) {
    enum { kObject, kArray, kFunction, kString, kKinds = 10 };
    switch (level < kDeepest ? byte() % kKinds : kKinds) {
      case kObject:
        return object(level, kProperties);
      case kArray:
        text_ += "[";
        list(4, [&] { value(level + 1); });
        text_ += "]";
        return;
      case kFunction:
        text_ += "function()";
        return body(level + 1);
      case kString:
        return characters();
      default:
        return pick(kValues);
    }
  }

  std::string text_;
  std::string_view bytes_;
};

const Folder& folder() {
  static const Folder made;
  return made;
}

// With SHOW in the environment one sees what a file of bytes stands for.
void run(const char* event, _t_PDDoc* document, const std::string& text) {
  const bool isShown = std::getenv("SHOW");
  if (isShown) std::fprintf(stderr, "%s: %s\n", event, text.c_str());
  std::string result = "error of the host";
  succeeds(
      [&] { hostTest_RunScript(event, event[0] == 'D' ? "Open" : "Exec", document, text.c_str(), &result); });
  if (isShown) std::fprintf(stderr, "  %s\n", result.c_str());
}

void start() {
  startPlugins();
  static const bool isStarted = [] {
    std::filesystem::current_path(folder().path("."));
    makeSigner(folder());
    run("Console", nullptr, kStart);
    run("Console", nullptr, "var path = '" + folder().path("copy.pdf") + "';");
    return true;
  }();
  std::ignore = isStarted;
}

}  // namespace

int LLVMFuzzerTestOneInput(const u8* data, size_t size) {
  start();
  static const std::string file =
      makeSigned("adbe.pkcs7.detached", everythingElse, [](const std::string&) { return "no signature"; });
  _t_QVDoc* const window = hostTest_OpenDoc(folder().write("form.pdf", file).c_str());
  _t_PDDoc* const document = hostQuenView_DocGetPDDoc(window);
  _t_CosDoc* const fdf = hostCos_DocCreate(0);
  _s_JVObjectRec* const forms = hostTest_MakeFDF(fdf);
  hostTest_SetGlobal("data", forms);
  hostJV_ObjectDestroy(forms);
  run("Console", document,
      "doc = this; made = this.getField('made'); info = made.signatureInfo();"
      "blank = this.addField('blank', 'signature', 0, [0, 0, 9, 9]);");
  Script script(text(data, size));
  for (int calls = 0; calls < 4 && !script.atEnd(); ++calls) {
    const char* const event = script.event();
    run(event, document, script.next());
  }
  run("Console", document, "putBack()");
  examineSignatures(window);
  hostQuenView_DocClose(window, 1);
  hostCos_DocClose(fdf);
  hostTest_CollectGarbage();
  return 0;
}
