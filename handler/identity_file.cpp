/*
 * Opens a PKCS #12 file and gathers the private keys and certificates that it can read there,
 * without pairing them. readIdentityFile() tries the password in two forms, first on the file's
 * check, if it has one, then on its contents. For each form readWith() goes through the safes and
 * addBags() through the bags in them, and one that doesn't decrypt ends that attempt. The legacy
 * provider has to be loaded before the first attempt and stay until the last.
 */
#include "handler/identity_file.h"

#include <openssl/err.h>

#include <algorithm>

#include "handler/refusal.h"

namespace {

void freeBags(STACK_OF(PKCS12_SAFEBAG) * bags) { sk_PKCS12_SAFEBAG_pop_free(bags, PKCS12_SAFEBAG_free); }
void freeSafes(STACK_OF(PKCS7) * safes) { sk_PKCS7_pop_free(safes, PKCS7_free); }

using Bags = Owned<STACK_OF(PKCS12_SAFEBAG), freeBags>;
using Safes = Owned<STACK_OF(PKCS7), freeSafes>;
using PlainKey = Owned<PKCS8_PRIV_KEY_INFO, PKCS8_PRIV_KEY_INFO_free>;

Owned<PKCS12, PKCS12_free> openFile(const std::string& path) {
  const Owned<BIO, BIO_free> file(BIO_new_file(path.c_str(), "rb"));
  if (!file) throw Refusal{"The identity can't be read from " + path + "."};
  Owned<PKCS12, PKCS12_free> contents(d2i_PKCS12_bio(file.get(), nullptr));
  if (!contents) throw Refusal{path + " holds no identity. A PKCS #12 file is needed."};
  return contents;
}

// --- the password, as different programs understand it ---

// Older ones take each byte of it for a letter.
std::string lettersFromBytes(const std::string& password) {
  std::string letters;
  for (const char byte : password) {
    const auto letter = static_cast<unsigned char>(byte);
    // The byte 0xE9 becomes 0xC3 0xA9: 0xC0 | 3, then 0x80 | 0x29. That is its letter in UTF-8, in
    // which OpenSSL expects passwords. Bytes below 0x80 stay as they are.
    if (letter >= 0x80) letters += static_cast<char>(0xC0 | letter >> 6);
    letters += static_cast<char>(letter < 0x80 ? letter : 0x80 | (letter & 0x3F));
  }
  return letters;
}

// --- what the file holds ---

void addKey(IdentityFile& file, const PKCS8_PRIV_KEY_INFO* stored) {
  // A key that OpenSSL can't make use of is passed over and doesn't count as a wrong password.
  if (PrivateKey key{EVP_PKCS82PKEY(stored)}) file.keys.push_back(std::move(key));
}

// False when the password doesn't decrypt it.
bool addBags(IdentityFile& file, const STACK_OF(PKCS12_SAFEBAG) * bags, const char* password) {
  for (int i = 0; i < sk_PKCS12_SAFEBAG_num(bags); ++i) {
    const PKCS12_SAFEBAG* const bag = sk_PKCS12_SAFEBAG_value(bags, i);
    const int kind = PKCS12_SAFEBAG_get_nid(bag);
    if (kind == NID_keyBag) addKey(file, PKCS12_SAFEBAG_get0_p8inf(bag));
    if (kind == NID_pkcs8ShroudedKeyBag) {
      const PlainKey key(PKCS12_decrypt_skey(bag, password, -1));
      if (!key) return false;
      addKey(file, key.get());
    }
    // The certificate comes with a reference of our own, so it outlives the bags. Null for other
    // kinds of certificates, which are left out.
    if (kind == NID_certBag)
      if (Certificate certificate{PKCS12_SAFEBAG_get1_cert(bag)})
        file.certificates.push_back(std::move(certificate));
    if (kind == NID_safeContentsBag && !addBags(file, PKCS12_SAFEBAG_get0_safes(bag), password)) return false;
  }
  return true;
}

bool readWith(const char* password, const PKCS12* stored, IdentityFile& file) {
  // An earlier attempt may have added keys before it failed.
  file = {};
  const Safes safes(PKCS12_unpack_authsafes(stored));
  for (int i = 0; i < sk_PKCS7_num(safes.get()); ++i) {
    PKCS7* const safe = sk_PKCS7_value(safes.get(), i);
    const Bags bags(PKCS7_type_is_encrypted(safe) ? PKCS12_unpack_p7encdata(safe, password, -1)
                                                  : PKCS12_unpack_p7data(safe));
    if (!bags || !addBags(file, bags.get(), password)) return false;
  }
  return true;
}

}  // namespace

IdentityFile readIdentityFile(const std::string& path, const std::string& password) {
  const auto stored = openFile(path);
  // Files made years ago are encrypted in ways that OpenSSL has put aside.
  const Owned<OSSL_PROVIDER, OSSL_PROVIDER_unload> legacy(OSSL_PROVIDER_try_load(nullptr, "legacy", 1));
  const std::string letters = lettersFromBytes(password);
  // For some, an empty password is none.
  const char* const passwords[] = {password.c_str(), password.empty() ? nullptr : letters.c_str()};
  // Without a check only the decryption can tell whether the password is right.
  const bool hasCheck = PKCS12_mac_present(stored.get());
  const auto passesCheck = [&](const char* one) { return PKCS12_verify_mac(stored.get(), one, -1) == 1; };

  IdentityFile file;
  const bool isPassword = !hasCheck || std::ranges::any_of(passwords, passesCheck);
  // The encryption may take the password otherwise than the check.
  const bool isOpen = isPassword && std::ranges::any_of(passwords, [&](const char* one) {
                        // The first form that opens everything ends the search, and file keeps
                        // what it read.
                        return readWith(one, stored.get(), file);
                      });
  // Wrong attempts leave errors behind even when a later one succeeds.
  ERR_clear_error();
  if (!isOpen) throw Refusal{"The password doesn't open the identity in " + path + "."};
  return file;
}
