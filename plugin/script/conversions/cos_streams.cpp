/*
 * Carries a PDF object to scripts and back as the bytes of a small document in a temporary file.
 * Outwards the object is saved into the file first and a reading stream is opened over it; inwards
 * the bytes gather in such a file, which is opened as a document once the object is wanted. A
 * stream owns its file through its destroy procedure, while the script object may hold a borrowed
 * pointer to it.
 */
#include "plugin/script/conversions/cos_streams.h"

#include <memory>

#include "plugin/foundation/cos/cos_document.h"
#include "plugin/foundation/files/file.h"
#include "plugin/script/conversions/aggregates.h"
#include "plugin/script/conversions/stream_objects.h"
#include "plugin/script/engine/member_call.h"

namespace {

// The temporary file of one object.
class ObjectFile {
 public:
  ObjectFile() {
    if (!m_path.makeTemp()) hostCore_Raise(kErrCannotOpen);
    // When opening fails the constructor doesn't finish and so the destructor won't run; the file
    // has to be removed here before the error goes on.
    guard([&] { m_file.open(m_path, CQSFile::kWrite); },
          [&](const HostError& error) {
            remove();
            throw error;
          });
  }
  ObjectFile(const ObjectFile&) = delete;
  ~ObjectFile() { remove(); }

  // Not open any more once it is removed.
  const CQSFile& file() const { return m_file; }
  void remove() {
    // The path is emptied before the removal, so a second call, such as the destructor's after
    // getCosObj, does nothing.
    if (m_path) guard([&] { m_file.remove(std::exchange(m_path, {})); }, swallow);
  }

  // Afterwards it is read from its beginning.
  void store(CosObj object) {
    constexpr u32 kSaveFlags = 11;
    CPrivateCosDoc document;
    document.create();
    CCosDict(document.getRoot()).put(key(), hostCos_ObjCopy(object, document, 1));
    const HostCosSaveParams params{.header = "%CSO-1.0"};
    hostCoreTool_CosDocSaveToStream(document, m_file, kSaveFlags, &params);
    // Saving leaves the position behind the last byte; the stream that reads the file starts from
    // where it stands.
    m_file.setPos(0);
  }

  // The object is good only while `keep` runs.
  template <class Keep>
  auto load(Keep keep) const {
    constexpr u32 kOpenFlags = 1;
    CPrivateCosDoc document;
    document.open(m_path, "%CSO-", kOpenFlags);
    // The result is made while the private document is still open, so it must not lean on that
    // document afterwards.
    return keep(CCosDict(document.getRoot()).get(key()));
  }

 private:
  static Atom key() { return hostCore_AtomFromString("-"); }

  CQSPathName m_path;
  CQSFile m_file;
};

// --- the file as a stream, which owns it: values may hold the stream longer than the script object lives ---

ObjectFile& fileBehind(void* data) { return *static_cast<ObjectFile*>(data); }
void destroyFile(void* data) { delete &fileBehind(data); }

i32 readObjectFile(char* buffer, i32 count, void* data) {
  return fileBehind(data).file().read(buffer, count);
}

i32 writeObjectFile(const char* buffer, i32 count, void* data) {
  const CQSFile& file = fileBehind(data).file();
  // After getCosObj the file is closed, though values may still hold the stream; what they write
  // then counts as 0 bytes.
  return file ? guard([&] { return hostQuenSupport_FileWrite(file, buffer, count); }, fail(0)) : 0;
}

// Of a stream that is written to, as long as the script object has that stream.
constexpr char kObjectFile[] = "CosObjFile";

void getCosObj(MemberCall& call) {
  auto* const file = static_cast<ObjectFile*>(call.object.getPrivateData(kObjectFile));
  // The pointer stays in the private data after the stream is given up, when the file may be
  // deleted already. So the stream is asked for before the file is touched.
  if (!file || JVObjectStreamShouldClose(call.object)) return;
  guard([&] { CAggToJVVal(call.result, file->load([](CosObj object) { return CCosObjShadow(object); })); },
        swallow);
  // Has to come before the object gives up its share: that may close the stream, which deletes the
  // file object.
  file->remove();
  QSStmJVObjectFinalizeProc(call.object);
}

}  // namespace

_s_JVObjectRec* CosObjToStreamJVObject(_s_JVContextRec* context, u16 own, CosObj object) {
  static constexpr _t_QSStmProcsRec kProcedures{.read = readObjectFile, .destroy = destroyFile};
  // Owned here while storing can still raise; release() then hands it to the stream, whose
  // destroyFile deletes it.
  auto file = std::make_unique<ObjectFile>();
  file->store(object);
  return QSStmToJVObject(context, own, hostQuenSupport_HandlerStreamOpen(&kProcedures, file.release()), true);
}

_s_JVObjectRec* WrStreamToCosObjJVObjectCreate(_s_JVContextRec* context, u16 own) {
  auto* const file = new ObjectFile;
  _t_QSStmRec* const stream = hostQuenSupport_ProcWriteStreamOpen(writeObjectFile, destroyFile, file);
  const CJV::ObjectRef object = QSStmToJVObject(context, own, stream, true);
  object.setPrivateData(kObjectFile, file);
  object.setPreciseCallProc("getCosObj", method<getCosObj>);
  return object;
}

CosObj StreamJVObjectToCosObj(_s_JVObjectRec* stream, _t_CosDoc* destination) {
  const ObjectFile copy;
  CAgg source = JVObjectToStreamAgg(stream);
  char chunk[4096];
  while (const i32 count = hostQuenSupport_StreamRead(chunk, 1, sizeof chunk, source.toQSStm()))
    copy.file().write({chunk, static_cast<size_t>(count)});
  // Copied into the destination before the private document closes; the temporary file goes when
  // `copy` ends.
  return copy.load([&](CosObj object) { return hostCos_ObjCopy(object, destination, 1); });
}
