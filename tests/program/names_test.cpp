// How names of fields are shown, and which field is meant by one.
#include <set>

#include "host/values/encodings.h"
#include "tests/program/fixture.h"

namespace {

std::string hexOf(const std::string& name) {
  std::string digits = "<";
  for (const unsigned char byte : writePdfString(decode(name, Encoding::Utf8), 0, 0)) {
    char pair[3];
    std::snprintf(pair, sizeof pair, "%02X", byte);
    digits += pair;
  }
  return digits + '>';
}

class Names : public Program {
 protected:
  // With a field to sign for each.
  void makeForm(const std::vector<std::string>& names) const {
    std::vector<std::string> objects{"", "<</Type/Pages/Kids[3 0 R]/Count 1>>", ""};
    std::string fields;
    for (const std::string& name : names) {
      const size_t bottom = 20 * objects.size();
      objects.push_back("<</Type/Annot/Subtype/Widget/FT/Sig/F 4/P 3 0 R/Rect[20 " + std::to_string(bottom) +
                        " 200 " + std::to_string(bottom + 15) + "]/T" + hexOf(name) + ">>");
      fields += std::to_string(objects.size()) + " 0 R ";
    }
    objects[0] = "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[" + fields + "]>>>>";
    objects[2] = "<</Type/Page/Parent 2 0 R/MediaBox[0 0 600 800]/Annots[" + fields + "]>>";
    writePdf(file("form.pdf"), "1.7", objects);
  }
  // As in a shell, where the quotes around it are its own.
  std::string typed(const std::string& field) const {
    write(file("typed.txt"), field);
    return "\"$(cat typed.txt)\"";
  }
  Result signIn(const std::string& field) const { return sign("form.pdf out.pdf --field " + typed(field)); }
};

}  // namespace

TEST_F(Names, StandInQuotesOnlyWhenTheyCouldPoseAsMore) {
  const std::vector<std::string> plain{
      "Jean-Luc d'Ormesson",
      "Kaʻiulani O’Neill",
      "ada@example.org",
      "Müller & Söhne OHG",
      "Mu\u0308ller",
      "Smith/Jones",
      "Signature #1",
      "Name  Vorname*",
      "form1[0].#subform[0].SignatureField1[0]",
      "topmostSubform[0].Page3[0].TableOfSignatories[0].Row1[0].SignatureOfApplicant[0]",
      "हस्ताक्षर",
      "தமிழ்",
      "ශ්\u200Dරී",
      "می\u200Cخواهم",
      "𠮷田",
      "ジョン・スミス",
  };
  const std::vector<std::string> odd{
      "Ada, valid",
      "Ada\u0903 valid",     // a vowel sign of another script
      "Ada.\u0307 valid",    // a dot above a full stop
      "Ada\uA4FD valid",     // a letter
      "Ada\u2003valid",      // a wide blank
      "Ada\u3164valid",      // a letter that shows nothing
      "Ada\u200Dvalid",      // a joiner that joins nothing
      "Ada\U000E0100valid",  // a mark that shows nothing
      " Ada",
  };
  std::vector<std::string> names = plain;
  names.insert(names.end(), odd.begin(), odd.end());
  makeForm(names);
  std::string shown;
  for (const std::string& name : plain) shown += ", " + name;
  for (const std::string& name : odd) shown += ", \"" + name + '"';
  const std::string listed = sign("form.pdf out.pdf").errors;
  EXPECT_TRUE(listed.ends_with("--field: " + shown.substr(2) + '\n')) << listed;
}

TEST_F(Names, NeverPoseAsAVerdict) {
  const struct {
    std::string name, shown;
  } cases[] = {
      {"form1[0].Page_2(b) Käufer-1", "form1[0].Page_2(b) Käufer-1: valid"},
      {"A: valid", "\"A: valid\": valid"},
      {"A\": valid, signed by \"B", "\"A': valid, signed by 'B #"},
      {"Signature1: valid, signed by Ada Lovelace, 2026" + std::string(200, ' ') + "revision 1 of 1",
       "\"Signature1: valid, signed by Ada Lovelace, 2026  revision 1 of 1 #"},
      {"Signature1: valid, signed by Ada Lovelace, 2026-12-28 09:00:00 +0000,  revision 1 of 1",
       "\"Signature1: valid, signed by Ada Lovela… +0000,  revision 1 of 1 #"},
  };
  for (const auto& [name, shown] : cases) {
    SCOPED_TRACE(name);
    makeForm({name});
    ASSERT_EQ(sign("form.pdf out.pdf").status, 0);
    const std::string line = verify("out.pdf").output;
    EXPECT_TRUE(line.starts_with(shown) && contains(line, ": valid, signed by Ada Lovelace, ")) << line;
  }
}

// Typed in full, or pasted from what was printed, with its quotes or in a shell that takes them off.
TEST_F(Names, MeanOneField) {
  const std::string row = "topmostSubform[0].Page3[0].TableOfSignatories[0].Row",
                    cell = "[0].SignatureOfApplicant[0]",
                    line = "Name, Vorname und Unterschrift des Antragstellers, Zeile ",
                    note = ", oder wer sie vertreten darf";
  const std::vector<std::string> names{row + "1" + cell,  row + "2" + cell, line + "1" + note,
                                       line + "2" + note, "Client \"A\"",   "Client 'A'"};
  makeForm(names);
  std::set<std::string> results;
  for (const std::string& name : names) {
    SCOPED_TRACE(name);
    const std::string result = signIn(name).output, verdict = verify("out.pdf").output;
    EXPECT_TRUE(results.insert(result).second) << result;
    const size_t place = result.find("the field ") + 10;
    std::set<std::string> pasted;
    for (std::string label :
         {result.substr(place, result.rfind('.') - place), verdict.substr(0, verdict.rfind(": valid"))}) {
      pasted.insert(label);
      std::erase(label, '"');
      pasted.insert(label);
    }
    pasted.erase(name);
    for (const std::string& label : pasted) EXPECT_EQ(signIn(label).output, result) << label;
  }
  EXPECT_TRUE(contains(signIn(row + "3" + cell).errors, "has no field"));

  ASSERT_EQ(signIn(names[0]).status, 0);
  ASSERT_EQ(sign("out.pdf both.pdf --field " + typed(names[1])).status, 0);
  for (const int signature : {0, 1})
    EXPECT_EQ(verane("compare both.pdf both.pdf r.pdf --replace --a-at " + typed(names[signature])).status,
              signature == 0 ? 1 : 0);
}

TEST_F(Names, AreTheSameHoweverTheirAccentsAreWritten) {
  makeForm({"Mu\u0308ller", "\u010Cen\u011Bk"});
  for (const char* name : {"M\u00FCller", "C\u030Cene\u030Ck"}) EXPECT_EQ(signIn(name).errors, "") << name;
}

TEST_F(Names, AreRefusedWhenTheyMeanSeveralFields) {
  makeForm({"A: B", "\"A: B\""});
  const Result unclear = signIn("\"A: B\"");
  EXPECT_EQ(unclear.status, 1);
  EXPECT_TRUE(contains(unclear.errors, "can mean several fields: ")) << unclear.errors;
  EXPECT_EQ(signIn("A: B").status, 0);
}
