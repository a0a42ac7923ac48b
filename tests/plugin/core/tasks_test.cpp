// Task buttons as the viewer asks for them, also when their task has gone.
#include <gtest/gtest.h>

#include <string>

#include "host/api/view.h"
#include "host/test/driver.h"
#include "plugin/core/tasks.h"
#include "plugin/foundation/values/cabinet.h"

namespace {

// The record that the plug-in registered for its commands, kept so that a test can call GetProps
// directly.
const CommandHandlerRec* handler = nullptr;

// Starts the host and opens a document with two pages. It listens to the registration of commands,
// so it has to be set up before a test makes its first task.
class Tasks : public testing::Test {
 protected:
  Tasks() {
    // Holds the procedure that was replaced. The lambda passes each registration on to it, so the
    // host still knows the command. Static, because the lambda can't capture it.
    static Callback<void(Atom, const CommandHandlerRec*)> registerHandler;
    EXPECT_TRUE(hostTest_Start({""}));
    registerHandler =
        hostTest_Replace(hostQuenView_RegisterCommandHandler, [](Atom name, const CommandHandlerRec* record) {
          handler = record;
          registerHandler(name, record);
        });
    viewer = hostTest_OpenDoc(TEST_FILES "/two_pages.pdf");
  }
  ~Tasks() override {
    // The document is closed while the host still runs.
    hostQuenView_DocClose(viewer, 1);
    hostTest_End();
  }

  std::string keysOf(const CQSCab& cabinet) {
    std::string keys;
    cabinet.enumerate([&](const char* key, CabinetType) {
      keys += std::string(keys.empty() ? "" : " ") + key;
      return true;
    });
    return keys;
  }
  CQSCab propsNow() { return CQSCab::own(hostTest_CommandProps(name, viewer)); }

  const Atom name = hostCore_AtomFromString("TestTask");
  _t_QVDoc* viewer = nullptr;
};

struct Button : CQVUITask {
  using CQVUITask::CQVUITask;
  Atom GetButtonName() const override { return hostCore_AtomFromString("TestButton"); }
  StrIDS GetButtonLabelID() const override { return IDS_BUTTON_OKAY; }
  i32 GetButtonOrder() const override { return 7; }
  // Asks for the properties of the same task in the middle of its work, without a viewer. This
  // inner call must not change the document that the work is for.
  void Work() override {
    served = GetQVDoc();
    // The viewer draws its bar again while the work shows a dialog.
    CQSCab::own(hostTest_CommandProps(hostCore_AtomFromString("TestTask"), nullptr));
    servedAfterwards = GetQVDoc();
  }
  _t_QVDoc *served = nullptr, *servedAfterwards = nullptr;
};

}  // namespace

TEST_F(Tasks, TellWhatTheViewerAsksFor) {
  auto* plain = new CQVUITask(name);
  EXPECT_EQ(keysOf(propsNow()), "IsTask Task:HowToPanel Task:DoesWork ToolButton:Visible");
  // A name belongs to one task at a time. Once `plain` is deleted, a new task can take it.
  EXPECT_THROW(CQVUITask second(name), HostError);
  delete plain;

  auto* button = new Button(name);
  CQSCab all = propsNow();
  EXPECT_EQ(all.getUns32("Task:ButtonOrder", 0), 7u);
  EXPECT_TRUE(all.known("ToolButton:Label"));
  EXPECT_FALSE(all.known("ToolButton:HelpText")) << "it has none";

  CQSCab labelOnly;
  // The keys already in the cabinet say what is wanted; the value false is just a placeholder that
  // the label's text replaces. Name is added unasked, Visible isn't.
  labelOnly.setBool("ToolButton:Label", false);
  handler->GetProps(hostQuenView_CommandFindByName(name), labelOnly);
  EXPECT_TRUE(labelOnly.getText("ToolButton:Label"));
  EXPECT_TRUE(labelOnly.known("ToolButton:Name"));
  EXPECT_FALSE(labelOnly.known("ToolButton:Visible"));

  EXPECT_EQ(hostTest_RunCommand(name, viewer, 0), 2);
  EXPECT_EQ(button->served, viewer);
  // The inner request came with a null viewer, and the task still has its own document afterwards.
  EXPECT_EQ(button->servedAfterwards, viewer);
}

// A command outlives its task. With the task gone, the command answers with no properties and can
// still be run, and a new task of that name is found again.
TEST_F(Tasks, AreFoundByNameAlsoAfterOneWasDeleted) {
  auto* first = new Button(name);
  EXPECT_TRUE(propsNow().known("ToolButton:Name"));
  delete first;
  EXPECT_EQ(CQVUITask::FindTask(name), nullptr);
  EXPECT_EQ(propsNow().numEntries(), 0) << "the command is still there";
  // The same 2 as when a task did its work, so the number doesn't tell whether one was there.
  EXPECT_EQ(hostTest_RunCommand(name, viewer, 0), 2);

  new CQVUITask(name);  // the host deletes it at its end
  EXPECT_TRUE(propsNow().known("IsTask"));
}
