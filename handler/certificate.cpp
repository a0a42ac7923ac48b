/*
 * Turns an OpenSSL certificate into words for people: a name for its holder or issuer, and a
 * reason not to rely on it. Names pass through textOf, which cleans them and drops those that show
 * nothing, and firstOf then takes the first candidate left or a fixed phrase. The reasons come
 * from the listed purposes, the key's length and the digest it was issued with, and the first one
 * found is returned alone. An empty string means no name or no objection, so callers test for
 * emptiness. Nothing is kept between calls.
 */
#include "handler/certificate.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace {

// --- names ---

// Blanks, controls, and marks that take no room.
bool isInvisible(unsigned long letter) {
  // Both ends belong to a range, so a name made of U+00A0 and U+200B alone counts as showing
  // nothing.
  static constexpr struct {
    unsigned long first, last;
  } kRanges[] = {{0x0000, 0x0020}, {0x007F, 0x00A0}, {0x00AD, 0x00AD}, {0x2000, 0x200F},
                 {0x2028, 0x202F}, {0x205F, 0x206F}, {0x3000, 0x3000}, {0xFEFF, 0xFEFF}};
  return std::ranges::any_of(kRanges,
                             [&](auto range) { return letter >= range.first && letter <= range.last; });
}

bool showsAnything(std::string_view text) {
  while (!text.empty()) {
    unsigned long letter = 0;
    const int length = UTF8_getc(reinterpret_cast<const unsigned char*>(text.data()),
                                 static_cast<int>(text.size()), &letter);
    // UTF8_getc gives a negative length for malformed bytes. Stopping there keeps the loop from
    // running on without progress, and the text counts as showing nothing unless a visible letter
    // came earlier.
    if (length <= 0) return false;
    if (!isInvisible(letter)) return true;
    text.remove_prefix(static_cast<size_t>(length));
  }
  return false;
}

// OpenSSL allocates the UTF-8 copy, which is freed here once the string has its own. The bytes are
// compared as unsigned, since those of letters beyond ASCII would be negative as signed chars and
// turn into blanks. A name "Ann", zero, "Lee" comes out as "Ann Lee".
std::string textOf(const ASN1_STRING* string) {
  unsigned char* bytes = nullptr;
  const int length = ASN1_STRING_to_UTF8(&bytes, string);
  if (length < 0) return {};
  std::string text(reinterpret_cast<char*>(bytes), static_cast<size_t>(length));
  OPENSSL_free(bytes);
  // A zero would end the name early, and leave that of somebody else.
  std::ranges::replace_if(
      text, [](unsigned char byte) { return byte < ' '; }, ' ');
  return showsAnything(text) ? text : "";
}

std::string usualName(const X509_NAME* name) {
  for (const int entry : {NID_commonName, NID_organizationName, NID_pkcs9_emailAddress}) {
    if (std::string text = nameEntry(name, entry); !text.empty()) return text;
  }
  return {};
}

std::string alternativeName(const X509* certificate) {
  const Owned<GENERAL_NAMES, GENERAL_NAMES_free> names(
      static_cast<GENERAL_NAMES*>(X509_get_ext_d2i(certificate, NID_subject_alt_name, nullptr, nullptr)));
  // The kind is the outer loop, so a mail address wins over a host name listed before it. These
  // three kinds all hold an IA5 string, and d.ia5 is read only once the type matches, as d is a
  // union. Without the extension the count is -1 and the loop does not run.
  for (const int kind : {GEN_EMAIL, GEN_DNS, GEN_URI}) {
    for (int i = 0; i < sk_GENERAL_NAME_num(names.get()); ++i) {
      const GENERAL_NAME* const name = sk_GENERAL_NAME_value(names.get(), i);
      if (std::string text = name->type == kind ? textOf(name->d.ia5) : ""; !text.empty()) return text;
    }
  }
  return {};
}

// As "C=DE, serialNumber=4711".
std::string wholeName(const X509_NAME* name) {
  std::string whole;
  for (int i = 0; i < X509_NAME_entry_count(name); ++i) {
    const X509_NAME_ENTRY* const entry = X509_NAME_get_entry(name, i);
    const std::string text = textOf(X509_NAME_ENTRY_get_data(entry));
    if (text.empty()) continue;
    const ASN1_OBJECT* const key = X509_NAME_ENTRY_get_object(entry);
    const int known = OBJ_obj2nid(key);
    // OpenSSL has no short name for a type it does not know, so such an entry is shown with its
    // number instead.
    whole +=
        (whole.empty() ? "" : ", ") + (known == NID_undef ? numberOf(key) : OBJ_nid2sn(known)) + "=" + text;
  }
  return whole;
}

std::string firstOf(std::initializer_list<std::string> names) {
  const auto found = std::ranges::find_if_not(names, &std::string::empty);
  return found != names.end() ? *found : "somebody without a name";
}

// --- purposes ---

enum class Purpose { kDocuments, kSites, kMachines, kOther };

