// Numbers of the notifications, and the arguments that come before the receiver's own data. Each is sent by
// the operation that makes the change, inside that change.
#pragma once

#include "host/api/types.h"

enum Notification : i32 {
  kNotifyAppInitialised = 0,       // ()
  kNotifyDocOpened = 4,            // (_t_QVDoc*, i32 error), error always 0
  kNotifyDocWillClose = 7,         // (_t_QVDoc*)
  kNotifyDocDidClose = 8,          // (_t_QVDoc*)
  kNotifyPagesInserted = 0x10,     // (_t_PDDoc*, i32 after, _t_PDDoc* source, i32 first, i32 last, i32 error)
  kNotifyPagesReplaced = 0x12,     // (_t_PDDoc*)
  kNotifyPagesWillDelete = 0x15,   // (_t_PDDoc*, i32 first, i32 last), the pages are still there
  kNotifyPagesDidDelete = 0x16,    // (_t_PDDoc*, i32 first, i32 last, i32 error)
  kNotifyPagesChanged = 0x18,      // (_t_PDDoc*, u8 kind), kind 4 only when no page content changed
  kNotifyWillPrint = 0x1A,         // (_t_PDDoc*)
  kNotifyDidPrint = 0x1B,          // (_t_PDDoc*)
  kNotifyDidSave = 0x21,           // (_t_PDDoc*, i32 error), once per kNotifyWillSave, 0 = done
  kNotifyContentsChanged = 0x22,   // (_t_PDPage*)
  kNotifyAnnotAdded = 0x24,        // (_t_PDPage*, CosObj annot, i32 error)
  kNotifyAnnotWillRemove = 0x25,   // (_t_PDPage*, i32 index)
  kNotifyAnnotDidRemove = 0x26,    // (_t_PDPage*, i32 index, i32 error)
  kNotifyAnnotWillChange = 0x28,   // (CosObj annot, Atom key)
  kNotifyAnnotDidChange = 0x29,    // (CosObj annot, Atom key, i32 error)
  kNotifyWillSave = 0x38,          // (_t_PDDoc*, _t_PDDocSaveParams*)
  kNotifyPDDocWillClose = 0x3B,    // (_t_PDDoc*), everything still readable
  kNotifyPageLabelChanged = 0x3C,  // (_t_PDDoc*)
  kNotifyAnnotsImported = 0x49,    // (_t_PDDoc*)
  kNotifyNameTreeAdded = 0x4B,     // (CosObj tree, CosObj key, CosObj value)
  kNotifyNameTreeRemoved = 0x4C,   // (CosObj tree, CosObj key)
  kNotifyPDDocDidClose = 0x4D,     // (_t_PDDoc*), only a key by now
  kNotifyPageWillDraw = 0x5F,      // (_t_QVPageView*), before each drawing
  kNotifyExtensionsWillEnd = 0x74,  // ()
};
