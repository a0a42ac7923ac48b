// Documents for the tests, in a folder that goes when a test ends.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <memory>
#include <string>
#include <vector>

#include "host/api/coretool.h"
#include "host/api/notifications.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/core/files.h"
#include "host/core/notifications.h"
#include "host/core/paths.h"
#include "host/core/streams.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"

using namespace host;

// Gives 0 when the action returns normally and the error's code when it throws a HostError; an
// exception of another type passes through to the caller.
inline i32 codeOf(const std::function<void()>& action) {
  try {
    action();
    return 0;
  } catch (const HostError& error) {
    return error.code;
  }
}

// Fixed point with sixteen bits of fraction: 1.5 becomes 0x18000. What doesn't fit is cut off
// towards zero, not rounded.
constexpr QSFixed points(double value) { return static_cast<QSFixed>(value * 0x10000); }
// Takes the sides in the order of a PDF rectangle, while the struct stores top before right and
// bottom last, hence the named fields.
constexpr _t_QSFixedRect box(double left, double bottom, double right, double top) {
  return {.left = points(left), .top = points(top), .right = points(right), .bottom = points(bottom)};
}
inline bool operator==(const _t_QSFixedRect& a, const _t_QSFixedRect& b) {
  return a.left == b.left && a.top == b.top && a.right == b.right && a.bottom == b.bottom;
}

class Documents : public testing::Test {
 protected:
  // One deleter with an overload for each handle type, so a handle is given back even when a
  // failed ASSERT leaves the test early.
  struct Close {
    void operator()(_t_PDDoc* doc) const { hostPDModel_DocClose(doc); }
    void operator()(_t_PDPage* page) const { hostPDModel_PageRelease(page); }
    void operator()(_t_QSPathNameRec* path) const { hostQuenSupport_FileSysReleasePath(nullptr, path); }
  };
  using Doc = std::unique_ptr<_t_PDDoc, Close>;
  using Page = std::unique_ptr<_t_PDPage, Close>;
  using Path = std::unique_ptr<_t_QSPathNameRec, Close>;

  // The temporary name may belong to a file at first, which has to go before a folder can take
  // that name.
  Documents() : folder_(makeTemporaryFile(temporaryFolder())) {
    std::filesystem::remove(folder_);
    std::filesystem::create_directory(folder_);
  }
  // Runs after the members of a derived fixture are destroyed, so documents held there are closed
  // before their files go.
  ~Documents() override { std::filesystem::remove_all(folder_); }

