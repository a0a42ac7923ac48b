// What tests of signing share: a field drawn on a page, and what people and observers hear of it.
#pragma once

#include "plugin/core/notification_server.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/cos/smart_page.h"
#include "plugin/model/document/document.h"
#include "plugin/model/workflow/signing_workflow.h"
#include "tests/support/small_pdf.h"
#include "tests/support/test_handler.h"

inline std::string utf8(const _t_QSTextRec* text) {
  i32 length = 0;
  const HostBlock<char> bytes = CQSText(text).getStringCopy(&length, CQSText::kUserInterface);
  return {bytes.get(), static_cast<size_t>(length)};
}

// Notes the type of each notification about signing, verifying and clearing.
inline void listen(std::string* told) {
  const auto note = [](VRNotification* notification, void* told) {
    *static_cast<std::string*>(told) += std::to_string(notification->type) + " ";
  };
  for (u32 type = kSigWillSign; type <= kSigClearFailed; ++type)
    gpMain->GetNotificationServer()->RegisterObserver(type, note, nullptr, told);
}

// Draws a field on the first page and signs it.
inline bool signPage(CVeraneDocument* document, CVeraneSigningWorkflow& workflow, i32 left = 20) {
  const CSmartPDPage page(hostPDModel_DocAcquirePage(*document, 0));
  const _t_QSFixedRect rect{left << 16, 90 << 16, (left + 150) << 16, 40 << 16};
  return document->SignPage(workflow, nullptr, page, rect, false);
}
