// The digest of a whole document: that of the digests of its parts, in an order that is fixed.
#include <string>

#include "host/api/xfa.h"
#include "plugin/core/permission_elevation.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/cos/page_form.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/mdp/digest/action_validity.h"
#include "plugin/mdp/digest/entries.h"
#include "plugin/mdp/digest/error_codes.h"
#include "plugin/mdp/digest/object_digest.h"

namespace {

struct ErrorCodes {
  i32 invalidAction = 0, invalidAddAction = 0;
};

ErrorCodes RegisterErrorCodes() {
  return {registerError(IDS_VERANEERR_INTERNAL, "::Invalid Action"),
          registerError(IDS_VERANEERR_INTERNAL, "::Invalid Additional Action")};
}

// Registers on first use and then keeps the codes. registerError gives a new code each time, so
// without the static a raised code would never equal the one that IsYourError compares it with.
const ErrorCodes& errorCodes() {
  static const ErrorCodes codes = RegisterErrorCodes();
  return codes;
}

// The stored bytes; none when the entry is absent or empty.
std::string myPDDocGetInfo(_t_PDDoc* document, const char* key) {
  // Without a buffer the call only tells the length.
  const i32 length = hostPDModel_DocGetInfo(document, key, nullptr, 0);
  if (length < 1) return {};
  std::string bytes(static_cast<size_t>(length), '\0');
  // The size has room for a terminating zero, which falls on the one that std::string keeps behind
  // its last byte.
  hostPDModel_DocGetInfo(document, key, bytes.data(), length + 1);
  return bytes;
}

}  // namespace

// kErrFailed, which too deep nesting or a template without a form raises, isn't among these.
// Asking may itself register the codes, if nothing has needed them before.
bool CVeraneHash::IsYourError(i32 code) {
  return code == errorCodes().invalidAction || code == errorCodes().invalidAddAction;
}

// Each part but the pages enters as a finished digest of its own, while hashPage feeds straight
// into this one. A part that isn't selected leaves no placeholder, so the same selection is needed
// to get the same digest again. Moving a line here changes the result for every document that has
// both parts.
HashRec CVeraneHash::HashPDDoc() {
  return digestOf([&](DigestFeed& digest) {
    if (ShouldHash({}, kHashDocument, kHashSubCatalog)) digest.add(HashCatalog());
    if (ShouldHash({}, kHashDocument, kHashSubInfo)) digest.add(HashDocInfo());
    if (ShouldHash({}, kHashXFA, kHashSubNone)) digest.add(HashXFATemplate());
    for (i32 i = 0, pages = hostPDModel_DocGetNumPages(m_document); i < pages; ++i)
      hashPage(CSmartPDPage(hostPDModel_DocAcquirePage(m_document, i)), digest);
    if (ShouldHash({}, kHashTemplate, kHashSubNone)) digest.add(HashTemplates());
    if (ShouldHash({}, kHashEmbeddedFile, kHashSubNone)) digest.add(HashEmbeddedFiles());
    if (ShouldHash({}, kHashNamedScript, kHashSubNone)) digest.add(HashNamedJavaScripts());
  });
}

HashRec CVeraneHash::HashCatalog() {
  const CCosDict catalog = CCosDoc(hostPDModel_DocGetCosDoc(m_document)).getRoot();
  return digestOnce(catalog, [&](DigestFeed& digest) {
    if (PDDocAdditionalActionIsValid(catalog.get(AA_K))) digest.add(HashAdditionalAction(catalog.get(AA_K)));
    if (catalog.known(Legal_K) && ShouldHash(catalog.get(Legal_K), kHashDocument, kHashSubLegal))
      HashObjPriv(catalog.get(Legal_K), digest);
    const CCosDict permissions = catalog.get(Perms_K);
    // Leaves only the filling function: what was fed before still makes the catalog's digest.
    if (permissions.getType() != kCosDict) return;
    // Only the keys: behind them stand signatures, which aren't finished yet.
    for (const auto& entry : sortedEntriesOf(permissions))
      if (ShouldHash(entry.first, kHashDocument, kHashSubPermsEntry)) digest.HashScalar(entry.first);
  });
}

// Only these four entries count, so ModDate, for one, may change without touching the digest. The
// texts enter in this fixed order without their keys, and an empty one feeds nothing.
HashRec CVeraneHash::HashDocInfo() {
  return digestOf([&](DigestFeed& digest) {
    for (const char* key : {"Title", "Author", "Keywords", "Subject"})
      if (std::string text = myPDDocGetInfo(m_document, key); !text.empty())
        digest.HashNormalizedString(std::move(text));
  });
}