  std::string file(const std::string& name) const { return folder_ + "/" + name; }
  // Keeps just the last part of the name: "a/b.pdf" lands in the folder as "b.pdf", and a second
  // copy under that name replaces the first.
  std::string copyOf(const std::string& testFile) const {
    const std::string path = file(std::filesystem::path(testFile).filename());
    std::filesystem::copy_file(std::string(TEST_FILES "/") + testFile, path,
                               std::filesystem::copy_options::overwrite_existing);
    return path;
  }
  // A file that can't be opened gives an empty string, not an error.
  static std::string bytesIn(const std::string& path) {
    std::ifstream in(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
  }
  // The stream is a temporary that closes at the end of the statement, so the bytes can be read
  // back as soon as this returns.
  static void write(const std::string& path, const std::string& bytes) {
    std::ofstream(path, std::ios::binary) << bytes;
  }

  // The path record is a temporary too: it is released once the document has been opened.
  static Doc open(const std::string& path, HostBool repair = 0) {
    return Doc(hostPDModel_DocOpen(Path(newPath(path)).get(), nullptr, nullptr, repair));
  }
  static void saveAs(_t_PDDoc* doc, const std::string& path) {
    hostPDModel_DocSave(doc, 1, Path(newPath(path)).get(), nullptr, nullptr, nullptr);
  }
  static void save(_t_PDDoc* doc, HostBool whole = 0) {
    hostPDModel_DocSave(doc, whole, nullptr, nullptr, nullptr, nullptr);
  }
  static Page page(_t_PDDoc* doc, i32 index) { return Page(hostPDModel_DocAcquirePage(doc, index)); }

  // The source stream is opened and closed in here, so callers have nothing to release.
  static CosObj newStream(_t_PDDoc* doc, const std::string& bytes) {
    _t_QSStmRec* source = hostQuenSupport_MemReadStreamOpen(bytes.data(), static_cast<u32>(bytes.size()));
    const CosObj stream = hostCos_NewStream(hostPDModel_DocGetCosDoc(doc), 1, source, 0, 0, {}, {}, -1);
    hostQuenSupport_StreamClose(source);
    return stream;
  }
  static CosObj newName(_t_PDDoc* doc, Atom name) {
    return hostCos_NewName(hostPDModel_DocGetCosDoc(doc), 0, name);
  }

  // A new last page with this content; /F1 is Helvetica, /F2 its bold face.
  static Page addPage(_t_PDDoc* doc, const std::string& content,
                      const _t_QSFixedRect& media = box(0, 0, 200, 200)) {
    // The -2 asks for the place behind the last page.
    Page page(hostPDModel_DocCreatePage(doc, -2, media));
    const auto addFont = [&](Atom key, Atom name) {
      const CosObj font = hostCos_NewDict(hostPDModel_DocGetCosDoc(doc), 1, 4);
      hostCos_DictPut(font, "Type"_name, newName(doc, "Font"_name));
      hostCos_DictPut(font, "Subtype"_name, newName(doc, "Type1"_name));
      hostCos_DictPut(font, "BaseFont"_name, newName(doc, name));
      hostCos_DictPut(font, "Encoding"_name, newName(doc, "WinAnsiEncoding"_name));
      hostPDModel_PageAddResource(page.get(), "Font"_name, key, font);
    };
    addFont("F1"_name, "Helvetica"_name);
    addFont("F2"_name, "Helvetica-Bold"_name);
    hostPDModel_PageAddContentStream(page.get(), newStream(doc, content));
    // The page stays in the document when the caller drops this handle.
    return page;
  }

  // Gives an annotation a normal appearance that fills its box with this colour.
  static void fillAppearance(_t_PDDoc* doc, CosObj annot, const std::string& colour) {
    _t_CosDoc* cos = hostPDModel_DocGetCosDoc(doc);
    // The colour is a whole operator such as "0 0 1 rg". Viewers fit the form's BBox to the
    // annotation's rectangle, so ten by ten fills a box of another size as well.
    const CosObj form = newStream(doc, colour + " 0 0 10 10 re f");
    hostCos_DictPut(form, "Type"_name, newName(doc, "XObject"_name));
    hostCos_DictPut(form, "Subtype"_name, newName(doc, "Form"_name));
    hostCos_DictPut(form, "BBox"_name, newRect(cos, box(0, 0, 10, 10)));
    const CosObj appearances = hostCos_NewDict(cos, 0, 1);
    hostCos_DictPut(appearances, "N"_name, form);
    hostCos_DictPut(annot, "AP"_name, appearances);
  }

  std::string folder_;
};

// What a page looks like, one pixel a point unless said otherwise.
struct Picture {
  // Whole points times dpi, rounded to the nearest pixel by adding half of 72: 10 points at 100
  // dpi give 1036 / 72 = 14. Pixels start as 0xFFFF, which is none of the colours below, so one
  // that was never drawn can't pass for white.
  Picture(_t_PDPage* page, const _t_QSFixedRect& area, i32 dpi = 72)
      : width(std::max(1, ((area.right - area.left) / 0x10000 * dpi + 36) / 72)),
        height(std::max(1, ((area.top - area.bottom) / 0x10000 * dpi + 36) / 72)),
        pixels(std::size_t(width) * height, 0xFFFF) {
    EXPECT_TRUE(hostPDModel_PageDrawToPixels(page, &area, dpi, pixels.data(), width, height));
  }
  u16 at(i32 x, i32 y) const { return pixels[std::size_t(y) * width + x]; }  // from the top left
  // Must stay declared before pixels, whose size is computed from them.
  i32 width, height;
  std::vector<u16> pixels;
};
// Five bits for each colour, red highest; the top bit stays clear.
constexpr u16 kWhite = 0x7FFF, kRed = 0x7C00, kGreen = 0x03E0, kBlue = 0x001F;

// Writes down what happens while it lives. Receivers find it through their data.
class Listener {
 public:
  Listener() = default;
  // The registered handlers hold the address of this object, so a copy would not be the one they
  // write to.
  Listener(const Listener&) = delete;
  ~Listener() {
    for (const auto& [number, handler] : handlers_) removeNotificationHandler(number, handler);
  }
  // Registers this object as the data of the handler and keeps the pair, so that the destructor
  // can remove exactly what was added.
  void listen(i32 number, AnyCallback procedure) {
    handlers_.push_back({number, {0, procedure, this}});
    addNotificationHandler(number, handlers_.back().second);
  }
  // The data must be the pointer that listen registered, as it is cast back unchecked.
  static void note(void* data, std::string line) {
    static_cast<Listener*>(data)->lines.push_back(std::move(line));
  }
  std::vector<std::string> lines;

 private:
  std::vector<std::pair<i32, NotificationHandler>> handlers_;
};
using Lines = std::vector<std::string>;
