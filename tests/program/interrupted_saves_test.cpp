// Saves that are cut short, wherever that happens. What people had on disk before, they still have
// afterwards, and once the hindrance is gone the same save succeeds.
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <set>

#include "host/api/coretool.h"
#include "host/core/files.h"
#include "host/core/paths.h"
#include "tests/support/at_the_window.h"

namespace {

Atom atom(const char* name) { return hostCore_AtomFromString(name); }

// --- what is in a file ---

using Contents = std::set<std::string>;

// A line for each value below a numbered object. Numbers outlive every save. Annotation flags are left out,
// and the looks of signature fields, for a signature locks its field and shows there.
class Inventory {
 public:
  explicit Inventory(const std::string& file) {
    const HostCosOpenParams params{.path = host::newPath(file)};
    _t_CosDoc* const document = hostCos_DocOpenWithParams(&params);
    hostQuenSupport_Free(params.path);
    queue_ = {hostCos_DocGetRoot(document), hostCos_DocGetInfoDict(document)};
    while (!queue_.empty()) {
      const CosObj object = queue_.back();
      queue_.pop_back();
      if (seen_.insert(hostCoreTool_CosObjGetID(object)).second)
        add(std::to_string(hostCoreTool_CosObjGetID(object)), object);
    }
    hostCos_DocClose(document);
  }
  Contents lines;

 private:
  struct Place {
    Inventory* inventory;
    std::string name;
    bool isOfSignature;
    int items = 0;
  };

  void add(const std::string& place, CosObj object) {
    lines.insert(place + " " + value(object));
    const CosObj type =
        hostCos_ObjGetType(object) == kCosDict ? hostCos_DictGet(object, atom("FT")) : CosObj{};
    Place inside{this, place, hostCos_ObjGetType(type) == kCosName && hostCos_NameValue(type) == atom("Sig")};
    hostCos_ObjEnum(object, member, &inside);
  }

  static HostBool member(CosObj keyOrItem, CosObj value, void* data) {
    Place& place = *static_cast<Place*>(data);
    const bool isEntry = value != CosObj{};
    const Atom key = isEntry ? hostCos_NameValue(keyOrItem) : kNoAtom;
    if (key == atom("F") || (place.isOfSignature && key == atom("AP"))) return 1;
    const std::string name =
        place.name + "/" +
        (isEntry ? hostCore_AtomGetString(hostCos_NameValue(keyOrItem)) : std::to_string(place.items++));
    const CosObj object = isEntry ? value : keyOrItem;
    if (hostCos_ObjIsIndirect(object)) {
      place.inventory->lines.insert(name + " -> " + std::to_string(hostCoreTool_CosObjGetID(object)));
      place.inventory->queue_.push_back(object);
    } else {
      place.inventory->add(name, object);
    }
    return 1;
  }

  static std::string value(CosObj object) {
    switch (hostCos_ObjGetType(object)) {
      case kCosInteger:
      case kCosReal:
        return std::to_string(hostCos_FixedValue(object));
      case kCosBoolean:
        return std::to_string(hostCos_BooleanValue(object));
      case kCosName:
        return hostCore_AtomGetString(hostCos_NameValue(object));
      case kCosString: {
        i32 length = 0;
        const char* bytes = hostCos_StringValue(object, &length);
        return {bytes, static_cast<size_t>(length)};
      }
      case kCosStream:
        return std::to_string(std::hash<std::string>()(data(object)));
      default:
        return "";
    }
  }

  static std::string data(CosObj object) {
    _t_QSStmRec* const stream = hostCos_StreamOpen(object, 2);
    std::string bytes, piece(1 << 16, '\0');
    while (const i32 count =
               hostQuenSupport_StreamRead(piece.data(), 1, static_cast<i32>(piece.size()), stream))
      bytes.append(piece, 0, static_cast<size_t>(count));
    hostQuenSupport_StreamClose(stream);
    return bytes;
  }

