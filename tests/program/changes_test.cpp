// What `verane verify` says about the updates that follow a signature.
#include <sys/wait.h>

#include <cstdlib>
#include <sstream>

#include "tests/host/documents/fixture.h"
#include "tests/support/certificates.h"
#include "tests/support/later_updates.h"

namespace {

using namespace signed_form;

constexpr char kOnlyThen[] = "valid for revision 1 only: the document now differs from what was signed";

class Changes : public Documents {
 protected:
  struct Report {
    int status = -1;
    std::string line, below;  // of the field "signed"
  };

  Changes() {
    authority.writeCertificate(file("authority.pem"));
    // Reading the system's authorities would take most of the time.
    setenv("SSL_CERT_FILE", "/dev/null", 1);
  }

  HandMadePdf formWith(const std::string& inSignature = "", const std::string& inCatalog = "") const {
    return make([this](const std::string& bytes) { return ada.sign(bytes); }, inSignature, inCatalog);
  }

  Report verify(const std::string& bytes, const std::string& options = "--trust authority.pem") const {
    write(file("form.pdf"), bytes);
    const std::string command =
        "cd " + folder_ + " && " BUILD_FOLDER "/verane verify form.pdf >output.txt 2>errors.txt " + options;
    Report report;
    report.status = WEXITSTATUS(std::system(command.c_str()));
    std::istringstream output(bytesIn(file("output.txt")));
    while (std::getline(output, report.line) && !report.line.starts_with("signed: ")) continue;
    for (std::string line; std::getline(output, line) && line.starts_with("  ");)
      report.below += (report.below.empty() ? "" : "; ") + line.substr(2);
    return report;
  }

  const Authority authority{"Test Authority"};
  const Holder ada = authority.issue({});
};

class AfterAnOrdinarySignature : public Changes, public testing::WithParamInterface<LaterUpdates> {};

TEST_P(AfterAnOrdinarySignature, TheyAreListed) {
  const HandMadePdf form = formWith();
  for (const LaterUpdate& update : GetParam().updates) {
    SCOPED_TRACE(update.what);
    const Report report = verify(withUpdate(form, update.what));
    EXPECT_EQ(report.status, update.exitStatus) << report.line;
    EXPECT_EQ(report.below, update.lines);
    EXPECT_TRUE(report.line.starts_with("signed: valid, ") || update.verdicts[0] == '?') << report.line;
    EXPECT_EQ(report.line.ends_with(kOnlyThen), update.exitStatus == 3) << report.line;
  }
}

INSTANTIATE_TEST_SUITE_P(Updates, AfterAnOrdinarySignature, testing::ValuesIn(laterUpdates()),
                         testing::PrintToStringParamName());

}  // namespace
