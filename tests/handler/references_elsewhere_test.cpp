// Certifications and locks that other programs made: without digests, and in objects of their own.
#include <functional>

#include "handler/host_values.h"
#include "host/api/coretool.h"
#include "tests/support/made_elsewhere.h"
#include "tests/support/with_identity.h"

namespace {

const std::string kCertifies = "/Type/SigRef/TransformMethod/DocMDP", kLocks = "/TransformMethod/FieldMDP";

class ReferencesElsewhere : public WithIdentity {
 protected:
  // Objects 6 and 7 are the fields "locked" and "free"; the others follow from 8.
  void make(const std::string& references, std::vector<std::string> others = {},
            const std::string& form = "") {
    others.insert(others.begin(), {"<</FT/Tx/T(locked)/V(1)>>", "<</FT/Tx/T(free)/V(1)>>"});
    const bool certifies = (references + others.back()).find("DocMDP") != std::string::npos;
    const MoreEntries more{certifies ? "/Perms<</DocMDP 5 0 R>>" : "", "/Reference " + references, form,
                           "6 0 R 7 0 R", others};
    const auto sign = [&](const std::string& bytes) { return holder.sign(bytes); };
    close();
    write(file = path("made.pdf"), makeSigned("adbe.pkcs7.detached", everythingElse, sign, more));
    open(file);
  }
  i32 status() const { return verify(field("made")); }
  i32 statusAfter(const std::function<void()>& change) {
    change();
    hostPDModel_DocSave(document, 0, nullptr, nullptr, nullptr, nullptr);
    open(file);
    return status();
  }

  _t_CosDoc* objects() const { return hostPDModel_DocGetCosDoc(document); }
  CosObj object(u32 number) const { return hostCoreTool_CosDocGetObjByID(objects(), number); }
  std::function<void()> put(u32 number, const char* key, i32 value) const {
    return [=, this] { hostCos_DictPut(object(number), atom(key), hostCos_NewInteger(objects(), 0, value)); };
  }
  std::function<void()> putText(u32 number, const char* key) const {
    return
        [=, this] { hostCos_DictPut(object(number), atom(key), hostCos_NewString(objects(), 0, "new", 3)); };
  }
  std::function<void()> empty(u32 array) const {
    return [=, this] { hostCos_ArrayRemoveNth(object(array), 0); };
  }

  const Holder holder = authority.issue({});
};

}  // namespace

TEST_F(ReferencesElsewhere, HoldUntilTheyAreSwapped) {
  const struct {
    std::string references;
    std::string other;
    std::function<void()> swap;
  } cases[] = {
      {"[<<" + kCertifies + "/TransformParams 8 0 R>>]", "<</P 2/V/1.2>>", put(8, "P", 0)},
      {"[<<" + kCertifies + "/DigestMethod/SHA256/TransformParams 8 0 R>>]", "<</P 2/V/9.9>>",
       put(8, "P", 3)},
      {"[8 0 R]", "<<" + kCertifies + ">>", put(8, "TransformMethod", 0)},
      {"8 0 R", "[<<" + kCertifies + "/Data 1 0 R>>]", empty(8)},
      {"[<</TransformMethod/UR3>><<" + kLocks + "/TransformParams<</Action/Include/Fields 8 0 R/P 1>>>>]",
       "[(locked)]", empty(8)},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.references);
    make(one.references, {one.other});
    EXPECT_EQ(status(), kSigValid);
    EXPECT_EQ(statusAfter(one.swap), kSigInvalid);
  }
}

TEST_F(ReferencesElsewhere, AreNeverValidWhenNobodyCanTell) {
  make("[<<" + kLocks + "/TransformParams<</Action/Some>>>>]");
  EXPECT_EQ(status(), kSigNotValidated);

  for (const std::string& reference : {kCertifies, kLocks + "/TransformParams<</Action/All>>"}) {
    make("[<<" + reference + ">>]", {}, "/XFA[]");
    EXPECT_EQ(status(), kSigValid);
    EXPECT_EQ(statusAfter(putText(7, "V")), kSigNotValidated);
    hostVerane_DoProperties(window, field("made"));
    EXPECT_NE(logged().find("XFA form"), std::string::npos) << logged();
  }
}
