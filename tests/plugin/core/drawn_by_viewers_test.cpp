// What viewers draw themselves, and where they differ.
#include "plugin/core/drawn_by_viewers.h"

#include "tests/support/one_page.h"

namespace {

class DrawnByViewers : public OnePage {
 protected:
  // A letter for each question that is answered with yes.
  static std::string answersFor(CosObj annotation) {
    return std::string(isDrawnByViewers(annotation) ? "v" : "") +
           (isDrawnBySomeViewers(annotation) ? "s" : "") + (lacksCurrentAppearance(annotation) ? "c" : "");
  }
  CosObj newLook() const { return objects().newStream(CQSStm(std::string_view("0 0 9 9 re f"))); }
  CCosDict appearancesOf(CosObj annotation) const { return PICosDictEnsure(annotation, AP_K); }
};

LAZY_ATOM(Yes, "Yes")

constexpr _t_QSFixedRect kPlace = rectOf(100, 700, 150, 750);

}  // namespace

TEST_F(DrawnByViewers, GoesByTheStateOfABox) {
  const CCosDict box = addField("box", Btn_K, kPlace);
  EXPECT_EQ(answersFor(box), "vsc");
  const CCosDict states = PICosDictEnsure(appearancesOf(box), N_K);
  states.put(Yes_K, newLook());
  EXPECT_EQ(answersFor(box), "sc") << "without a state";
  box.put(AS_K, objects().newName(Off_K));
  EXPECT_EQ(answersFor(box), "c") << "not ticked";
  box.put(AS_K, objects().newName(Yes_K));
  EXPECT_EQ(answersFor(box), "");
}

TEST_F(DrawnByViewers, CountsOutdatedFieldsButNoComments) {
  const CCosDict field = addField("field", Tx_K, kPlace), comment = addAnnotation(Square_K, kPlace);
  for (const CosObj annotation : {field, comment}) appearancesOf(annotation).put(N_K, newLook());
  EXPECT_EQ(answersFor(field) + answersFor(comment), "");
  CCosDict(catalog().get(QuenForm_K)).put(NeedAppearances_K, objects().newBoolean(true));
  EXPECT_EQ(answersFor(field), "vsc");
  EXPECT_EQ(answersFor(comment), "");
}
