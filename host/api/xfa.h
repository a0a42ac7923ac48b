// "XFA": forms whose fields another extension renders. Optional; absent unless somebody offers it.
// The caller frees data blocks with hostQuenSupport_Free; absent data is null with length 0.
#pragma once

#include "host/api/table.h"

HOST_TABLE(XFA, "XFA", 2, gXFAHFT, gXFAVersion);

HOST_OPERATION(XFA, 1, DocHasXFA, HostBool(_t_PDDoc* document));
// 1 only for a document with a template packet.
HOST_OPERATION(XFA, 2, DocIsDynamic, HostBool(_t_PDDoc* document));
// Packet 3 is the template. The same stored packet gives the same bytes in every copy of the document.
HOST_OPERATION(XFA, 3, DocGetPacket, void(_t_PDDoc* document, i32 packet, void** data, i32* length));
// The raw bytes of the field's data node.
HOST_OPERATION(XFA, 4, DocGetFieldData,
               void(_t_PDDoc* document, CPDField* field, u16 one, void** data, i32* length));
HOST_OPERATION(XFA, 5, DocPrepareForCompare, void(_t_PDDoc* document));
// Flag 0: the certifying signature is verified again.
HOST_OPERATION(XFA, 6, DocSetContentChangedProc,
               void(_t_PDDoc* document, Callback<void(_t_PDDoc* document, HostBool flag)> procedure));
// Operation 1 added, 2 removed, 3 status changed.
HOST_OPERATION(
    XFA, 7, DocSetDataSigProc,
    void(_t_PDDoc* document,
         Callback<void(_t_PDDoc* document, i32 operation, _s_JVObjectRec* signature, _s_JVObjectRec* info)>
             procedure));
// The script collection of data signatures; null when there is none.
HOST_OPERATION(XFA, 8, DocGetDataSigManager, _s_JVObjectRec*(_t_PDDoc* document));
// Fills the script object; the status follows through the data-signature procedure.
HOST_OPERATION(XFA, 9, DataSigVerify,
               void(_s_JVObjectRec* manager, i32 index, HostBool flag, i32 zero, _s_JVObjectRec* result));
HOST_OPERATION(XFA, 10, DataSigShowProperties, void(_s_JVObjectRec* manager, i32 index));
