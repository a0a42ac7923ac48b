// Signature references: what a signature protects besides its bytes. An entry of its /Reference names a
// transform method, such as DocMDP for a certified document or FieldMDP for locked fields; a handler for each
// method writes the entry while signing and judges it when verifying.
//
// A signature handler goes New → Commit → (the document is saved) → Finish; Verify and Clear come at any
// time.
#pragma once

#include <memory>
#include <optional>

#include "host/api/verane.h"
#include "plugin/core/verane_base.h"
#include "plugin/foundation/base/containers.h"
#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/text/text.h"

// New, Finish and Verify answer 1 for done or holds, 0 for refused or doesn't hold, -2 for an error that
// errorCode and errorText describe.
class CSigRefHandler : public CVeraneBase {
 public:
  // The transform method.
  virtual Atom getKey() const = 0;
  // The parameters are the method's own: a level for DocMDP and Identity, a dictionary for FieldMDP.
  virtual i32 New(_t_CosDoc* document, CosObj data, CosObj sigDict, CosObj params, bool indirect) = 0;
  // Makes the reference, which the signature handler puts into the signature dictionary.
  virtual i32 Commit(CosObj sigDict, CosObj* refDict) = 0;
  virtual i32 Finish(CosObj sigDict, CosObj refDict) = 0;
  virtual i32 Verify(CosObj sigDict, CosObj refDict) = 0;
  virtual i32 Clear(CosObj sigDict, CosObj refDict) = 0;
  // The one that serves the signature's document; null when there is none.
  virtual CSigRefHandler* GetHandler(CosObj) { return this; }

  enum ErrorCode : i32 { kNoXFASupport = 1, kNewerDigest = 2, kOlderDigest = 3 };
  i32 errorCode() const { return m_errorCode; }
  const CQSText& errorText() const { return m_errorText; }

  // The signature's reference of this method; the null object when it has none.
  static CosObj GetRefDict(CosObj sigDict, Atom method);
  // Leaves the signature itself out of a digest, since it changes after the digest was taken. The data point
  // to its dictionary.
  static VRSelectiveHashProc excludeSigValProc;

 protected:
  CSigRefHandler() : CVeraneBase(false) {}

  i32 m_errorCode = 0;
  CQSText m_errorText;
};

// What the methods have in common: entries that every reference has, and the order of the steps. A handler
// takes one signing at a time. A new one ends the one before, and a step out of turn is refused.
class CStepwiseSigRefHandler : public CSigRefHandler {
 protected:
  // --- while signing ---

  // New for a method whose parameter is a level.
  i32 prepare(_t_CosDoc* document, CosObj data, CosObj level, bool indirect);
  // The null object out of turn.
  CCosDict makeReference();
  // Keeps a place for the digest, which is only known when everything else stands.
  static void reserveDigest(CCosDict reference);
  static void putDigest(CCosDict reference, std::string_view digest);
  // False out of turn.
  bool finish();

  bool isSigning() const { return m_next != kNew; }
  void endSigning() { m_next = kNew; }

  CCosDict m_transformParams;

  // --- reading ---

  struct Reference {
    CCosDict dict;
    CCosObj data;  // the null object when it doesn't say what it covers
    CCosDict transformParams;
    i32 version = 0;      // of the digest's rules; 0 when it doesn't say
    CCosString digest{};  // the null object unless it was asked for
  };
  // Nothing when it is no reference of this method. Raises when an entry has the wrong type.
  std::optional<Reference> read(CosObj refDict) const;
  // Nothing also when there is no digest.
  std::optional<Reference> readWithDigest(CosObj refDict) const;
  // Whether the parameters say what the method needs to know.
  virtual bool areValid(CCosDict transformParams) const = 0;
  // Whether the digest was made by the rules of today; the error says so otherwise.
  bool hasKnownVersion(const Reference& reference);

 private:
  enum Step { kNew, kCommit, kFinish };

  Step m_next = kNew;
  CCosDoc m_objects;
  CCosObj m_data;
  bool m_indirect = false;
};

// What handlers for documents with pages have in common. Each serves one document.
class CPDSigRefHandler : public CStepwiseSigRefHandler {
 public:
  explicit CPDSigRefHandler(_t_PDDoc* document) : m_document(document) {}

 protected:
  // Whether nobody can tell what the document holds; the error says so then.
  bool lacksXFASupport();

  _t_PDDoc* const m_document;
};

// Registered for a method; has a handler of its own for each document, from when it is first asked for until
// the document closes.
class CDispatcher : public CSigRefHandler {
 public:
  using Factory = std::unique_ptr<CPDSigRefHandler>(_t_PDDoc* document);

  CDispatcher(Atom method, Factory* factory);
  ~CDispatcher() override;

  Atom getKey() const override { return m_method; }
  CSigRefHandler* GetHandler(CosObj sigDict) override;

  i32 New(_t_CosDoc* document, CosObj data, CosObj sigDict, CosObj params, bool indirect) override {
    return passOn(&CSigRefHandler::New, sigDict, document, data, sigDict, params, indirect);
  }
  i32 Commit(CosObj sigDict, CosObj* refDict) override {
    return passOn(&CSigRefHandler::Commit, sigDict, sigDict, refDict);
  }
  i32 Finish(CosObj sigDict, CosObj refDict) override {
    return passOn(&CSigRefHandler::Finish, sigDict, sigDict, refDict);
  }
  i32 Verify(CosObj sigDict, CosObj refDict) override {
    return passOn(&CSigRefHandler::Verify, sigDict, sigDict, refDict);
  }
  i32 Clear(CosObj sigDict, CosObj refDict) override {
    return passOn(&CSigRefHandler::Clear, sigDict, sigDict, refDict);
  }

 private:
  // To the handler of the signature's document; 0 without one.
  template <class... Arguments>
  i32 passOn(i32 (CSigRefHandler::*step)(Arguments...), CosObj sigDict, Arguments... arguments) {
    CSigRefHandler* const handler = GetHandler(sigDict);
    return handler ? (handler->*step)(arguments...) : 0;
  }
  static void documentWillClose(_t_PDDoc* document, void* dispatcher);

  const Atom m_method;
  Factory* const m_factory;
  miMap<_t_PDDoc*, std::unique_ptr<CPDSigRefHandler>> m_handlers;
};

// gpMain's registry. It owns the handlers.
class CSigRefHandlerList : public CVeraneBase {
 public:
  CSigRefHandlerList() : CVeraneBase(false) {}

  void Add(std::unique_ptr<CSigRefHandler> handler) { m_handlers.push_back(std::move(handler)); }
  // Destroys it.
  void Remove(const CSigRefHandler* handler) {
    std::erase_if(m_handlers, [&](const auto& one) { return one.get() == handler; });
  }
  // The newest one for this method; null when there is none.
  CSigRefHandler* GetHandler(Atom method) const {
    for (auto i = m_handlers.rbegin(); i != m_handlers.rend(); ++i) {
      if ((*i)->getKey() == method) return i->get();
    }
    return nullptr;
  }
  i32 Size() const { return static_cast<i32>(m_handlers.size()); }

 private:
  miVector<std::unique_ptr<CSigRefHandler>> m_handlers;
};
