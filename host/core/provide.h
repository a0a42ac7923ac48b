// How the host fills its tables: each file that implements operations ends with one list of them.
//
//   const Provided provided{{hostCos_DictGet, dictGet}, {hostCos_DictPut, dictPut}};
#pragma once

#include <initializer_list>

#include "host/api/table.h"

namespace host {

class Provided {
 public:
  using Entry = Implementation;

  // Puts the procedures into their tables, which are made when new, and sets the global table pointers.
  Provided(std::initializer_list<Entry> entries);
};

}  // namespace host
