/*
 * Stores which handlers sign and verify, the status each document was last shown with, and the
 * attestation texts. Handler choices are atoms, with a special name for a deliberate choice of
 * none. Statuses lie in a cabinet with one entry per letter, and a separate string holds the
 * letters in order of use; the two are read and written separately but must fit together, so any
 * use of an entry also goes through makeNewest().
 */
#include "plugin/core/preferences.h"

#include <cstring>

#include "host/api/pdmodel.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/text/string_ids.h"

namespace {

constexpr char kSignHandler[] = "Handlers:PrivKey";
constexpr char kVerifyHandler[] = "Handlers:Verify";
constexpr char kVerifyUseAlways[] = "Handlers:VerifyUseAlways";
constexpr char kAttestations[] = "Verane:Attest";

// A choice of no handler is stored as a name, so that it differs from no choice.
Atom handlerFromStored(Atom stored) { return stored == filter_none_K ? kNoAtom : stored; }

// --- documents and the status that each was last shown with ---

constexpr char kStatusSection[] = "DocumentStatus";
constexpr char kStatusList[] = "SuppressStatusDocList";
constexpr char kStatusOrder[] = "SuppressListOrder";
constexpr char kDocumentId[] = "DocID";
constexpr char kLastStatus[] = "LastStatus";

// Asks for the length first and then for the bytes. An empty result means that the document has no
// identifier, and the callers then neither look up nor store a status.
std::string identifierOf(_t_PDDoc* document) {
  std::string identifier(std::max(hostPDModel_DocGetFileID(document, 0, nullptr, 0), 0), '\0');
  if (!identifier.empty())
    hostPDModel_DocGetFileID(document, 0, reinterpret_cast<u8*>(identifier.data()),
                             static_cast<i32>(identifier.size()));
  return identifier;
}

// Documents stand in the list under one letter each. This is the order of the letters, the one whose document
// wasn't looked at for longest first.
std::string letterOrder() {
  // Until an order is stored, all 52 letters count as unused in this sequence, which also limits
  // the list to 52 documents.
  const HostBlock<char> stored = CQVAppPrefs::GetString(kStatusSection, kStatusOrder);
  return stored && *stored ? stored.get() : "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
}

// Moves the letter to the end: from the order abc, using a gives bca.
void makeNewest(char letter) {
  std::string order = letterOrder();
  const size_t at = order.find(letter);
  order.erase(at == std::string::npos ? order.size() - 1 : at, 1);
  CQVAppPrefs::SetString(kStatusSection, kStatusOrder, (order + letter).c_str());
}

// The letter of the document with this identifier, and its status; 0 when it isn't in the list.
char findDocument(const CQSCab& list, const std::string& identifier, i32* status = nullptr) {
  char letter = 0;
  list.enumerate([&](const char* key, CabinetType) {
    const CQSCabRef entry = list.getCabRef(key);
    i32 size = 0;
    const void* bytes = entry.getBinData(kDocumentId, &size);
    // Compares by length, since an identifier is binary and may contain zero bytes. Returning true
    // goes on to the next entry.
    if (!bytes || std::string_view(static_cast<const char*>(bytes), size) != identifier) return true;
    letter = *key;
    if (status) *status = entry.getInt32(kLastStatus, -1);
    return false;
  });
  return letter;
}

}  // namespace

// --- handlers ---

Atom CVeranePrefs::getSignHandler() const {
  const Atom stored = getAtom(kSignHandler, kNoAtom);
  // Only when nothing was ever chosen does a loaded default handler become the choice, and it is
  // stored at once. A deliberate choice of none is stored as filter_none_K, so it doesn't get
  // here.
  if (stored == kNoAtom && gpMain->IsLoaded(filter_trklite_K)) {
    setSignHandler(filter_trklite_K);
    return filter_trklite_K;
  }
  return handlerFromStored(stored);
}

void CVeranePrefs::setSignHandler(Atom key) const {
  const Atom stored = key == kNoAtom ? Atom(filter_none_K) : key;
  // Writes only a real change.
  if (getAtom(kSignHandler, kNoAtom) != stored) setAtom(kSignHandler, stored);
}

Atom CVeranePrefs::GetVerifyHandler() const { return handlerFromStored(getAtom(kVerifyHandler, kNoAtom)); }

CVeranePrefs::HandlerFilter CVeranePrefs::GetPrefSignFilter() const {
  // Reads the stored atom directly, because getSignHandler() might store a default as a side
  // effect.
  return {handlerFromStored(getAtom(kSignHandler, kNoAtom)), !isEditable(kSignHandler)};
}

CVeranePrefs::HandlerFilter CVeranePrefs::GetPrefVerifyFilter() const {
  // Locking either of the two preferences is enough to make the filter binding.
  return {GetVerifyHandler(), !isEditable(kVerifyHandler) || !isEditable(kVerifyUseAlways)};
}

// --- status of documents ---

i32 CVeranePrefs::GetLastStatusForDoc(_t_PDDoc* document) const {
  i32 status = -1;
  const std::string identifier = identifierOf(document);
  if (identifier.empty()) return status;
  const CQSCab list = CQVAppPrefs::GetCab(kStatusSection, kStatusList);
  // Looking a status up counts as use, so documents that are still being opened keep their letters
  // longest.
  if (const char letter = findDocument(list, identifier, &status)) makeNewest(letter);
  return status;
}

void CVeranePrefs::SetLastStatusForDoc(_t_PDDoc* document, i32 status) const {
  const std::string identifier = identifierOf(document);
  if (identifier.empty()) return;
  CQSCab list = CQVAppPrefs::GetCab(kStatusSection, kStatusList);
  char letter = findDocument(list, identifier);
  // A new document takes the letter unused for longest and replaces whatever entry stood there.
  // With the initial order the first document gets a, the second b; once all 52 are taken, the
  // oldest gives way.
  if (!letter) letter = letterOrder().front();

  CQSCab entry;
  entry.setBinData(kDocumentId, identifier.data(), static_cast<u32>(identifier.size()));
  entry.setInt32(kLastStatus, status);
  list.putCab(std::string(1, letter).c_str(), std::move(entry));
  makeNewest(letter);
  CQVAppPrefs::SetCab(kStatusSection, kStatusList, std::move(list));
}

// --- attestations ---

CQSCab CVeranePrefs::GetAttestations() const {
  CQSCab texts = getNewCab(kAttestations);
  // Without any text the standard one is stored as entry 0, so later calls find it and return
  // here.
  if (texts.numEntries()) return texts;
  CQSText standard;
  standard.set(IDS_ATTEST1);
  texts.putText(0, std::move(standard));
  putCab(kAttestations, texts);
  flush(true);
  return texts;
}
