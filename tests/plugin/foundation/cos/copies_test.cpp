// Objects copied with all that they refer to, and shadows that outlive their document.
#include "host/api/view.h"
#include "host/test/driver.h"
#include "plugin/foundation/cos/cos_copy.h"
#include "plugin/foundation/cos/cos_shadow.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "tests/plugin/foundation/cos/fixture.h"

namespace {

// An indirect dictionary that refers to itself.
CCosDict putLoop(CCosDoc doc, Atom key) {
  // The loop must be indirect, since a direct dictionary can't be referred to from inside itself.
  // It comes back with both entries set and already hung under key in the root, so a later lookup
  // there finds the same object.
  const CCosDict loop = doc.newDict(2, true);
  loop.put(Parent_K, loop);
  loop.put(Title_K, doc.newString("as it was"));
  CCosDict(doc.getRoot()).put(key, loop);
  return loop;
}

std::string title(CCosDict dict) { return CCosString(dict.get(Title_K)).stringValue(); }

// Copies nothing, as with memory exhausted.
CosObj refuseToCopy(CosObj, _t_CosDoc*, HostBool) { throw HostError{kErrOutOfMemory}; }

}  // namespace

// Copies a small graph with a shared object, a null entry and two ways back to its start, and then
// checks the copy for the same shape. The second half separates sharing from copying within one
// document.
TEST_F(CosWrappers, CopyWhatRefersToItself) {
  CPrivateCosDoc from, to;
  from.create();
  to.create();
  const CCosDict source = from.newDict(4, true);
  // One indirect integer goes into Kids_K twice. The copy must hold one new integer for both
  // places, not two equal ones.
  const CCosObj shared = from.newInteger(7, true);
  const CCosStream stream = newStream(from, "data");
  stream.put(Parent_K, source);
  // The null at index 2 has to keep its place, or the stream would move from index 3 to 2.
  source.put(Kids_K, newArray(from, shared, shared, CosObj(), stream));
  source.put(Parent_K, source);
  source.put(D_K, from.newDict(1));

  // With the third argument false the source is copied even where it could be shared. The fourth
  // asks for an indirect result, which matters for a direct object such as D_K below.
  const CCosDict copy = PICosObjCopy(to, source, false, false);
  EXPECT_EQ(copy.getCosDoc(), to);
  EXPECT_TRUE(copy.isIndirect());
  EXPECT_EQ(copy.get(Parent_K), copy);
  EXPECT_FALSE(copy.get(D_K).isIndirect());
  const CCosArray kids = copy.get(Kids_K);
  ASSERT_EQ(kids.size(), 4);
  EXPECT_EQ(kids.get(0), kids.get(1));
  EXPECT_EQ(CCosInteger(kids.get(0)).value(), 7);
  EXPECT_EQ(kids.get(2), CosObj());
  EXPECT_EQ(dataOf(kids.get(3)), "data");
  EXPECT_EQ(CCosStream(kids.get(3)).get(Parent_K), copy);

  EXPECT_EQ(PICosObjCopy(to, copy, true, false), copy) << "shared where it lives";
  EXPECT_NE(PICosObjCopy(to, copy, false, false), copy);
  EXPECT_TRUE(CCosObj(PICosObjCopy(to, copy.get(D_K), true, true)).isIndirect());
  CosObjTrack track;
  const CCosArray both =
      QFCosObjCopyEx(track, to, newArray(to, kids.get(0), kids.get(3)),
                     {.shareObject = [&](CosObj object) { return object == kids.get(0); }});
  EXPECT_EQ(both.get(0), kids.get(0));
  EXPECT_NE(both.get(1), kids.get(3));

  // A chain as long as the outlines of a large book.
  CCosDict first = from.newDict(1, true);
  // Every dictionary refers to the one made before it, and first ends up as the newest. The copy
  // therefore has to follow 100,000 links, more than one nested call per link could be trusted to
  // survive on the stack.
  for (int i = 0; i < 100'000; ++i) {
    const CCosDict next = from.newDict(1, true);
    next.put(P_K, first);
    first = next;
  }
  EXPECT_EQ(CCosObj(PICosObjCopy(to, first, false, false)).getType(), kCosDict);
}

