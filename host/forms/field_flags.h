// What a field's /Ff says.
#pragma once

#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/fields.h"

namespace host {

enum FieldFlag : u32 {
  kMultiline = 1 << 12,
  kPassword = 1 << 13,
  kRadio = 1 << 15,
  kPushButton = 1 << 16,
  kCombo = 1 << 17,
  kComb = 1 << 24,
};

inline u32 flagsOf(const CPDField& field) {
  return u32(integerOf(inheritedEntry(field, "Ff"_name)).value_or(0));
}

}  // namespace host
