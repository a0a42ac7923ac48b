// The application around the windows: what it is busy with, its numbered settings, its language.
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <map>
#include <string>

#include "host/api/extra.h"
#include "host/api/fonts.h"
#include "host/api/pdmodel.h"
#include "host/api/userinterface.h"
#include "host/api/view.h"
#include "host/core/memory.h"
#include "host/core/provide.h"
#include "host/documents/document.h"
#include "host/values/text.h"
#include "host/viewer/idle.h"
#include "host/viewer/noted.h"
#include "host/viewer/user.h"

namespace host {
namespace {

i32 busyCount = 0;

void setBusyState(HostBool busy, i32) { busyCount = busy ? busyCount + 1 : std::max(busyCount - 1, 0); }

// One operation reports at a time; its figures stay readable afterwards.
struct Progress {
  i32 duration = 0, value = 0;
};
Progress progress;

ProgressMonitor* getProgressMonitor(void** data) {
  static ProgressMonitor monitor{
      [](void*) { progress = {}; },
      [](void*) {},
      [](i32 duration, void*) { progress.duration = duration; },
      [](i32 value, void*) { progress.value = value; },
      [](void*) { return progress.value; },
      [](_t_QSTextRec* text, void*) { noteCall("progress", text); },
  };
  if (data) *data = nullptr;
  return &monitor;
}

// The user cancels once; whoever polled ends its operation.
HostBool isCancelled(void*) {
  std::optional<i32>& polls = user().pollsBeforeCancel;
  if (!polls || (*polls)-- > 0) return 0;
  polls.reset();
  return 1;
}

Callback<HostBool(void*)> getCancelProc(void** data) {
  if (data) *data = nullptr;
  return isCancelled;
}

// 64: download in the background without asking.
std::map<i32, i32>& settings() {
  static std::map<i32, i32> values{{64, 1}};
  return values;
}

i32 getPref(i32 number) {
  const auto found = settings().find(number);
  return found == settings().end() ? 0 : found->second;
}

const char* getLanguage() {
  static constexpr const char* kLanguages[] = {"ENU", "DEU", "CHT", "CHS", "DAN", "ESP", "FRA", "NOR",
                                               "KOR", "JPN", "NLD", "SUO", "PTB", "SVE", "ITA"};
  // The preference holds the three letters in its low bytes.
  const i32 chosen = hostQuenView_PrefGetInt32("QVPrivate", "UnixLanguageStartup", 0);
  const char letters[] = {char(chosen >> 16), char(chosen >> 8), char(chosen), 0};
  const char* environment = std::getenv("QUEN_LANG");
  const char* wanted = chosen ? letters : environment ? environment : "";
  for (const char* language : kLanguages)
    if (std::strcmp(language, wanted) == 0) return language;
  return kLanguages[0];
}

char* toLocaleString(const _t_QSTimeRec* time) {
  if (!time || time->month < 1 || time->month > 12 || time->day < 1 || time->day > 31) return nullptr;
  std::tm parts{};
  parts.tm_year = time->year - 1900;
  parts.tm_mon = time->month - 1;
  parts.tm_mday = time->day;
  parts.tm_hour = time->hour;
  parts.tm_min = time->minute;
  parts.tm_sec = time->second;
  char text[100];
  const size_t length = std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &parts);
  return length ? newBlock({text, length}) : nullptr;
}

char decimalSeparator() { return *std::localeconv()->decimal_point; }

void showBuiltInMessage(_t_QSTextRec* out, i32 number) {
  static const std::map<i32, const char*> kMessages{
      {13, "A font of this text may not be embedded."},
      {15, "A symbolic font of this text may not be embedded."},
      {17, "Several fonts of this text may not be embedded."},
      {19, "Several fonts of this text, symbolic ones among them, may not be embedded."}};
  if (!out) return;
  const auto found = kMessages.find(number);
  hostQSExtra_TextSetEncoded(out, found == kMessages.end() ? "" : found->second, kPlatformEncoding);
}

_t_PDSysFont* firstFont(const _t_QSTextRec*, Atom) {
  _t_PDSysFont* first = nullptr;
  hostPDSysFont_EnumSysFonts(
      [](_t_PDSysFont* font, void* out) -> HostBool {
        *static_cast<_t_PDSysFont**>(out) = font;
        return 0;
      },
      &first);
  return first;
}

// Asked again when the password doesn't fit.
HostBool askForPassword(_t_PDDoc* document, void*) {
  const std::optional<std::string> password = nextAnswer();
  if (password) offerPassword(document, *password);
  return password.has_value();
}

const Provided view{
    {hostQuenView_AppIsBusy, []() -> HostBool { return busyCount > 0 || ModalLoop::isRunning(); }},
    {hostQuenView_SetBusyState, setBusyState},
    {hostQuenView_GetProgressMonitor, getProgressMonitor},
    {hostQuenView_GetCancelProc, getCancelProc},
    {hostQuenView_GetPref, getPref},
    {hostQuenView_SetPref, [](i32 number, i32 value) { settings()[number] = value; }},
    {hostQuenView_GetLanguage, getLanguage},
    {hostQuenView_GetUIEncoding, [] { return hostPDModel_GetHostEncoding(); }},
    {hostQuenView_TimeRecToLocaleString, toLocaleString},
    {hostQuenView_GetAnnotHandlerByName, [](Atom subtype) { return hostPDModel_GetAnnotHandler(subtype); }},
    noted<hostQuenView_ShowHelpTopic>()};
const Provided userInterface{{hostQuenViewUserInterface_GetDecimalSeparator, decimalSeparator},
                             {hostQuenViewUserInterface_ShowBuiltInMessage, showBuiltInMessage},
                             {hostQuenViewUserInterface_GetFontForText, firstFont},
                             {hostQuenViewUserInterface_AuthorizeDocProcWithData, askForPassword},
                             noted<hostQuenViewUserInterface_BeginDialogSupportInit>(),
                             noted<hostQuenViewUserInterface_FinishDialogSupportInit>(),
                             noted<hostQuenViewUserInterface_DownloadMissingPlugIn>(),
                             noted<hostQuenViewUserInterface_DownloadMissingResource>()};

}  // namespace
}  // namespace host
