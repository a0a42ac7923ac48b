// What each error says, and the codes that extensions add.
#include <cstdio>
#include <string>
#include <vector>

#include "host/api/support.h"
#include "host/core/provide.h"

namespace host {
namespace {

struct ErrorText {
  i32 code;
  const char* text;
};

constexpr ErrorText kTexts[] = {
    {kErrGeneral, "An error occurred."},
    {kErrOutOfMemory, "There is not enough memory."},
    {kErrSigningNotPermitted, "Signing is not permitted."},
    {kErrNotDict, "A dictionary was expected."},
    {kErrWrongType, "An object has the wrong type."},
    {kErrNotName, "A name was expected."},
    {kErrNotString, "A string was expected."},
    {kErrKeyMissing, "A required entry is missing."},
    {kErrKeyNotName, "The key of an entry is not a name."},
    {kErrVersionNotName, "The version entry is not a name."},
    {kErrBadAnnotation, "An action or annotation is damaged."},
    {kErrOperandNotNumber, "An operand in the page contents is not a number."},
    {kErrUnknownOperator, "The page contents hold an unknown operator."},
    {kErrOperandCount, "An operator in the page contents has the wrong number of operands."},
    {kErrFailed, "The operation failed."},
    {kErrBadParameter, "A parameter is not valid."},
    {kErrNotAvailable, "This service is not available."},
    {kErrExists, "It exists already."},
    {kErrSigningSaveAborted, "The document was not saved because signing was stopped."},
    {kErrNoSimplifiedChinese, "Support for simplified Chinese is not installed."},
    {kErrNoTraditionalChinese, "Support for traditional Chinese is not installed."},
    {kErrNoKorean, "Support for Korean is not installed."},
    {kErrNoJapanese, "Support for Japanese is not installed."},
    {kErrNoLanguage, "Support for a language is not installed."},
    {kErrFileNotFound, "The file was not found."},
    {kErrFileAccess, "Access to the file was refused."},
    {kErrFileExists, "The file exists already."},
    {kErrFileKind, "This is the wrong kind of file."},
    {kErrDiskFull, "The disk is full."},
    {kErrFileIO, "The file could not be read or written."},
    {kErrListUnreadable, "The list file cannot be read."},
    {kErrListUnwritable, "The list file cannot be written."},
    {kErrPastEnd, "The position lies past the end of the file."},
    {kErrFolderNotEmpty, "The folder is not empty."},
    {kErrImpossiblePath, "The path is not valid."},
    {kErrTooLargeToSign, "The file is too large to be signed."},
    {kErrFileChanged, "Another program has changed or replaced the file."},
    {kErrNotLocal, "There is no document, or it is not on a local disk."},
    {kErrCannotOpen, "The file cannot be opened."},
    {kErrDataNotThere, "The data has not been downloaded yet."},
};

// Clear of the fixed codes, which all have other systems.
constexpr i32 kFirstRegistered = 0x00FF1000;

struct RegisteredText {
  i32 code;
  std::string text;
};
std::vector<RegisteredText>& registered() {
  static std::vector<RegisteredText> texts;
  return texts;
}

std::string textOf(i32 code) {
  for (const ErrorText& known : kTexts)
    if (known.code == code) return known.text;
  for (const RegisteredText& known : registered())
    if (known.code == code && !known.text.empty()) return known.text;
  char text[32];
  std::snprintf(text, sizeof text, "Error 0x%08X.", unsigned(code));
  return text;
}

char* getErrorString(i32 code, char* buffer, i32 size) {
  if (!buffer || size < 1) return buffer;
  const std::string text = textOf(code);
  size_t length = text.copy(buffer, size_t(size - 1));
  // Never half a character.
  while (length > 0 && length < text.size() && (text[length] & 0xC0) == 0x80) --length;
  buffer[length] = 0;
  return buffer;
}

i32 registerErrorString(i32 severity, const char* text) {
  const i32 code = i32(u32(severity) << 28) + kFirstRegistered + i32(registered().size());
  registered().push_back({code, text ? text : ""});
  return code;
}

const Provided provided{
    {hostQuenSupport_GetErrorString, getErrorString},
    {hostQuenSupport_RegisterErrorString, registerErrorString},
};

}  // namespace
}  // namespace host
