// Tables that the host only offers when it is told to: forms that another extension renders, switched
// features, web addresses.
#include <cstring>
#include <string>

#include "host/api/optional.h"
#include "host/api/pdmodel.h"
#include "host/api/support.h"
#include "host/api/xfa.h"
#include "host/core/journal.h"
#include "host/core/provide.h"
#include "host/documents/names.h"
#include "host/documents/objects.h"
#include "host/forms/content.h"

namespace host {
namespace {

// --- forms with packets: read from the file, never rendered

constexpr i32 kTemplatePacket = 3;

CosObj rootOf(_t_PDDoc* document) { return hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document)); }

// Names and streams in turn, or one stream with everything.
CosObj packetsOf(_t_PDDoc* document) {
  // Null when the document has no such form, which is how the functions below tell.
  return entryOf(entryOf(rootOf(document), "QuenForm"_name), "XFA"_name);
}

// In an array the name stands at an even place and its stream right behind it: for ["config", s1,
// "template", s2] the result is s2. A single stream holds the template among the rest, so it is
// returned whole; an array without the name gives a null object.
CosObj templateOf(_t_PDDoc* document) {
  const CosObj packets = packetsOf(document);
  // Stopping one short of the end keeps a last name without a stream from being read as a pair.
  for (i32 i = 0; i + 1 < lengthOf(packets); i += 2)
    if (bytesOf(elementOf(packets, i)) == "template") return elementOf(packets, i + 1);
  return isArray(packets) ? CosObj{} : packets;
}

HostBool docHasXFA(_t_PDDoc* document) { return !isNull(packetsOf(document)); }

// Needs both a template and a NeedsRendering that is true. The type is checked before the value is
// read, so an entry of another type counts as false.
HostBool docIsDynamic(_t_PDDoc* document) {
  const CosObj needsRendering = entryOf(rootOf(document), "NeedsRendering"_name);
  return !isNull(templateOf(document)) && hostCos_ObjGetType(needsRendering) == kCosBoolean &&
         hostCos_BooleanValue(needsRendering);
}

// Answers for the template packet alone; any other number, or a template that isn't a stream,
// leaves null and 0. Both results are set first, so they hold even when reading throws. The buffer
// comes from the host's own allocator and passes to the caller.
void docGetPacket(_t_PDDoc* document, i32 packet, void** data, i32* length) {
  *data = nullptr;
  *length = 0;
  const CosObj stream = packet == kTemplatePacket ? templateOf(document) : CosObj{};
  if (hostCos_ObjGetType(stream) != kCosStream) return;
  const std::string bytes = readStream(stream);
  *data = hostQuenSupport_Malloc(bytes.size());
  if (!*data) throw HostError{kErrOutOfMemory, "form packet"};
  std::memcpy(*data, bytes.data(), bytes.size());
  *length = i32(bytes.size());
}

// Null and 0 are the same answer that docGetPacket gives for a packet it doesn't have.
void docGetFieldData(_t_PDDoc*, CPDField*, u16, void** data, i32* length) {
  *data = nullptr;
  *length = 0;
}

void docPrepareForCompare(_t_PDDoc*) { note("form prepared for comparison"); }
// Nothing here changes the packets or signs them, so neither procedure has anything to hear.
void docSetContentChangedProc(_t_PDDoc*, Callback<void(_t_PDDoc*, HostBool)>) {}
void docSetDataSigProc(_t_PDDoc*, Callback<void(_t_PDDoc*, i32, _s_JVObjectRec*, _s_JVObjectRec*)>) {}
_s_JVObjectRec* docGetDataSigManager(_t_PDDoc*) { return nullptr; }
void dataSigVerify(_s_JVObjectRec*, i32 index, HostBool, i32, _s_JVObjectRec*) {
  note("data signature verified: " + std::to_string(index));
}
void dataSigShowProperties(_s_JVObjectRec*, i32 index) {
  note("data signature shown: " + std::to_string(index));
}

const Provided providedForms{
    {hostXFA_DocHasXFA, docHasXFA},
    {hostXFA_DocIsDynamic, docIsDynamic},
    {hostXFA_DocGetPacket, docGetPacket},
    {hostXFA_DocGetFieldData, docGetFieldData},
    {hostXFA_DocPrepareForCompare, docPrepareForCompare},
    {hostXFA_DocSetContentChangedProc, docSetContentChangedProc},
    {hostXFA_DocSetDataSigProc, docSetDataSigProc},
    {hostXFA_DocGetDataSigManager, docGetDataSigManager},
    {hostXFA_DataSigVerify, dataSigVerify},
    {hostXFA_DataSigShowProperties, dataSigShowProperties},
};

// --- the others

HostBool testFeaturesEnabled() { return 0; }
// Opens nothing: the address just goes to the journal.
void openAddress(i32, const char* address, i32) { note(std::string("address opened: ") + address); }

const Provided providedFeatures{{hostFeat_TestFeaturesEnabled, testFeaturesEnabled}};
const Provided providedAddresses{{hostHopnet_OpenAddress, openAddress}};

}  // namespace
}  // namespace host
