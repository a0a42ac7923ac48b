#include "plugin/core/verane.h"

#include "host/api/core.h"
#include "plugin/foundation/atoms.h"
#include "plugin/foundation/strings.h"

// The host's library for PDF files, which runs without windows.
static constexpr const char* kHeadlessProduct = "Sollenar";

CVerane::CVerane()
    : CVeraneBase(isFirstInstance<CVerane>()),
      m_headless(miStrEq(hostCore_GetConfiguration(Product_K), kHeadlessProduct)) {}
