#include "handler/trust.h"

#include <openssl/err.h>

#include <algorithm>
#include <sstream>
#include <vector>

#include "handler/certificate.h"
#include "host/api/core.h"
#include "host/api/signing.h"

namespace {

using Store = Owned<X509_STORE, X509_STORE_free>;

// In PEM, which may hold several, or a single one in DER.
bool addFile(X509_STORE* store, const char* path) {
  return X509_STORE_load_file(store, path) ||
         X509_load_cert_file(X509_STORE_add_lookup(store, X509_LOOKUP_file()), path, X509_FILETYPE_ASN1) > 0;
}

// The folder of the system's authorities, where only the one that is asked for is read, and the certificates
// of the settings. A file that can't be read must not keep the others from being used; it is named when it is
// missed.
Store makeStore(std::string* unreadable) {
  Store store(X509_STORE_new());
  X509_LOOKUP* const folder = X509_STORE_add_lookup(store.get(), X509_LOOKUP_hash_dir());
  X509_LOOKUP_add_dir(folder, nullptr, X509_FILETYPE_DEFAULT);
  const char* files = hostCore_GetConfiguration(hostCore_AtomFromString(kTrustedCertificates));
  std::istringstream paths(files ? files : "");
  for (std::string path; std::getline(paths, path);) {
    if (!path.empty() && !addFile(store.get(), path.c_str())) *unreadable = path;
  }
  return store;
}

std::string describe(int error, std::time_t time, const std::string& unreadable) {
  switch (error) {
    case X509_V_ERR_CERT_HAS_EXPIRED:
      return "A certificate had expired when the document was signed.";
    case X509_V_ERR_CERT_NOT_YET_VALID:
      // The signer's clock may be wrong, or this one.
      return time < std::time(nullptr) ? "A certificate was not valid yet at the time that the signer claims."
                                       : "A certificate is not valid yet by this computer's clock.";
    case X509_V_ERR_UNABLE_TO_GET_ISSUER_CERT:
    case X509_V_ERR_UNABLE_TO_GET_ISSUER_CERT_LOCALLY:
    case X509_V_ERR_UNABLE_TO_VERIFY_LEAF_SIGNATURE:
    case X509_V_ERR_DEPTH_ZERO_SELF_SIGNED_CERT:
    case X509_V_ERR_SELF_SIGNED_CERT_IN_CHAIN:
      return unreadable.empty() ? "Nobody trusted vouches for the signer's certificate."
                                : "The trusted certificates in " + unreadable +
                                      " can't be read. A PEM certificate is needed.";
    default:
      return std::string("The signer's certificate can't be relied on: ") +
             X509_verify_cert_error_string(error) + ".";
  }
}

// It says that a certificate is a qualified one, and limits nothing. OpenSSL doesn't know it.
bool isQualityStatement(X509_EXTENSION* extension) {
  return OBJ_obj2nid(X509_EXTENSION_get_object(extension)) == NID_qcStatements;
}

int overlookQualityStatements(int isFine, X509_STORE_CTX* context) {
  if (isFine || X509_STORE_CTX_get_error(context) != X509_V_ERR_UNHANDLED_CRITICAL_EXTENSION) return isFine;
  const X509* const certificate = X509_STORE_CTX_get_current_cert(context);
  for (int i = 0; i < X509_get_ext_count(certificate); ++i) {
    X509_EXTENSION* const extension = X509_get_ext(certificate, i);
    if (X509_EXTENSION_get_critical(extension) && !X509_supported_extension(extension) &&
        !isQualityStatement(extension))
      return 0;
  }
  return 1;
}

bool isTrustedItself(X509_STORE_CTX* context, const X509* certificate) {
  const Certificates namesakes(X509_STORE_CTX_get1_certs(context, X509_get_subject_name(certificate)));
  for (int i = 0; i < sk_X509_num(namesakes.get()); ++i) {
    if (X509_cmp(sk_X509_value(namesakes.get(), i), certificate) == 0) return true;
  }
  return false;
}

struct Chain {
  int error = X509_V_OK;
  // From the signer's up to the first that is trusted, or as far as they lead.
  std::vector<Certificate> certificates{};
};

Chain verify(X509_STORE* store, X509* certificate, STACK_OF(X509) * others, std::time_t time) {
  const Owned<X509_STORE_CTX, X509_STORE_CTX_free> context(X509_STORE_CTX_new());
  X509_STORE_CTX_init(context.get(), store, certificate, others);
  X509_VERIFY_PARAM* const rules = X509_STORE_CTX_get0_param(context.get());
  X509_VERIFY_PARAM_set_time(rules, time);
  X509_STORE_CTX_set_verify_cb(context.get(), overlookQualityStatements);
  // Whoever is named in the settings is trusted himself, also without those above him.
  X509_VERIFY_PARAM_set_flags(rules, X509_V_FLAG_PARTIAL_CHAIN);
  Chain chain{X509_verify_cert(context.get()) == 1 ? X509_V_OK : X509_STORE_CTX_get_error(context.get())};
  STACK_OF(X509)* const found = X509_STORE_CTX_get0_chain(context.get());
  for (int i = 0; i < sk_X509_num(found); ++i) {
    chain.certificates.push_back(share(sk_X509_value(found, i)));
    if (isTrustedItself(context.get(), chain.certificates.back().get())) break;
  }
  return chain;
}

// Many systems have all authorities in one file too. Reading that takes longer than all the rest, so it is
// done once, however many signatures there are.
STACK_OF(X509_OBJECT) * authoritiesInOneFile() {
  static const Store store = [] {
    Store made(X509_STORE_new());
    X509_LOOKUP_load_file(X509_STORE_add_lookup(made.get(), X509_LOOKUP_file()), nullptr,
                          X509_FILETYPE_DEFAULT);
    return made;
  }();
  return X509_STORE_get0_objects(store.get());
}

Chain findChain(X509_STORE* store, X509* certificate, STACK_OF(X509) * others, std::time_t time) {
  if (Chain chain = verify(store, certificate, others, time); chain.error == X509_V_OK) return chain;
  STACK_OF(X509_OBJECT)* const all = authoritiesInOneFile();
  for (int i = 0; i < sk_X509_OBJECT_num(all); ++i)
    if (X509* const authority = X509_OBJECT_get0_X509(sk_X509_OBJECT_value(all, i)))
      X509_STORE_add_cert(store, authority);
  return verify(store, certificate, others, time);
}

std::string certificateOf(const X509* authority) {
  return "The certificate of the authority " + holderName(authority);
}

}  // namespace

Trust findTrust(X509* certificate, STACK_OF(X509) * others, std::time_t time) {
  if (const std::string flaw = flawAsSigner(certificate); !flaw.empty())
    return {false, "The signer's certificate " + flaw + "."};
  std::string unreadable;
  const Chain chain = findChain(makeStore(&unreadable).get(), certificate, others, time);
  ERR_clear_error();
  for (size_t i = 1; i < chain.certificates.size(); ++i) {
    X509* const authority = chain.certificates[i].get();
    if (const std::string flaw = flawAsAuthority(authority); !flaw.empty())
      return {false, certificateOf(authority) + " " + flaw + "."};
  }
  if (chain.error != X509_V_OK) return {false, describe(chain.error, time, unreadable)};

  // Whoever has the key of an expired certificate can claim any date.
  const auto expired = std::ranges::find_if(chain.certificates, [](const Certificate& each) {
    return X509_cmp_current_time(X509_get0_notAfter(each.get())) < 0;
  });
  if (expired == chain.certificates.end()) return {true, ""};
  const std::string whose =
      expired == chain.certificates.begin() ? "The signer's certificate" : certificateOf(expired->get());
  return {true, whose + " has expired since, and only the signer vouches for the date."};
}