// --- XFA ---

bool CVeraneHash::isXFASelected() const { return m_hasXFA && ShouldHash({}, kHashXFA, kHashSubNone); }

HashRec CVeraneHash::HashXFATemplate() {
  return digestOf([&](DigestFeed& digest) {
    // HashPDDoc adds this digest even for a document without XFA; it is then the digest of no
    // bytes at all, and not a gap.
    if (!isXFASelected()) return;
    constexpr i32 kTemplatePacket = 3;
    void* bytes = nullptr;
    i32 length = 0;
    hostXFA_DocGetPacket(m_document, kTemplatePacket, &bytes, &length);
    // The temporary HostBlock owns the packet until the end of this statement, so the bytes are
    // still there while they are fed.
    digest.add(HostBlock<void>(bytes).get(), length);
  });
}

// --- templates and named pages ---

void CVeraneHash::LoadTemplates() {
  // Fills the set by which kindOf tells templates. Call it before any digest is made: an object
  // that is already in m_known keeps the digest it got without the set. A page that stands in both
  // trees enters once.
  for (const Atom tree : {Atom{Templates_K}, Atom{Pages_K}})
    for (const auto& entry : sortedEntriesOfTree(m_document, tree)) m_templates.insert(entry.second);
}

HashRec CVeraneHash::HashTemplates() {
  return digestOf([&](DigestFeed& digest) {
    for (const Atom tree : {Atom{Templates_K}, Atom{Pages_K}})
      for (const auto& [name, page] : sortedEntriesOfTree(m_document, tree))
        if (ShouldHash(name, kHashTemplate, kHashSubNone)) digest.add(HashTemplate(name, page));
  });
}

HashRec CVeraneHash::HashTemplate(CosObj name, CCosDict page) {
  return digestOf([&](DigestFeed& digest) {
    HashObjPriv(name, digest);
    if (ShouldHash(page, kHashTemplate, kHashSubContents)) digest.add(HashTemplateContents(page));
    const CCosArray annots = arrayOf(page, Annots_K);
    // Checked before any annotation is digested. The error leaves HashPDDoc as well, so there is
    // no digest of the document at all.
    if (HasInvalidAction(annots, annots.size())) hostCore_Raise(errorCodes().invalidAction);
    hashSortedAnnots(annots, digest);
  });
}

HashRec CVeraneHash::HashTemplateContents(CosObj page) {
  // Reached from HashTemplate and, through HashDict, from any object that refers to the template.
  // digestOnce has the form made only the first time.
  return digestOnce(page, [&](DigestFeed& digest) {
    constexpr u32 kDocument = 1, kEverything = 1;
    const ElevatePDDocPermissions permission(m_document, kDocument, kEverything, true,
                                             ElevatePDDocPermissions::kAlways);
    // In the document itself the form would be a change, right after it was signed.
    CPrivateCosDoc scratch;
    scratch.create();
    const CosObj form = QFPDFormFromCoPage(scratch, page);
    if (form == CosObj()) hostCore_Raise(kErrFailed);
    // The form belongs to scratch, so it has to be digested before scratch goes out of scope.
    digest.add(HashStream(form));
  });
}

// --- embedded files and scripts ---

HashRec CVeraneHash::HashEmbeddedFiles() { return hashNameTree(EmbeddedFiles_K, kHashEmbeddedFile); }

HashRec CVeraneHash::HashNamedJavaScripts() { return hashNameTree(JavaScript_K, kHashNamedScript); }

HashRec CVeraneHash::hashNameTree(Atom tree, VRSelectiveHashObjType kind) {
  return digestOf([&](DigestFeed& digest) {
    for (const auto& entry : sortedEntriesOfTree(m_document, tree)) {
      if (!ShouldHash(entry.first, kind, kHashSubNone)) continue;
      // digestOnce wouldn't do here: it would enter the value as begun, and HashObjPriv, meeting
      // it two lines on, would take zeros for it. digestAround enters nothing until the name and
      // the value are both digested, and then puts the joint digest in place of the value's own.
      digest.add(digestAround(entry.second, [&](DigestFeed& named) {
        HashObjPriv(entry.first, named);
        HashObjPriv(entry.second, named);
      }));
    }
  });
}
