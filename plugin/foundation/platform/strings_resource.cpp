#include "plugin/foundation/platform/strings_resource.h"

#include <glib.h>

#include "host/api/tansyrel.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "plugin/foundation/platform/resource_module.h"
#include "plugin/foundation/text/estring.h"
#include "plugin/foundation/text/strings.h"
#include "plugin/foundation/text/text.h"

namespace {

constexpr const char* kSuiteName = "TQ Access Suite";
constexpr i32 kSuiteVersion = 3;
constexpr size_t kTagMark = 3;  // the "$$$" that a tag begins with

const TQAccessSuite* accessSuite = nullptr;

bool isId(i32 id) { return id >= 0 && id < IDS_COUNT; }

// Takes away what is left of a character that the end of the buffer cut.
void dropCutCharacter(char* text) {
  char* last = g_utf8_find_prev_char(text, text + std::strlen(text));
  if (last && g_utf8_get_char_validated(last, -1) == static_cast<gunichar>(-2)) *last = 0;
}

}  // namespace

void AcquireZStringSuites() {
  const _t_SuiteAccess* suites = hostQuenViewTansyrel_GetSuiteAccess();
  if (!suites || accessSuite) return;
  void* suite = nullptr;
  suites->acquire(kSuiteName, kSuiteVersion, &suite);
  accessSuite = static_cast<TQAccessSuite*>(suite);
}

void ReleaseZStringSuites() {
  if (!std::exchange(accessSuite, nullptr)) return;
  if (const _t_SuiteAccess* suites = hostQuenViewTansyrel_GetSuiteAccess())
    suites->release(kSuiteName, kSuiteVersion);
}

void miGetQSText(StrIDS id, _t_QSTextRec* text) {
  if (!text) return;
  hostQSExtra_TextMakeEmpty(text);
  miGetZStringEx(id, text);
}

char* mdGetString(StrIDS id, char* buffer, size_t size) {
  if (!isId(id)) return nullptr;
  const StKDMResourceContext context;
  return miGetZStringRaw(miZStrings[id], buffer, size);
}

char* mdGetButtonString(StrIDS id, char* buffer, size_t size) {
  if (!mdGetString(id, buffer, size)) return nullptr;
  char* to = buffer;
  for (const char* from = buffer; *from; ++from) {
    if (*from == '&' && !*++from) break;
    *to++ = *from;
  }
  *to = 0;
  return buffer;
}

void miGetZStringEx(StrIDS id, _t_QSTextRec* text) {
  if (!text || !isId(id)) return;
  const StKDMResourceContext context;
  miGetZStringExRaw(miZStrings[id], text);
}

void miGetZStringExRaw(const char* tag, _t_QSTextRec* text) {
  if (!text) return;
  hostQSExtra_TextMakeEmpty(text);
  if (void* access = miGetZStringAccess()) hostQuenViewUserInterface_GetZString(access, tag, text);
  static const i16 filter = static_cast<i16>(hostQuenView_PrefGetInt32("QVPrivate", "uiStringFilter", 0));
  hostQSExtra_TextApplyUIFilter(text, filter);
}

char* miGetZStringRaw(const char* tag, char* buffer, size_t size) {
  const CQSText text;
  miGetZStringExRaw(tag, text);
  const char* bytes = text.getString(nullptr, CQSText::kUserInterface);
  if (!size) return nullptr;
  if (!miStrncpySAFE(buffer, bytes ? bytes : "", size)) dropCutCharacter(buffer);
  return *buffer ? buffer : nullptr;
}

StrIDS miGetZStringID(const char* name) {
  i16 id = 0;
  while (id < IDS_COUNT && (!*miZStrings[id] || miStrcmp(miZStrings[id] + kTagMark, name) != 0)) ++id;
  return static_cast<StrIDS>(id);
}

const char* miGetZStringTagName(StrIDS id) { return isId(id) ? miZStrings[id] : nullptr; }

void* miGetZStringAccess() {
  AcquireZStringSuites();
  return accessSuite ? accessSuite->GetPluginAccess(hostQuenViewTansyrel_GetPluginRef()) : nullptr;
}

void miAddZString(void* accessReference, const char* entry) {
  hostQuenViewUserInterface_AddZString(accessReference, entry);
}

// --- texts and strings made from ids ---

void CQSText::set(StrIDS id) {
  ensure();
  miGetQSText(id, m_text.get());
}

CEStr EStrNewFromIDImpl(StrIDS id) {
  CQSText text;
  text.set(id);
  return EStrNewImpl(text.getString(nullptr, CQSText::kUserInterface), kESHost);
}

_EStrRec* EStrSetBytesFromID(_EStrRec* s, StrIDS id) {
  if (!s) return nullptr;
  CQSText text;
  text.set(id);
  return EStrSetBytes(s, text.getString(nullptr, CQSText::kUserInterface), kESHost);
}
