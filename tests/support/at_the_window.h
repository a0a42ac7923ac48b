// A person at the viewer's window, with a small form to sign: what he clicks and chooses, and what he is
// told.
#pragma once

#include <regex>
#include <string>
#include <vector>

#include "tests/support/small_pdf.h"
#include "tests/support/with_identity.h"

class AtTheWindow : public WithIdentity {
 protected:
  using WithIdentity::WithIdentity;

  static constexpr i32 kYes = 1, kNo = 2;
  struct Field {
    Field(const char* name, std::string entries = "") : name(name), entries(std::move(entries)) {}
    std::string name, entries;
  };

  // One page of 400 points each way, with signature fields one below the other.
  void openFields(const std::vector<Field>& fields, const std::string& inCatalog = "") {
    std::vector<std::string> objects(3);
    std::string references;
    for (const Field& each : fields) {
      const size_t top = 380 - 60 * (objects.size() - 3);
      objects.push_back("<</Type/Annot/Subtype/Widget/F 4/P 3 0 R/FT/Sig/T(" + each.name + ")/Rect[20 " +
                        std::to_string(top - 50) + " 220 " + std::to_string(top) + "]" + each.entries + ">>");
      references += std::to_string(objects.size()) + " 0 R ";
    }
    objects[0] = "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[" + references + "]>>" + inCatalog + ">>";
    objects[1] = "<</Type/Pages/Kids[3 0 R]/Count 1>>";
    objects[2] = "<</Type/Page/Parent 2 0 R/MediaBox[0 0 400 400]/Resources<<>>/Annots[" + references + "]>>";
    file = folder + "/form" + std::to_string(++m_forms) + ".pdf";
    writePdf(file, "1.6", objects);
    open(file);
  }
  void reopenInBrowser(bool isIncomplete = false) {
    close();
    window = hostTest_OpenDoc(file.c_str(), 1, isIncomplete);
    document = hostQuenView_DocGetPDDoc(window);
  }

  // Answers the value of its last statement.
  std::string runScript(const std::string& script) const {
    std::string result;
    EXPECT_TRUE(hostTest_RunScript("Console", "Exec", document, script.c_str(), &result)) << result;
    return result;
  }
  // Without dialogs.
  void signField(const std::string& name, const std::string& arguments = "") const {
    runScript("this.getField('" + name + "').signatureSign({" + arguments + "})");
  }
  void certifyField(const std::string& name) const { signField(name, "oInfo: {mdp: 'defaultAndComments'}"); }
  // The names of the fields among these that are signed.
  std::string signedOf(std::initializer_list<const char*> names) const {
    std::string found;
    for (const char* name : names) found += isSigned(field(name)) ? name : "";
    return found;
  }

  // --- the page ---

  _t_QVPageView* view() const { return hostQuenView_DocGetPageView(window); }
  // A null item only opens the menu.
  void rightClick(const char* name, const char* item) const {
    QVRect place;
    hostQuenView_PageViewGetAnnotRect(view(), field(name), &place);
    hostTest_QueueMenuChoice(item);
    hostTest_RightClick(view(), place.left + 1, place.top + 1);
  }
  void dragOutPlace() const {
    hostTest_QueueDrag({150, 300, 380, 380});
    hostTest_Click(view(), 150, 300);
  }

  // --- the panel ---

  static _t_QVPanelRec* panelOf(_t_QVDoc* window) {
    return hostQuenViewUserInterface_DocGetPanel(window, "Signatures");
  }
  _t_QVPanelRec* panel() const { return panelOf(window); }
  // Every moment reads "then".
  static std::string treeOf(_t_QVDoc* window) {
    return std::regex_replace(hostTest_PanelTree(panelOf(window)), std::regex("(Time|GMT): [0-9][^\n]*"),
                              "$1: then");
  }
  std::string tree() const { return treeOf(window); }
  void* line(const std::string& text) const {
    void* const item = hostTest_PanelFind(panel(), text.c_str());
    EXPECT_TRUE(item) << text << " isn't in\n" << tree();
    return item;
  }
  void select(const std::string& text, bool isOn = true) const {
    hostQuenViewUserInterface_PanelItemSetState(panel(), line(text), 0, isOn);
  }
  void expandAll(void* parent = nullptr) const {
    for (void* item = hostQuenViewUserInterface_PanelGetRelatedItem(panel(), 0, parent); item;
         item = hostQuenViewUserInterface_PanelGetRelatedItem(panel(), 3, item)) {
      if (hostQuenViewUserInterface_PanelGetRelatedItem(panel(), 0, item))
        hostQuenViewUserInterface_PanelItemSetState(panel(), item, 1, 1);
      expandAll(item);
    }
  }
  // False when the item can't be chosen.
  bool chooseInPanel(const char* item, const char* menu = "contextMenu") const {
    hostTest_QueueMenuChoice(item);
    return hostTest_PanelDo(panel(), nullptr, menu);
  }

  // --- what he was told since he last asked ---

  static std::string alerts() {
    std::string shown;
    for (const std::string& entry : std::exchange(hostTest_Log(), {}))
      if (entry.starts_with("alert")) shown += entry + '\n';
    return shown;
  }
  static testing::AssertionResult has(const std::string& text, const std::string& part) {
    return testing::AssertionResult(text.find(part) != text.npos) << '"' << part << "\" in:\n" << text;
  }

 private:
  int m_forms = 0;
};
