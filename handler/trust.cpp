#include "handler/trust.h"

#include <openssl/err.h>

#include <sstream>

#include "host/api/core.h"
#include "host/api/signing.h"

namespace {

using Store = Owned<X509_STORE, X509_STORE_free>;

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
    if (!path.empty() && !X509_STORE_load_file(store.get(), path.c_str())) *unreadable = path;
  }
  return store;
}

std::string describe(int error, const std::string& unreadable) {
  switch (error) {
    case X509_V_ERR_CERT_HAS_EXPIRED:
      return "A certificate had expired when the document was signed.";
    case X509_V_ERR_CERT_NOT_YET_VALID:
      return "A certificate was not valid yet when the document was signed.";
    case X509_V_ERR_UNABLE_TO_GET_ISSUER_CERT:
    case X509_V_ERR_UNABLE_TO_GET_ISSUER_CERT_LOCALLY:
    case X509_V_ERR_UNABLE_TO_VERIFY_LEAF_SIGNATURE:
    case X509_V_ERR_DEPTH_ZERO_SELF_SIGNED_CERT:
    case X509_V_ERR_SELF_SIGNED_CERT_IN_CHAIN:
      return unreadable.empty() ? "Nobody trusted vouches for the signer's certificate."
                                : "The trusted certificates in " + unreadable + " can't be read.";
    default:
      return std::string("The signer's certificate can't be relied on: ") +
             X509_verify_cert_error_string(error) + ".";
  }
}

int verify(X509_STORE* store, X509* certificate, STACK_OF(X509) * others, std::time_t time) {
  const Owned<X509_STORE_CTX, X509_STORE_CTX_free> context(X509_STORE_CTX_new());
  X509_STORE_CTX_init(context.get(), store, certificate, others);
  X509_VERIFY_PARAM* const rules = X509_STORE_CTX_get0_param(context.get());
  X509_VERIFY_PARAM_set_time(rules, time);
  // Whoever is named in the settings is trusted himself, also without those above him.
  X509_VERIFY_PARAM_set_flags(rules, X509_V_FLAG_PARTIAL_CHAIN);
  return X509_verify_cert(context.get()) == 1 ? X509_V_OK : X509_STORE_CTX_get_error(context.get());
}

}  // namespace

std::string findDoubt(X509* certificate, STACK_OF(X509) * others, std::time_t time) {
  if (!maySignDocuments(certificate)) return "The signer's certificate may not be used for signatures.";
  std::string unreadable;
  const Store store = makeStore(&unreadable);
  int error = verify(store.get(), certificate, others, time);
  if (error != X509_V_OK) {
    // Many systems have all authorities in one file too. Reading that takes longer than all the rest.
    X509_LOOKUP* const all = X509_STORE_add_lookup(store.get(), X509_LOOKUP_file());
    X509_LOOKUP_load_file(all, nullptr, X509_FILETYPE_DEFAULT);
    error = verify(store.get(), certificate, others, time);
  }
  ERR_clear_error();
  return error == X509_V_OK ? "" : describe(error, unreadable);
}
