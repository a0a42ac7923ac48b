// How selectors find the signature that their arguments name: by its field, or by one of its widgets. Null
// when the document has no context or no such signature.
#pragma once

#include "plugin/core/verane.h"
#include "plugin/model/document/document.h"
#include "plugin/model/signature/signature.h"

template <class Document>
CVeraneSignature* signatureOfField(Document* document, CosObj field) {
  const CVeraneDocument* context = gpMain->GetDoc(document);
  return context ? context->FindSigField(field) : nullptr;
}

template <class Document>
CVeraneSignature* signatureOfWidget(Document* document, CosObj widget) {
  const CVeraneDocument* context = gpMain->GetDoc(document);
  return context ? context->FindSigAnnot(widget) : nullptr;
}
