// What is registered for a method whose handlers each serve one document.
#pragma once

#include <memory>

#include "plugin/mdp/references/document_handler.h"

// Has a handler for each document, from when it is first needed until the document closes, and passes each
// step on to it. Answers 0 where there is none.
class CDispatcher : public CSigRefHandler {
 public:
  using Factory = std::unique_ptr<CPDSigRefHandler>(_t_PDDoc* document);
  template <class Handler>
  static std::unique_ptr<CPDSigRefHandler> GetNewHandler(_t_PDDoc* document) {
    return std::make_unique<Handler>(document);
  }

  CDispatcher(Atom method, Factory* factory);
  ~CDispatcher() override;

  // Null without a document.
  CPDSigRefHandler* GetHandler4Doc(_t_PDDoc* document, bool create);
  CPDSigRefHandler* GetHandler4Doc(CCosDoc document, bool create);

  Atom getKey() const override { return m_method; }
  i32 New(_t_CosDoc* document, CosObj data, CosObj sigDict, CosObj params, bool indirect) override;
  i32 Commit(CosObj sigDict, CosObj* refDict) override;
  i32 Finish(CosObj sigDict, CosObj refDict) override;
  i32 Verify(CosObj sigDict, CosObj refDict) override;
  i32 Clear(CosObj sigDict, CosObj refDict) override;
  CSigRefHandler* GetHandler(CosObj sigDict) override { return GetHandler4Doc(CCosDoc(sigDict), true); }
  void SigningEnded(_t_PDDoc* document, bool isSigned) override;

 private:
  static void DocWillClose(_t_PDDoc* document, void* dispatcher);

  const Atom m_method;
  Factory* const m_factory;
  miMap<_t_PDDoc*, std::unique_ptr<CPDSigRefHandler>> m_handlers;
};
