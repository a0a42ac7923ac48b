/*
 * Remembers what the verification of each signature field found, and answers the plug-in's
 * questions from it. validateSig fills the shared map, unvalidateSig only marks an entry as
 * outdated, and the two forget functions remove entries, for one field or for a whole document.
 * Functions that report a state, a name or a text go through findingsOf, which hides outdated
 * entries. linesOn puts the findings into sentences, for the details and the alert alike.
 */
#include "handler/status.h"

#include <map>
#include <vector>

#include "handler/certificate.h"
#include "handler/host_values.h"
#include "handler/identity.h"
#include "handler/refusal.h"
#include "handler/verification.h"
#include "host/api/script.h"
#include "host/api/signing.h"
#include "host/api/view.h"

namespace {

struct Result {
  _t_PDDoc* document;
  Findings findings;
  // Turned off instead of erasing the entry, so that revalidateSig can still tell that this
  // signature was validated once.
  bool isCurrent = true;
};

// Holds one entry for each field. Pointers from findingsOf are good until the entry is replaced or
// erased.
std::map<CosObj, Result, ByValue> results;

// Null while the signature isn't validated.
const Findings* findingsOf(CosObj field) {
  const auto found = results.find(field);
  return found != results.end() && found->second.isCurrent ? &found->second.findings : nullptr;
}

CosObj signatureOf(CosObj field) { return entryOf(field, "V", kCosDict); }

// --- states ---

i32 validateSig(_t_PDDoc* document, CosObj field, CosObj) {
  // The verification is done before the map is touched. The new entry then replaces an older one
  // and is current again.
  return results.insert_or_assign(field, Result{document, verify(document, signatureOf(field))})
      .first->second.findings.status;
}

i32 getValidState(_t_PDDoc*, CosObj field, CosObj) {
  const Findings* findings = findingsOf(field);
  return findings ? findings->status : kSigNotValidated;
}

void unvalidateSig(_t_PDDoc*, CosObj field, CosObj) {
  if (const auto found = results.find(field); found != results.end()) found->second.isCurrent = false;
}

// The document was saved with another signature. Whoever saw the state of this one goes on seeing it.
void revalidateSig(_t_PDDoc* document, CosObj field, CosObj widget) {
  // Asks the map itself, since findingsOf would pass over the outdated entries that this is for.
  if (results.contains(field)) validateSig(document, field, widget);
}

void forgetSig(_t_PDDoc*, CosObj field, CosObj, u16, u16) { results.erase(field); }

void forgetDocument(_t_PDDoc* document) {
  std::erase_if(results, [&](const auto& entry) { return entry.second.document == document; });
}

HostBool canValidateSig(_t_PDDoc*, CosObj field, CosObj, Atom) { return isKnownForm(signatureOf(field)); }

// The run's identity made it.
HostBool isSigner(Atom, _t_PDDoc*, CosObj field) {
  const Findings* findings = findingsOf(field);
  // The signer is null when the verification ended before it was recorded.
  if (!findings || !findings->signer) return 0;
  try {
    return X509_cmp(findings->signer.get(), Identity::load().certificate()) == 0;
  } catch (const Refusal&) {
    // There is no identity to compare with, so the answer is no.
    return 0;
  }
}

// --- texts ---

std::vector<std::string> linesOn(const Findings& findings) {
  std::vector<std::string> lines;
  // Relies on the order of the states: from kSigIdentityUnknown on, the content and the
  // protections have passed, and at most the trust is missing.
  if (findings.status >= kSigIdentityUnknown) lines.push_back("What was signed is as the signer left it.");
  if (!findings.reason.empty()) lines.push_back(findings.reason);
  if (const X509* signer = findings.signer.get())
    lines.push_back("Signed by " + holderName(signer) + ", certificate issued by " + issuerName(signer) +
                    ".");
  return lines;
}

// The plug-in has texts of its own for each state, in the user's language. What it can't know is given here.
_t_QSCabinet* getSigProp(_t_PDDoc*, CosObj field, CosObj, Atom) {
  const Findings* findings = findingsOf(field);
  if (!findings) return nullptr;
  Cabinet properties(hostQSExtra_CabNew());
  const auto put = [&](const char* key, const std::string& words) {
    // release hands the text over, so it isn't freed here.
    if (!words.empty()) hostQSExtra_CabPutText(properties.get(), key, makeText(words).release());
  };
  if (X509* signer = findings->signer.get()) {
    put("Name", holderName(signer));
    put("SubjectOrg", nameEntry(X509_get_subject_name(signer), NID_organizationName));
    put("IssuerCN", issuerName(signer));
  }
  put("M", findings->date);
  // Only the signer vouches for it.
  hostQSExtra_CabPutBool(properties.get(), "Trusted_M", 0);

  Cabinet details(hostQSExtra_CabNew());
  int number = 0;
  // The keys count the lines from "0", with no gaps for sentences that are left out.
  for (const std::string& line : linesOn(*findings))
    hostQSExtra_CabPutText(details.get(), std::to_string(number++).c_str(), makeText(line).release());
  hostQSExtra_CabPutCab(properties.get(), "SigValTextDetails", details.release());
  return properties.release();
}

// Into the cabinet that the script's object reads. Its "name" is what the signature says; "signer" is what
// the certificate says.
void getSigInfo(_t_PDDoc*, CosObj field, CosObj, Atom, _s_JVObjectRec* info) {
  const Findings* findings = findingsOf(field);
  auto* const cabinet = static_cast<_t_QSCabinet*>(hostJV_ObjectGetPrivateData(info, "signatureInfo"));
  if (!findings || !cabinet) return;
  if (X509* signer = findings->signer.get()) {
    _s_JVContextRec* const context = hostJV_ObjectGetContext(info);
    const std::string name = holderName(signer);
    // This goes onto the script's object itself, unlike the rest, which fillInfo puts into the
    // cabinet.
    hostJV_ObjectSet(info, hostJV_ValCreateString(context, 1, "signer"),
                     hostJV_ValCreateString(context, 1, name.c_str()));
  }
  fillInfo(*findings, cabinet);
}

enum PropertiesMode { kProperties = 1, kLegalNotice = 2 };

void showProperties(_t_PDDoc* document, CosObj field, CosObj widget, Atom, i32, i32 mode) {
  if (mode == kLegalNotice) {
    hostVeranePriv_BrisvaleShow(hostCos_ObjGetDoc(field));
    return;
  }
  // Afterwards there is a current entry, which is why the result of findingsOf can be used below
  // without a test.
  if (!findingsOf(field)) validateSig(document, field, widget);
  const Text title = makeText("Signature properties"), text = makeText(describe(*findingsOf(field), '\n'));
  // It holds plain pointers, so title and text have to live until the alert has returned.
  AlertParams alert;
  alert.title = title.get();
  alert.message = text.get();
  alert.icon = 3;
  alert.buttonSet = 1;
  hostQuenView_AlertWithParams(&alert);
}

}  // namespace

