/*
 * Binds the registering and unregistering of preferences pages to one registry, which
 * preferencePages lends out for reading.
 */
#include "host/viewer/prefs_page.h"

#include "host/api/userinterface.h"
#include "host/core/provide.h"
#include "host/viewer/records.h"
#include "host/viewer/registry.h"

namespace host {
namespace {

Registry<const _t_PrefsPanelRec>& pages() {
  static Registry<const _t_PrefsPanelRec> all;
  return all;
}

const Provided provided{{hostQuenViewUserInterface_RegisterPrefsPanel,
                         [](const _t_PrefsPanelRec* page) {
                           // getUIName marks the owner: the extension that its address belongs to
                           // takes the page along when it goes.
                           if (page) pages().add(page, readRecord(page).getUIName);
                         }},
                        {hostQuenViewUserInterface_UnregisterPrefsPanel,
                         [](const _t_PrefsPanelRec* page) { pages().remove(page); }}};

const WhenExtensionGone whenGone([](const Extension& extension) { pages().forget(extension); });

}  // namespace

// This is the live list: registering or removing a page makes iterators into it invalid.
const std::vector<const _t_PrefsPanelRec*>& preferencePages() { return pages().all(); }

}  // namespace host
