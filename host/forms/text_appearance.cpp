#include "host/forms/text_appearance.h"

#include <algorithm>
#include <string>
#include <vector>

#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/core/provide.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"

namespace host {
namespace {

CosObj formDict(const CPDField& field) {
  return entryOf(hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(field.document)), "QuenForm"_name);
}

// From the widget, its field or the form.
CosObj defaultEntry(const CPDField& field, CosObj widget, Atom key) {
  if (const CosObj own = entryOf(widget, key); !isNull(own)) return own;
  const CosObj value = inheritedEntry(field, key);
  return isNull(value) ? entryOf(formDict(field), key) : value;
}

QSFixed fixedOfToken(const PDStmToken& token) {
  return token.type == kTokenReal ? token.value : saturated(i64{token.value} * 65536);
}

_t_PDColorValueRec colourOf(const std::vector<QSFixed>& operands, size_t count) {
  _t_PDColorValueRec colour;
  if (operands.size() < count) return colour;
  colour.space = count == 1 ? 0 : count == 3 ? 1 : 2;
  std::copy(operands.end() - i64(count), operands.end(), colour.value);
  return colour;
}

// Enters what the operators say; everything else stays.
void readDefaultAppearance(const std::string& operators, TextAppearance_t& out) {
  _t_QSStmRec* stream = hostQuenSupport_MemReadStreamOpen(operators.data(), u32(operators.size()));
  std::vector<QSFixed> operands;
  Atom name = kNoAtom;
  PDStmToken token;
  while (hostPDModel_StmReadToken(stream, 1, 0, 0, &token), token.type != kTokenEnd) {
    const std::string_view word = token.type == kTokenWord ? token.text : "";
    if (token.type == kTokenInteger || token.type == kTokenReal) {
      operands.push_back(fixedOfToken(token));
      continue;
    }
    if (word.starts_with('/')) {
      name = hostCore_AtomFromString(token.text + 1);
      continue;
    }
    const auto set = [&](QSFixed& value) {
      if (!operands.empty()) value = operands.back();
    };
    if (word == "Tf") {
      if (name != kNoAtom) out.font = name;
      set(out.fontSize);
    }
    if (word == "g") out.fill = colourOf(operands, 1);
    if (word == "rg") out.fill = colourOf(operands, 3);
    if (word == "k") out.fill = colourOf(operands, 4);
    if (word == "G") out.stroke = colourOf(operands, 1);
    if (word == "RG") out.stroke = colourOf(operands, 3);
    if (word == "K") out.stroke = colourOf(operands, 4);
    if (word == "Tc") set(out.charSpacing);
    if (word == "Tw") set(out.wordSpacing);
    if (word == "Tz") set(out.horizontalScale);
    if (word == "TL") set(out.leading);
    if (word == "Ts") set(out.rise);
    if (word == "Tr" && !operands.empty()) out.renderMode = operands.back() >> 16;
    if (word == "Tm" && operands.size() >= 6) {
      const QSFixed* value = &operands[operands.size() - 6];
      out.matrix = {value[0], value[1], value[2], value[3], value[4], value[5]};
    }
    operands.clear();
  }
  hostQuenSupport_StreamClose(stream);
}

void fieldGetTextAppearance(CPDField* field, TextAppearance_t* out) {
  if (field) readTextAppearance(*field, field->widgets.empty() ? CosObj{} : field->widgets[0], *out);
}

const Provided provided{{hostQuenForm_FieldGetTextAppearance, fieldGetTextAppearance}};

}  // namespace

void readTextAppearance(const CPDField& field, CosObj widget, TextAppearance_t& out) {
  if (const auto operators = bytesOf(defaultEntry(field, widget, "DA"_name)))
    readDefaultAppearance(*operators, out);
  if (const auto alignment = integerOf(defaultEntry(field, widget, "Q"_name)))
    out.alignment = u16(*alignment);
}

}  // namespace host
