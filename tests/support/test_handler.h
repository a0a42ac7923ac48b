// A signature handler for tests. It signs with a digest of the file and without a key, so that a test can
// check everything it wrote. A test tells it what to answer, and reads what it was asked.
#pragma once

#include <algorithm>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "host/api/core.h"
#include "host/api/cos.h"
#include "host/api/extra.h"
#include "host/api/pdmodel.h"
#include "host/api/verane.h"

// The host knows plain functions, so the callbacks are static and find the object through
// handler(), which holds the one made last; it must live as long as the host may call. A signing
// passes newSigData, commitSign and finishSign in that order, with a Data carried between them.
// What checks find is kept per field in states_.
class TestHandler {
 public:
  // How far it takes a signing; it refuses the step that comes next.
  enum Reach { kNothing, kNewData, kCommit, kEverything };

  explicit TestHandler(ExtID extension = 0) {
    // Set before the registration, so that a callback finds the object from the start.
    handler() = this;
    const _t_VeraneHandlerRec own = record("Test.Digest");
    hostVerane_RegisterFilter(extension, &own);
  }
  // The callbacks go to one address, so a copy would never be asked.
  TestHandler(const TestHandler&) = delete;

  // For a test that registers another one, which may offer less.
  static _t_VeraneHandlerRec record(const char* filter) {
    _t_VeraneHandlerRec record;
    record.uiName = filter;
    record.filterKey = atom(filter);
    record.NewSigDataWithParams = newSigData;
    record.CommitSign = commitSign;
    record.FinishSign = finishSign;
    // Data comes from new in newSigData and must be cast back here, as a void pointer can't be
    // deleted.
    record.FreeSigData = [](void* data) { delete static_cast<Data*>(data); };
    record.SigDataGetErrorText = [](void*) { return handler()->errorText; };
    record.ValidateSig = validate;
    // Tells what was last found and checks nothing.
    record.GetValidState = [](_t_PDDoc*, CosObj field, CosObj) { return handler()->stateOf(field).shown; };
    record.UnValidateSig = [](_t_PDDoc*, CosObj field, CosObj) { handler()->stateOf(field).shown = 0; };
    // Brings back the last result without a new check: after validate found kSigValid,
    // UnValidateSig sets shown to 0 and this restores kSigValid. The validations counter stays as
    // it was.
    record.ReValidateSig = [](_t_PDDoc*, CosObj field, CosObj) {
      handler()->stateOf(field).shown = handler()->stateOf(field).found;
    };
    // Forgets both found and shown, so that only a new validate gives the field a state again.
    record.NotifySig = [](_t_PDDoc*, CosObj field, CosObj, u16, u16) { handler()->stateOf(field) = {field}; };
    record.ClearSig = clear;
    record.GetBoolProperty = [](Atom, i32 property) -> HostBool { return property == kHandlerCanCertify; };
    record.GetSigProp = [](_t_PDDoc*, CosObj, CosObj, Atom) {
      // A duplicate goes to the host, so the cabinet stays the test's own.
      return handler()->properties ? hostQSExtra_CabDup(handler()->properties) : nullptr;
    };
    return record;
  }

  // --- what a test sets ---

  Reach reach = kEverything;
  i32 answer = 1;  // to the request for data: 1 save in place, 2 under a new name
  bool knowsSigner = true;
  // What others do while it is at the step that leads there: it may ask for a PIN, or wait for a server.
  std::function<void(Reach step)> meanwhile;
  _t_QSTextRec* errorText = nullptr;   // the test's own
  _t_QSCabinet* properties = nullptr;  // the test's own

  // --- what a test reads ---

  _t_VeraneNewSigDataParamsRec params;  // of the last signing
  i32 validations = 0;

