/*
 * Decides whether a signature holds, and says why not. Both forms of verify lead into findOut,
 * which picks the check for a PDF document or for form data. Those work out what was signed and
 * pass it, as a procedure that feeds out the pieces, to the check they share. That one goes from
 * the cryptography to the protections and then to the trust in the signer, so a changed document
 * is reported before an unknown signer. A step that fails throws a Verdict, which findOut turns
 * into status and reason; what was found until then stays in the findings.
 */
#include "handler/verification.h"

#include <openssl/err.h>

#include <algorithm>
#include <optional>

#include "handler/certificate.h"
#include "handler/forms.h"
#include "handler/host_values.h"
#include "handler/reference_report.h"
#include "handler/refusal.h"
#include "handler/signed_bytes.h"
#include "handler/signed_data.h"
#include "handler/signing_certificate.h"
#include "handler/trust.h"
#include "host/api/pdmodel.h"

namespace {

// Ends a verification.
struct Verdict {
  VRSigStatus status;
  std::string reason;
};

// For what proves the signature wrong. What merely can't be judged is thrown as a Verdict with
// kSigNotValidated instead.
void require(bool holds, const char* otherwise) {
  if (!holds) throw Verdict{kSigInvalid, otherwise};
}

constexpr char kDamaged[] = "The signature is damaged.";
constexpr char kChanged[] = "The document was changed after it was signed.";

Verdict madeWith(const std::string& algorithm, const char* trouble) {
  return {kSigNotValidated, "It was made with " + algorithm + ", which " + trouble + "."};
}

Verdict unknownAlgorithm(const X509_ALGOR* algorithm) {
  return madeWith("the algorithm " + numberOf(algorithm->algorithm), "isn't known here");
}

// Some programs name the signature's algorithm where that of its digest belongs.
int digestNamedBy(const X509_ALGOR* algorithm) {
  int digest = OBJ_obj2nid(algorithm->algorithm);
  // Leaves the number alone when it isn't a signature algorithm's: sha256WithRSAEncryption becomes
  // sha256, and sha256 stays.
  OBJ_find_sigid_algs(digest, &digest, nullptr);
  return digest;
}

bool hasForm(CosObj signature, const char* form) {
  const CosObj name = entryOf(signature, "SubFilter", kCosName);
  return name != CosObj() && hostCos_NameValue(name) == atom(form);
}

// The signature as its maker's program wrote it. What follows it in /Contents is filling.
class CmsSignature {
 public:
  explicit CmsSignature(std::string_view contents) {
    auto* bytes = reinterpret_cast<const unsigned char*>(contents.data());
    // Reads one structure from the front and ignores the rest, such as the zeros that fill up the
    // place.
    m_cms.reset(d2i_CMS_ContentInfo(nullptr, &bytes, static_cast<long>(contents.size())));
    require(m_cms && OBJ_obj2nid(CMS_get0_type(m_cms.get())) == NID_pkcs7_signed, kDamaged);
    STACK_OF(CMS_SignerInfo)* const signers = CMS_get0_SignerInfos(m_cms.get());
    require(sk_CMS_SignerInfo_num(signers) == 1, kDamaged);
    m_info = sk_CMS_SignerInfo_value(signers, 0);
    // Looks for the signer's certificate among those in the signature. Without this call the next
    // one would find none.
    CMS_set1_signers_certs(m_cms.get(), nullptr, 0);
    X509* signer = nullptr;
    CMS_SignerInfo_get0_algs(m_info, nullptr, &signer, nullptr, nullptr);
    require(signer, "The signature doesn't hold the signer's certificate.");
    m_signer = share(signer);
    m_others.reset(CMS_get1_certs(m_cms.get()));
  }

  // The content hands what was signed to a procedure, piece by piece.
  template <class Content>
  void check(const Content& content) const {
    // Comes first, else an algorithm that can't be used would be reported as damage.
    requireUsableAlgorithms();
    // The count is negative without signed attributes; then the signature covers the content's
    // digest directly and is tested at the end. With them, this tests the signature over the
    // attributes, and the end compares the content with the digest that they hold.
    require(CMS_signed_get_attr_count(m_info) < 0 || CMS_SignerInfo_verify(m_info) == 1, kDamaged);
    // A chain that digests whatever is written to it.
    Owned<BIO, BIO_free_all> end(BIO_new(BIO_s_null()));
    // Given an end of its own, OpenSSL digests what is written here and not a content inside the
    // signature. On failure it doesn't take the end over, so the release has to wait until after
    // the test.
    const Owned<BIO, BIO_free_all> digests(CMS_dataInit(m_cms.get(), end.get()));
    require(digests != nullptr, kDamaged);
    end.release();  // the chain's now
    content([&](const void* piece, size_t size) { BIO_write(digests.get(), piece, static_cast<int>(size)); });
    require(CMS_SignerInfo_verify_content(m_info, digests.get()) == 1, kChanged);
  }

