#include "plugin/mdp/references/digest_in_file.h"

#include <algorithm>

#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"

static constexpr i32 kLongestHexString = 16'384;

void DigestInFile::reserve(_t_PDDoc* document, CCosDict reference) {
  const CCosArray location = CCosDoc(reference).newArray(2);
  reference.put(DigestLocation_K, location);
  FillWithDummyIntData(location, 2);
  m_reference = reference;
  m_value = {reference.get(DigestValue_K)};
  m_location = {location};
  for (_t_VeraneOffsetRec* place : {&m_value, &m_location})
    if (place->obj != CosObj()) gpMain->MonitorForPendingSignature(document, place);
}

bool DigestInFile::OverWriteDigestValAndLoc(_t_QSFileRec* file, CosObj digest) const {
  if (m_value.length <= 0 || m_location.length <= 0) return false;
  const CCosDoc objects(m_reference);
  CCosArray location = objects.newArray(2);
  location.put(0, objects.newInteger(m_value.offset));
  location.put(1, objects.newInteger(m_value.length));
  const bool isWritten = hostVerane_OverwriteHexstring(file, &m_value, digest) == m_value.length &&
                         hostVerane_OverwriteIntArray(file, &m_location, location) == m_location.length;
  location.destroy();
  return isWritten;
}

bool DigestInFile::isLocation(CCosArray location) {
  return location.getType() == kCosArray && location.size() == 2 &&
         location.get(0).getType() == kCosInteger && location.get(1).getType() == kCosInteger;
}

i32 DigestInFile::FillWithDummyIntData(CCosArray array, i32 count) {
  const CosObj longest = CCosDoc(array).newInteger(INT32_MAX);
  for (i32 i = 0; i < count; ++i) array.insert(i, longest);
  return std::max(count, 0);
}

CosObj DigestInFile::ReadDigestValueFromFile(_t_QSFileRec* file, CCosArray location) {
  i32 length = CCosInteger(location.get(1)).value();
  const std::optional<std::string> bytes =
      readVerifyHexString(file, CCosInteger(location.get(0)).value(), length);
  return bytes ? CCosDoc(location).newString(*bytes) : CCosObj();
}

std::optional<std::string> DigestInFile::readVerifyHexString(_t_QSFileRec* file, i64 offset, i32& length) {
  if (offset < 0 || length < 0) return {};
  std::string text(static_cast<size_t>(std::min(length, kLongestHexString)), '\0');
  hostVerane_FileSetPos(file, offset);
  text.resize(static_cast<size_t>(hostVerane_FileRead(file, text.data(), static_cast<i32>(text.size()))));
  const size_t last = text.find('>');
  if (last == text.npos) return {};
  length = static_cast<i32>(last + 1);
  if (length % 2 || text.size() < 4 || text[0] != '<') return {};
  if (text.find_first_not_of("0123456789abcdefABCDEF", 1) != last) return {};
  std::string bytes(last / 2, '\0');
  hostVerane_HexToByte(text.data(), reinterpret_cast<u8*>(bytes.data()), length);
  return bytes;
}