// Looked up by the text that numberOf gives. A purpose that is not in this table becomes kOther.
constexpr struct {
  std::string_view number;
  Purpose purpose;
} kPurposes[] = {
    {"2.5.29.37.0", Purpose::kDocuments},            // any
    {"1.3.6.1.5.5.7.3.4", Purpose::kDocuments},      // letters
    {"1.3.6.1.5.5.7.3.36", Purpose::kDocuments},     // documents
    {"1.3.6.1.5.5.7.3.1", Purpose::kSites},          // servers
    {"1.3.6.1.5.5.7.3.3", Purpose::kMachines},       // code
    {"1.3.6.1.4.1.311.2.1.21", Purpose::kMachines},  // code of a person
    {"1.3.6.1.4.1.311.2.1.22", Purpose::kMachines},  // code of a firm
    {"1.3.6.1.5.5.7.3.8", Purpose::kMachines},       // time stamps
    {"1.3.6.1.5.5.7.3.9", Purpose::kMachines},       // OCSP
};

std::vector<Purpose> purposesOf(const X509* certificate) {
  const Owned<EXTENDED_KEY_USAGE, EXTENDED_KEY_USAGE_free> listed(
      static_cast<EXTENDED_KEY_USAGE*>(X509_get_ext_d2i(certificate, NID_ext_key_usage, nullptr, nullptr)));
  std::vector<Purpose> purposes;
  for (int i = 0; i < sk_ASN1_OBJECT_num(listed.get()); ++i) {
    const std::string number = numberOf(sk_ASN1_OBJECT_value(listed.get(), i));
    const auto known = std::ranges::find_if(kPurposes, [&](const auto& row) { return row.number == number; });
    purposes.push_back(known != std::end(kPurposes) ? known->purpose : Purpose::kOther);
  }
  return purposes;
}

// A certificate that names no purposes may be used for all. Those of web sites are no person's, whatever else
// they allow, and authorities that the system trusts give them to anybody who has a site.
std::string limitOf(const X509* certificate) {
  const std::vector<Purpose> purposes = purposesOf(certificate);
  const auto count = [&](Purpose purpose) { return std::ranges::count(purposes, purpose); };
  if (purposes.empty() || count(Purpose::kDocuments)) return {};
  if (count(Purpose::kSites)) return "is for web sites, and may not be used for signatures";
  // A purpose unknown here might cover documents, so it gets the benefit of the doubt: code
  // signing together with an unlisted number raises no objection, code signing alone does.
  if (count(Purpose::kOther)) return {};
  return "is only for code, time stamps or OCSP, and may not be used for signatures";
}

// --- strength ---

bool isTooShort(const EVP_PKEY* key) {
  // Curves reach the same strength with far fewer bits, hence two limits. An RSA key of exactly
  // 1024 bits passes, and so does a P-256 key with its 256. Other kinds of key, such as Ed25519,
  // are not measured.
  constexpr int kFewestBits = 1024, kFewestOfACurve = 160;
  if (EVP_PKEY_is_a(key, "EC")) return EVP_PKEY_get_bits(key) < kFewestOfACurve;
  const bool isLikeRsa =
      EVP_PKEY_is_a(key, "RSA") || EVP_PKEY_is_a(key, "RSA-PSS") || EVP_PKEY_is_a(key, "DSA");
  return isLikeRsa && EVP_PKEY_get_bits(key) < kFewestBits;
}

std::string weaknessOf(X509* certificate) {
  if (const EVP_PKEY* key = X509_get0_pubkey(certificate); key && isTooShort(key))
    return "has a key of only " + std::to_string(EVP_PKEY_get_bits(key)) + " bits, which can be broken";
  // Stays undefined for signatures without a separate digest, such as Ed25519, and isBrokenDigest
  // does not count that as broken.
  int digest = NID_undef;
  X509_get_signature_info(certificate, &digest, nullptr, nullptr, nullptr);
  if (isBrokenDigest(digest))
    return std::string("was issued with ") + OBJ_nid2sn(digest) + ", which can be forged";
  return {};
}

}  // namespace

std::string nameEntry(const X509_NAME* name, int entry) {
  // The search resumes after index, so -1 starts at the first entry. A name can hold several
  // entries of one kind, and those that show nothing are passed over.
  for (int index = -1; (index = X509_NAME_get_index_by_NID(name, entry, index)) >= 0;) {
    std::string text = textOf(X509_NAME_ENTRY_get_data(X509_NAME_get_entry(name, index)));
    if (!text.empty()) return text;
  }
  return {};
}

std::string holderName(const X509* certificate) {
  const X509_NAME* const subject = X509_get_subject_name(certificate);
  return firstOf({usualName(subject), alternativeName(certificate), wholeName(subject)});
}

// Alternative names are not tried here, because those in the certificate belong to its holder.
std::string issuerName(const X509* certificate) {
  const X509_NAME* const issuer = X509_get_issuer_name(certificate);
  return firstOf({usualName(issuer), wholeName(issuer)});
}

// NID_sha is the original SHA, not SHA-1, which has the NID NID_sha1.
bool isBrokenDigest(int digest) {
  return digest == NID_md5 || digest == NID_md4 || digest == NID_md2 || digest == NID_mdc2 ||
         digest == NID_sha;
}

std::string flawAsAuthority(X509* certificate) {
  const std::string limit = limitOf(certificate);
  return limit.empty() ? weaknessOf(certificate) : limit;
}

std::string flawAsSigner(X509* certificate) {
  // Without a key usage extension OpenSSL returns all bits set, so such a certificate passes.
  // Either of the two bits is enough.
  if (!(X509_get_key_usage(certificate) & (KU_DIGITAL_SIGNATURE | KU_NON_REPUDIATION)))
    return "may not be used for signatures";
  return flawAsAuthority(certificate);
}