 private:
  // Lives from newSigData to FreeSigData. commitSign hands out a pointer to places, so they must
  // not sit in a local variable.
  struct Data {
    bool certifies = false;
    i32 level = 0;
    _t_VeraneOffsetRec places[2];  // the byte range and the digest
  };
  // found is the result of the last check, shown is what the host is told; they part when a
  // signature is unvalidated.
  struct State {
    CosObj field;
    i32 found = 0, shown = 0;
  };

  static TestHandler*& handler() {
    static TestHandler* one = nullptr;
    return one;
  }
  static Atom atom(const char* name) { return hostCore_AtomFromString(name); }
  // A field not seen before starts with zeros. The reference holds only until another new field is
  // added, which may move the vector.
  State& stateOf(CosObj field) {
    const auto found = std::find_if(states_.begin(), states_.end(),
                                    [&](const State& state) { return state.field == field; });
    return found != states_.end() ? *found : states_.emplace_back(State{field});
  }

  // Runs before the step looks at reach, so the function is called for a refused step too and may
  // still change reach.
  static void work(Reach step) {
    if (handler()->meanwhile) handler()->meanwhile(step);
  }

  static i32 newSigData(_t_VeraneNewSigDataParamsRec* params, void** data) {
    // Copied even if the signing is then refused; commitSign takes the filter's name from here.
    handler()->params = *params;
    work(kNewData);
    // The order of the Reach values counts: kNothing is refused here, while kNewData passes and is
    // refused in commitSign.
    if (handler()->reach < kNewData) return 0;
    *data = new Data{params->certifying != 0, params->mdpSetting, {}};
    return handler()->answer;
  }

  // Leaves room for the numbers and for the digest.
  static HostBool commitSign(_t_PDDoc* document, void* signing, CosObj field, CosObj,
                             _t_VeraneOffsetRec** offsets, i32* count) {
    work(kCommit);
    if (handler()->reach < kCommit) return 0;
    Data& data = *static_cast<Data*>(signing);
    _t_CosDoc* const cos = hostPDModel_DocGetCosDoc(document);
    // The same object goes into the field's V and, when certifying, into Perms; clear depends on
    // that to recognise it.
    const CosObj signature = hostCos_NewDict(cos, 1, 8);
    const auto put = [&](CosObj dict, const char* key, CosObj value) {
      hostCos_DictPut(dict, atom(key), value);
      return value;
    };
    const auto name = [&](const char* text) { return hostCos_NewName(cos, 0, atom(text)); };
    const auto string = [&](const std::string& bytes) {
      return hostCos_NewString(cos, 0, bytes.data(), static_cast<i32>(bytes.size()));
    };
    put(signature, "Type", name("Sig"));
    put(signature, "Filter", hostCos_NewName(cos, 0, handler()->params.filterKey));
    put(signature, "SubFilter", name("test.md5"));
    put(signature, "Name", string("Test Signer"));
    put(signature, "M", string("D:20240305120000+01'00'"));
    data.places[0].obj = put(signature, "ByteRange", hostCos_NewArray(cos, 0, 4));
    // Ten digits hold places for any number an i32 can have, since finishSign writes over them
    // without moving what follows.
    for (i32 i = 0; i < 4; ++i)
      hostCos_ArrayPut(data.places[0].obj, i, hostCos_NewInteger(cos, 0, 2000000000));
    // Sixteen zero bytes, the size of the digest. Written as hex in brackets they take 34
    // characters, the length finishSign expects.
    data.places[1].obj = put(signature, "Contents", string(std::string(16, '\0')));
    if (data.certifies) {
      const CosObj reference = hostCos_NewDict(cos, 0, 3), parameters = hostCos_NewDict(cos, 0, 3);
      put(parameters, "Type", name("TransformParams"));
      put(parameters, "V", name("1.2"));
      put(parameters, "P", hostCos_NewInteger(cos, 0, data.level));
      put(reference, "Type", name("SigRef"));
      put(reference, "TransformMethod", name("DocMDP"));
      put(reference, "TransformParams", parameters);
      hostCos_ArrayPut(put(signature, "Reference", hostCos_NewArray(cos, 0, 1)), 0, reference);
      // The inner put runs first and sets a new Perms, replacing one that was there; the outer one
      // then puts the signature into it.
      put(put(hostCos_DocGetRoot(cos), "Perms", hostCos_NewDict(cos, 0, 1)), "DocMDP", signature);
    }
    put(field, "V", signature);
    *offsets = data.places;
    *count = 2;
    return 1;
  }

