/*
 * Wraps GLib's checksum, which takes any number of updates and then one finish.
 */
#include "plugin/mdp/digest/checksum.h"

#include <glib.h>

static GChecksumType typeOf(VRDigestMethod method) {
  return method == kDigestSHA1 ? G_CHECKSUM_SHA1 : G_CHECKSUM_MD5;
}

Checksum::Checksum(VRDigestMethod method) : m_method(method), m_state(g_checksum_new(typeOf(method))) {}

void Checksum::Free::operator()(_GChecksum* checksum) const { g_checksum_free(checksum); }

void Checksum::update(const void* bytes, size_t count) {
  // Without bytes the pointer may be null, since it isn't passed on.
  if (count) g_checksum_update(m_state.get(), static_cast<const guchar*>(bytes), static_cast<gssize>(count));
}

u32 Checksum::length() const { return static_cast<u32>(g_checksum_type_get_length(typeOf(m_method))); }

void Checksum::finish(u8* digest) {
  // GLib reads the buffer's size from here, so `digest` needs length() bytes.
  gsize length = this->length();
  g_checksum_get_digest(m_state.get(), digest, &length);
}
