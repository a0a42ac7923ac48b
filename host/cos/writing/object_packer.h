// Puts small objects together into object streams.
#pragma once

#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "host/cos/document_state.h"
#include "host/cos/file_output.h"
#include "host/cos/plain_object.h"

namespace host::cos {

class ObjectPacker {
 public:
  // Adds to the entries where everything stands.
  ObjectPacker(_t_CosDoc& doc, FileOutput& output, std::vector<Entry>& entries)
      : doc_(doc), output_(output), entries_(entries) {}

  // Takes an object that is no stream and has generation 0. False when it must stand outside.
  bool pack(u32 number, std::string_view text, const PlainObject& object);
  // Writes what is still waiting.
  void finish() {
    if (count_ > 0) writeContainer();
  }

  void keepOutside(u32 number) { outside_.insert(number); }

 private:
  bool mayChangeNext(u32 number, const PlainObject& object);
  void writeContainer();

  _t_CosDoc& doc_;
  FileOutput& output_;
  std::vector<Entry>& entries_;
  std::unordered_set<u32> outside_;
  // Of the object stream that is being filled.
  u32 number_ = 0, count_ = 0;
  std::string index_, text_;
};

}  // namespace host::cos
