#include "host/dialogs/layout.h"

#include <algorithm>

#include "host/api/resources.h"
#include "host/api/userinterface.h"
#include "host/core/extensions.h"
#include "host/core/journal.h"
#include "host/dialogs/arrangement.h"
#include "host/dialogs/kinds.h"
#include "host/dialogs/layout_line.h"
#include "host/values/text.h"

namespace host::dialogs {
namespace {

constexpr i32 kPreferencePageWidth = 480;
constexpr i32 kFirstFreeID = 1001;
constexpr i32 kDeepestUse = 8;
// Callers take the next coordinate for an edge that is not to be moved.
constexpr i32 kLargestCoordinate = 32766;
constexpr size_t kMostElements = 1000;

constexpr struct {
  std::string_view option;
  i32 id;
  const char16_t* label;
} kButtons[] = {{"ok", kKDMOK, u"OK"},
                {"cancel", kKDMCancel, u"Cancel"},
                {"other", kKDMOther, u"Other"},
                {"help", kKDMHelp, u"Help"}};

[[noreturn]] void unknown(const char* what, std::string_view name) {
  throw LayoutFault{"unknown " + std::string(what) + " " + std::string(name)};
}

class LayoutReader {
 public:
  // Without a dialog only the names are read.
  LayoutReader(TQPlugin* plugin, Dialog* dialog, i32 useDepth = 0)
      : plugin_(plugin), dialog_(dialog), useDepth_(useDepth) {}

  void read(std::string_view text) {
    for (i32 number = 1; !text.empty(); ++number) {
      const size_t end = std::min(text.find('\n'), text.size());
      try {
        readLine(LayoutLine(text.substr(0, end)));
      } catch (const LayoutFault& fault) {
        throw LayoutFault{"line " + std::to_string(number) + ": " + fault.what};
      }
      text.remove_prefix(std::min(end + 1, text.size()));
    }
    if (!hasHead_) throw LayoutFault{"it is empty"};
  }

  void arrangeDialog() {
    Element& top = *dialog_->top;
    arrange(top, wishes_);
    for (const auto& child : top.children) child->shift(margin_, margin_);
    top.bounds = dialog_->bounds = {0, 0, top.bounds.right + 2 * margin_, top.bounds.bottom + 2 * margin_};
    for (const Element* element : top.subtree())
      if (std::max(element->bounds.right, element->bounds.bottom) > kLargestCoordinate)
        throw LayoutFault{"the dialog is too large"};
    i32 freeID = kFirstFreeID;
    for (Element* item : top.items())
      if (!item->id) item->id = freeID++;
  }

 private:
  void readLine(LayoutLine line) {
    if (line.saysNothing()) return;
    const std::string_view keyword = line.name();
    if (hasHead_ == (keyword == "dialog")) throw LayoutFault{"the first line, and no other, is a dialog"};
    if (keyword == "dialog")
      readHead(line);
    else if (keyword == "let")
      readLet(line);
    else if (keyword == "use")
      use(line.id());
    else if (!dialog_)
      return;
    else if (keyword == "buttons")
      readButtons(line);
    else
      readElement(keyword, line);
    if (!line.atEnd()) throw LayoutFault{"it goes on behind its end"};
  }

  void readHead(LayoutLine& line) {
    hasHead_ = true;
    const std::string_view title = line.label();
    keyPrefix_ = title;
    while (!line.atEnd()) {
      const std::string_view option = line.name();
      line.sign('=');
      if (option == "keys")
        keyPrefix_ = line.label();
      else if (option == "target")
        line.id();
      else if (option == "margin")
        margin_ = line.expression(scope_);
      else
        unknown("option", option);
    }
    if (dialog_) dialog_->text = textOf(title);
  }

  void readLet(LayoutLine& line) {
    const std::string name(line.name());
    line.sign('=');
    const i32 value = line.expression(scope_);
    scope_.names[name] = defined_[name] = value;
  }

  // Its labels continue its own title.
  void use(i32 id) {
    const std::optional<std::string_view> text = findLayout(plugin_, id);
    if (!text) unknown("layout", std::to_string(id));
    if (useDepth_ == kDeepestUse) throw LayoutFault{"layouts use one another"};
    LayoutReader other(plugin_, nullptr, useDepth_ + 1);
    other.read(*text);
    for (const auto& [name, value] : other.defined_) scope_.names[name] = defined_[name] = value;
  }

  void readButtons(LayoutLine& line) {
    Element& row = parentOf(line).add(Kind::kRow);
    open_.push_back({line.indentation(), nullptr});
    while (!line.atEnd()) {
      const std::string_view option = line.name();
      const auto* button = std::find_if(std::begin(kButtons), std::end(kButtons),
                                        [&](const auto& one) { return one.option == option; });
      if (button == std::end(kButtons)) unknown("button", option);
      row.add(Kind::kButton, button->id).text = line.take('=') ? textOf(line.label()) : button->label;
    }
  }

