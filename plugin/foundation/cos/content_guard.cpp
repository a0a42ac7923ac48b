/*
 * Turns the host's count of unpartnered q and Q into lines to put around contents.
 */
#include "plugin/foundation/cos/content_guard.h"

#include "host/api/pdfedit.h"
#include "host/api/support.h"

ContentGuard guardOfContents(CosObj contents) {
  HostStateBalance balance;
  if (hostQuenSupport_TableIsValid(gPDFEditReadHFT))
    balance = hostPDFEditRead_ContentsGetStateBalance(contents);
  ContentGuard around;
  // With `<=`, a count of 2 gives three lines and 0 still gives one.
  for (size_t i = 0; i <= balance.unopened; ++i) around.before += "q\n";
  for (size_t i = 0; i <= balance.unclosed; ++i) around.after += "Q\n";
  return around;
}
