// What signature dictionaries say, and lists of signatures in their orders.
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/model/signature/signature_clone.h"
#include "plugin/model/signature/signature_list.h"
#include "tests/plugin/model/workflow/fixture.h"

namespace {

class Lists : public Workflows {
 protected:
  // A field that is signed up to this end, or for 0 unsigned.
  std::unique_ptr<CVeraneSignature> field(i32 end, const char* time = nullptr) {
    const CCosDoc objects = hostPDModel_DocGetCosDoc(*document);
    const CCosDict made = objects.newDict(3, true), value = objects.newDict(3);
    made.put(FT_K, objects.newName(Sig_K));
    if (end) {
      value.put(Contents_K, objects.newString("signed"));
      // Two pieces with a gap of 10 bytes between them that end at the given place: 300 gives 0,
      // 150, 160, 140, and 160 + 140 is 300. Below 19 the last length would be negative.
      value.put(ByteRange_K, range({0, end / 2, end / 2 + 10, end - end / 2 - 10}));
      if (time) value.put(M_K, objects.newString(time));
      made.put(V_K, value);
    }
    return std::make_unique<CVeraneSignature>(document, made, CosObj());
  }
  CosObj range(std::initializer_list<i32> numbers) const {
    const CCosDoc objects = hostPDModel_DocGetCosDoc(*document);
    const CCosArray array = objects.newArray(4);
    for (const i32 number : numbers) array.insert(array.size(), objects.newInteger(number));
    return array;
  }
  // Walks the list in the given order and writes where each signed part ends, with 0 for an
  // unsigned field.
  static std::string ends(const CVeraneSignatureList& list,
                          CVeraneSignatureList::VeraneSortType order = CVeraneSignatureList::kListOrder) {
    std::string ends;
    for (i32 i = 0; i < list.Size(); ++i) {
      CVeraneSignatureFieldValue* value = list.GetSig(i, order)->GetSignatureValue();
      ends += std::to_string(value ? value->GetEOF() : 0) + " ";
    }
    return ends;
  }

  CVeraneDocument* document = open(write("page.pdf"));
};

}  // namespace

TEST_F(Lists, KeepSignaturesInTheOrderOfTheirRevisions) {
  CVeraneSignatureList list;
  EXPECT_EQ(list.GetSigIndex(field(100).get()), -1);
  // Add returns the place that the signature got: 100 goes before 300, 200 between them, and an
  // unsigned field before them all.
  EXPECT_EQ(list.Add(field(300, "D:20240103")), 0);
  EXPECT_EQ(list.Add(field(100, "D:20240109")), 0);
  EXPECT_EQ(list.Add(field(200)), 1);
  EXPECT_EQ(list.Add(field(0)), 0);
  EXPECT_EQ(ends(list), "0 100 200 300 ");
  // By time, the unsigned field is still first, then 200, which has no time, then 3 January and 9
  // January.
  EXPECT_EQ(ends(list, CVeraneSignatureList::kBySigningTime), "0 200 300 100 ");
  EXPECT_EQ(list.GetSig(4), nullptr);
  EXPECT_EQ(list.GetSig(-1), nullptr);

  CVeraneSignature* unsignedOne = list.GetSig(0);
  EXPECT_EQ(list.FindField(unsignedOne->GetField()), unsignedOne);
  EXPECT_EQ(list.FindField({}), nullptr);
  // One past the last of four stands for a field that isn't listed, whereas the empty list above
  // answered -1.
  EXPECT_EQ(list.GetSigIndex(field(200).get()), 4) << "another field";

  // Signs the field behind the list's back. Its cached value has to be dropped before the list is
  // told, or it would be sorted by the old one.
  CCosDict(unsignedOne->GetField()).put(V_K, CCosDict(field(250)->GetField()).get(V_K));
  unsignedOne->ResetCachedData();
  list.SigDidChange(unsignedOne);
  EXPECT_EQ(ends(list), "100 200 250 300 ");
  // Neither 200 nor 250 has a time, so they come first and in the order of their ends.
  EXPECT_EQ(list.GetSigIndex(unsignedOne, CVeraneSignatureList::kBySigningTime), 1);

  // The match goes by field and not by address. The result shares ownership, which keeps the
  // signature alive for the checks below.
  const std::shared_ptr<CVeraneSignature> removed = list.Remove(unsignedOne->Clone().get());
  EXPECT_EQ(removed.get(), unsignedOne) << "its clone names it too";
  EXPECT_FALSE(list.HasSig(unsignedOne));
  EXPECT_EQ(list.Remove(unsignedOne), nullptr);

  // Two that have no field yet aren't the same.
  const CSmartPDPage page(hostPDModel_DocAcquirePage(*document, 0));
  // Both have an empty field object, so comparing fields alone would take one for the other.
  auto first = std::make_unique<CVeraneSignature>(document, page, _t_QSFixedRect{});
  const CVeraneSignature second(document, page, {});
  list.Add(std::move(first));
  EXPECT_FALSE(list.HasSig(&second));
}

