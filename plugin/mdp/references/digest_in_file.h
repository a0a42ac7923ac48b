// /DigestValue and /DigestLocation of a reference: placeholders while the document is saved, overwritten in
// the file afterwards.
#pragma once

#include <optional>
#include <string>

#include "host/api/verane.h"
#include "plugin/foundation/cos/cos_object.h"

// The save tells this object where the two stand, so it must stay in its place until the signing is over.
class DigestInFile {
 public:
  // The reference has the placeholder of its digest, and gets that of the location.
  void reserve(_t_PDDoc* document, CCosDict reference);
  bool isReservedIn(CosObj reference) const { return reference != CosObj() && reference == m_reference; }
  // False when the save has reported no place, or the file can't be written.
  bool OverWriteDigestValAndLoc(_t_QSFileRec* file, CosObj digest) const;

  // Whether it is an array of two integers: an offset and a length.
  static bool isLocation(CCosArray location);
  // Inserts integers that take as much room as any may need later, and answers how many.
  static i32 FillWithDummyIntData(CCosArray array, i32 count);

  // A new string of what stands at the location; the null object when that is no hexadecimal string.
  static CosObj ReadDigestValueFromFile(_t_QSFileRec* file, CCosArray location);
  // The bytes of the hexadecimal string that begins there and ends within the length, which becomes its own,
  // brackets included. Nothing when there is none, or one of more than 16,384 characters.
  static std::optional<std::string> readVerifyHexString(_t_QSFileRec* file, i64 offset, i32& length);

 private:
  CosObj m_reference;
  _t_VeraneOffsetRec m_value, m_location;
};
