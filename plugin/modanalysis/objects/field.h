// A widget with its field, or a field by itself. The host goes down the tree of fields, and other readers go
// up from the widget; a forger can make the two ways disagree.
#pragma once

#include "host/api/forms.h"
#include "plugin/foundation/cos/cos_utilities.h"
#include "plugin/modanalysis/objects/allowed_keys.h"
#include "plugin/modanalysis/objects/reading.h"

namespace modanalysis {

struct Field {
  explicit Field(CosObj fieldOrWidget)
      : widget(fieldOrWidget),
        handle(hostQuenForm_FieldFromCosObj(widget)),
        dict(handle ? hostQuenForm_FieldGetCosObj(handle) : widget) {}

  // The widgets of a template need not belong to the form.
  CCosObj value() const {
    return handle ? hostQuenForm_FieldGetValue(handle) : GetInheritedValue(widget, V_K);
  }
  u32 flags() const { return handle ? hostQuenForm_FieldGetFlags(handle, 1) : widgetsFlags(); }
  u32 widgetsFlags() const;
  bool isSignature() const { return isSignatureField(widget) || isSignatureField(dict); }
  bool isSigned() const { return isSignature() && has(value(), Contents_K); }
  bool isBox() const { return isOfType(Btn_K) && !isPushButton(); }
  bool isPushButton() const;
  bool isList() const;
  ObjectKind kindWhenFilledIn() const { return isOfType(Ch_K) ? ObjectKind::kChosen : ObjectKind::kFilledIn; }
  // Lists show their options, and push buttons their captions, without any value.
  bool isEmpty() const;

  CosObj widget;
  CPDField* handle;
  CosObj dict;

 private:
  bool isOfType(Atom type) const { return isName(GetInheritedValue(widget, FT_K), type); }
  bool hasCaption() const;
};

}  // namespace modanalysis
