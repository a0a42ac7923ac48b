// What the benchmarks do with a document that the program has no command for:
//   benchmark_document fields FILE   opens it and lists its fields
//   benchmark_document append FILE   fills in the first field and saves the change behind the file
//   benchmark_document fill FILE     the same with all fields that hold a text
#include <cstdio>
#include <cstring>

#include "host/api/cos.h"
#include "host/api/forms.h"
#include "host/api/pdmodel.h"
#include "host/core/extensions.h"
#include "host/core/paths.h"
#include "host/core/settings.h"

namespace {

HostBool list(CPDField* field, void*) {
  std::puts(hostQuenForm_FieldGetName(field));
  return 1;
}

HostBool fillIn(CPDField* field, void* document) {
  _t_CosDoc* const objects = hostPDModel_DocGetCosDoc(static_cast<_t_PDDoc*>(document));
  hostQuenForm_FieldSetValue(field, hostCos_NewString(objects, 0, "changed", 7));
  return 0;
}

HostBool fillInText(CPDField* field, void* document) {
  if (hostCos_ObjGetType(hostQuenForm_FieldGetValue(field)) == kCosString) fillIn(field, document);
  return 1;
}

void run(const char* task, const char* file) {
  _t_PDDoc* const document =
      hostPDModel_DocOpen(host::newPath(host::absolutePath(file)), nullptr, nullptr, 1);
  if (std::strcmp(task, "fields") == 0) {
    hostQuenForm_DocEnumFields(document, 1, 0, list, nullptr);
  } else {
    hostQuenForm_DocEnumFields(document, 1, 0, std::strcmp(task, "fill") == 0 ? fillInText : fillIn,
                               document);
    hostPDModel_DocSave(document, 0, nullptr, nullptr, nullptr, nullptr);
  }
  hostPDModel_DocRelease(document);
}

}  // namespace

int main(int count, char** words) {
  if (count != 3) return 2;
  host::setConfiguration("Product", "Sollenar");
  const std::string folder = host::parentPath(host::programPath());
  const auto refusals = host::startExtensions({folder + "/verane.so", folder + "/handler.so"});
  if (refusals.empty()) run(words[1], words[2]);
  host::endExtensions();
  return refusals.empty() ? 0 : 1;
}