std::string describe(const Findings& findings, char separator) {
  std::string text;
  for (const std::string& line : linesOn(findings))
    text += (text.empty() ? "" : std::string(1, separator)) + line;
  return text;
}

void fillInfo(const Findings& findings, _t_QSCabinet* info) {
  // The verification sets a date only when the signature's own /M gives none; otherwise the entry
  // is left out.
  if (!findings.date.empty()) hostQSExtra_CabPutText(info, "date", makeText(findings.date).release());
  hostQSExtra_CabPutText(info, "verifyHandlerName", makeText(kCertificateHandler).release());
  hostQSExtra_CabPutInt(info, "idValidity", findings.status);
  if (!findings.reason.empty())
    hostQSExtra_CabPutText(info, "objValidity", makeText(findings.reason).release());
}

void offerStatus(_t_VeraneHandlerRec& handler) {
  handler.ValidateSig = validateSig;
  handler.GetValidState = getValidState;
  handler.UnValidateSig = unvalidateSig;
  handler.ReValidateSig = revalidateSig;
  handler.NotifySig = forgetSig;
  handler.DocClose = forgetDocument;
  handler.CanValidateSig = canValidateSig;
  handler.IsSigner = isSigner;
  handler.GetSigProp = getSigProp;
  handler.GetSigInfo = getSigInfo;
  handler.PropertiesEx = showProperties;
}
