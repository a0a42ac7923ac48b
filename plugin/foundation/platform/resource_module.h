// Where the plug-in's texts, dialog layouts and icons come from: the module for the user's language, else the
// plug-in itself.
#pragma once

// Once at the start: loads "Verane.DEU" for a German user, and so on, from the plug-in's own folder. The
// preference "UnixLanguageStartup" names the language; where it is 0, the environment's QUEN_LANG does. A
// language without a module is served by the plug-in itself. Always true.
bool mdCommonInit();

void mdSetLocaleDependentResourceHandle(void* module);
void* mdGetLocaleDependentResourceHandle();

// While it lives, the host looks up the plug-in's layouts and texts in this module; null: the one for the
// user's language. They nest.
class StKDMResourceContext {
 public:
  explicit StKDMResourceContext(void* module = nullptr);
  ~StKDMResourceContext();
  StKDMResourceContext(const StKDMResourceContext&) = delete;
  StKDMResourceContext& operator=(const StKDMResourceContext&) = delete;

 private:
  void* m_previous = nullptr;
};
