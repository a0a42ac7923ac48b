// A document in a window, a handler that signs it, and an observer.
#pragma once

#include <optional>

#include "tests/plugin/model/fixture.h"
#include "tests/support/signing.h"

class Signing : public ModelTest {
 protected:
  void SetUp() override {
    ModelTest::SetUp();
    handler.emplace();
    listen(&heard_);
  }

  void openInWindow(const std::string& path) {
    path_ = path;
    window_ = hostTest_OpenDoc(path.c_str());
    document_ = gpMain->GetDoc(window_);
    ASSERT_TRUE(document_);
  }
  void close() { hostQuenView_DocClose(window_, 1); }

  // Draws a field on the first page and signs it.
  bool signPage() {
    CVeraneSigningWorkflow workflow(document_);
    return signPage(workflow);
  }
  bool signPage(CVeraneSigningWorkflow& workflow) { return ::signPage(document_, workflow); }
  CPDField* field(const char* name) const { return hostQuenForm_DocGetFieldByName(*document_, name); }
  CVeraneSignature* signature(const char* name) const {
    return document_->FindSigField(hostQuenForm_FieldGetCosObj(field(name)));
  }
  // The signed range is the whole file but for the digest itself.
  void expectCoversFile(const CVeraneSignature* signature) const {
    const CQSCab range = signature->GetByteRange();
    const std::string bytes = bytesOf(path_);
    const auto end = static_cast<size_t>(range.getInt32("1", 0));
    const auto next = static_cast<size_t>(range.getInt32("2", 0));
    EXPECT_EQ(range.getInt32("0", -1), 0);
    EXPECT_EQ(next + static_cast<size_t>(range.getInt32("3", 0)), bytes.size());
    ASSERT_LT(end, next);
    EXPECT_EQ(bytes.substr(end, next - end).find_first_not_of("<0123456789abcdef>"), bytes.npos);
    EXPECT_TRUE(bytes[end] == '<' && bytes[next - 1] == '>');
  }
  std::string heard() { return std::exchange(heard_, {}); }

  std::optional<TestHandler> handler;
  std::string path_, heard_;
  _t_QVDoc* window_ = nullptr;
  CVeraneDocument* document_ = nullptr;
};