  // Two documents with the same one can be made, and were. Old signatures have no other.
  bool hasWeakDigest() const {
    X509_ALGOR* digest = nullptr;
    CMS_SignerInfo_get0_algs(m_info, nullptr, nullptr, &digest, nullptr);
    return digestNamedBy(digest) == NID_sha1;
  }

  // Whether it was made with this very certificate. Older forms may leave that open.
  bool namesSigner(bool isRequired) const {
    // An attribute decides if there is one. Without it the answer is no where it is required, and
    // yes elsewhere.
    return isNamedAsSigner(m_info, m_signer.get()).value_or(!isRequired);
  }

  std::optional<std::time_t> time() const {
    // The time may be written in either type, and asking for one doesn't find the other.
    for (const int type : {V_ASN1_UTCTIME, V_ASN1_GENERALIZEDTIME}) {
      const void* value = CMS_signed_get0_data_by_OBJ(m_info, OBJ_nid2obj(NID_pkcs9_signingTime), -3, type);
      std::tm time{};
      if (value && ASN1_TIME_to_tm(static_cast<const ASN1_TIME*>(value), &time)) return timegm(&time);
    }
    return {};
  }

  X509* signer() const { return m_signer.get(); }
  STACK_OF(X509) * others() const { return m_others.get(); }

 private:
  // What can't be checked is not damaged for that.
  void requireUsableAlgorithms() const {
    X509_ALGOR *digest = nullptr, *signature = nullptr;
    CMS_SignerInfo_get0_algs(m_info, nullptr, nullptr, &digest, &signature);
    const int kind = OBJ_obj2nid(signature->algorithm);
    if (kind == NID_ED25519 || kind == NID_ED448)
      throw madeWith(kind == NID_ED25519 ? "Ed25519" : "Ed448", "isn't checked here");
    // Goes by the digest behind the name, also where a signature algorithm stands in its place.
    if (const int named = digestNamedBy(digest); isBrokenDigest(named))
      throw madeWith(OBJ_nid2sn(named), "can be forged");
    if (!EVP_get_digestbyobj(digest->algorithm)) throw unknownAlgorithm(digest);
    if (kind == NID_undef) throw unknownAlgorithm(signature);
  }

