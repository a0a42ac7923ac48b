// Reads a default appearance, the few operators in /DA that choose a font and colours. Its operands are no
// objects of the document, which stays as it is whatever happens.
#pragma once

#include <vector>

#include "host/api/forms.h"
#include "host/api/pdmodel.h"
#include "plugin/foundation/base/stream.h"

class DAParser {
 public:
  explicit DAParser(CosObj defaultAppearance) : m_string(defaultAppearance) {}

  // Changes only what the operators set. Raises kErrBadParameter for what is no string, kErrUnknownOperator
  // for an operator that has no place there, kErrOperandNotNumber where a number is missing, kErrOperandCount
  // for a colour of two or more than four parts, and kErrKeyNotName for a key that is no name.
  void parseString(TextAppearance_t* appearance);

 private:
  PDStmToken nextToken() const;
  void consumeDictionary(i32 depth) const;
  void execOperator(std::string_view name, TextAppearance_t& appearance);

  PDStmToken popOperand();
  QSFixed popNumber();
  Atom popName();
  void popColour(_t_PDColorValueRec& colour, size_t parts);

  const CosObj m_string;
  CQSStm m_stream;
  std::vector<PDStmToken> m_operands;
};
