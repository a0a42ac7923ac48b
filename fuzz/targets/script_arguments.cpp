// Scripts of documents call the plug-in's members with whatever they like. The bytes say which members, and
// choose the arguments.
#include "fuzz/signed_document.h"
#include "host/api/cos.h"
#include "host/api/view.h"
#include "host/test/driver.h"
#include "host/test/script_driver.h"
#include "tests/signing/made_elsewhere.h"

namespace {

constexpr const char* kCalls[] = {"made.signatureInfo",  "made.signatureValidate", "made.signatureSign",
                                  "blank.signatureSign", "blank.signatureInfo",    "blank.signatureValidate",
                                  "doc.addField",        "doc.addAnnot",           "doc.getAnnot",
                                  "data.signatureSign",  "data.signatureValidate", "data.signatureClear"};

// What callers may name, and what they put there.
constexpr const char* kKeys[] = {
    "oSig", "oInfo",  "cDIPath",    "bUI",         "cLegalAttest", "nUI",      "cUISignTitle",
    "name", "uiName", "oSecHdlr",   "bAltSecHdlr", "reason",       "location", "contactInfo",
    "date", "mdp",    "appearance", "password",    "type",         "page",     "rect",
    "0",    "length", "toString",   "valueOf",     "__proto__"};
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
                                   "'Kelvo.TRKLite'",
                                   "'allowNone'",
                                   "'defaultAndComments'",
                                   "'/tmp/x.pdf'",
                                   "'signature'",
                                   "'Square'",
                                   "'\\ud800'",
                                   "new Date(0)",
                                   "new Date(NaN)",
                                   "new Date(8.64e15)",
                                   "doc",
                                   "made",
                                   "blank",
                                   "data",
                                   "this",
                                   "function() { throw 1; }",
                                   "/x/",
                                   "new Array(1000)",
                                   "'x'.repeat(70000)"};

class Script {
 public:
  explicit Script(std::string_view bytes) : bytes_(bytes) {}

  std::string next() {
    std::string call = std::string(pick(kCalls)) + "(";
    for (int left = byte() % 5; left > 0; --left) call += value(0) + (left > 1 ? "," : "");
    return call + ")";
  }
  bool atEnd() const { return bytes_.empty(); }

 private:
  u8 byte() {
    if (bytes_.empty()) return 0;
    const u8 first = static_cast<u8>(bytes_.front());
    bytes_.remove_prefix(1);
    return first;
  }
  template <size_t size>
  const char* pick(const char* const (&choices)[size]) {
    return choices[byte() % size];
  }
  std::string characters() {
    std::string quoted = "'";
    for (int left = byte() % 32; left > 0; --left) {
      char code[8];
      std::snprintf(code, sizeof code, "\\x%02x", byte());
      quoted += code;
    }
    return quoted + "'";
  }
  std::string value(int level) {
    enum { kObject, kArray, kGetter, kString, kKinds = 10 };
    const int kind = level < 4 ? byte() % kKinds : kString + 1;
    std::string list;
    switch (kind) {
      case kObject:
        for (int left = byte() % 5; left > 0; --left)
          list += "'" + std::string(pick(kKeys)) + "':" + value(level + 1) + ",";
        return "{" + list + "}";
      case kArray:
        for (int left = byte() % 5; left > 0; --left) list += value(level + 1) + ",";
        return "[" + list + "]";
      case kGetter:
        return "{get '" + std::string(pick(kKeys)) + "'() { return " + value(level + 1) + "; }}";
      case kString:
        return characters();
      default:
        return pick(kValues);
    }
  }

  std::string_view bytes_;
};

_t_QVDoc* openForm() {
  static const Folder folder;
  static const std::string file =
      makeSigned("adbe.pkcs7.detached", everythingElse, [](const std::string&) { return "no signature"; });
  return hostTest_OpenDoc(folder.write("form.pdf", file).c_str());
}

}  // namespace

int LLVMFuzzerTestOneInput(const u8* data, size_t size) {
  startPlugins();
  _t_QVDoc* const window = openForm();
  _t_PDDoc* const document = hostQuenView_DocGetPDDoc(window);
  _t_CosDoc* const fdf = hostCos_DocCreate(0);
  hostTest_SetGlobal("data", hostTest_MakeFDF(fdf));
  const auto run = [&](const std::string& text) {
    if (std::getenv("SHOW")) std::fprintf(stderr, "%s\n", text.c_str());
    hostTest_RunScript("Console", "Exec", document, text.c_str(), nullptr);
  };
  run("doc = this; made = this.getField('made'); blank = this.addField('blank', 'signature', 0, [0, 0, 9, "
      "9]);");
  Script script(text(data, size));
  for (int calls = 0; calls < 4 && !script.atEnd(); ++calls) run(script.next());
  run("doc = made = blank = data = null;");
  hostQuenView_DocClose(window, 1);
  hostCos_DocClose(fdf);
  hostTest_CollectGarbage();
  return 0;
}