  void readElement(std::string_view keyword, LayoutLine& line) {
    const KindInfo* kind = std::find_if(std::begin(kKinds), std::end(kKinds),
                                        [&](const KindInfo& one) { return one.keyword == keyword; });
    if (kind == std::end(kKinds)) unknown("element", keyword);
    const i32 id = line.takeID().value_or(0);
    const std::optional<std::string_view> label = line.takeLabel();
    if (label && kind->label == LabelPlace::kNowhere) throw LayoutFault{"this element has no label"};

    Element& parent = parentOf(line);
    Element* row = label && kind->label == LabelPlace::kInFront ? &addLabelledRow(parent, *label) : nullptr;
    Element& element = (row ? *row : parent).add(kind->kind, id);
    if (label && !row) element.text = textOf(*label);
    while (!line.atEnd()) readOption(line, element, row ? *row : element);

    const bool holdsOthers =
        kind->typeName == std::string_view(kKDMItemGroupType) || kind->kind == Kind::kCluster;
    open_.push_back({line.indentation(), holdsOthers ? &element : nullptr});
  }

  Element& addLabelledRow(Element& parent, std::string_view label) {
    Element& row = parent.add(Kind::kRow);
    wishes_[&row].centresChildren = true;
    row.add(Kind::kText).text = textOf(label);
    return row;
  }

  // `indented` is the element, or the row that it shares with its label.
  void readOption(LayoutLine& line, Element& element, Element& indented) {
    const std::string_view option = line.name();
    if (option == "middle") {
      wishes_[&element].centresChildren = true;
    } else if (option == "multi") {
      element.style |= kKDMMultiSelect;
    } else if (option == "group") {
      line.sign('=');
      element.radioGroup = line.id();
    } else if (option == "width") {
      wishes_[&element].width = readSize(line);
    } else if (option == "height") {
      wishes_[&element].height = readSize(line);
    } else if (option == "indent") {
      wishes_[&indented].indent = readSize(line);
    } else {
      unknown("option", option);
    }
  }

  i32 readSize(LayoutLine& line) {
    line.sign('=');
    const i32 size = line.expression(scope_);
    if (size < 0) throw LayoutFault{"a size is negative"};
    return size;
  }

  // The last element that is indented less.
  Element& parentOf(const LayoutLine& line) {
    if (++elementCount_ > kMostElements) throw LayoutFault{"too many elements"};
    while (!open_.empty() && open_.back().indentation >= line.indentation()) open_.pop_back();
    if (open_.empty()) return *dialog_->top;
    if (!open_.back().container) throw LayoutFault{"it stands in an element that holds no others"};
    return *open_.back().container;
  }

  std::u16string textOf(std::string_view label) const {
    const std::string key = (label.starts_with('/') ? keyPrefix_ : "") + std::string(label);
    if (!key.starts_with("$$$")) return decode(label, Encoding::Utf8);
    _t_QSTextRec text;
    hostQuenViewUserInterface_GetZString(plugin_, key.c_str(), &text);
    if (text.units().empty()) note("no text for " + key);
    return std::u16string(text.units());
  }

  struct OpenElement {
    size_t indentation;
    Element* container;
  };

  TQPlugin* const plugin_;
  Dialog* const dialog_;
  const i32 useDepth_;
  bool hasHead_ = false;
  std::string keyPrefix_;
  i32 margin_ = kPad;
  size_t elementCount_ = 0;
  std::map<std::string, i32> defined_;
  LayoutScope scope_{{{"em", kWidestCharacter},
                      {"line", kLineHeight},
                      {"edit", kEditHeight},
                      {"button", kButtonHeight},
                      {"radio", kRadioIndent},
                      {"gap", kGap},
                      {"pad", kPad},
                      {"panel", kPreferencePageWidth}},
                     [this](std::string_view label) { return textOf(label); }};
  std::vector<OpenElement> open_;
  WishesByElement wishes_;
};

}  // namespace

std::map<i32, std::string>& addedLayouts() {
  static std::map<i32, std::string> layouts;
  return layouts;
}

std::optional<std::string_view> findLayout(TQPlugin* plugin, i32 id) {
  if (const auto added = addedLayouts().find(id); added != addedLayouts().end()) return added->second;
  if (!plugin) return std::nullopt;
  const auto* extension = reinterpret_cast<const Extension*>(plugin);
  for (void* module : {extension->resourceModule, extension->module}) {
    if (void* resource = KvlFindResource(module, id, "EXVW", 0))
      return std::string_view(static_cast<const char*>(KvlLoadResource(module, resource)),
                              KvlSizeofResource(module, resource));
  }
  return std::nullopt;
}

bool layOut(Dialog& dialog, std::string_view layout, TQPlugin* plugin) {
  try {
    LayoutReader reader(plugin, &dialog);
    reader.read(layout);
    reader.arrangeDialog();
    return true;
  } catch (const LayoutFault& fault) {
    note("layout " + std::to_string(dialog.layout) + " is faulty, " + fault.what);
    return false;
  }
}

}  // namespace host::dialogs
