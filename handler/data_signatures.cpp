/*
 * Signs and validates forms data through two callbacks that offerDataSignatures puts into the
 * handler's record. Signing fills a signature dictionary, hashes the data together with it, and
 * stores the result as Sig in the catalog, where validating looks for it. A Refusal thrown on the
 * way becomes an error text and a return code for the host.
 */
#include "handler/data_signatures.h"

#include "handler/host_values.h"
#include "handler/identity.h"
#include "handler/refusal.h"
#include "handler/signature_dictionary.h"
#include "handler/signed_data.h"
#include "handler/status.h"

namespace {

enum Answer : i32 { kRefused = -2, kBadArgument = -1, kDone = 1 };

// The signature is over the digest, not the data: whoever makes up data must not get a signature that is good
// for a PDF document with the same bytes.
std::string signDigest(const Identity& identity, const Digest& digest) {
  Sha256 content;
  content.update(digest.data(), digest.size());
  return identity.sign(content.finish());
}

void sign(_t_CosDoc* data, _t_QSCabinet* info) {
  const Identity identity = Identity::load();
  identity.check();
  Statement statement = readStatement(info);
  if (statement.name.empty()) statement.name = identity.name();

  // The statement and the reference go in before digestOfData, which is given the dictionary, and
  // Contents can only follow the digest. The catalog gets its Sig last, so a refusal before that
  // leaves the entry as it was.
  const CosObj catalog = hostCos_DocGetRoot(data);
  SignatureDictionary signature(data);
  signature.say(statement);
  // Tells other programs what is signed.
  signature.refer("Identity", catalog, hostCos_NewInteger(data, 0, 1));
  signature.finishReferences();
  signature.putBytes("Contents", signDigest(identity, digestOfData(data, signature)));
  hostCos_DictPut(catalog, atom("Sig"), signature);
}

i32 cosDocSigSign(_t_VeraneCosDocSigParamsRec* params) {
  if (!params || !params->fdf) return kBadArgument;
  try {
    sign(params->fdf, params->info);
    return kDone;
  } catch (const Refusal& refusal) {
    params->error = makeText(refusal.text).release();
    return kRefused;
  }
}

// kDone says that the check has run, not that the signature holds: the verdict is in "status".
i32 cosDocSigValidate(_t_VeraneCosDocSigParamsRec* params, _t_QSCabinet* result) {
  if (!params || !params->fdf || !result) return kBadArgument;
  const CosObj signature = entryOf(hostCos_DocGetRoot(params->fdf), "Sig", kCosDict);
  const Findings findings = verify(params->fdf, signature);
  hostQSExtra_CabPutInt(result, "status", findings.status);
  hostQSExtra_CabPutText(result, "statusText", makeText(describe(findings, ' ')).release());
  fillInfo(findings, result);
  return kDone;
}

}  // namespace

void offerDataSignatures(_t_VeraneHandlerRec& handler) {
  handler.CosDocSigSign = cosDocSigSign;
  handler.CosDocSigValidate = cosDocSigValidate;
}
