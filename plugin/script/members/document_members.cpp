#include "plugin/script/members/document_members.h"

#include "host/api/coretool.h"
#include "host/api/optional.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/values/cabinet_cos.h"
#include "plugin/model/document/document.h"
#include "plugin/model/document/page.h"
#include "plugin/script/conversions/cabinet_objects.h"

namespace {

CPDDoc requireDocument(const CJV::Object& object) {
  if (object.isDead()) refuse(kScriptDeadObject);
  auto* const document = static_cast<_t_PDDoc*>(object.getPrivateData("PDDoc"));
  if (!document) refuse(kScriptFailed);
  return document;
}

bool iIsFlattenPagesAllowed(CVeraneDocument* document) {
  const auto allows = [&](u32 object, u32 operation) {
    return gpMain->IsOperationAllowed(document, nullptr, object, operation);
  };
  return allows(kPermPages, kPermChange) && allows(kPermComments, kPermDelete) &&
         allows(kPermFormField, kPermDelete) && allows(kPermSignatureField, kPermDelete);
}

// These two answer no cabinet when there is nothing to warn of.

CQSCab findLegalWarnings(CPDDoc document) {
  if (!gBrisvalePrivHFT) refuse(kScriptFailed, "Brisvale Scrubber Plug-in not available");
  return CQSCab::own(hostBrisvalePriv_DocGetLegalWarnings(document));
}

CQSCab storedLegalWarnings(CPDDoc document) {
  const CCosObj legal = CCosDict(CCosDoc(document.getCosDoc()).getRoot()).get(Legal_K);
  if (legal.getType() != kCosDict) return CQSCab(nullptr);
  CQSCab warnings;
  CosObj2QSCab(legal, warnings);
  return warnings;
}

}  // namespace

void isPermStatusReady(MemberCall& call) {
  call.result = hostCoreTool_DocPermStatusReady(requireDocument(call.object));
}

void flattenPages(MemberCall& call) {
  if (call.object.isDead()) refuse(kScriptDeadObject);
  requirePrivilege();
  requireDocument(call.object);
  i32 first = 0, last = 0, nonPrint = 0;
  GivenArguments given = call.parse({{"nStart", kArgNumber, 1, 1, &first},
                                     {"nEnd", kArgNumber, 1, 1, &last},
                                     {"nNonPrint", kArgNumber, 1, 1, &nonPrint}});

  // Only now: reading the arguments ran scripts, which may have removed pages or certified the document.
  const i32 pages = requireDocument(call.object).getNumPages();
  if (!given.has("nEnd")) last = given.count == 0 ? pages - 1 : first;
  const auto requirePage = [&](i32 page, const char* argument) {
    if (page >= 0 && page < pages) return;
    refuse(kScriptBadArgument,
           std::string(argument) + " must be the number of a page, from 0 to " + std::to_string(pages - 1));
  };
  requirePage(first, "nStart");
  requirePage(last, "nEnd");
  const auto option = static_cast<NonPrintFlattenOption>(nonPrint);
  if (option < NonPrintFlattenOption::kFlatten || option > NonPrintFlattenOption::kRemove)
    refuse(kScriptBadArgument, "nNonPrint must be 0, 1 or 2");

  CVeraneDocument* const document = documentOf(call.object);
  if (!document) refuse(kScriptFailed);
  if (!iIsFlattenPagesAllowed(document)) refuseForbidden(*document);
  std::string obstacle;
  if (!document->FlattenPages(first, last, option, &obstacle))
    refuse(kScriptFailed, obstacle.empty() ? "The pages could not be flattened" : obstacle.c_str());
}

void getLegalWarnings(MemberCall& call) {
  requireDocument(call.object);
  HostBool looksAnew = 0;
  call.parse({{"bExecute", kArgBoolean, 0, 1, &looksAnew}});

  const CPDDoc document = requireDocument(call.object);
  const CQSCab warnings = looksAnew ? findLegalWarnings(document) : storedLegalWarnings(document);
  if (warnings) call.result = QSCab2JVObject(call.object.context(), warnings, "LegalWarnings");
}
