// PDF objects as cabinets and back: seed values, locks, build information and legal warnings are read and
// written by handlers, preferences and scripts as cabinets. Elements of an array have the keys "0", "1", ….
#pragma once

#include <functional>
#include <span>

#include "host/api/cos.h"
#include "plugin/foundation/values/cabinet.h"

// What comes from a file may refer back to itself. An object that is met again inside itself is left out, and
// so is what is nested deeper than this.
inline constexpr size_t kMaxCosNesting = 64;
// A small file can name a large part again and again. Reading stops with error kErrFailed when the cabinet
// would take more bytes than this.
inline constexpr i64 kMaxCosBytes = 64 << 20;

struct CCabCos {
  // A dictionary, or with `arrays` an array for each cabinet that holds nothing but "0", "1", … (so also for
  // an empty one). With `indirect` the dictionaries are indirect objects. Atoms become names, texts and C
  // strings PDF text strings; bytes and pointers are left out. The null object when the host raises.
  static CosObj ConvertToCos(_t_QSCabinet* cabinet, _t_CosDoc* doc, bool indirect, bool arrays);

  // The entries of a dictionary or an array; no cabinet when the host raises. Names become atoms, streams
  // bytes as they are stored, strings texts. Strings become bytes with `allBinary`, or in dictionaries under
  // one of the binary names.
  static CQSCab ReadFromCos(CosObj object, bool allBinary = false, std::span<const Atom> binaryNames = {});
};

// Visits the elements of an array, under "0", "1", …, or the entries of a dictionary or a stream's
// dictionary. False from `visit` ends the walk and becomes its answer.
bool myCosObjEnum(CosObj container, const std::function<bool(const char* key, CosObj value)>& visit);

// Adds the entries of a dictionary, an array or a stream's dictionary. Names become C strings, strings texts,
// streams the cabinets of their dictionaries. Errors of the host pass through.
void CosObj2QSCab(CosObj object, _t_QSCabinet* cabinet);

// The booleans, doubles, texts and cabinets in it as a new array; other entries are left out. Texts become
// names or strings, doubles integers or reals; any other type leaves them out. Cabinets become arrays.
CosObj QSCabToCosArray(_t_QSCabinet* cabinet, _t_CosDoc* doc, bool indirect, CosType textType,
                       CosType numberType);

struct _t_QSCabTypeCheckDataRec {
  Atom key = kNoAtom;
  CabinetType type = kCabAbsent;
  bool optional = false;
  bool found = false;  // written by the check; rows behind one that fails aren't looked at
};
// Whether the entries of the table have their types and none is missing that isn't optional.
bool TypeCheckQSCabEntries(const _t_QSCabinet* cabinet, std::span<_t_QSCabTypeCheckDataRec> table);
// Whether every entry has this type.
bool TypeCheckQSCabEntries(_t_QSCabinet* cabinet, CabinetType type);
