// The signature dictionary that is being made, and what it protects besides the signed bytes.
#pragma once

#include <vector>

#include "handler/statement.h"
#include "host/api/types.h"

class SignatureDictionary {
 public:
  SignatureDictionary() = default;
  explicit SignatureDictionary(_t_CosDoc* document);
  operator CosObj() const { return m_dict; }

  void put(const char* key, CosObj value) const;
  void putBytes(const char* key, std::string_view bytes) const;
  void say(const Statement& statement) const;

  // Adds a signature reference. False when the method or its parameters are refused; throws a Refusal when it
  // fails.
  bool refer(const char* method, CosObj data, CosObj params);
  // Completes the references when everything else stands. Throws a Refusal when that fails.
  void finishReferences() const;

 private:
  struct Reference {
    Atom method;
    CosObj object;
  };

  void putName(const char* key, const char* name) const;
  void putText(const char* key, const std::string& words) const;

  _t_CosDoc* m_document = nullptr;
  CosObj m_dict;
  std::vector<Reference> m_references;
};
