// The files that a script signs into. Like those that a command is asked to write, each is whole or not
// there: it gets its name once its signature is complete, and all that were there are found intact.
#pragma once

#include <list>
#include <map>

#include "host/api/pdmodel.h"
#include "host/api/script.h"
#include "host/program/output_file.h"
#include "host/program/running/signatures.h"

// Every save is held to it as long as it lives. A session must be there. One at a time.
class SignedFiles {
 public:
  // The given files stay as they are. Others that exist are only replaced if they may be, or if this run has
  // made them. Into the temporary ones everything may be written.
  SignedFiles(const InputFile& original, KeptFiles given, bool mayReplace, KeptFiles temporary);
  ~SignedFiles();
  SignedFiles(const SignedFiles&) = delete;

  // What the document was known to hold when it was opened, or last signed into a file.
  Signatures& signaturesOf(_t_PDDoc* document) { return signatures_[document]; }
  // Whether this is one of them, and has its name.
  bool hasNamed(const _t_QSFileRec& file) const { return findKept(named_, file.path()); }

 private:
  using Save = void(_t_PDDoc*, _t_PDDocSaveParams*);
  // One call of the member, which may save more than once.
  struct Signing {
    _t_PDDoc* document = nullptr;
    OutputFile* file = nullptr;
    std::string refusal;
  };

  static void watch(_s_JVContextRec* context, _s_JVObjectRec* field);
  HostBool sign(_s_JVObjectRec* field, const char* name, _s_JVObjectRec* arguments, _s_JVValRec* result);
  void save(_t_PDDoc* document, _t_PDDocSaveParams* params);
  OutputFile& begin(const std::string& place);
  void finish(const Signing& signing);

  const InputFile& original_;
  const KeptFiles given_;
  const bool mayReplace_;
  const KeptFiles temporary_;
  KeptFiles named_;
  // Also those that failed: the document lives on in them.
  std::list<OutputFile> unfinished_;
  std::map<_t_PDDoc*, Signatures> signatures_;
  Signing* signing_ = nullptr;
  Callback<Save> saveAnywhere_;
  Callback<JVMethodProc> signField_;
};
