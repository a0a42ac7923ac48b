/*
 * Lets qpdf work out the file key from a password, then decides by itself which cipher each string
 * and stream gets. unlock fills an Encryption once and hands it out as const, so that several
 * readers can share it. The cipher depends on the default methods, on crypt filters that a stream
 * names, and on a few things that are stored plainly; plainEntry names those among the strings.
 */
#include "host/cos/encryption.h"

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFExc.hh>

#include "host/api/error.h"
#include "host/cos/filters.h"
#include "host/cos/object_text.h"
#include "host/cos/small_file.h"

namespace host::cos {
namespace {

// A document with nothing but the encryption dictionary, from which qpdf works out the key.
std::string lockedDocument(ObjectStore& store, Slot trailer) {
  ObjectText encryption(store), id(store);
  encryption.content(store.value(trailer, "Encrypt"));
  id.content(store.value(trailer, "ID"));
  const std::string objects[] = {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[]/Count 0>>"};
  return smallFile(objects, "/Encrypt " + encryption.text + "/ID " + id.text);
}

// Asks without reading further objects, because this runs while an object's strings are being
// decrypted. A type given by reference may therefore go unnoticed.
bool hasType(const ObjectStore& store, const Dict& dict, std::string_view type) {
  const NameId* name = store.unread(dict.get(store.names().id("Type"))).as<NameId>();
  return name && store.names().text(*name) == type;
}

}  // namespace

void readPermissionsAsSigned(ObjectStore& store, Slot trailer) {
  Object& permissions = store[store.value(store.value(trailer, "Encrypt"), "P")];
  const Real* tooLarge = permissions.as<Real>();
  // 4294967292 becomes -4. The way through u32 matters: converting a real directly to an integer
  // type that can't hold it is undefined.
  if (tooLarge && tooLarge->value > INT32_MAX && tooLarge->value <= UINT32_MAX)
    permissions.value = static_cast<i32>(static_cast<u32>(tooLarge->value));
}

std::shared_ptr<const Encryption> Encryption::unlock(ObjectStore& store, Slot trailer,
                                                     const std::string& password) {
  readPermissionsAsSigned(store, trailer);
  // qpdf doesn't copy this buffer, so it is declared before the QPDF object and outlives it.
  const std::string document = lockedDocument(store, trailer);
  const auto encryption = std::make_shared<Encryption>();
  QPDF pdf;
  pdf.setSuppressWarnings(true);
  try {
    pdf.processMemoryFile("encryption", document.data(), document.size(), password.c_str());
    int permissions = 0;
    QPDF::encryption_method_e streams = {}, strings = {}, files = {};
    pdf.isEncrypted(encryption->revision_, permissions, encryption->version_, streams, strings, files);
    const auto method = [](QPDF::encryption_method_e known) {
      return known == QPDF::e_rc4 ? Method::kRc4 : known == QPDF::e_none ? Method::kNone : Method::kAes;
    };
    encryption->streams_ = method(streams);
    encryption->strings_ = method(strings);
    // Before crypt filters there was one cipher, which qpdf doesn't name.
    if (encryption->version_ < 4) encryption->streams_ = encryption->strings_ = Method::kRc4;
    encryption->key_ = pdf.getEncryptionKey();
    // The mask below applies to the owner too: for revision 2 all bits set become 255.
    encryption->permissions_ = pdf.ownerPasswordMatched() ? ~0u : static_cast<u32>(permissions);
    // The oldest kind sets the bits behind the first eight, and means nothing by them.
    if (encryption->revision_ < 3) encryption->permissions_ &= 0xFF;
  } catch (const QPDFExc& error) {
    // Only a wrong password answers null, so that the caller can try another one. Everything else
    // that qpdf refuses raises.
    if (error.getErrorCode() == qpdf_e_password) return nullptr;
    throw HostError{kErrCannotOpen, "unknown encryption"};
  } catch (const std::exception&) {
    throw HostError{kErrCannotOpen, "broken encryption"};
  }

  encryption->password_ = password;
  // Without /EncryptMetadata the metadata counts as encrypted like any other stream.
  const Slot dict = store.value(trailer, "Encrypt");
  if (const bool* metadata = store[store.value(dict, "EncryptMetadata")].as<bool>())
    encryption->hasPlainMetadata_ = !*metadata;
  if (const Dict* filters = store[store.value(dict, "CF")].as<Dict>()) {
    // Two methods are told by name, and whatever else /CFM says counts as AES, which covers its
    // several key lengths.
    for (const auto& [name, filter] : filters->entries) {
      const Slot method = store.value(filter, "CFM");
      encryption->filters_.emplace(store.names().text(name), store.isName(method, "V2")     ? Method::kRc4
                                                             : store.isName(method, "None") ? Method::kNone
                                                                                            : Method::kAes);
    }
  }
  return encryption;
}

Cipher Encryption::cipher(Method method, u32 number, u16 generation) const {
  if (method == Method::kNone) return {};
  // For the older ciphers the key is mixed from the file key and the object's number and
  // generation, so data must be decrypted under the numbers with which it was stored.
  return {method, QPDF::compute_data_key(key_, static_cast<int>(number), generation, method == Method::kAes,
                                         version_, revision_)};
}

Cipher Encryption::forStrings(u32 number, u16 generation) const {
  return cipher(strings_, number, generation);
}

Cipher Encryption::forStream(ObjectStore& store, Slot dict, u32 number, u16 generation) const {
  const Slot type = store.value(dict, "Type");
  // Cross-reference streams come first because they are never encrypted: they must be readable
  // before the key is known.
  if (store.isName(type, "XRef") || (hasPlainMetadata_ && store.isName(type, "Metadata"))) return {};
  for (const Filter& filter : filtersOf(store, dict)) {
    if (filter.name != "Crypt") continue;
    // A stream's own crypt filter overrides the default. A name that /CF doesn't define, such as
    // Identity, means no encryption.
    const auto known = filters_.find(filter.cryptFilter);
    return cipher(known == filters_.end() ? Method::kNone : known->second, number, generation);
  }
  return cipher(streams_, number, generation);
}

std::string_view plainEntry(const ObjectStore& store, const Dict& dict) {
  if (dict.get(store.names().id("ByteRange")) || hasType(store, dict, "Sig") ||
      hasType(store, dict, "DocTimeStamp"))
    return "Contents";
  return dict.get(store.names().id("TransformMethod")) ? "DigestValue" : "";
}

}  // namespace host::cos
