// The order in which everybody hears of a document's life, on a real file.
#include <gtest/gtest.h>

#include <filesystem>

#include "host/api/core.h"
#include "host/api/extra.h"
#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/api/userinterface.h"
#include "host/api/verane.h"
#include "host/api/view.h"
#include "host/test/driver.h"

namespace {

using Events = std::vector<std::string>;
// A global, because the callbacks are plain function pointers and can't carry a reference to the
// test.
Events events;

// What happened since the last look.
Events look() { return std::exchange(events, {}); }

// The template arguments must match what the notification passes ahead of its data pointer, as the
// callback is called with that signature. The unary plus turns the lambda into a function pointer.
// The name is handed over as data and read much later, so it has to be a literal or live as long
// as the registration.
template <class... Arguments>
void listen(i32 number, const char* name) {
  hostQuenView_RegisterNotification(
      number, 1, +[](Arguments..., void* data) { events.push_back(static_cast<const char*>(data)); },
      const_cast<char*>(name));
}

void registerPanel() {
  // Static, because the host calls through these structures when documents open and close, long
  // after this function has returned.
  static _t_PanelItemCallbacks items;
  items.freeItem = [](_t_QVPanelRec*, void*) { events.push_back("item freed"); };
  static const _t_PanelSelectionCallbacks selection;
  static _t_PanelHandlerRec handler;
  handler.items = &items;
  handler.selection = &selection;
  handler.panelName = "Events";
  handler.panelCreated = [](_t_QVPanelRec* panel) {
    events.push_back("panel created");
    // The new document has to be the active one already when its panels are created.
    EXPECT_EQ(hostQuenViewUserInterface_PanelGetQVDoc(panel), hostQuenView_GetActiveDoc());
    // Without an item in the panel, closing would have nothing to free and "item freed" wouldn't
    // show up.
    void* item = hostQuenViewUserInterface_PanelNewItem(panel, 0, nullptr);
    hostQuenViewUserInterface_PanelItemSetClientData(panel, item, &items);
  };
  handler.panelDestroyed = [](_t_QVPanelRec*) { events.push_back("panel destroyed"); };
  hostQuenViewUserInterface_RegisterPanelHandler(&handler);
}

// Stands in for the plug-in that serves signature widgets.
void exportWidgetProcedures() {
  hostQuenSupport_NewTableServer(
      "VeraneHFT",
      [](HostTableServer* server, u32, void*) {
        // Built on the first request and handed out again afterwards. Being static also lets the
        // lambda below use it without a capture.
        static HostTable* table = nullptr;
        if (table) return table;
        table = hostQuenSupport_NewTable(server, 53);
        // Puts a procedure in the slot of the operation that callers use, so that calls such as
        // hostVerane_Draw end up in the event log.
        const auto fill = [](const OperationBase& operation, AnyCallback procedure) {
          hostQuenSupport_ReplaceEntry(table, operation.slot(), procedure, kFillOwnEntry);
        };
        fill(
            hostVerane_Draw, +[](CosObj, _t_QVPageView*, u16) { events.push_back("widget drawn"); });
        fill(
            hostVerane_Click,
            +[](CosObj, _t_QVPageView*, u16, u16, u16, u16) { events.push_back("widget clicked"); });
        fill(
            hostVerane_RightClick, +[](CosObj, _t_QVPageView*, i16 x, i16 y, u16, u16) {
              events.push_back("widget's menu at " + std::to_string(x) + ", " + std::to_string(y));
            });
        return table;
      },
      nullptr, nullptr);
}

class ViewerEvents : public testing::Test {
 protected:
  void SetUp() override {
    folder = std::filesystem::path(testing::TempDir()) / ("viewer_events_" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    file = folder / "document.pdf";
    // Tests save in place, so they work on a copy. Copying throws if the target exists, which
    // makes the removal in TearDown necessary for the next test.
    std::filesystem::copy_file(TEST_FILES "/two_pages.pdf", file);
    ASSERT_TRUE(hostTest_Start({}));
    exportWidgetProcedures();
    registerPanel();
    listen<_t_QVDoc*, i32>(kNotifyDocOpened, "opened");
    listen<_t_QVPageView*>(kNotifyPageWillDraw, "page drawn");
    listen<_t_QVDoc*>(kNotifyDocWillClose, "will close");
    listen<_t_QVDoc*>(kNotifyDocDidClose, "did close");
    listen<_t_PDDoc*>(kNotifyPDDocWillClose, "file will close");
    listen<_t_PDDoc*>(kNotifyPDDocDidClose, "file closed");
    listen<_t_PDDoc*, _t_PDDocSaveParams*>(kNotifyWillSave, "will save");
    listen<_t_PDDoc*, i32>(kNotifyDidSave, "saved");
    listen<>(kNotifyExtensionsWillEnd, "end");
  }
  void TearDown() override { std::filesystem::remove_all(folder); }

  std::filesystem::path folder, file;
};

TEST_F(ViewerEvents, ComeInOrderFromOpeningToTheEnd) {
  _t_QVDoc* document = hostTest_OpenDoc(file.c_str());
  EXPECT_EQ(look(), (Events{"panel created", "opened", "page drawn", "widget drawn"}));

  // Static, since hostTest_End still calls its procedures at the end of the test.
  static CommandHandlerRec handler;
  handler.RegisterCommands = [](Atom name) { hostQuenView_CommandRegister(hostQuenView_CommandNew(name)); };
  handler.Created = [](_t_QVCommand*) { events.push_back("command created"); };
  handler.Destroyed = [](_t_QVCommand*) { events.push_back("command destroyed"); };
  handler.Term = [](Atom) { events.push_back("handler ended"); };
  // The second name gets a handler whose command nobody asks for, to show what the end brings for
  // it.
  const Atom name = hostCore_AtomFromString("Status"), unused = hostCore_AtomFromString("Unused");
  hostQuenView_RegisterCommandHandler(name, &handler);
  hostQuenView_RegisterCommandHandler(unused, &handler);
  // Registering a handler doesn't make its command yet; asking for the command's properties does.
  EXPECT_EQ(look(), Events{});
  hostQSExtra_CabDestroy(hostTest_CommandProps(name, document));
  EXPECT_EQ(look(), Events{"command created"});

  // A changed document asks; cancelled, it stays open, then it is saved in place.
  _t_PDDoc* pdDocument = hostQuenView_DocGetPDDoc(document);
  // The 7 is the length of "Changed". The new title is what makes the document count as changed.
  hostPDModel_DocSetInfo(pdDocument, "Title", "Changed", 7);
  // No answer is queued, so the alert takes its last button and the document stays open without an
  // event.
  EXPECT_FALSE(hostQuenView_DocClose(document, 0));
  EXPECT_EQ(look(), Events{});
  hostTest_QueueAlert(1);
  EXPECT_TRUE(hostQuenView_DocClose(document, 0));
  // Saving is finished before anybody hears of the closing. Panels go between "will close" and
  // "did close", while the document can still be asked, and the file is closed last.
  EXPECT_EQ(look(), (Events{"will save", "saved", "will close", "item freed", "panel destroyed", "did close",
                            "file will close", "file closed"}));
  EXPECT_EQ(hostQuenView_GetActiveDoc(), nullptr);
  // Asks with the pointer of the closed document and must get null.
  EXPECT_EQ(hostQuenView_DocGetPDDoc(document), nullptr);

  // Opened again so that the end of the host finds a document to close. The look that follows
  // drops the events of the opening.
  hostTest_OpenDoc(file.c_str());
  look();
  hostTest_End();
  // Documents close before the extensions hear of the end, and the handlers go after that. One
  // command is destroyed but two handlers end, because the command for "Unused" was not created.
  EXPECT_EQ(look(), (Events{"will close", "item freed", "panel destroyed", "did close", "file will close",
                            "file closed", "end", "command destroyed", "handler ended", "handler ended"}));
}

TEST_F(ViewerEvents, ClosingGoesOnWhenSomebodyRaises) {
  _t_QVDoc* document = hostTest_OpenDoc(file.c_str());
  // Registered after the fixture's listener, so "will close" is still noted before this one
  // raises.
  hostQuenView_RegisterNotification(
      kNotifyDocWillClose, 1, +[](_t_QVDoc*, void*) { hostCore_Raise(kErrFailed); }, nullptr);
  look();
  // The error reaches the caller, but after the closing has run through to the file.
  EXPECT_THROW(hostQuenView_DocClose(document, 1), HostError);
  EXPECT_EQ(look().back(), "file closed");
  EXPECT_EQ(hostQuenView_GetActiveDoc(), nullptr);
}

TEST_F(ViewerEvents, AFailedOpeningLeavesTheDocumentToItsCaller) {
  hostQuenView_RegisterNotification(
      kNotifyDocOpened, 1, +[](_t_QVDoc*, i32, void*) { hostCore_Raise(kErrFailed); }, nullptr);
  // The caller made this document and keeps it. The failed opening undoes the view's part alone,
  // so the first look has no event about the file; those come with the caller's own close.
  _t_PDDoc* document = hostPDModel_DocCreate();
  EXPECT_THROW(hostQuenView_DocOpenFromPDDocWithParams(document, nullptr, nullptr), HostError);
  EXPECT_EQ(look(),
            (Events{"panel created", "opened", "will close", "item freed", "panel destroyed", "did close"}));
  EXPECT_EQ(hostQuenView_DocFromPDDoc(document), nullptr);
  hostPDModel_DocClose(document);
  EXPECT_EQ(look(), (Events{"file will close", "file closed"}));
}

TEST_F(ViewerEvents, SaveAsMovesTheDocumentAndItsTitle) {
  _t_QSTextRec* title = hostQSExtra_TextNew();
  hostQSExtra_TextSetEncoded(title, "As it was signed", kPlatformEncoding);
  _t_PDDoc* version = hostPDModel_DocCreate();
  // Coordinates are fixed-point numbers with 16 bits of fraction, so 100 << 16 stands for 100. The
  // new page comes with a reference that has to be released.
  hostPDModel_PageRelease(hostPDModel_DocCreatePage(version, -1, {0, 100 << 16, 100 << 16, 0}));
  const std::string copy = folder / "copy.pdf";
  // Both documents are open before the loop starts. One is named after its file and the other has
  // a title of its own; after saving, both must be called after the new file.
  for (_t_QVDoc* document :
       {hostTest_OpenDoc(file.c_str()), hostQuenView_DocOpenFromPDDocWithParams(version, title, nullptr)}) {
    // With no answer queued the dialog counts as cancelled, and nothing is saved.
    EXPECT_FALSE(hostQuenView_DocDoSaveAs(document, nullptr));
    hostTest_QueueAnswer(copy.c_str());
    EXPECT_TRUE(hostQuenView_DocDoSaveAs(document, nullptr));
    hostQuenView_WindowGetTitle(hostQuenView_DocGetWindow(document), title);
    EXPECT_STREQ(hostQSExtra_TextGetEncoded(title, kPlatformEncoding), "copy.pdf");
    hostQuenView_DocClose(document, 1);
  }
  hostQSExtra_TextDestroy(title);

  // Registered after the loop, whose documents it would otherwise close too early. It closes the
  // document in the middle of saving, so the save must still report success without relying on the
  // document afterwards.
  hostQuenView_RegisterNotification(
      kNotifyDidSave, 1,
      +[](_t_PDDoc* document, i32, void*) { hostQuenView_DocClose(hostQuenView_DocFromPDDoc(document), 1); },
      nullptr);
  hostTest_QueueAnswer(copy.c_str());
  EXPECT_TRUE(hostQuenView_DocDoSaveAs(hostTest_OpenDoc(file.c_str()), nullptr)) << "an observer closes it";
  // Opening the copy shows that the file was written completely.
  hostQuenView_DocClose(hostTest_OpenDoc(copy.c_str()), 1);
}

TEST_F(ViewerEvents, ClicksReachTheActiveToolAndTheWidgetBelow) {
  _t_QVPageView* view = hostQuenView_DocGetPageView(hostTest_OpenDoc(file.c_str()));
  look();
  hostTest_Click(view, 150, 170);
  // There is no widget at this point, so the click leaves no event, and three clicks give two.
  hostTest_Click(view, 50, 50);
  hostTest_RightClick(view, 150, 170);
  EXPECT_EQ(look(), (Events{"widget clicked", "widget's menu at 150, 170"}));

  static ToolRec tool;
  tool.getType = [](ToolRec*) { return hostCore_AtomFromString("Frame"); };
  tool.activate = [](ToolRec*, HostBool) { events.push_back("activated"); };
  tool.deactivate = [](ToolRec*) { events.push_back("deactivated"); };
  tool.doClick = [](ToolRec*, _t_QVPageView* view, i32 x, i32 y, i32, i32) -> HostBool {
    QVRect rect;
    // Takes the queued drag, which ends at 110, 80. For the second click nothing is queued, and
    // the rectangle ends where the click was, at 5, 6.
    hostQuenView_PageViewDragOutNewRect(view, x, y, &rect);
    events.push_back("dragged to " + std::to_string(rect.right) + ", " + std::to_string(rect.bottom));
    return 1;
  };
  hostQuenView_RegisterTool(&tool);
  hostQuenView_SetActiveTool(hostQuenView_GetToolByName(hostCore_AtomFromString("Frame")), 0);
  // Setting the tool that is already active activates it again without a deactivation in between.
  // It then stays active for both clicks, until the default tool replaces it.
  hostQuenView_SetActiveTool(&tool, 1);
  hostTest_QueueDrag({10, 20, 110, 80});
  hostTest_Click(view, 10, 20);
  hostTest_Click(view, 5, 6);
  hostQuenView_SetActiveTool(hostQuenView_GetDefaultTool(), 0);
  EXPECT_EQ(look(),
            (Events{"activated", "activated", "dragged to 110, 80", "dragged to 5, 6", "deactivated"}));
}

TEST_F(ViewerEvents, PagesOfAnIncompleteFileArrive) {
  _t_QVDoc* document = hostTest_OpenDoc(file.c_str(), 1, 1);
  EXPECT_TRUE(hostQuenView_DocIsExternal(document));
  EXPECT_TRUE(hostQuenView_DocIsDownloading(document));
  hostTest_Deliver(document, 1, 1);
  // The first delivery leaves something outstanding; the second completes the file and ends the
  // download.
  EXPECT_TRUE(hostQuenView_DocIsDownloading(document));
  hostTest_Deliver(document, 1, 1);
  EXPECT_FALSE(hostQuenView_DocIsDownloading(document));
}

}  // namespace
