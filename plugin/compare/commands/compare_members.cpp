#include "plugin/compare/commands/compare_members.h"

#include "plugin/compare/commands/open_documents.h"
#include "plugin/compare/report/compare_report.h"
#include "plugin/core/verane.h"
#include "plugin/mdp/digest/object_digest.h"

namespace {

using Params = CVeraneCompareParams;

void requireCaller(const MemberCall& call) {
  if (call.object.isDead()) refuse(kScriptDeadObject);
  requirePrivilege();
}

void requireFeat(_s_JVObjectRec* feat) {
  if (!feat || !CJV::ObjectRef(feat).isNamed("Feat"))
    refuse(kScriptBadArgument, "Feat must be the global object of that name");
}

_t_PDDoc* open(const std::string& diPath) {
  const CQSPathName path(diPath.c_str(), true);
  if (!path.isExistingFile()) refuse(kScriptFileNotFound, "File not Found: " + diPath);
  _t_PDDoc* const document =
      guard([&] { return hostPDModel_DocOpen(path, nullptr, nullptr, 0); }, fail<_t_PDDoc*>(nullptr));
  if (!document)
    refuse(kScriptFileNotFound,
           diPath + " can't be opened: it is no PDF file, or damaged, or protected from being read");
  return document;
}

class OpenFile {
 public:
  explicit OpenFile(const char* diPath) : m_document(open(diPath)) {}
  OpenFile(const OpenFile&) = delete;
  ~OpenFile() {
    guard([&] { hostPDModel_DocClose(m_document); }, swallow);
  }
  operator _t_PDDoc*() const { return m_document; }

 private:
  _t_PDDoc* const m_document;
};

// They hold both documents open by themselves.
Params paramsFor(_t_PDDoc* a, _t_PDDoc* b, Params::VeraneCompareType type) {
  Params params;
  if (!setDocuments(params, a, b)) refuse(kScriptFailed);
  params.SetCompareType(type);
  return params;
}

Params paramsForFiles(const char* pathA, const char* pathB, Params::VeraneCompareType type) {
  const OpenFile a(pathA), b(pathB);
  return paramsFor(a, b, type);
}

Params readPageComparison(MemberCall& call) {
  requireCaller(call);
  _s_JVObjectRec* feat = nullptr;
  const char *a = nullptr, *b = nullptr;
  i32 resolution = 0;
  call.parse({{"Feat", kArgObject, 0, 0, &feat},
              {"docA", kArgString, 1, 0, &a},
              {"docB", kArgString, 1, 0, &b},
              {"resolution", kArgNumber, 1, 0, &resolution}});
  requireFeat(feat);
  Params params = paramsForFiles(a, b, Params::kPages);
  params.SetSensitivity(std::max(resolution, 0) - 1);
  return params;
}

_t_PDDoc* requireDocument(_s_JVObjectRec* object) {
  void* const document =
      object ? guard([&] { return CJV::ObjectRef(object).getPrivateData("PDDoc"); }, fail<void*>(nullptr))
             : nullptr;
  if (!document) refuse(kScriptBadArgument, "Doc must be a document");
  return static_cast<_t_PDDoc*>(document);
}

// Without a window nobody else holds the document, and scripts can't close one: it stays until the host ends.
void answerReport(MemberCall& call, const Params& params) {
  const auto report = CVeraneCompareReport::Generate(params);
  if (!report) return;
  if (gpMain->IsHeadless()) hostPDModel_DocAcquire(*report);
  call.result = CJV::docObject(*report);
}

}  // namespace

void CompareDocuments(MemberCall& call) {
  requireCaller(call);
  _s_JVObjectRec* feat = nullptr;
  const char *a = nullptr, *b = nullptr;
  call.parse(
      {{"Feat", kArgObject, 1, 0, &feat}, {"docA", kArgString, 1, 0, &a}, {"docB", kArgString, 1, 0, &b}});
  requireFeat(feat);
  answerReport(call, paramsForFiles(a, b, Params::kWords));
}

void CompareOpenedDocuments(MemberCall& call) {
  requireCaller(call);
  _s_JVObjectRec *feat = nullptr, *a = nullptr, *b = nullptr;
  call.parse(
      {{"Feat", kArgObject, 0, 0, &feat}, {"docA", kArgObject, 1, 1, &a}, {"docB", kArgObject, 1, 1, &b}});
  requireFeat(feat);
  answerReport(call, paramsFor(requireDocument(a), requireDocument(b), Params::kWords));
}

void CompareDocBitmaps(MemberCall& call) { answerReport(call, readPageComparison(call)); }

void AreDocsIdentical(MemberCall& call) {
  call.result = CVeraneCompareReport::CheckIfIdentical(readPageComparison(call));
}

void CompareSelectiveHash(MemberCall& call) {
  requireCaller(call);
  const char *pathA = nullptr, *pathB = nullptr;
  call.parse({{"docA", kArgString, 1, 0, &pathA}, {"docB", kArgString, 1, 0, &pathB}});
  const OpenFile a(pathA), b(pathB);
  call.result = CVeraneHash(a, HashType::kMD5).HashPDDoc() == CVeraneHash(b, HashType::kMD5).HashPDDoc();
}

void CVerane::AddCompareMember(_s_JVObjectRec* object) {
  hostJV_ObjectSetPreciseCallProc(object, "compareDocuments", method<::CompareDocuments>);
}
