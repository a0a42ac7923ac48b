#include "host/api/resources.h"

#include <dlfcn.h>

#include <cstring>

void* KvlFindResource(void* module, u32 id, const char* type, u32) {
  static void* const program = dlopen(nullptr, RTLD_NOW);
  void* symbol = dlsym(module ? module : program, "_resourceData");
  if (!symbol || !type) return nullptr;
  for (auto row = static_cast<const ResourceRow*>(symbol); row->data; ++row) {
    if (row->id == id && std::strcmp(row->type, type) == 0) return const_cast<ResourceRow*>(row);
  }
  return nullptr;
}

u32 KvlSizeofResource(void*, void* resource) {
  return resource ? static_cast<const ResourceRow*>(resource)->size : 0;
}

const void* KvlLoadResource(void*, void* resource) {
  return resource ? static_cast<const ResourceRow*>(resource)->data : nullptr;
}
