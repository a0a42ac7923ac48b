// Resources that a module carries: texts, dialog layouts, icons. A small library that host and plug-ins link.
#pragma once

#include "host/api/types.h"

// Types: "ZDCT" string dictionary, "EXVW" dialog layout, "PNGI" icon, "BNDL" icon bundle.
struct ResourceRow {
  u32 id;
  char type[255];
  char name[257];  // empty
  u32 size;
  const void* data;
};

// A module that has resources defines and so exports this array; a row without data ends it.
extern "C" __attribute__((visibility("default"))) const ResourceRow _resourceData[];

// The resource with this id and type in this module only, or null. The null module is the program itself.
void* KvlFindResource(void* module, u32 id, const char* type, u32 zero);
// Its bytes, which belong to the module, and their number.
u32 KvlSizeofResource(void* module, void* resource);
const void* KvlLoadResource(void* module, void* resource);
