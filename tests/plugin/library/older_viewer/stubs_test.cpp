// Current calls on a host that has only the older entries of the viewer, and its calls on their way back.
#include <gtest/gtest.h>

#include <vector>

#include "host/test/driver.h"
#include "plugin/library/older_viewer/handlers.h"
#include "plugin/library/older_viewer/page_view_procedures.h"
#include "plugin/library/older_viewer/stubs.h"
#include "plugin/library/older_viewer/windows.h"
#include "tests/plugin/foundation/files/folder.h"

namespace {

// The replaced host entries and the test's own handlers both write here what reached them, in call
// order, and the tests compare the whole list. Several tests only append, so they need it to be
// empty when they begin.
std::vector<i32> heard;

// Works for the 16-bit and the 32-bit rectangle alike; the 16-bit sides widen with their sign, so
// both kinds can be compared as the same four numbers.
std::vector<i32> sidesOf(const auto& rect) { return {rect.left, rect.top, rect.right, rect.bottom}; }

TEST(OlderViewer, GetsCoordinatesThatFitAndNoCallForOthers) {
  hostTest_Replace(hostQuenView_PageViewScrollToRectOld,
                   [](_t_QVPageView*, const oldQVRect* rect, u16, u16, i16 margin) {
                     heard = sidesOf(*rect);
                     heard.push_back(margin);
                   });
  // The first case holds the outermost values of 16 bits, -32768 and 32767, in the sides and in
  // the margin. The others go one beyond, to 32768 or -32769, in a single place. An empty list
  // means that the host must not be called at all.
  const struct {
    QVRect rect;
    i32 margin;
    std::vector<i32> heard;
  } cases[] = {{{-32768, -1, 32767, 0}, -32768, {-32768, -1, 32767, 0, -32768}},
               {{0, 0, 32768, 0}, 0, {}},
               {{0, 0, 0, -32769}, 0, {}},
               {{0, 0, 0, 0}, 32768, {}}};
  for (const auto& one : cases) {
    // Without this a refused call would still show the numbers of the case before it.
    heard.clear();
    EXPECT_EQ(codeOf([&] { QVPageViewScrollToRectCompatStub(nullptr, &one.rect, 0, 0, one.margin); }),
              one.heard.empty() ? kErrBadParameter : 0);
    EXPECT_EQ(heard, one.heard);
  }
}

TEST(OlderViewer, AnswersAreWidenedWithTheirSign) {
  // The answer is put together from the arguments, so one result shows both directions: x, y and
  // the right side of the start go in narrowed and come back widened, and the fixed -1 would turn
  // into 65535 if its sign were lost.
  hostTest_Replace(hostQuenView_PageViewDragRectSnappedOld,
                   [](_t_QVPageView*, i16 x, i16 y, const oldQVRect* start, oldQVRect* out, std::intptr_t,
                      const oldQVRect* limit, std::intptr_t, u16) {
                     *out = {x, y, start->right, -1};
                     return std::intptr_t{limit ? 1 : 2};
                   });
  const QVRect start{0, 0, 30, 0};
  QVRect dragged;
  // The null limit has to arrive as null, which the replacement answers with 2; a pointer to a
  // converted empty rectangle would give 1.
  EXPECT_EQ(QVPageViewDragRectSnappedCompatStub(nullptr, -5, 6, &start, &dragged, 0, nullptr, 0, 0), 2);
  EXPECT_EQ(sidesOf(dragged), (std::vector{-5, 6, 30, -1}));

  hostTest_Replace(hostQuenView_PageViewGetMousePositionOld,
                   [](_t_QVPageView*, i16* x, i16* y) { *x = -1, *y = 7; });
  // The point goes in and out. Swapping shows that the stub passes the caller's values on and then
  // writes both back: (-1, 7) from the mouse position becomes (7, -1).
  hostTest_Replace(hostQuenView_PageViewSnapPointOld,
                   [](_t_QVPageView*, i16* x, i16* y, u8) { std::swap(*x, *y); });
  i32 x = 0, y = 0;
  QVPageViewGetMousePositionCompatStub(nullptr, &x, &y);
  QVPageViewSnapPointCompatStub(nullptr, &x, &y, 0);
  EXPECT_EQ(std::pair(x, y), std::pair(7, -1));
}

TEST(OlderViewer, RecordsAndTitlesGoThereAndBack) {
  // Static because the replacements capture nothing, and because what one host call leaves here is
  // read by a later one.
  static _t_oldQVDocViewDef kept;
  static std::string title;
  hostTest_Replace(hostQuenView_DocOpenFromPDDocWithParamsOld,
                   [](_t_PDDoc*, const char* given, _t_oldQVDocOpenParams* params) -> _t_QVDoc* {
                     title = given;
                     // Copied by value, since the record behind the pointer need not outlive the
                     // call.
                     kept = *params->viewDef;
                     heard = sidesOf(params->frame);
                     return nullptr;
                   });
  hostTest_Replace(hostQuenView_DocGetViewDefOld, [](_t_QVDoc*, _t_oldQVDocViewDef* out) { *out = kept; });
  hostTest_Replace(hostQuenView_WindowGetTitleOld,
                   [](_t_QVWindow*, char* out, i32 size) { title.copy(out, size - 1); });

  // The fields all differ, so two that were mixed up on the way would show.
  _t_QVDocViewDef view{.a = 1, .d = 2, .x = -3, .y = 4, .h = 5, .p = 6, .rect = {-7, 8, 9, 10}};
  const _t_QVDocOpenParams params{.frame = {1, 2, 3, -4}, .hasViewDef = 1, .viewDef = &view};
  QVDocOpenFromPDDocWithParamsCompatStub(nullptr, text("Café"), &params);
  EXPECT_EQ(heard, (std::vector{1, 2, 3, -4}));

  // Filled with other values first. The x of 1 << 20 is far outside 16 bits and must simply be
  // overwritten, whereas the size is the caller's own and must still be 12 afterwards.
  _t_QVDocViewDef back{.size = 12, .x = 1 << 20, .rect = {}};
  QVDocGetViewDefCompatStub(nullptr, &back);
  EXPECT_EQ(std::tuple(back.size, back.a, back.d, back.x, back.y, back.h, back.p),
            std::tuple(12u, 1, 2, -3, 4, 5, 6));
  EXPECT_EQ(sidesOf(back.rect), sidesOf(view.rect));
  const CQSText read = text("other");
  QVWindowGetTitleCompatStub(nullptr, read);
  EXPECT_EQ(utf8(read), "Café");

  // In these cases bit 0x8000 ends up as the opposite of bit 0x8: 0 gains it, 0x8008 loses it, and
  // 0x8 stays as it is. The stub changes the flags in the caller's own record.
  for (const auto& [given, passed] : {std::pair(0x8u, 0x8u), {0, 0x8000}, {0x8008, 0x8}}) {
    QVDocPrintParams printing{.flags = given};
    QVDocPrintPagesWithParamsCompatStub(nullptr, &printing);
    EXPECT_EQ(printing.flags, passed);
  }
}

HostBool takesNegativeClicks(_t_QVPageView*, i32 x, i32, i32, i32, void*) {
  heard.push_back(x);
  return x < 0;
}
// Leaves the list while it is being called, so the walk through the handlers must survive a
// removal. It answers 7 rather than 1 to show that the value is handed on unchanged.
HostBool takesAnyClick(_t_QVPageView*, i32, i32 y, i32, i32, void*) {
  heard.push_back(y);
  QVAppUnregisterForPageViewClicksCompatStub(takesAnyClick);
  return 7;
}

TEST(OlderViewer, AsksTheNewestForClicksFirstAndLetsThemLeave) {
  static Callback<u16(_t_QVPageView*, i16, i16, i32, i32, void*)> click;
  // Two handlers are registered below, but the host may be given the adaptor only once; a second
  // registration would find it already set.
  hostTest_Replace(hostQuenView_RegisterForPageViewClicksOld, [](decltype(click) adaptor, void*) {
    EXPECT_FALSE(click);
    click = adaptor;
  });
  hostTest_Replace(hostQuenView_UnregisterForPageViewClicksOld, [](AnyCallback) { click = nullptr; });
  QVAppRegisterForPageViewClicksCompatStub(takesAnyClick, nullptr);
  QVAppRegisterForPageViewClicksCompatStub(takesNegativeClicks, nullptr);

  // At -1 the newest handler accepts and the older one hears nothing. At 2 it declines, the older
  // one hears y = 20, answers 7 and leaves. At 3 nobody is left to accept, so the answer is 0.
  EXPECT_EQ(click(nullptr, -1, 10, 0, 1, nullptr), 1);
  EXPECT_EQ(click(nullptr, 2, 20, 0, 1, nullptr), 7);
  EXPECT_EQ(click(nullptr, 3, 30, 0, 1, nullptr), 0);
  EXPECT_EQ(heard, (std::vector{-1, 2, 20, 3}));
  // With the last handler gone, the adaptor itself must be taken back from the host.
  QVAppUnregisterForPageViewClicksCompatStub(takesNegativeClicks);
  EXPECT_FALSE(click);
}

TEST(OlderViewer, ReachesTheCurrentProceduresOfHandlers) {
  ToolRec tool;
  tool.doClick = [](ToolRec*, _t_QVPageView*, i32 x, i32 y, i32, i32) -> HostBool {
    return x == -1 && y == 2;
  };
  QVAppRegisterToolCompatStub(&tool);
  EXPECT_TRUE(tool.doClickOld(&tool, nullptr, -1, 2, 0, 1));
  // A procedure that the tool does not have stays null in its older form too, so the host can tell
  // that it is absent.
  EXPECT_FALSE(tool.adjustCursorOld);

  _t_AnnotHandlerRec handler;
  // The handler's answer of 40000 does not fit 16 bits, so the older procedure must report an
  // error instead of a truncated side.
  handler.getViewBBox = [](_t_AnnotHandlerRec*, CosObj, _t_QVPageView*, QVRect* out) { out->right = 40000; };
  QVAppRegisterAnnotHandlerCompatStub(&handler);
  oldQVRect box;
  EXPECT_EQ(codeOf([&] { handler.getViewBBoxOld(&handler, {}, nullptr, &box); }), kErrBadParameter);

  static SelectionServerRec server;
  server.getRect = [](_t_QVDoc*, i32 page, QVRect* out, void*) -> HostBool { return out->top = page; };
  // The older getRect is handed a document but no server, so the server has to be found through
  // the document's selection type, which these two replacements supply.
  hostTest_Replace(hostQuenView_DocGetSelectionType, [](_t_QVDoc*) { return Atom{}; });
  hostTest_Replace(hostQuenView_GetSelectionServerByType, [](Atom) { return &server; });
  QVDocRegisterSelectionServerCompatStub(&server);
  // The size given to the host stops just before getRect, so the members from there on lie outside
  // the record as announced.
  EXPECT_EQ(server.size, offsetof(SelectionServerRec, getRect));
  EXPECT_TRUE(server.getRectOld(nullptr, 3, &box, nullptr));
  EXPECT_EQ(box.top, 3);
}

TEST(OlderViewer, TellsWindowsApartAlsoWhileTheyAreMade) {
  static std::vector<oldQVWindowHandler*> handlers;
  static constexpr auto window = [](std::intptr_t number) { return reinterpret_cast<_t_QVWindow*>(number); };
  // Clicks the new window before its address has been returned, when the stub cannot yet have
  // learnt it from the result, and clicks the previous window in between. Each click must still
  // reach the handler of its own window.
  hostTest_Replace(hostQuenView_WindowNewOld, [](std::intptr_t number, std::intptr_t,
                                                 oldQVWindowHandler* handler, std::intptr_t) {
    handlers.push_back(handler);
    // The window before it is clicked meanwhile.
    if (const auto other = static_cast<i16>(number - 1))
      handlers[other - 1]->mouseDown(window(other), static_cast<i16>(100 * other), 0, nullptr);
    handler->mouseDown(window(number), static_cast<i16>(number), 0, nullptr);
    return window(number);
  });
  QVWindowHandler plus;
  plus.mouseDown = [](_t_QVWindow*, i32 x, i32, void*) { heard.push_back(x); };
  plus.willBeResized = [](_t_QVWindow*, QVRect* rect) -> HostBool { return (rect->left = -9) > 0; };
  QVWindowHandler minus;
  minus.mouseDown = [](_t_QVWindow*, i32 x, i32, void*) { heard.push_back(-x); };
  QVWindowNewCompatStub(1, 0, &plus, 0);
  QVWindowNewCompatStub(2, 0, &plus, 0);
  QVWindowNewCompatStub(3, 0, &minus, 0);
  // The second window first causes 100 for the first one, then its own 2. The third causes 200 and
  // then -3, because its handler negates. The exchange also empties the list for the next step.
  EXPECT_EQ(std::exchange(heard, {}), (std::vector{1, 100, 2, 200, -3}));
  for (const i16 number : {1, 2, 3}) handlers[number - 1]->mouseDown(window(number), 10 * number, 0, nullptr);
  EXPECT_EQ(std::exchange(heard, {}), (std::vector{10, 20, -30}));

  QVWindowHandler opening;
  opening.mouseDown = [](_t_QVWindow*, i32 x, i32, void*) {
    heard.push_back(1000 + x);
    QVWindowHandler inner;
    inner.mouseDown = [](_t_QVWindow*, i32 innerX, i32, void*) { heard.push_back(innerX); };
    // Only the click at 4 opens a window. Making window 5 clicks window 4 again at 400, and
    // without this condition that click would open yet another one, without end.
    if (x == 4) QVWindowNewCompatStub(5, 0, &inner, 0);
  };
  QVWindowNewCompatStub(4, 0, &opening, 0);
  EXPECT_EQ(std::exchange(heard, {}), (std::vector{-300, 1004, 1400, 5}));
  // The first one is closed, and the host gives its address to another.
  QVWindowNewCompatStub(1, 0, &minus, 0);
  handlers.back()->mouseDown(window(1), 10, 0, nullptr);
  EXPECT_EQ(heard, (std::vector{-1, -10}));

  oldQVRect proposed;
  // Window 9 was never made, so no handler stands behind it and the answer is true. Window 2
  // reaches the real procedure, which sets left to -9 and answers false.
  EXPECT_TRUE(handlers[0]->willBeResized(window(9), &proposed));
  EXPECT_FALSE(handlers[1]->willBeResized(window(2), &proposed));
  EXPECT_EQ(proposed.left, -9);
  EXPECT_FALSE(handlers[2]->willBeResized);
}

}  // namespace