TEST_F(Lists, OfClonesFollowTheirSources) {
  CVeraneSignatureList list;
  // Two unsigned fields tie, and the list sorts the others: place 2 holds the one that ends at
  // 100.
  for (const i32 end : {0, 0, 200, 100}) list.Add(field(end));
  const CVeraneSignatureList clones = list.Clone();
  for (i32 i = 0; i < 4; ++i) EXPECT_EQ(clones.GetSig(i)->GetField(), list.GetSig(i)->GetField());

  CVeraneSignature* source = list.GetSig(2);
  // A clone of a clone, which must still reach the first source.
  const std::unique_ptr<CVeraneSignature> clone = clones.GetSig(2)->Clone();
  EXPECT_EQ(clone->GetSignatureValue(), source->GetSignatureValue());
  EXPECT_EQ(clone->GetLowestByte(), 0);
  CCosDict(source->GetField()).remove(V_K);
  // Only the source is reset, and the clone has to notice.
  source->ResetCachedData();
  EXPECT_FALSE(clone->IsSigned());

  // Lends its address as a marker that is compared and not followed. A panel item set on a clone
  // stays with the clone.
  int item;
  clone->SetPanelItem(reinterpret_cast<CVeranePanelSigItem*>(&item));
  EXPECT_EQ(source->GetPanelItem(), nullptr);
}

TEST_F(Lists, OfByteRangesEndWhereTheLastOneDoes) {
  // The pieces may come in either order, since the highest end counts. A start without a length is
  // ignored, so 0, 100, 200 gives 100. Nothing at all, three pieces or a negative number give -1.
  // The last sum is 4000000000, more than 32 bits with a sign can hold.
  const struct {
    std::initializer_list<i32> range;
    i64 end;
  } cases[] = {{{0, 100, 200, 50}, 250},
               {{200, 50, 0, 100}, 250},
               {{0, 100}, 100},
               {{0, 100, 200}, 100},
               {{}, -1},
               {{0, 100, 200, 50, 300, 10}, -1},
               {{0, 100, -5, 50}, -1},
               {{0, 100, 200, -50}, -1},
               {{2000000000, 2000000000}, 4000000000}};
  for (const auto& each : cases) EXPECT_EQ(GetSigEOFFromByteRangeArray(range(each.range)), each.end);

  // No document gives -1. An offset that is not exactly the end of a revision gives 0, even 5
  // bytes before it.
  EXPECT_EQ(iGetRevisionNumFromEOF(nullptr, 100), -1);
  EXPECT_EQ(iGetRevisionNumFromEOF(document, document->GetEOF()), 1);
  EXPECT_EQ(iGetRevisionNumFromEOF(document, document->GetEOF() - 5), 0);
  EXPECT_EQ(iGetRevisionNumFromEOF(document, 0), 0);
}
