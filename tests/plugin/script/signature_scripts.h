// A form for scripts to work on, and a handler that signs it.
#pragma once

#include <filesystem>
#include <fstream>

#include "host/api/forms.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"
#include "tests/plugin/script/scripts.h"
#include "tests/support/small_pdf.h"
#include "tests/support/test_handler.h"

// A copy of a file with two fields to sign and one for text.
class SignatureScripts : public PluginScripts {
 protected:
  SignatureScripts() {
    record = TestHandler::record("Test.Script");
    record.CanValidateSig = [](_t_PDDoc*, CosObj, CosObj, Atom) -> HostBool { return 1; };
    record.GetBoolProperty = [](Atom, i32) -> HostBool { return 1; };
    hostVerane_RegisterFilter(0, &record);

    folder = testing::TempDir() + "members-XXXXXX";
    if (!mkdtemp(folder.data())) std::abort();
    std::filesystem::copy_file(TEST_FILES "/form_reportlab.pdf", folder + "/form.pdf");
    open(folder + "/form.pdf");
    run("this.addField('Author', 'signature', 0, [100, 700, 400, 620]);"
        "this.addField('Reader', 'signature', 0, [100, 600, 400, 520])",
        document);
    document.save(kSaveWhole);
    reopen();
  }
  ~SignatureScripts() override {
    document.close();
    std::filesystem::remove_all(folder);
  }

  void open(const std::string& path) { document.open(CQSPathName(path.c_str()), false); }
  void reopen() {
    document.close();
    open(folder + "/form.pdf");
  }
  // With `author` and `reader` for the two fields.
  std::string script(const std::string& text, const char* type = "Console", const char* name = "Exec") {
    return run(("var author = this.getField('Author'), reader = this.getField('Reader'); " + text).c_str(),
               document, type, name);
  }

  std::string folder;
  TestHandler handler;
  _t_VeraneHandlerRec record;
  CPDDoc document;
};
