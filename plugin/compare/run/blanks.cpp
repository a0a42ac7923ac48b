#include "plugin/compare/run/blanks.h"

#include <glib.h>

bool isWrittenWithoutBlanks(const char* character) {
  const gunichar code = g_utf8_get_char(character);
  switch (g_unichar_get_script(code)) {
    case G_UNICODE_SCRIPT_THAI:
    case G_UNICODE_SCRIPT_LAO:
    case G_UNICODE_SCRIPT_KHMER:
    case G_UNICODE_SCRIPT_MYANMAR:
      return true;
    case G_UNICODE_SCRIPT_HANGUL:
      return false;
    default:
      return g_unichar_iswide(code);
  }
}
