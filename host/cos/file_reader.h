// Reads the objects of one file: from its cross-references when they are sound, else from where they stand.
#pragma once

#include <algorithm>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_set>
#include <utility>
#include <vector>

#include "host/cos/cross_references.h"
#include "host/cos/encryption.h"
#include "host/cos/objects.h"
#include "host/cos/reader_view.h"
#include "host/cos/text_window.h"

namespace host::cos {

inline constexpr std::string_view kPdfHeader = "%PDF-";
// Behind a stream's data, its end mark nearly always stands within so many bytes.
inline constexpr size_t kEndMarkDistance = 32;

class FileReader : public ObjectSource {
 public:
  // Without a file there are no objects.
  explicit FileReader(NameTable& names) : names_(names) {}
  // Raises kErrCannotOpen when the file doesn't begin with this header, or is damaged and must not be
  // repaired.
  void open(std::shared_ptr<const FileBytes> file, const std::string& header, bool repairs);
  // The file of another reader as if it ended there. Nothing is repaired.
  void openEarlier(const FileReader& whole, i64 end);
  // The file of another reader with what a view has in place of its objects.
  void openView(const FileReader& whole, const ReaderView& view);

  bool isInUse(u32 number, u16 generation) const override;
  // Those in object streams have none, and other readers don't ask for one.
  u16 generationOf(u32 number, u16 named) const override;
  void read(ObjectStore& store, Slot slot) override;
  // The text of an object that stands in an object stream, until something else is read; nullopt when it
  // isn't there.
  std::optional<std::string_view> compressedText(const Entry& entry);
  // Whether the object stands where its entry says.
  bool isInPlace(const Entry& entry);
  // A reference that leads nowhere has to go on doing so: new objects get higher numbers than any that was
  // met.
  u32 highestNumber() const { return std::max(highestMet_, references_.largestNumber()); }
  void meet(i64 number) const;
  // Objects read so far that only end where the file does: they would go on into what is appended to it. Of a
  // rebuilt file that is all of them.
  const std::unordered_set<u32>& unfinished() const { return unfinished_; }

  const std::shared_ptr<const FileBytes>& file() const { return file_; }
  const CrossReferences& references() const { return references_; }
  CrossReferences& references() { return references_; }
  // Positions in the file count from here.
  i64 base() const { return base_; }
  bool beginsWithHeader() const { return file_->read(0, header_.size()) == header_; }
  // "1.7" of "%PDF-1.7".
  const std::string& headerVersion() const { return headerVersion_; }
  // Its cross-references are of no use to others.
  bool isRebuilt() const { return isRebuilt_; }

  // The text of the newest trailer that names a root; of the newest one when none does.
  std::string trailer() const;
  // Finds all objects that stand in the file itself, then those in object streams, which may be encrypted.
  // The sections that could be read stay known.
  void rebuild(std::deque<Section> readable = {});
  void rebuildContainers();
  // For a file whose trailer doesn't name its root; null when there is no catalog.
  const Entry* searchCatalog();

  // The document was saved: its objects stand in this file now.
  void moveTo(std::shared_ptr<const FileBytes> file) { file_ = std::move(file); }
  void moveTo(std::shared_ptr<const FileBytes> file, CrossReferences references, i64 base);
  void setHeaderVersion(std::string version) { headerVersion_ = std::move(version); }

  // From now on strings and streams are decrypted, but for those of the encryption dictionary.
  void setEncryption(std::shared_ptr<const Encryption> encryption, u32 dictionary) {
    encryption_ = std::move(encryption);
    encryptionDictionary_ = dictionary;
  }
  const Encryption* encryption() const { return encryption_.get(); }
  // The object whose form entry is renamed.
  void setCatalog(u32 number) { catalog_ = number; }
  // Whether that object, once read, had a form under the name that only we know it by.
  bool hasFormUnderOwnName() const { return hasFormUnderOwnName_; }

 private:
  // The decoded text of an object stream, and where in it its objects stand.
  struct Container {
    u32 number = 0;
    std::string text;
    std::vector<std::pair<u32, size_t>> objects;
  };

  std::optional<size_t> behindHead(TextWindow& window, u32 number, u16 generation);
  size_t readValue(ObjectStore& store, Slot slot, TextWindow& window, size_t begin);
  bool readPlain(ObjectStore& store, Slot slot, i64 place);
  bool readCompressed(ObjectStore& store, Slot slot, const Entry& entry);
  const Container* container(u32 number);
  void makeStream(ObjectStore& store, Slot slot, i64 data);
  std::optional<i32> declaredLength(ObjectStore& store, Slot dict) const;
  std::optional<i64> lengthUpToMark(i64 data);
  bool isDataEnd(i64 place);
  void decryptStrings(ObjectStore& store, Slot slot, const Cipher& cipher, bool isPlain = false);

  std::shared_ptr<const FileBytes> file_;
  NameTable& names_;
  CrossReferences references_;
  std::shared_ptr<const Encryption> encryption_;
  i64 base_ = 0;
  std::string header_, headerVersion_;
  u32 catalog_ = 0, encryptionDictionary_ = 0;
  mutable u32 highestMet_ = 0;
  bool repairs_ = true, isRebuilt_ = false, hasFormUnderOwnName_ = false;
  bool ignoresGenerations_ = false;
  std::vector<i64> misread_;
  int depth_ = 0;
  std::unordered_set<u32> unfinished_;
  std::list<Container> containers_;         // the last used first
  std::unique_ptr<CrossReferences> found_;  // for objects that aren't where the file says
};

}  // namespace host::cos
