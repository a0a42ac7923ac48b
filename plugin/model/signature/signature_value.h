// What was signed in a field: the signature dictionary as people and programs ask about it, the handler that
// verifies it and what that one answered last. A signature object owns its value and drops it when the field
// changes.
//
// Texts, dates and summaries that are handed out belong to the value; null when there is nothing to say.
// Errors of the host pass through unless an operation says otherwise.
#pragma once

#include <forward_list>
#include <memory>
#include <optional>

#include "host/api/verane.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/text/text.h"
#include "plugin/foundation/time/host_date.h"
#include "plugin/foundation/values/cabinet.h"

class CVeraneDocModAnalysisContext;
class CVeraneDocument;
class CVeraneHandler;
class CVeraneSignature;
class CVeraneVerifyWorkflow;

// Which revision of the file ends there, give or take a byte: 1 for the first, 0 when none does, -1 without a
// document or an end.
i32 iGetRevisionNumFromEOF(const CVeraneDocument* document, i64 eof);
// Just behind the end-of-file mark that stands before this position, with nothing but white space in between.
std::optional<i64> endOfMarkBefore(_t_QSFileRec* file, i64 end);
// Where the range ends that a field's signature covers; -1 for an unsigned field.
i64 signedEnd(const CVeraneSignature* signature);

class CVeraneSignatureValue : public CVeraneBase {
 public:
  enum SigStatusText : i32 { kOneLine = 0, kDetailed = 1, kToolTip = 2 };
  enum SigValueType : u32 { kFieldValue = 0, kCertifiedFieldValue = 1 };

  virtual i64 GetEOF() = 0;
  // Integers under "0", "1", …
  virtual CQSCab GetByteRange() = 0;
  // kNoAtom when absent.
  virtual Atom GetSubFilter() = 0;
  virtual Atom GetFilter() = 0;
  virtual i32 GetRevisionNum() { return iGetRevisionNumFromEOF(m_document, GetEOF()); }
  virtual _t_QSDateRec* GetTimeObject() = 0;
  virtual _t_QSTextRec* GetSignerName() = 0;
  virtual _t_QSTextRec* GetLocation() = 0;
  virtual _t_QSTextRec* GetReason() = 0;
  virtual _t_QSTextRec* GetStatusText(SigStatusText kind) = 0;
  // A text of the handler; with an index one of a list. Valid until the status changes.
  virtual _t_QSTextRec* GetSigPropText(const char* name, i32 index) = 0;

  SigValueType GetSigType() const { return m_type; }
  CVeraneDocument* GetDoc() const { return m_document; }

 protected:
  CVeraneSignatureValue(SigValueType type, CVeraneDocument* document)
      : CVeraneBase(false), m_type(type), m_document(document) {}

 private:
  SigValueType m_type;
  CVeraneDocument* m_document;
};

class CVeraneSignatureFieldValue : public CVeraneSignatureValue {
 public:
  // The handler may be null and is chosen then when it is needed.
  CVeraneSignatureFieldValue(CVeraneSignature* signature, CVeraneHandler* handler);
  ~CVeraneSignatureFieldValue() override;

  // 0 once the host raised.
  i64 GetEOF() override;
  CQSCab GetByteRange() override;
  Atom GetSubFilter() override;
  Atom GetFilter() override;
  _t_QSDateRec* GetTimeObject() override;
  _t_QSTextRec* GetSignerName() override;
  _t_QSTextRec* GetLocation() override;
  _t_QSTextRec* GetReason() override;
  _t_QSTextRec* GetStatusText(SigStatusText kind) override;
  _t_QSTextRec* GetSigPropText(const char* name, i32 index) override;

  virtual void Verify(CVeraneVerifyWorkflow* workflow);
  // False when nothing had to change or the handler can't.
  virtual bool Unvalidate();
  virtual bool Revalidate();
  virtual bool MarkSigAsUnknown();
  // The handler that verifies it, by the preferences and the filter; with `allowUI` the user may be asked.
  // When there is none the reason is added to the message, which may be null.
  virtual CVeraneHandler* GetHandler(bool allowUI, _t_QSTextRec* message);
  virtual VRSigStatus GetStatus();
  virtual bool GetSigPropTrustedDate(bool fallback);
  // 0 to 12; 0 when the handler doesn't say.
  virtual i32 GetSigPropIconState();
  virtual bool ShouldShowSigAppearanceIcon();

  // Whether a handler says that the current user signed.
  bool IsSigner();

  // What changed since the signature. False when the signed revision can't be read. The lists of the detailed
  // summary live until the next listing.
  bool GetModSummary(_t_ModificationSummary* out);
  bool GetDetailedModSummary(_t_DetailedModSummary* out);
  void DiscardAnalysisContext();

 protected:
  CVeraneSignatureFieldValue(SigValueType type, CVeraneSignature* signature, CVeraneHandler* handler);
  CosObj valueDict() const;

  CVeraneSignature* m_signature;

 private:
  bool DoModEnumeration();
  void GetSigModTime();
  void discardStatus();
  bool notePreferences();
  CVeraneHandler* heldHandler() const;
  VRSigStatus keepStatus(VRSigStatus answer);
  CQSCab handlerProperties();
  Atom nameEntry(Atom key) const;
  _t_QSTextRec* textEntry(Atom key, CQSText& cache) const;

  CVeraneHandler* m_handler;
  // The preferences by which the handler was chosen.
  Atom m_verifyPreference = kNoAtom;
  bool m_useAlwaysPreference = false;

  VRSigStatus m_status = kSigNotValidated;
  std::optional<bool> m_isSigner;
  std::optional<i64> m_eof;
  std::optional<CQSDate> m_time;
  // No text until there is one.
  CQSText m_signerName{nullptr}, m_location{nullptr}, m_reason{nullptr};
  CQSText m_statusTexts[3]{CQSText(nullptr), CQSText(nullptr), CQSText(nullptr)};
  std::forward_list<CQSCab>
      m_properties;  // what the handler gave, the latest first; texts are lent from them
  std::unique_ptr<CVeraneDocModAnalysisContext> m_analysis;
};

// The value of the signature that certifies the document.
class CVeraneCertifiedSigFieldValue : public CVeraneSignatureFieldValue {
 public:
  CVeraneCertifiedSigFieldValue(CVeraneSignature* signature, CVeraneHandler* handler);

  // These also keep the shown status of the document up to date.
  void Verify(CVeraneVerifyWorkflow* workflow) override;
  bool Unvalidate() override;
  bool Revalidate() override;
  bool MarkSigAsUnknown() override;

  virtual VRMDPType GetMDPSetting() const;

  // Contents that may change the document's look, for people; read once.
  const miVector<CQSText>& GetBrisvaleWarnings();
  // The catalog's /Legal or the null object.
  CosObj GetBrisvaleDict() const;
  // What the author says about them; no text when he says nothing.
  CQSText GetAuthorAttestation() const;

 private:
  void refreshDocStatus() const;

  mutable std::optional<VRMDPType> m_level;
  std::optional<miVector<CQSText>> m_warnings;
};
