// Which changes the digest of each level and of each kind of lock notices.
#include <functional>

#include "plugin/mdp/references/doc_mdp.h"
#include "plugin/mdp/references/field_mdp.h"
#include "tests/plugin/mdp/small_document.h"

namespace {

// Compares digests taken before and after an edit, to see which of six selections notice it.
// digests takes them all in a fixed order, passing each callback the client data it needs: the
// signature, or the signature with the listed fields. lock builds the dictionary that names an
// action and its fields. A second test asks the field handler directly which names a lock covers.
class Selections : public SmallDocument {
 protected:
  template <class... Names>
  CCosDict lock(Atom action, Names... names) const {
    const CCosDict dict = objects().newDict(2);
    dict.put(Action_K, objects().newName(action));
    const CCosArray fields = PICosArrayEnsure(dict, Fields_K, false);
    (fields.insert(fields.size(), objects().newString(names)), ...);
    return dict;
  }

  // Levels 1, 2 and 3; then All, Include and Exclude of the parent "group".
  std::vector<std::string> digests() const {
    CosObj signature = object(22).get(V_K);
    // Kept in a variable because the selection merely points to it, and it has to live until the
    // last digest is made.
    const auto listed = CFieldMDPHandler::PopulateSetWithCosObjs(document, lock(Include_K, "group"));
    CFieldMDPHandler::Selection selection{signature, &listed};
    return {digest(CSigRefHandler::excludeSigValProc, &signature),
            digest(CDocMDPHandler::excludeDefaultMutableProc),
            digest(CDocMDPHandler::excludeAnnotsProc),
            digest(CFieldMDPHandler::includeAllFieldsProc, &signature),
            digest(CFieldMDPHandler::includeFieldsProc, &selection),
            digest(CFieldMDPHandler::excludeFieldsProc, &selection)};
  }
};

}  // namespace

TEST_F(Selections, NoticeWhatTheyProtect) {
  const auto set = [&](u32 number, Atom key, i32 value = 77) {
    // Captures by value, since the edit runs long after set has returned. The object is looked up
    // then, in the document that is open at that time.
    return [=, this] { object(number).put(key, objects().newInteger(value)); };
  };
  const auto setBelow = [&](u32 number, Atom holder, Atom key) {
    return [=, this] { CCosDict(object(number).get(holder)).put(key, objects().newInteger(77)); };
  };
  // One place for each digest, with its letter if the digest changed and a dash if not. "1--A-E"
  // means that level 1 and the locks All and Exclude noticed it, but levels 2 and 3 and Include
  // did not.
  const struct {
    const char *what, *noticedBy;
    std::function<void()> edit;
  } cases[] = {
      {"contents", "123---", set(3, Contents_K)},
      {"title", "123---", [&] { document.setInfo("Title", "new", 3); }},
      {"attachment", "123---", set(17, F_K)},
      {"attestation", "123---", setBelow(1, Legal_K, Attestation_K)},
      {"template", "123---", [&] { object(16).remove(Contents_K); }},
      {"author of a comment", "12----", set(6, T_K)},
      {"place of a comment", "------", set(6, Rect_K)},
      {"another permission", "1-----", setBelow(1, Perms_K, UR_K)},
      {"the form's resources", "1-----", set(13, XObject_K)},
      {"spawned page", "1-----", set(4, Rotate_K)},
      {"value outside the group", "1--A-E", set(8, V_K)},
      {"value in the group, of two widgets", "1--AI-", set(10, V_K)},
      {"default value", "123A-E", set(8, DV_K)},
      {"second widget shown", "123AI-", set(12, F_K, 0)},
      {"read-only", "------", set(10, Ff_K, 1)},
      {"widget locked", "------", set(11, F_K, 0xC0)},
      {"the signature itself", "------", setBelow(22, V_K, Contents_K)},
  };
  for (const auto& one : cases) {
    std::vector<std::string> parts = everyPart();
    // Links and names would bring the spawned page into every level.
    parts[6] = "<</Subtype/Link>>";
    // Old and new text are equally long. If the parts no longer contained the old one, replace
    // would throw and not go on unnoticed.
    parts[0].replace(parts[0].find("(p)4"), 4, "(p)3");
    open(parts);
    // Set before the first digests, so that the new signature is not itself a difference; the last
    // case then edits it.
    object(22).put(V_K, objects().newDict(1));
    const std::vector<std::string> before = digests();
    one.edit();
    const std::vector<std::string> after = digests();
    std::string noticedBy;
    // Position 3 stands for All, so a change in after[3] gives A.
    for (size_t i = 0; i < after.size(); ++i) noticedBy += after[i] == before[i] ? '-' : "123AIE"[i];
    EXPECT_EQ(noticedBy, one.noticedBy) << one.what;
  }
}

TEST_F(Selections, NameTheFieldsThatAreThere) {
  open(everyPart());
  const auto locked = [&](CosObj dict) {
    miSet<CQSText> names;
    CFieldMDPHandler::GetFieldsToBeLocked(document, dict, names);
    std::u16string all;
    // Two letters are enough to tell the names apart: "grnasi" is three fields, in the order of
    // the set.
    for (const CQSText& name : names) all += name.units().substr(0, 2);
    return all;
  };
  EXPECT_EQ(locked(lock(All_K, "name")), u"grnasi");
  EXPECT_EQ(locked(lock(Include_K, "group")), u"gr");
  EXPECT_EQ(locked(lock(Include_K, "gro")), u"");
  // Near misses that sort around the right name must not hide it: "gro" comes before "group",
  // "group!" and "group." after it.
  EXPECT_EQ(locked(lock(Include_K, "group.", "group!", "group", "gro", "g")), u"gr") << "in any company";
  // Without the exact name nothing is locked, and an empty name does not stand for all fields.
  EXPECT_EQ(locked(lock(Include_K, "group.", "group!", "gro", "g", "")), u"");
  EXPECT_EQ(locked(lock(Exclude_K, "group")), u"nasi");
  // An action that is none of the three locks nothing.
  EXPECT_EQ(locked(lock(Hide_K, "name")), u"");
  EXPECT_TRUE(CFieldMDPHandler::WillFieldBeLocked(document, lock(Include_K, "sign"), text("sign")));
  // Even a lock on all fields says no for a name the document does not have.
  EXPECT_FALSE(CFieldMDPHandler::WillFieldBeLocked(document, lock(All_K, ""), text("missing")));
}