TEST_F(CosWrappers, MoveAnEntryOrLeaveIt) {
  CPrivateCosDoc from, to;
  from.create();
  to.create();
  const CCosDict source = from.getRoot(), target = to.getRoot(), child = from.newDict(1);
  // The child has no A_K of its own. Its Parent_K lets the first copy below, with the last
  // argument true, find the entry in source.
  child.put(Parent_K, source);
  source.put(A_K, newStream(from, "data"));
  source.put(B_K, newArray(from, from.newInteger(1)));
  target.put(C_K, to.newInteger(1));

  QFCosObjCopyEntry(child, A_K, target, false, true);
  EXPECT_EQ(dataOf(target.get(A_K)), "data");
  QFCosObjCopyEntry(source, C_K, target, false, false);
  EXPECT_FALSE(target.known(C_K)) << "absent in the source";
  // The fourth argument moves the entry: it leaves source once child has it, and the array stays
  // direct.
  QFCosObjCopyEntry(source, B_K, child, true, false);
  EXPECT_FALSE(source.known(B_K));
  EXPECT_EQ(CCosArray(child.get(B_K)).size(), 1);
  EXPECT_FALSE(child.get(B_K).isIndirect());
  // Source and target are the same entry here, so a move that removes the old one last would lose
  // the value.
  QFCosObjCopyEntry(child, B_K, child, true, false);
  EXPECT_EQ(CCosArray(child.get(B_K)).size(), 1) << "moved to where it was";

  target.remove(A_K);
  // Replacing a host call returns the earlier one, kept in own so that it can be put back below.
  const auto own = hostTest_Replace(hostCos_NewStream,
                                    [](_t_CosDoc*, HostBool, _t_QSStmRec*, i32, HostBool, CosObj, CosObj,
                                       i32) -> CosObj { throw HostError{kErrOutOfMemory}; });
  // A failed move passes the error on and changes neither side, while the plain copy after it
  // answers the same failure with a null object.
  EXPECT_EQ(codeOf([&] { QFCosObjCopyEntry(source, A_K, target, true, false); }), kErrOutOfMemory);
  EXPECT_EQ(PICosObjCopy(to, source, false, false), CosObj());
  hostTest_Replace(hostCos_NewStream, own);
  EXPECT_EQ(dataOf(source.get(A_K)), "data");
  EXPECT_FALSE(target.known(A_K));
}

TEST_F(CosWrappers, ShadowObjectsOfAClosedDocument) {
  CPDDoc doc = open("pdftex_form.pdf");
  const CCosDict loop = putLoop(doc.getCosDoc(), A_K);
  // Both shadows stand for one object, so after the save they must hand out one common copy.
  const CCosObjShadow shadow(loop), second(loop);
  const CCosObjShadow page(firstPage(doc));
  EXPECT_EQ(shadow.getCosObj(), loop) << "no copy yet";

  doc.save(0);
  const CCosDict saved = shadow.getCosObj();
  EXPECT_NE(saved, loop);
  EXPECT_EQ(second.getCosObj(), saved);
  // The original is changed after the save. The copy keeps the old title, which shows that it was
  // taken during the save and not at the closing.
  loop.put(Title_K, CCosDoc(loop).newString("changed"));
  doc.close();
  EXPECT_EQ(title(saved), "as it was");
  EXPECT_EQ(saved.get(Parent_K), saved);
  EXPECT_EQ(CCosDict(page.getCosObj()).get(Type_K).getType(), kCosName);

  // A shadow of a part lives and dies without touching the whole.
  { const CCosObjShadow part(saved.get(Title_K)); }
  // Idle time lets postponed cleanup run, so a copy wrongly given up with the part's shadow would
  // be gone by the check below.
  hostTest_Idle(100);
  EXPECT_EQ(title(shadow.getCosObj()), "as it was");
}

TEST_F(CosWrappers, ShadowObjectsWithoutPagesAtOnce) {
  EXPECT_EQ(CCosObjShadow(CosObj()).getCosObj(), CosObj());
  CPrivateCosDoc doc;
  doc.create();
  CCosObjShadow first(putLoop(doc, A_K));
  // Reaches the same loop through the root. Unlike the shadows of the saved document above, these
  // two end up with a copy each.
  const CCosObjShadow second(CCosDict(doc.getRoot()).get(A_K));
  doc.close();
  const CCosDict copy = first.getCosObj();
  EXPECT_EQ(title(copy), "as it was");
  EXPECT_NE(copy, second.getCosObj());

  // The new shadow must take hold of the copy before the old one lets go, or the copy would be
  // destroyed in between.
  first = CCosObjShadow(copy);
  EXPECT_EQ(first.getCosObj(), copy) << "given what it holds";
  first = {};
  EXPECT_EQ(copy.getType(), kCosNull) << "destroyed with its last shadow";
  EXPECT_EQ(title(second.getCosObj()), "as it was");
}

TEST_F(CosWrappers, LoseOnlyShadowsThatCantBeCopied) {
  CPDDoc doc = open("cairo.pdf");
  const CCosObjShadow lost(putLoop(doc.getCosDoc(), A_K));
  // Copying fails during both the save and the close. After the save the original still exists and
  // can be handed out, but after the close there is nothing left to hold.
  const auto copy = hostTest_Replace(hostCos_ObjCopy, refuseToCopy);
  doc.save(0);
  EXPECT_EQ(title(lost.getCosObj()), "as it was") << "still the object itself";
  doc.close();
  hostTest_Replace(hostCos_ObjCopy, copy);
  EXPECT_EQ(lost.getCosObj(), CosObj());

  // The copy that failed doesn't keep the private document open.
  const CosObj other = CCosObjShadow::acquireTempCosDoc()->newInteger(1);
  // The integer outlives its temporary document handle until idle time comes, and then its
  // document is closed.
  EXPECT_EQ(hostCos_ObjGetType(other), kCosInteger);
  hostTest_Idle(100);
  EXPECT_EQ(hostCos_ObjGetType(other), kCosNull);
}
