// Buttons on the viewer's task bar. A task is an object of a class of its own that says what its button shows
// and does; the host knows it as the command of its name, which it asks whenever the bar is drawn.
#pragma once

#include "host/api/view_records.h"
#include "plugin/foundation/base/memory.h"
#include "plugin/foundation/text/string_ids.h"

// The base has neither a button nor work. Answers that are null or negative leave the thing out.
class CQVUITask : public CmiAlloc {
 public:
  // Raises kErrExists when there is a task of this name. The host destroys those that are left at its end;
  // whoever owns one looks it up with FindTask before he does it himself.
  explicit CQVUITask(Atom commandName);
  CQVUITask(const CQVUITask&) = delete;
  virtual ~CQVUITask();

  // Null when there is none.
  static CQVUITask* FindTask(Atom commandName);

  // Whether the button is there in the application's own windows, and in those of a web browser.
  virtual bool AvailableInApp() const { return true; }
  virtual bool AvailableInBrowser() const { return false; }
  virtual Atom GetHowToPanelName() const { return m_commandName; }
  // kNoAtom is no button.
  virtual Atom GetButtonName() const { return kNoAtom; }
  virtual StrIDS GetButtonHelpTextID() const { return kNoText; }
  virtual StrIDS GetButtonLabelID() const { return kNoText; }
  virtual i32 GetButtonOrder() const { return -1; }
  virtual _t_QVIconBundleRec6* GetButtonIcon() const { return nullptr; }
  // Until the user decides it.
  virtual bool GetButtonDefaultUserVisible() const { return true; }
  // The menu that the button opens: one of the host's by its name, else a reference for the caller.
  virtual const char* GetButtonMenuName() const { return nullptr; }
  virtual _t_QVMenu* AcquireButtonMenu() { return nullptr; }
  virtual const char* GetToolBarName() const { return nullptr; }
  virtual bool IsVisible() const { return true; }
  virtual bool DoesWork() const { return false; }
  virtual void Work() {}

 protected:
  static constexpr StrIDS kNoText{-1};

  // The documents to serve, while the host asks or work is done; null at any other time.
  _t_QVDoc* GetQVDoc() const { return m_viewerDocument; }
  _t_PDDoc* GetPDDoc() const { return m_document; }

 private:
  class Serving;

  static CQVUITask* taskOf(_t_QVCommand* command);
  static void Terminate(Atom commandName);
  static void RegisterCommands(Atom commandName);
  static void GetPropsShim(_t_QVCommand* command, _t_QSCabinet* props);
  static i32 WorkShim(_t_QVCommand* command);
  static const CommandHandlerRec sCommandHandler;

  void GetProps(_t_QSCabinet* props);

  const Atom m_commandName;
  _t_QVDoc* m_viewerDocument = nullptr;
  _t_PDDoc* m_document = nullptr;
};
