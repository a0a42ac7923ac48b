// The dialogs in which the user picks a signature handler. OK puts it in front of the registry, and may make
// it his default.
#pragma once

#include "plugin/core/handler_list.h"
#include "plugin/ui/framework/dialog.h"

// To sign with.
class CVeraneHandlerDialog : public CVeraneDialog {
 public:
  explicit CVeraneHandlerDialog(CVeraneHandlerList& handlers, bool certifyingOnly = false,
                                _t_QVDoc* document = nullptr)
      : CVeraneDialog(document), m_handlers(handlers), m_certifyingOnly(certifyingOnly) {}

  // Answers the button; kKDMCancel, too, when the chosen handler went while the dialog was open.
  virtual i32 Run() { return choose("VeraneSelHandler", 129); }

 protected:
  void InitSelf() override;
  bool Validate() override { return true; }
  void Save() override;
  _t_QSRect GetPrefBounds() override;
  void SetPrefBounds(_t_QSRect bounds) override;

  i32 choose(const char* name, i32 layout);
  // Where the default is kept.
  virtual const char* preferenceKey() const { return "Handlers:PrivKey"; }

 private:
  void BuildHandlerMenu();

  CVeraneHandlerList& m_handlers;
  const bool m_certifyingOnly;
  bool m_isInFront = false;  // the chosen one
};

// To verify a signature whose own handler is missing. Its third button, kKDMOther, asks for that one.
class CVeraneChooseAltHandlerDialog : public CVeraneHandlerDialog {
 public:
  // The filter is kNoAtom when the signature names none.
  CVeraneChooseAltHandlerDialog(CVeraneHandlerList& handlers, _t_QVDoc* document, Atom filter)
      : CVeraneHandlerDialog(handlers, false, document), m_filter(filter) {}

  i32 Run() override { return choose("VeraneSelAlternateHandler", 133); }

 protected:
  void InitSelf() override;
  void Notify(IKDMNotifier notifier) override;
  _t_QSRect GetPrefBounds() override { return kDefaultDialogLoc; }
  void SetPrefBounds(_t_QSRect) override {}
  const char* preferenceKey() const override { return "Handlers:Verify"; }

 private:
  void sayWhatIsMissing() const;

  const Atom m_filter;
};
