/*
 * Checks how pages and their annotations are counted, found, inserted, deleted, copied and
 * resolved through inheritance. The fixtures start from a new document, and many tests reshape its
 * page tree or dictionaries directly through the Cos calls, then ask the page calls what they make
 * of it. A second fixture adds one page and a listener for annotation events. Where the order of
 * events matters, handlers write lines into a Listener and the test compares the whole list.
 * Expected page numbers count from 0 and follow the tree as it stands at the moment of the call.
 */
#include <utility>

#include "host/documents/annotations.h"
#include "tests/host/documents/fixture.h"

namespace {

struct Pages : Documents {
  Pages() : doc(hostPDModel_DocCreate()), cos(hostPDModel_DocGetCosDoc(doc.get())) {}

  CosObj number(i32 value) { return hostCos_NewInteger(cos, 0, value); }
  // Looks the page up anew on each call, so the same index may give another dictionary after a
  // change. The page handle is released on return; the dictionary is used without it.
  CosObj dictOf(i32 index) { return hostPDModel_PageGetCosObj(page(doc.get(), index).get()); }

  // Must stay declared before cos, which is taken from it.
  Doc doc;
  _t_CosDoc* cos;
};

// A tree made by hand: a node with inherited entries, one way back up and a page that stands there twice.
TEST_F(Pages, InheritAndComeInTreeOrder) {
  for (int i = 0; i < 3; ++i) addPage(doc.get(), "");
  // Taken before the tree is rebuilt, because afterwards the same indexes lead to other pages.
  const CosObj first = dictOf(0), second = dictOf(1), third = dictOf(2);
  const CosObj root = hostCos_DictGet(first, "Parent"_name), kids = hostCos_DictGet(root, "Kids"_name);
  const CosObj node = hostCos_NewDict(cos, 1, 4), nodeKids = hostCos_NewArray(cos, 0, 3);
  hostCos_DictPut(node, "Type"_name, newName(doc.get(), "Pages"_name));
  hostCos_DictPut(node, "Kids"_name, nodeKids);
  hostCos_DictPut(node, "Parent"_name, root);
  // Both entries need tidying when they are inherited: -90 has to read as 270, and the crop box
  // has left and right swapped and reaches above the page.
  hostCos_DictPut(node, "Rotate"_name, number(-90));
  hostCos_DictPut(node, "CropBox"_name, newRect(cos, box(150, 20, 10, 300)));
  hostCos_ArrayPut(nodeKids, 0, second);
  // The way back up: a walk that followed it would never end, so it must count as no page at all.
  hostCos_ArrayPut(nodeKids, 1, root);
  hostCos_ArrayPut(nodeKids, 2, second);
  // Inherited entries are looked up through Parent, so the page has to name the node and not the
  // root.
  hostCos_DictPut(second, "Parent"_name, node);
  // Replaces the second page in the root. The order is now first, second, second, third: four
  // pages, with the third at index 3.
  hostCos_ArrayPut(kids, 1, node);

  ASSERT_EQ(hostPDModel_DocGetNumPages(doc.get()), 4);
  EXPECT_EQ(dictOf(1), second);
  EXPECT_EQ(dictOf(2), second);
  // A page that stands in the tree twice answers with its first place.
  EXPECT_EQ(hostPDModel_PageNumFromCosObj(second), 1);
  EXPECT_EQ(hostPDModel_PageNumFromCosObj(third), 3);
  // A node of the tree is no page, and neither is a null object.
  EXPECT_EQ(hostPDModel_PageNumFromCosObj(node), -1);
  EXPECT_EQ(hostPDModel_PageNumFromCosObj({}), -1);
  const Page turned = page(doc.get(), 1);
  EXPECT_EQ(hostPDModel_PageGetRotation(turned.get()), 270);
  _t_QSFixedRect crop;
  hostPDModel_PageGetCropBox(turned.get(), &crop);
  // Left and right are put in order and the top of 300 is cut to the media box at 200.
  EXPECT_EQ(crop, box(10, 20, 150, 200));

  // Index 2 is the second entry of the repeated page. Removing the first one instead would leave
  // the node's Kids as root, second, and the last check below would fail.
  hostPDModel_DocDeletePages(doc.get(), 2, 2, nullptr, nullptr);
  EXPECT_EQ(hostPDModel_PageNumFromCosObj(second), 1);
  EXPECT_EQ(hostPDModel_PageNumFromCosObj(third), 2);
  EXPECT_EQ(hostCos_ArrayGet(nodeKids, 1), root);
}

// Nobody waits for the whole tree who only wants one page of it.
TEST_F(Pages, StayInOrderWhenTheTreeChangesWhileItIsRead) {
  for (int i = 0; i < 60; ++i) addPage(doc.get(), "");
  // Saved and opened again, so that the tree is read from a file and not known from its making.
  saveAs(doc.get(), file("many.pdf"));
  const Doc many = open(file("many.pdf"));
  // Page 40 is asked for before anything needs the number of pages or a later page.
  const CosObj wanted = hostPDModel_PageGetCosObj(page(many.get(), 40).get());
  const CosObj kids = hostCos_DictGet(hostCos_DictGet(wanted, "Parent"_name), "Kids"_name);
  // Fetched while the array still has 60 entries; after the two removals this page is at 57.
  const CosObj last = hostCos_ArrayGet(kids, 59);
  // Changes the array behind the back of the page calls. Entry 10 stands before the wanted page,
  // which moves from 40 to 39.
  hostCos_ArrayRemove(kids, hostCos_ArrayGet(kids, 10));
  EXPECT_EQ(hostPDModel_PageNumFromCosObj(wanted), 39);
  // Entry 50 stands behind the wanted page, whose number stays the same.
  hostCos_ArrayRemove(kids, hostCos_ArrayGet(kids, 50));
  EXPECT_EQ(hostPDModel_PageNumFromCosObj(wanted), 39);
  EXPECT_EQ(hostPDModel_PageNumFromCosObj(last), 57);
  // Nothing here touches the tree's Count entry, yet the number of pages has to follow the array.
  EXPECT_EQ(hostPDModel_DocGetNumPages(many.get()), 58);
}

TEST_F(Pages, MapTheirSpaceToThePageAsDisplayed) {
  // The page is 100 by 300 and doesn't start at 0, so the matrix has to take off the origin as
  // well as turn. At 90 degrees clockwise the displayed page is 300 by 100: the point 5 right and
  // 7 up goes to x = 7 and y = 100 - 5 = 95.
  const Page only = addPage(doc.get(), "", box(10, 20, 110, 320));
  // Where the lower left corner of the page goes, and a point 5 to its right and 7 above it.
  const struct {
    i32 rotation;
    double cornerX, cornerY, pointX, pointY;
  } cases[] = {{0, 0, 0, 5, 7}, {90, 0, 100, 7, 95}, {180, 100, 300, 95, 293}, {270, 300, 0, 293, 5}};
  for (const auto& expected : cases) {
    // Changed in the dictionary while the page handle stays open, so the handle must not answer
    // with an earlier rotation.
    hostCos_DictPut(dictOf(0), "Rotate"_name, number(expected.rotation));
    _t_QSFixedMatrix matrix;
    hostPDModel_PageGetDefaultMatrix(only.get(), &matrix);
    const auto map = [&](double x, double y) {
      const _t_QSFixedPoint from{points(x), points(y)};
      _t_QSFixedPoint to;
      hostQuenSupport_FixedMatrixTransformPoint(&to, &matrix, &from);
      // Whole points are exact in fixed point and in double, so the results can be compared
      // without a tolerance.
      return std::pair(to.h / 65536.0, to.v / 65536.0);
    };
    EXPECT_EQ(map(10, 20), std::pair(expected.cornerX, expected.cornerY)) << expected.rotation;
    EXPECT_EQ(map(15, 27), std::pair(expected.pointX, expected.pointY)) << expected.rotation;
  }
}

TEST_F(Pages, AreCreatedAndDeletedWhereAsked) {
  // Receivers get no captures, just the data pointer; the unary plus makes a plain function
  // pointer of each lambda.
  Listener events;
  events.listen(
      kNotifyPagesInserted, +[](_t_PDDoc*, i32 after, _t_PDDoc*, i32 first, i32 last, i32, void* data) {
        Listener::note(data, "inserted after " + std::to_string(after) + ": " + std::to_string(first) + "-" +
                                 std::to_string(last));
      });
  events.listen(
      kNotifyPagesDidDelete, +[](_t_PDDoc*, i32 first, i32 last, i32, void* data) {
        Listener::note(data, "deleted " + std::to_string(first) + "-" + std::to_string(last));
      });
  // Releases the handle at once; the page itself stays. The width serves as the page's name, so it
  // has to be a single digit for the joined string to be readable.
  const auto create = [&](i32 after, double width) {
    hostPDModel_PageRelease(hostPDModel_DocCreatePage(doc.get(), after, box(0, 0, width, 10)));
  };
  // -2 means behind the last page, -1 before the first, and another number behind that page. The
  // order grows as 1, 12, 312, 3412.
  create(-2, 1);
  create(-2, 2);
  create(-1, 3);
  create(0, 4);
  const auto widths = [&] {
    std::string all;
    for (i32 i = 0; i < hostPDModel_DocGetNumPages(doc.get()); ++i) {
      _t_QSFixedRect media;
      hostPDModel_PageGetMediaBox(page(doc.get(), i).get(), &media);
      all += std::to_string(media.right / 0x10000);
    }
    return all;
  };
  EXPECT_EQ(widths(), "3412");
  // Held across the deletion: the handle stays usable, but its page number becomes -1.
  const Page gone = page(doc.get(), 1);
  // Both ends are included, so the pages of width 4 and 1 go.
  hostPDModel_DocDeletePages(doc.get(), 1, 2, nullptr, nullptr);
  EXPECT_EQ(widths(), "32");
  EXPECT_EQ(hostPDModel_PageGetNumber(gone.get()), -1);
  EXPECT_EQ(hostCos_IntegerValue(hostCos_DictGet(hostCos_DictGet(dictOf(0), "Parent"_name), "Count"_name)),
            2);
  EXPECT_EQ(codeOf([&] { hostPDModel_DocAcquirePage(doc.get(), 2); }), kErrBadParameter);
  // The events give the place that was worked out, not the -2 that was asked for: appending to one
  // page reads as after 0.
  EXPECT_EQ(events.lines, (Lines{"inserted after -1: 0-0", "inserted after 0: 1-1", "inserted after -1: 0-0",
                                 "inserted after 0: 1-1", "deleted 1-2"}));
}

// Whoever hears of it may delete another one first.
TEST_F(Pages, AreDeletedWhereTheyStandByThen) {
  for (int i = 0; i < 6; ++i) addPage(doc.get(), "");
  Listener first;
  // Deletes the first page from within the deletion of another. The inner call reports index 0,
  // which the condition leaves alone, so this doesn't go on for ever.
  first.listen(
      kNotifyPagesWillDelete, +[](_t_PDDoc* changed, i32 index, i32, void*) {
        if (index > 0) hostPDModel_DocDeletePages(changed, 0, 0, nullptr, nullptr);
      });
  // Pages 2 and 3 are deleted by the test and page 0 by the receiver, which leaves 1, 4 and 5.
  const std::vector kept{dictOf(1), dictOf(4)};
  hostPDModel_DocDeletePages(doc.get(), 2, 3, nullptr, nullptr);
  EXPECT_EQ(std::vector({dictOf(0), dictOf(1)}), kept);
  // The receiver removes the first page again, so the page meant by index 2 is at 1 when its turn
  // comes.
  hostPDModel_DocDeletePages(doc.get(), 2, 2, nullptr, nullptr);  // the last one
  ASSERT_EQ(hostPDModel_DocGetNumPages(doc.get()), 1);
  EXPECT_EQ(dictOf(0), kept[1]);
}

// A page with a comment and its popup, a link to another page, a text field and a signature field.
TEST_F(Pages, AreCopiedWithWhatTheyShowAndNothingElse) {
  const Page shown = addPage(doc.get(), "1 0 0 rg 0 0 50 50 re f");
  const Page other = addPage(doc.get(), "0 1 0 rg 0 0 50 50 re f");
  // Set on the parent, so the copy has to bring along a rotation that its page dictionary doesn't
  // hold.
  hostCos_DictPut(hostCos_DictGet(dictOf(0), "Parent"_name), "Rotate"_name, number(90));
  const _t_QSFixedRect rect = box(100, 100, 110, 110);
  const auto annotate = [&](Atom subtype) {
    return hostPDModel_PageCreateAnnot(shown.get(), -2, subtype, &rect);
  };
  const CosObj comment = annotate("Text"_name), popup = annotate("Popup"_name), link = annotate("Link"_name);
  hostCos_DictPut(comment, "Popup"_name, popup);
  hostCos_DictPut(popup, "Parent"_name, comment);
  // A destination on the page that isn't copied.
  const CosObj target = hostCos_NewArray(cos, 0, 2);
  hostCos_ArrayPut(target, 0, hostPDModel_PageGetCosObj(other.get()));
  hostCos_ArrayPut(target, 1, newName(doc.get(), "Fit"_name));
  hostCos_DictPut(link, "Dest"_name, target);
  // The field and its widget share one dictionary, so the field's entries sit right in the
  // annotation.
  const auto field = [&](Atom type) {
    const CosObj widget = annotate("Widget"_name);
    hostCos_DictPut(widget, "FT"_name, newName(doc.get(), type));
    hostCos_DictPut(widget, "T"_name, hostCos_NewString(cos, 0, "name", 4));
    return widget;
  };
  fillAppearance(doc.get(), field("Tx"_name), "0 0 1 rg");
  field("Sig"_name);

  Doc report(hostPDModel_DocCreate());
  addPage(report.get(), "");
  // Takes one page from index 0 and puts it behind the page that is already there, which makes it
  // page 1.
  hostPDModel_DocInsertPages(report.get(), -2, doc.get(), 0, 1, 0, nullptr, nullptr, nullptr, nullptr);
  saveAs(report.get(), file("report.pdf"));
  // The new document is opened before the assignment closes the old one. The checks below then see
  // what was really written to the file.
  report = open(file("report.pdf"));

  ASSERT_EQ(hostPDModel_DocGetNumPages(report.get()), 2);
  const Page copy = page(report.get(), 1);
  EXPECT_EQ(hostPDModel_PageGetRotation(copy.get()), 90);
  // Five annotations were made; the signature field stays behind.
  ASSERT_EQ(hostPDModel_PageGetAnnotCount(copy.get()), 4);
  const auto annot = [&](i32 index) { return hostPDModel_PageGetAnnot(copy.get(), index); };
  // References among the copied objects have to lead to the copies, in both directions between
  // comment and popup.
  EXPECT_EQ(hostCos_DictGet(annot(0), "P"_name), hostPDModel_PageGetCosObj(copy.get()));
  EXPECT_EQ(hostCos_DictGet(annot(0), "Popup"_name), annot(1));
  EXPECT_EQ(hostCos_DictGet(annot(1), "Parent"_name), annot(0));
  // The linked page wasn't copied, so its place in the destination is null.
  EXPECT_EQ(hostCos_ObjGetType(hostCos_ArrayGet(hostCos_DictGet(annot(2), "Dest"_name), 0)), kCosNull);
  // The text field keeps its look but is no longer a field.
  EXPECT_FALSE(hostCos_DictKnown(annot(3), "FT"_name));
  const Picture picture(copy.get(), box(0, 0, 200, 200));
  // The picture is in unrotated page space, although the page is turned. Rows count from the top:
  // the red square fills rows 150 to 199 and the blue widget, at 100 to 110, rows 90 to 99.
  EXPECT_EQ(picture.at(25, 175), kRed);
  EXPECT_EQ(picture.at(105, 95), kBlue);
}

TEST_F(Pages, GetResourcesOfTheirOwnBeforeTheyChange) {
  const Page first = addPage(doc.get(), ""), second = addPage(doc.get(), "");
  // Copied before the page loses its own entry. Both pages then inherit this one dictionary from
  // their parent.
  const CosObj shared = hostCos_ObjCopy(hostCos_DictGet(dictOf(0), "Resources"_name), cos, 0);
  hostCos_DictPut(hostCos_DictGet(dictOf(0), "Parent"_name), "Resources"_name, shared);
  hostCos_DictRemove(dictOf(0), "Resources"_name);
  hostCos_DictRemove(dictOf(1), "Resources"_name);
  hostPDModel_PageAddResource(first.get(), "Font"_name, "F3"_name, hostCos_NewDict(cos, 1, 1));
  const CosObj own = hostCos_DictGet(hostCos_DictGet(dictOf(0), "Resources"_name), "Font"_name);
  // The page's own resources start with what it inherited, and the new font must not show up in
  // the shared dictionary.
  EXPECT_TRUE(hostCos_DictKnown(own, "F1"_name));
  EXPECT_TRUE(hostCos_DictKnown(own, "F3"_name));
  EXPECT_FALSE(hostCos_DictKnown(hostCos_DictGet(shared, "Font"_name), "F3"_name));
}

// Leaves before and behind a node that leads back to the root.
TEST_F(Pages, HaveNameTreesThatEnd) {
  // Builds a node from one-letter names, each with its character code as the value. Inserting at
  // 0x7FFFFFFF appends, and empty lists leave out their entry.
  const auto node = [&](Lines names, std::vector<CosObj> kids) {
    const CosObj made = hostCos_NewDict(cos, 1, 2), pairs = hostCos_NewArray(cos, 0, 2);
    for (const std::string& name : names) {
      hostCos_ArrayInsert(pairs, 0x7FFFFFFF, hostCos_NewString(cos, 0, name.data(), 1));
      hostCos_ArrayInsert(pairs, 0x7FFFFFFF, number(name[0]));
    }
    if (!names.empty()) hostCos_DictPut(made, "Names"_name, pairs);
    const CosObj array = hostCos_NewArray(cos, 0, 2);
    for (const CosObj kid : kids) hostCos_ArrayInsert(array, 0x7FFFFFFF, kid);
    if (!kids.empty()) hostCos_DictPut(made, "Kids"_name, array);
    return made;
  };
  const CosObj inner = node({}, {node({"b", "c"}, {})}),
               root = node({}, {node({"a"}, {}), inner, node({"d"}, {})});
  // Puts the root in front of the leaf with b and c, so the walk meets the loop before it has seen
  // them.
  hostCos_ArrayInsert(hostCos_DictGet(inner, "Kids"_name), 0, root);
  // The catalog has no Names entry yet.
  EXPECT_FALSE(hostPDModel_NameTreeIsValid(hostPDModel_DocGetNameTree(doc.get(), "Templates"_name)));
  const CosObj names = hostCos_NewDict(cos, 0, 1);
  hostCos_DictPut(names, "Templates"_name, root);
  hostCos_DictPut(hostCos_DocGetRoot(cos), "Names"_name, names);

  const CosObj tree = hostPDModel_DocGetNameTree(doc.get(), "Templates"_name);
  std::string seen;
  const auto collect = [](CosObj key, CosObj value, void* data) -> HostBool {
    const char name = hostCos_StringValue(key, nullptr)[0];
    EXPECT_EQ(hostCos_IntegerValue(value), name);
    *static_cast<std::string*>(data) += name;
    // Returning 0 stops the walk, and the enumeration then reports false itself; d is never
    // reached.
    return name != 'c';
  };
  EXPECT_FALSE(hostPDModel_NameTreeEnum(tree, collect, &seen));
  EXPECT_EQ(seen, "abc");
  // Takes out the inner node. The string isn't cleared, so the full walk adds "ad" to "abc".
  hostCos_ArrayRemoveNth(hostCos_DictGet(root, "Kids"_name), 1);
  EXPECT_TRUE(hostPDModel_NameTreeEnum(tree, collect, &seen));
  EXPECT_EQ(seen, "abcad");
}

// --- annotations

struct Annotations : Pages {
  Annotations() : only(addPage(doc.get(), "")) {
    events.listen(
        kNotifyAnnotAdded, +[](_t_PDPage*, CosObj, i32, void* data) { Listener::note(data, "added"); });
    events.listen(
        kNotifyAnnotWillRemove, +[](_t_PDPage*, i32 index, void* data) {
          Listener::note(data, "removing " + std::to_string(index));
        });
    events.listen(
        kNotifyAnnotDidRemove, +[](_t_PDPage*, i32 index, i32, void* data) {
          Listener::note(data, "removed " + std::to_string(index));
        });
    events.listen(
        kNotifyAnnotDidChange, +[](CosObj, Atom key, i32 error, void* data) {
          Listener::note(data,
                         std::string("changed ") + hostCore_AtomGetString(key) + " " + std::to_string(error));
        });
  }
  // Appends by default, and -1 puts the annotation first.
  CosObj create(Atom subtype, i32 after = -2) {
    const _t_QSFixedRect rect = box(1, 2, 3, 4);
    return hostPDModel_PageCreateAnnot(only.get(), after, subtype, &rect);
  }