  std::vector<CosObj> queue_;
  std::set<u32> seen_;
};

// --- the saves ---

struct Way {
  const char* name;
  bool isSigned;  // already before
  std::function<void()> save;
  std::function<bool()> isDone;
};

class InterruptedSaves : public WithIdentity {
 protected:
  InterruptedSaves() {
    openForm();
    attach("Attached");
    save(true);
    unsignedFile = contents(file);
    sign(field("visible"));
    signedFile = contents(file);
  }

  // More bytes than one write takes.
  void attach(const char* name) const {
    _t_CosDoc* const objects = hostPDModel_DocGetCosDoc(document);
    std::string noise(1'200'000, '\0');
    u32 state = 1;
    for (char& byte : noise) byte = static_cast<char>((state = state * 1664525 + 1013904223) >> 24);
    _t_QSStmRec* const source =
        hostQuenSupport_MemReadStreamOpen(noise.data(), static_cast<u32>(noise.size()));
    hostCos_DictPut(hostCos_DocGetRoot(objects), atom(name),
                    hostCos_NewStream(objects, 1, source, 0, 1, {}, {}, -1));
    hostQuenSupport_StreamClose(source);
  }
  void save(bool whole) const { hostPDModel_DocSave(document, whole, nullptr, nullptr, nullptr, nullptr); }

  std::vector<Way> ways() {
    const auto saves = [this](bool whole) {
      return [this, whole] {
        attach("Added");
        save(whole);
      };
    };
    const auto isSaved = [this] {
      return hostCos_DictKnown(hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document)), atom("Added")) != 0;
    };
    const auto signs = [this](const char* name) { return [this, name] { sign(field(name)); }; };
    const auto isValid = [this](const char* name) {
      return [this, name] { return verify(field(name)) == kSigValid; };
    };
    return {{"appended", false, saves(false), isSaved},
            {"whole", false, saves(true), isSaved},
            {"first signature", false, signs("visible"), isValid("visible")},
            {"second signature", true, signs("invisible"), isValid("invisible")}};
  }

  // Before each attempt.
  void restore(const Way& way) {
    close();
    write(file, way.isSigned ? signedFile : unsignedFile);
    open(file);
  }

  // What other programs find on the disk now, and we when we open it again.
  void expectNothingLost(const Way& way) {
    static const Contents before[] = {Inventory(copyOf(unsignedFile)).lines,
                                      Inventory(copyOf(signedFile)).lines};
    const Contents now = Inventory(file).lines;
    for (const std::string& line : before[way.isSigned])
      EXPECT_TRUE(now.contains(line)) << line.substr(0, 200);
  }
  void expectDone(const Way& way) {
    open(file);
    EXPECT_TRUE(way.isDone()) << logged();
    EXPECT_TRUE(!way.isSigned || verify(field("visible")) == kSigValid);
    expectNothingLost(way);
  }
  std::string copyOf(const std::string& bytes) const {
    write(path("copy.pdf"), bytes);
    return path("copy.pdf");
  }

  static void attempt(const Way& way) {
    try {
      way.save();
    } catch (const HostError&) {  // what it says is tested elsewhere
    }
  }

  std::string unsignedFile, signedFile;
};

}  // namespace

TEST_F(InterruptedSaves, LoseNothingWhenAWriteFails) {
  for (const Way& way : ways()) {
    int writes = 0;
    while (true) {
      SCOPED_TRACE(std::string(way.name) + ", write " + std::to_string(++writes));
      restore(way);
      host::failFileWrite(writes);
      attempt(way);
      if (host::failFileWrite(0) > 0) break;
      expectNothingLost(way);
      way.save();
      expectDone(way);
    }
    EXPECT_GT(writes, 2) << way.name;
  }
}

