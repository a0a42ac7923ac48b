// What is selected in a document: one thing, served by whoever registered its type.
#include "host/api/view.h"
#include "host/core/provide.h"
#include "host/viewer/records.h"
#include "host/viewer/registry.h"
#include "host/viewer/window.h"

namespace host {
namespace {

Registry<SelectionServerRec>& servers() {
  static Registry<SelectionServerRec> all;
  return all;
}

// A server without getType is refused, because getServer calls it on each entry without a test.
// Its address also tells whose server it is. Registering the same one again answers 1 and changes
// nothing.
HostBool registerServer(SelectionServerRec* server) {
  if (!server || !readRecord(server).getType) return 0;
  servers().add(server, readRecord(server).getType);
  return 1;
}

// The type is asked anew in each search, and of two servers with the same type the earlier one
// wins.
SelectionServerRec* getServer(Atom type) {
  for (SelectionServerRec* server : servers().all())
    if (readRecord(server).getType() == type) return server;
  return nullptr;
}

// A type that nobody serves answers 0 and leaves the former selection in place.
HostBool setSelection(_t_QVDoc* document, Atom type, void* data, HostBool) {
  if (!document || !getServer(type)) return 0;
  document->selectionType = type;
  document->selectionData = data;
  return 1;
}

// Type and data are reset together, and the answer is 1 even if nothing was selected.
HostBool clearSelection(_t_QVDoc* document, HostBool) {
  if (!document) return 0;
  document->selectionType = kNoAtom;
  document->selectionData = nullptr;
  return 1;
}

const Provided provided{{hostQuenView_DocRegisterSelectionServer, registerServer},
                        {hostQuenView_GetSelectionServerByType, getServer},
                        {hostQuenView_DocSetSelection, setSelection},
                        {hostQuenView_DocClearSelection, clearSelection},
                        {hostQuenView_DocGetSelectionType,
                         [](_t_QVDoc* document) { return document ? document->selectionType : kNoAtom; }}};

const WhenExtensionGone whenGone([](const Extension& extension) { servers().forget(extension); });

}  // namespace
}  // namespace host
