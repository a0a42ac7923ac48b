#include "host/program/running/signed_files.h"

#include <algorithm>
#include <utility>

#include "host/api/forms.h"
#include "host/api/verane.h"
#include "host/core/paths.h"
#include "host/core/tables.h"
#include "host/script/context.h"
#include "host/script/members.h"
#include "host/script/strings.h"

using host::script::Member;

namespace {

constexpr char kSign[] = "signatureSign";

// Neither the entry of a table nor a member has data of its own.
SignedFiles* current = nullptr;

std::string placeOf(_t_PDDoc* document, const _t_PDDocSaveParams& params) {
  if (params.newPath) return host::pathText(params.newPath);
  const _t_QSFileRec* const file = hostPDModel_DocGetFile(document);
  return file ? file->path() : "";
}

// Takes back a signature that is in no file.
void clear(_t_PDDoc* document, _s_JVObjectRec* field) {
  if (auto* const there = static_cast<CPDField*>(hostJV_ObjectGetPrivateData(field, "Field")))
    host::exportedProcedure(hostVerane_ClearSig)(document, hostQuenForm_FieldGetCosObj(there));
}

}  // namespace

SignedFiles::SignedFiles(const InputFile& original, KeptFiles given, bool mayReplace, KeptFiles temporary)
    : original_(original),
      given_(std::move(given)),
      mayReplace_(mayReplace),
      temporary_(std::move(temporary)) {
  current = this;
  const Callback<Save> save = [](_t_PDDoc* document, _t_PDDocSaveParams* params) {
    current->save(document, params);
  };
  saveAnywhere_ = host::replaceOwn(hostPDModel_DocSaveWithParams, save).as<Save>();
  host::script::context().addAdder(watch, "Field");
}

SignedFiles::~SignedFiles() {
  host::replaceOwn(hostPDModel_DocSaveWithParams, saveAnywhere_);
  current = nullptr;
}

// The plug-in has given the field its member already.
void SignedFiles::watch(_s_JVContextRec*, _s_JVObjectRec* field) {
  const auto isSign = [](const Member* member) {
    return member->kind == Member::Kind::Method && member->name == kSign;
  };
  const auto member = std::ranges::find_if(field->members, isSign);
  if (!current || member == field->members.end()) return;
  current->signField_ = (*member)->procedure.as<JVMethodProc>();
  const Callback<JVMethodProc> sign = [](_s_JVObjectRec* object, const char* name, _s_JVObjectRec* arguments,
                                         _s_JVValRec* result) {
    return current->sign(object, name, arguments, result);
  };
  addMember(field, Member::Kind::Method, kSign, sign);
}

HostBool SignedFiles::sign(_s_JVObjectRec* field, const char* name, _s_JVObjectRec* arguments,
                           _s_JVValRec* result) {
  // Reading the arguments runs scripts, which may sign something else.
  struct Scope {
    Signing*& current;
    Signing* const outer;
    ~Scope() { current = outer; }
  };
  Signing signing;
  const Scope scope{signing_, std::exchange(signing_, &signing)};
  const HostBool answer = signField_(field, name, arguments, result);
  try {
    if (!signing.refusal.empty()) throw Failure{signing.refusal};
    if (answer && result->content.number && signing.file) finish(signing);
  } catch (const Failure& failure) {
    if (signing.refusal.empty()) clear(signing.document, field);
    throw host::script::ScriptError{kScriptFailed, host::script::engineString(failure.text.c_str())};
  }
  return answer;
}

void SignedFiles::save(_t_PDDoc* document, _t_PDDocSaveParams* params) {
  if (!params) return saveAnywhere_(document, params);
  const std::string place = placeOf(document, *params);
  const bool isBegun = signing_ && signing_->file && signing_->file->unfinishedPath() == place;
  if (isBegun || findKept(temporary_, place)) {
    saveAnywhere_(document, params);
  } else {
    if (!signing_) throw HostError{kErrFileAccess, "scripts write files only by signing"};
    try {
      signing_->file = &begin(place);
    } catch (const Failure& failure) {
      signing_->refusal = failure.text;
      throw HostError{kErrFileAccess, "path"};
    }
    signing_->document = document;
    const host::OwnedPath path(host::newPath(signing_->file->unfinishedPath()));
    _t_PDDocSaveParams elsewhere = *params;
    elsewhere.newPath = path.get();
    elsewhere.newFileSys = nullptr;
    saveAnywhere_(document, &elsewhere);
  }
  // What a person's own script makes of a file may take as much work again.
  host::work.growFor(hostPDModel_DocGetFile(document)->length());
}

OutputFile& SignedFiles::begin(const std::string& place) {
  // A document whose last signature failed still belongs where that should have gone.
  const auto failed = std::ranges::find(unfinished_, place, &OutputFile::unfinishedPath);
  const std::string name = failed == unfinished_.end() ? place : failed->name();
  return unfinished_.emplace_back(name, given_, mayReplace_ || findKept(named_, name));
}

void SignedFiles::finish(const Signing& signing) {
  OutputFile& file = *signing.file;
  Signatures signatures = requireIntact(signaturesOf(signing.document), file.unfinishedPath(), file.name());
  file.finish({&original_});
  signaturesOf(signing.document) = std::move(signatures);
  named_.push_back(file.name());
  unfinished_.remove_if([&](const OutputFile& each) { return &each == &file; });
}