TEST_F(InterruptedSaves, LoseNothingWhenTheProgramEnds) {
  for (const Way& way : ways()) {
    for (int write = 1;; ++write) {
      SCOPED_TRACE(std::string(way.name) + ", write " + std::to_string(write));
      restore(way);
      const pid_t child = fork();
      if (child == 0) {
        host::failFileWrite(write, [] { _exit(1); });
        attempt(way);
        _exit(0);
      }
      int ending = 0;
      ASSERT_EQ(waitpid(child, &ending, 0), child);
      ASSERT_TRUE(WIFEXITED(ending));
      open(file);
      // Behind half a revision nobody can tell what other programs show. The signature isn't broken for that.
      const i32 status = way.isSigned ? verify(field("visible")) : kSigValid;
      EXPECT_TRUE(status == kSigValid || (status == kSigNotValidated && WEXITSTATUS(ending) != 0)) << status;
      expectNothingLost(way);
      if (WEXITSTATUS(ending) == 0) break;
    }
  }
}

// Every byte beyond the limit is refused, those of further attempts to save too.
TEST_F(InterruptedSaves, LoseNothingOnAFullDisk) {
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit unlimited;
  getrlimit(RLIMIT_FSIZE, &unlimited);
  for (const Way& way : ways()) {
    for (const rlim_t room : {size_t{0}, size_t{1000}, unsignedFile.size(), signedFile.size() + 1000}) {
      SCOPED_TRACE(std::string(way.name) + ", room for " + std::to_string(room));
      restore(way);
      const rlimit full{room, unlimited.rlim_max};
      setrlimit(RLIMIT_FSIZE, &full);
      attempt(way);
      setrlimit(RLIMIT_FSIZE, &unlimited);
      expectNothingLost(way);
      open(file);
      if (!way.isDone()) way.save();
      expectDone(way);
    }
  }
}

TEST_F(InterruptedSaves, LoseNothingInAReadOnlyFolder) {
  constexpr uid_t kNobody = 65534;
  const bool isRoot = geteuid() == 0;  // whom no permission stops
  for (const Way& way : ways()) {
    SCOPED_TRACE(way.name);
    restore(way);
    if (isRoot) {
      for (const std::string& each : {folder, file}) ASSERT_EQ(chown(each.c_str(), kNobody, kNobody), 0);
      ASSERT_EQ(seteuid(kNobody), 0);
    }
    std::filesystem::permissions(folder, std::filesystem::perms(0555));
    attempt(way);
    std::filesystem::permissions(folder, std::filesystem::perms(0755));
    ASSERT_TRUE(!isRoot || seteuid(0) == 0);
    expectNothingLost(way);
    open(file);
    if (!way.isDone()) way.save();
    expectDone(way);
  }
}

namespace {

struct SmallForm : AtTheWindow {
  SmallForm() : AtTheWindow(BUILD_FOLDER "/verane.so") {}
};

}  // namespace

// There half of the places that a signature fills in is no valid PDF.
TEST_F(SmallForm, KeepsItsSignatureWhenTheNextOneIsCutShort) {
  std::signal(SIGXFSZ, SIG_IGN);
  static rlimit room;
  getrlimit(RLIMIT_FSIZE, &room);
  const rlimit unlimited = room;
  openFields({"A", "B"});
  signField("A");
  const std::string signedOnce = contents(file);
  static std::string path;
  path = file;
  const auto fillDisk = [] {
    room.rlim_cur = std::filesystem::file_size(path);
    setrlimit(RLIMIT_FSIZE, &room);
  };
  for (const bool staysFull : {false, true}) {
    for (int write = 1;; ++write) {
      SCOPED_TRACE("write " + std::to_string(write) + (staysFull ? " and all that follow" : ""));
      close();
      this->write(file, signedOnce);
      open(file);
      host::failFileWrite(write, staysFull ? +fillDisk : nullptr);
      sign(field("B"));
      setrlimit(RLIMIT_FSIZE, &unlimited);
      if (host::failFileWrite(0) > 0) break;
      EXPECT_EQ(signedOf({"A", "B"}), "A");
      EXPECT_EQ(verify(field("A")), kSigValid);
      EXPECT_EQ(hostPDModel_DocGetFlags(document) & kDocNeedsSave, staysFull && write > 1) << "half of B";

      sign(field("B"));
      open(file);
      EXPECT_EQ(verify(field("A")), kSigValid);
      EXPECT_EQ(verify(field("B")), kSigValid);
    }
  }
}