  Page only;
  // Declared last, so its handlers are removed before the page is released and the document
  // closes.
  Listener events;
};

TEST_F(Annotations, AreFoundWhereTheyWereMade) {
  // The second annotation is made in front of the first, so the first moves to index 1.
  const CosObj last = create("Square"_name), first = create("Text"_name, -1);
  EXPECT_EQ(hostPDModel_PageGetAnnotIndex(only.get(), first), 0);
  EXPECT_EQ(hostPDModel_PageGetAnnotIndex(only.get(), last), 1);
  EXPECT_EQ(hostPDModel_AnnotGetSubtype(last), "Square"_name);
  const _t_QSFixedRect moved = box(5, 6, 7, 8);
  hostPDModel_AnnotSetRect(last, &moved);
  _t_QSFixedRect rect;
  hostPDModel_AnnotGetRect(last, &rect);
  EXPECT_EQ(rect, moved);
  EXPECT_EQ(events.lines, (Lines{"added", "added", "changed Rect 0"}));

  hostCos_DictPut(last, "T"_name, hostCos_NewString(cos, 0, "Author", 6));
  // Filled with ones so that written zeros can be told apart. With a size of 4 the call returns 4
  // and puts two zero bytes behind the text, so a buffer needs two bytes more than the size it is
  // given.
  char author[6] = {1, 1, 1, 1, 1, 1};
  EXPECT_EQ(hostPDModel_AnnotGetTextProperty(last, author, 4), 4);
  EXPECT_EQ(std::string(author, 6), std::string("Auth\0\0", 6));
}

// Two widgets of one field in a container, and a field that is its own widget.
TEST_F(Annotations, TakeTheirFieldsAlongWhenTheyGo) {
  const auto dict = [&] { return hostCos_NewDict(cos, 1, 4); };
  const CosObj form = dict(), fields = hostCos_NewArray(cos, 0, 2), container = dict(), field = dict();
  // Links both ways, since a field is reached downwards through Kids and a widget finds its field
  // through Parent.
  const auto own = [&](CosObj parent, std::vector<CosObj> kids) {
    const CosObj array = hostCos_NewArray(cos, 0, 2);
    for (const CosObj kid : kids) {
      hostCos_ArrayInsert(array, 0x7FFFFFFF, kid);
      hostCos_DictPut(kid, "Parent"_name, parent);
    }
    hostCos_DictPut(parent, "Kids"_name, array);
  };
  const CosObj one = create("Widget"_name), two = create("Widget"_name), single = create("Widget"_name);
  own(field, {one, two});
  own(container, {field});
  hostCos_ArrayPut(fields, 0, container);
  hostCos_ArrayPut(fields, 1, single);
  hostCos_DictPut(form, "Fields"_name, fields);
  hostCos_DictPut(hostCos_DocGetRoot(cos), "QuenForm"_name, form);
  // The replacement hook is a lambda without captures, so it reaches the list through a static
  // pointer.
  static Lines* lines;
  lines = &events.lines;
  // Drops the three "added" lines from the widgets made above.
  lines->clear();
  // Stands in for the installed hook, which is kept to be put back at the end.
  const auto formsLayer =
      std::exchange(widgetWillBeRemoved, [](_t_PDDoc*, CosObj) { lines->push_back("field"); });

  // The field still has its other widget, so it stays, and so does the container.
  hostPDModel_PageRemoveAnnot(only.get(), 0);
  EXPECT_EQ(hostCos_ArrayLength(hostCos_DictGet(field, "Kids"_name)), 1);
  EXPECT_EQ(hostCos_ArrayLength(fields), 2);
  // With its last widget the field goes, and with its last field the container, which leaves the
  // single field at index 0.
  hostPDModel_PageRemoveAnnot(only.get(), 0);
  ASSERT_EQ(hostCos_ArrayLength(fields), 1);
  EXPECT_EQ(hostCos_ArrayGet(fields, 0), single);
  // The hook runs between the two notifications.
  EXPECT_EQ(*lines, (Lines{"removing 0", "field", "removed 0", "removing 0", "field", "removed 0"}));

  // Deleting the page has to clear up its widgets' fields as well, though no annotation is removed
  // by name.
  hostPDModel_DocDeletePages(doc.get(), 0, 0, nullptr, nullptr);
  EXPECT_EQ(hostCos_ArrayLength(fields), 0);
  EXPECT_EQ(lines->back(), "field");
  widgetWillBeRemoved = formsLayer;
}

}  // namespace
