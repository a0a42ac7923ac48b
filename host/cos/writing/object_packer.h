// Puts small objects together into object streams.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "host/cos/document_state.h"
#include "host/cos/file_output.h"

namespace host::cos {

class ObjectPacker {
 public:
  // Adds to the entries where everything stands.
  ObjectPacker(_t_CosDoc& doc, FileOutput& output, std::vector<Entry>& entries)
      : doc_(doc), output_(output), entries_(entries) {}

  // Takes an object that is no stream and has generation 0. False for a signature, which counts the bytes
  // around itself.
  bool pack(u32 number, std::string_view text);
  // Writes what is still waiting.
  void finish() {
    if (count_ > 0) writeContainer();
  }

 private:
  void writeContainer();

  _t_CosDoc& doc_;
  FileOutput& output_;
  std::vector<Entry>& entries_;
  // Of the object stream that is being filled.
  u32 number_ = 0, count_ = 0;
  std::string index_, text_;
};

}  // namespace host::cos