  static HostBool finishSign(_t_PDDoc* document, void*, CosObj, CosObj, _t_VeraneOffsetRec* places, i32) {
    work(kEverything);
    if (handler()->reach < kEverything) return 0;
    _t_QSFileRec* const file = hostPDModel_DocGetFile(document);
    // The offset and length take in the brackets around the digest, so the range leaves those out
    // as well.
    const i32 behind = places[1].offset + places[1].length;
    // Everything but the digest: with the digest at 1000, 34 long, in a file of 5000 bytes, the
    // numbers are 0, 1000, 1034 and 3966.
    const i32 numbers[] = {0, places[1].offset, behind,
                           static_cast<i32>(hostVerane_FileGetEOF(file)) - behind};
    _t_CosDoc* const cos = hostPDModel_DocGetCosDoc(document);
    for (i32 i = 0; i < 4; ++i) hostCos_ArrayPut(places[0].obj, i, hostCos_NewInteger(cos, 0, numbers[i]));
    // Must come before the digest is taken, because these numbers lie within the digested bytes;
    // with the placeholders still there, validate would arrive at another digest.
    if (!hostVerane_OverwriteIntArray(file, &places[0], places[0].obj)) return 0;
    u8 digest[16];
    hostVerane_MD5ByteRange(file, places[0].obj, digest);
    // Room for 32 hex digits, two brackets and the closing zero.
    char text[2 * sizeof digest + 3];
    hostVerane_ByteToHex(digest, text, sizeof digest);
    // Text of another length would leave a rest of the placeholder or run over what follows, so
    // the signing fails instead.
    return static_cast<size_t>(places[1].length) == std::strlen(text) &&
           hostVerane_OverwriteBytes(file, &places[1], text) == places[1].length;
  }

  static i32 validate(_t_PDDoc* document, CosObj field, CosObj) {
    ++handler()->validations;
    const CosObj signature = hostCos_DictGet(field, atom("V"));
    i32 length = 0;
    const char* expected = hostCos_StringValue(hostCos_DictGet(signature, atom("Contents")), &length);
    u8 digest[16] = {};
    hostVerane_MD5ByteRange(hostPDModel_DocGetFile(document), hostCos_DictGet(signature, atom("ByteRange")),
                            digest);
    // The length is compared first, so memcmp doesn't read past a shorter string.
    const bool matches = length == sizeof digest && std::memcmp(expected, digest, sizeof digest) == 0;
    State& state = handler()->stateOf(field);
    // A digest that doesn't match outweighs an unknown signer.
    state.found = !matches ? kSigInvalid : handler()->knowsSigner ? kSigValid : kSigIdentityUnknown;
    return state.shown = state.found;
  }

  static void clear(_t_PDDoc* document, CosObj field, CosObj, u16) {
    const CosObj catalog = hostCos_DocGetRoot(hostPDModel_DocGetCosDoc(document));
    const CosObj permissions = hostCos_DictGet(catalog, atom("Perms"));
    const CosObj signature = hostCos_DictGet(field, atom("V"));
    // Perms goes only with the signature it names, so clearing another field keeps the
    // certification. Without the test for an empty V, a field without a signature would equal a
    // missing DocMDP. V must still be in the field at this point.
    if (hostCos_ObjGetType(permissions) == kCosDict && signature != CosObj() &&
        hostCos_DictGet(permissions, atom("DocMDP")) == signature)
      hostCos_DictRemove(catalog, atom("Perms"));
  }

  std::vector<State> states_;
};
