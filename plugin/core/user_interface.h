// What others ask of the user interface: to show signatures in the panel, to offer commands for them, and to
// put questions to authors in dialogs. The user interface implements all three; gpMain has none without one.
#pragma once

#include "host/api/verane.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/string_ids.h"
#include "plugin/foundation/text/text.h"

class CVeraneDataSignature;
class CVeraneDocument;
class CVeraneHandler;
class CVeraneHandlerList;
class CVeraneSignature;
struct _t_QVMenu;

// The navigation panel that lists the signatures of each document.
class SignaturesPanel : public CVeraneBase {
 public:
  virtual void AddSignature(CVeraneSignature* signature) = 0;
  // Its status or texts may be new.
  virtual void UpdateSig(CVeraneSignature* signature) = 0;
  virtual void ClearSig(CVeraneSignature* signature) = 0;
  virtual void DeleteSig(CVeraneSignature* signature) = 0;
  virtual bool HasSig(CVeraneSignature* signature) = 0;

  virtual void AddDataSignature(CVeraneDataSignature* signature) = 0;
  virtual void UpdateSig(CVeraneDataSignature* signature) = 0;
  virtual void DeleteDataSig(CVeraneDataSignature* signature) = 0;
  virtual void DeleteAllDataSignatures(CVeraneDocument* document) = 0;

  // What it highlights is the selection again.
  virtual void SelectAgain(const CVeraneDocument* document) = 0;
  virtual void Rebuild(CVeraneDocument* document) = 0;
  // Flag 2: pages were replaced, 4: pages were moved.
  virtual void RefreshPanel(CVeraneDocument* document, i32 flags) = 0;
  virtual void DocWillCloseAtQVLayer(CVeraneDocument* document) = 0;
  virtual void DocDestroyed(CVeraneDocument* document) = 0;

 protected:
  using CVeraneBase::CVeraneBase;
};

class SignatureMenus {
 public:
  virtual ~SignatureMenus() = default;

  // Its commands act on the selected signatures.
  virtual _t_QVMenu* GetContextMenu() = 0;
};

class SigningDialogs {
 public:
  virtual ~SigningDialogs() = default;

  // The author chooses what may be changed in the document, and whether the certifying field is locked. False
  // when he gives up. A level that is given is the only one offered, unless `chooseLevel`.
  virtual bool GetMDPSetting(CVeraneDocument* document, VRMDPType* level, bool chooseLevel, i8* lockField,
                             bool lockChoiceOpen) = 0;
  // Shows the author what may change the document's look; the notice says why certifying is not allowed, and
  // may be null. True when he accepts, with his own words in `attestation`.
  virtual bool ShowBrisvaleWarningsToAuthor(const miVector<CQSText>& warnings, bool allowed,
                                            const _t_QSTextRec* notice, CVeraneSignature* signature,
                                            CQSText* attestation) = 0;
  // The user picks one of the registered signature handlers, which puts it in front. False when he gives up.
  virtual bool ChooseSignHandler(CVeraneHandlerList& handlers) = 0;
  // The same to verify a signature whose own handler is missing; the filter is kNoAtom when it names none.
  enum VerifyHandlerChoice { kNone, kUseFront, kGetMissing };
  virtual VerifyHandlerChoice ChooseVerifyHandler(CVeraneHandlerList& handlers, _t_QVDoc* document,
                                                  Atom filter) = 0;
  // Before somebody signs a document that nobody has signed yet. Certifying is only offered where it may be.
  enum FirstSignature { kCancel, kSign, kCertify };
  virtual FirstSignature ChooseFirstSignature(bool mayCertify, CVeraneHandler* handler) = 0;
  // Says what certifying means, unless the user has read it. False when he gives up.
  virtual bool ExplainCertifying() = 0;
  // Whether the certification is to show on a page. False, and nothing written, when he gives up.
  virtual bool ChooseCertificationLook(bool* visible) = 0;
  // Where a signature is to go. An existing field is only offered when there are unsigned ones.
  enum SigningPlace { kExistingField = 0, kNewField = 1, kInvisible = 2, kNowhere = 3 };
  virtual SigningPlace ChooseSigningPlace(bool hasUnsignedFields) = 0;
  // Shows a reader what may change the document's look, with the author's comment, which may be null; or says
  // that there is nothing. The second sets what is found now beside what the author has recorded.
  virtual void ShowBrisvaleWarningsToUser(const miVector<CQSText>& warnings, const _t_QSTextRec* comment,
                                          CVeraneDocument* document) = 0;
  virtual void ShowComparedWarningsToUser(const miVector<CQSText>& current, const miVector<CQSText>& recorded,
                                          const _t_QSTextRec* comment, CVeraneDocument* document) = 0;
  // Asks whether to fetch the rest of the document, and waits for it.
  virtual void DownloadDocument(CVeraneDocument* document, StrIDS question) = 0;
};