  Owned<CMS_ContentInfo, CMS_ContentInfo_free> m_cms;
  // Part of m_cms, and freed with it.
  CMS_SignerInfo* m_info = nullptr;
  Certificate m_signer;
  Certificates m_others;
};

std::optional<std::time_t> statedTime(CosObj signature) {
  const CosObj text = entryOf(signature, "M", kCosString);
  if (text == CosObj()) return {};
  try {
    const Date date(hostQSExtra_DateNew());
    hostQSExtra_DateSetFromString(date.get(), hostCos_StringValue(text, nullptr), 1);
    const _t_QSTimeRec utc = hostQSExtra_DateGetUTCTime(date.get());
    std::tm time{};
    // tm counts years from 1900 and months from 0: March 2024 is 124 and 2.
    time.tm_year = utc.year - 1900;
    time.tm_mon = utc.month - 1;
    time.tm_mday = utc.day;
    time.tm_hour = utc.hour;
    time.tm_min = utc.minute;
    time.tm_sec = utc.second;
    // timegm takes the fields as UTC, which they are; mktime would shift them by the local zone.
    return timegm(&time);
  } catch (const HostError&) {  // no date
    return {};
  }
}

// What a signature forbids besides changes of its bytes. References of other methods are passed over.
constexpr struct {
  const char *method, *whenBroken;
} kProtections[] = {
    {"DocMDP", "The document was changed in a way that its author doesn't allow"},
    {"FieldMDP", "A field that this signature locks was changed"},
};

// Whether certification and locks allow what was changed since. One that is broken says more than one that
// can't be judged.
void checkProtections(CosObj signature) {
  // Kept until all references are looked at, so that a broken one further on can still win.
  std::optional<Verdict> undecided;
  const CosObj references = entryOf(signature, "Reference", kCosArray);
  for (i32 i = 0; i < hostCos_ArrayLength(references); ++i) {
    const CosObj reference = hostCos_ArrayGet(references, i);
    const Atom method = hostCos_NameValue(entryOf(reference, "TransformMethod", kCosName));
    for (const auto& protection : kProtections) {
      if (method != atom(protection.method)) continue;
      ReferenceReport report;
      // 0 means broken and 1 allowed; any other result leaves the question open.
      const i32 result = hostVerane_VerifySigRefDict(method, signature, reference, report);
      if (result == 0) {
        const std::string change = report.text();
        throw Verdict{kSigInvalid, protection.whenBroken + (change.empty() ? "" : ": " + change) + '.'};
      }
      if (result != 1)
        undecided = {kSigNotValidated,
                     "Whether the later changes are allowed can't be told. " + report.reason()};
    }
  }
  if (undecided) throw *undecided;
}

bool isUnchangedSince(CosObj object, i64 end) {
  try {
    return hostCos_ObjUnchangedSince(object, end, 2);
  } catch (const HostError& error) {
    // Only this error means that the changes can't be judged. Others go on to the caller.
    if (error.code != kErrFailed) throw;
    throw Verdict{kSigNotValidated, std::string("What follows it in the file can't be judged") +
                                        (error.detail ? std::string(", since ") + error.detail : "") + '.'};
  }
}

// Else a later revision puts words into the signer's mouth, or hides what he forbade. What a reference says
// beyond its method is for the plug-in to judge.
void checkUnchanged(CosObj signature, i64 end) {
  const auto checkObject = [&](CosObj object) { require(isUnchangedSince(object, end), kChanged); };
  const auto checkMember = [&](CosObj member) {
    // A direct member is part of the object around it, which is checked already. An indirect one
    // can be replaced by itself.
    if (hostCos_ObjIsIndirect(member)) checkObject(member);
    return member;
  };
  checkObject(signature);
  const CosObj references = checkMember(hostCos_DictGet(signature, atom("Reference")));
  if (hostCos_ObjGetType(references) != kCosArray) return;
  for (i32 i = 0; i < hostCos_ArrayLength(references); ++i) {
    const CosObj reference = checkMember(hostCos_ArrayGet(references, i));
    if (hostCos_ObjGetType(reference) == kCosDict)
      checkMember(hostCos_DictGet(reference, atom("TransformMethod")));
  }
}

template <class Content>
void check(CosObj signature, const Content& content, Findings& findings) {
  const CmsSignature cms(bytesOf(entryOf(signature, "Contents", kCosString)));
  cms.check(content);
  require(cms.namesSigner(hasForm(signature, kCades)), "The signature belongs to another certificate.");
  // Set before the steps that may still fail, so that the report can also name a signer who isn't
  // trusted.
  findings.signer = share(cms.signer());
  const auto stated = statedTime(signature), added = cms.time();
  if (!stated && added) findings.date = pdfDate(*added);

  checkProtections(signature);

  // A claimed time in the future gives way to the present: with 2030 stated in 2025 the chain is
  // judged for 2025, with 2020 stated for 2020. /M goes before the time in the signature's
  // attributes.
  const std::time_t now = std::time(nullptr);
  const Trust trust =
      findTrust(cms.signer(), cms.others(), std::min(now, stated.value_or(added.value_or(now))));
  if (!trust.isGiven) throw Verdict{kSigIdentityUnknown, trust.reason};
  findings.reason = trust.reason;
  // SHA-1 doesn't change the status; the warning is added to whatever already limits the trust.
  if (cms.hasWeakDigest())
    findings.reason += std::string(findings.reason.empty() ? "" : " ") +
                       "It was made with SHA-1, for which other documents can be forged.";
}

void check(_t_PDDoc* document, CosObj signature, Findings& findings) {
  const auto bytes = findSignedBytes(document, signature);
  require(bytes.has_value(),
          "The signature doesn't cover the whole document. A program may have written the file anew, so that "
          "only "
          "the signer's own file can be checked.");
  // The signed bytes alone don't show this: a later revision can leave them as they are and follow
  // behind them.
  checkUnchanged(signature, bytes->end);
  const auto content = [&](const auto& take) {
    readSignedBytes(hostPDModel_DocGetFile(document), *bytes, take);
  };
  check(signature, content, findings);
}

void check(_t_CosDoc* data, CosObj signature, Findings& findings) {
  // The signature covers this digest, so it goes on as the content, in one piece.
  const Digest digest = digestOfData(data, signature);
  check(
      signature, [&](const auto& take) { take(digest.data(), digest.size()); }, findings);
}

template <class Document>
Findings findOut(Document* document, CosObj signature) {
  Findings findings;
  try {
    if (!isKnownForm(signature)) throw Verdict{kSigNotValidated, "Signatures of this kind can't be checked."};
    check(document, signature, findings);
    findings.status = kSigValid;
  } catch (const Verdict& verdict) {
    findings.status = verdict.status;
    findings.reason = verdict.reason;
  } catch (const Refusal& refusal) {
    // The status stays as it was when the findings were made.
    findings.reason = refusal.text;
  }
  // Failed tests leave entries in OpenSSL's error queue, which later callers on this thread could
  // take for their own.
  ERR_clear_error();
  return findings;
}

}  // namespace

bool isKnownForm(CosObj signature) { return hasForm(signature, kCades) || hasForm(signature, kPkcs7); }

Findings verify(_t_PDDoc* document, CosObj signature) { return findOut(document, signature); }
Findings verify(_t_CosDoc* data, CosObj signature) { return findOut(data, signature); }
