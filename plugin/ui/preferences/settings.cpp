/*
 * Moves the revocation box and the three time buttons between the stored preferences and a
 * dialog's items, which it finds through the function that the caller passes in. Showing also
 * disables the items whose key can't be edited. A time is stored as its position in kTimeButtons,
 * so the order of that array is part of the stored format.
 */
#include "plugin/ui/preferences/settings.h"

namespace settings {
namespace {

constexpr i32 kRevocationBox = "revC"_item;
// By stored value: the current time, a secure time if the signature has one, the time of signing.
constexpr i32 kTimeButtons[] = {"curr"_item, "secr"_item, "sign"_item};
constexpr i32 kSecureTime = 1;

i32 chosenTime(const ItemFinder& item) {
  for (i32 time = 0; time < std::ssize(kTimeButtons); ++time)
    if (kdmItem_GetBooleanValue(item(kTimeButtons[time]))) return time;
  return kSecureTime;
}

}  // namespace

void show(IKDMItem item, const char* key, bool isOn) {
  kdmItem_SetBooleanValue(item, isOn);
  kdmItem_Enable(item, prefs().isEditable(key));
}

void showRevocationAndTime(const ItemFinder& item) {
  // A stored 1 shows as unchecked, and storing then turns it into 0.
  show(item(kRevocationBox), kVerifyRevocation,
       prefs().getInt32(kVerifyRevocation, kRevocationRequired) >= kRevocationRequired);
  const i32 stored = prefs().getInt32(kVerificationTime, kSecureTime);
  for (i32 time = 0; time < std::ssize(kTimeButtons); ++time)
    show(item(kTimeButtons[time]), kVerificationTime, time == stored);
}

void storeRevocationAndTime(const ItemFinder& item) {
  prefs().setInt32(kVerifyRevocation, kdmItem_GetBooleanValue(item(kRevocationBox)) ? kRevocationRequired
                                                                                    : kRevocationNotChecked);
  prefs().setInt32(kVerificationTime, chosenTime(item));
}

}  // namespace settings
