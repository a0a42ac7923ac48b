// Runs the program in a folder of the test's own, with an identity to sign as.
#pragma once

#include <sys/wait.h>

#include <cstdlib>

#include "tests/host/documents/fixture.h"
#include "tests/support/small_pdf.h"

inline constexpr char kVerane[] = BUILD_FOLDER "/verane";

class Program : public Documents {
 protected:
  struct Result {
    int status;
    std::string output, errors;
  };

  Program() {
    setenv("VERANE_PASSWORD", "secret", 1);
    setenv("XDG_CONFIG_HOME", file("settings").c_str(), 1);
    EXPECT_EQ(shell("openssl req -x509 -newkey rsa:2048 -noenc -days 2 -subj '/CN=Ada Lovelace'"
                    " -addext keyUsage=digitalSignature -keyout key.pem -out ada.pem &&"
                    " openssl pkcs12 -export -inkey key.pem -in ada.pem -out ada.p12 -passout pass:secret")
                  .status,
              0);
  }
  // Whatever a run does, a viewer's settings are none of its business.
  ~Program() override { EXPECT_FALSE(std::filesystem::exists(file("settings"))); }

  // In the test's folder.
  Result shell(const std::string& command) const {
    const int status =
        std::system(("cd " + folder_ + " && (" + command + ") >output.txt 2>errors.txt </dev/null").c_str());
    return {WEXITSTATUS(status), bytesIn(file("output.txt")), bytesIn(file("errors.txt"))};
  }
  Result verane(const std::string& words) const { return shell(std::string(kVerane) + " " + words); }
  // Many a test signs to one name again and again.
  Result sign(const std::string& words) const {
    return verane("sign " + words + " --identity ada.p12 --replace");
  }
  Result verify(const std::string& name) const {
    return verane("verify " + name + " --trust ada.pem --trust " TEST_FILES "/signed_nss.pem");
  }
  // What another program says about the last signature.
  std::string otherOpinion(const std::string& name) const {
    const std::string all = shell("pdfsig " + name).output;
    const size_t last = all.rfind("Signature #");
    return last == all.npos ? all : all.substr(last);
  }

  // By a page, behind all that is signed.
  void lengthen(const std::string& name) const {
    const Doc document = open(file(name));
    addPage(document.get(), "");
    save(document.get());
  }
  void replace(const std::string& name, const std::string& old, const std::string& replacement) const {
    std::string bytes = bytesIn(file(name));
    ASSERT_NE(bytes.find(old), bytes.npos);
    write(file(name), bytes.replace(bytes.find(old), old.size(), replacement));
  }
};

inline bool contains(const std::string& text, const std::string& part) {
  return text.find(part) != text.npos;
}
