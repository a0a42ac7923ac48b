// The tables that the host offers. "KeywardHFT", "Hopnet", "XFA", "FeatHFT" and "NetSpan" belong to optional
// extensions: they are there only when somebody offers them.
#include "host/api/auditor.h"
#include "host/api/core.h"
#include "host/api/coretool.h"
#include "host/api/cos.h"
#include "host/api/extra.h"
#include "host/api/fonts.h"
#include "host/api/forms.h"
#include "host/api/optional.h"
#include "host/api/pdfedit.h"
#include "host/api/pdmodel.h"
#include "host/api/script.h"
#include "host/api/scriptinterface.h"
#include "host/api/support.h"
#include "host/api/tansyrel.h"
#include "host/api/textservices.h"
#include "host/api/unix.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/core/tables.h"

namespace host {
namespace {

constexpr const TableInfo* kOffered[] = {
    &kCoreTable,
    &kQuenSupportTable,
    &kCosTable,
    &kCoreToolTable,
    &kPDModelTable,
    &kPDFEditReadTable,
    &kPDFEditWriteTable,
    &kPagePDEContentTable,
    &kPDSReadTable,
    &kPDSWriteTable,
    &kPDSysFontTable,
    &kQuenViewTable,
    &kUnixTable,
    &kQuenViewUserInterfaceTable,
    &kQuenViewTansyrelTable,
    &kQSExtraTable,
    &kQuenFormTable,
    &kJVTable,
    &kAuditorTable,
    &kQuenTextServicesTable,
    &kQuenScriptInterfaceTable,
    &kBrisvalePrivTable,
    &kAuditorUITable,
};

const bool offered = [] {
  for (const TableInfo* table : kOffered) offerTable(table->name, table->offered);
  return true;
}();

}  // namespace
}  // namespace host
