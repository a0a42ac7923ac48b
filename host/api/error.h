// The one exception that crosses host operations and plug-in callbacks, and its codes.
#pragma once

#include "host/api/types.h"

// Detail is a constant text for whoever debugs, such as the name of a missing operation; it may be null.
struct HostError {
  i32 code = 0;
  const char* detail = nullptr;
};

// Bits 0-15 code, 16-23 error system, 28-31 severity.
enum HostErrorCode : i32 {
  kErrGeneral = 1,
  kErrOutOfMemory = 2,
  kErrSigningNotPermitted = 40,
  kErrNotDict = 0x2001000E,
  kErrWrongType = 0x20010010,
  kErrNotName = 0x20010012,
  kErrNotString = 0x20010013,
  kErrKeyMissing = 0x20010016,
  kErrKeyNotName = 0x20010019,
  kErrVersionNotName = 0x2001002A,
  kErrBadAnnotation = 0x2003002E,
  kErrOperandNotNumber = 0x20070002,
  kErrUnknownOperator = 0x2007000A,
  kErrOperandCount = 0x20070040,
  kErrFailed = 0x40000001,
  kErrBadParameter = 0x40000003,
  kErrNotAvailable = 0x40000007,
  kErrExists = 0x40000008,
  kErrSigningSaveAborted = 0x40030041,
  kErrNoSimplifiedChinese = 0x40030050,
  kErrNoTraditionalChinese = 0x40030051,
  kErrNoKorean = 0x40030052,
  kErrNoJapanese = 0x40030053,
  kErrNoLanguage = 0x40030055,
  kErrFileNotFound = 0x400A0001,
  kErrFileAccess = 0x400A0002,
  kErrFileExists = 0x400A0003,
  kErrFileKind = 0x400A0004,
  kErrDiskFull = 0x400A0005,
  kErrFileIO = 0x400A0006,
  kErrListUnreadable = 0x400A0007,
  kErrListUnwritable = 0x400A0008,
  kErrPastEnd = 0x400A0009,
  kErrFolderNotEmpty = 0x400A000A,
  kErrImpossiblePath = 0x400A000B,
  kErrTooLargeToSign = 0x400A000C,
  kErrFileChanged = 0x400A000D,
  kErrNotLocal = 0x400A0011,
  kErrCannotOpen = 0x400A0012,
  kErrDataNotThere = 0x400A0013,
};
