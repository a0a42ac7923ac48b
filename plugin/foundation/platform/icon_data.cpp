#include "plugin/foundation/platform/icon_data.h"

#include <strings.h>

#include <string_view>

#include "host/api/support.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/platform/resource_module.h"
#include "plugin/resources/name_hash.h"

namespace {

const char* typeOf(std::string_view name) {
  const auto endsWith = [&](std::string_view ending) {
    return name.size() >= ending.size() &&
           strncasecmp(name.data() + name.size() - ending.size(), ending.data(), ending.size()) == 0;
  };
  return endsWith(".png") ? "PNGI" : endsWith(".bundle") ? "BNDL" : nullptr;
}

std::string_view find(const char* name) {
  const char* type = typeOf(name);
  if (!type) return {};
  for (void* module : {mdGetLocaleDependentResourceHandle(), gHandle})
    if (void* resource = KvlFindResource(module, nameHash(name), type, 0))
      return {static_cast<const char*>(KvlLoadResource(module, resource)),
              KvlSizeofResource(module, resource)};
  return {};
}

bool fits(const char* wanted, const char* text) { return !wanted || strcasecmp(wanted, text) == 0; }

}  // namespace

HostBlock<char> mdGetDataFromName(const char* name, u32* size) {
  const std::string_view bytes = find(name);
  *size = static_cast<u32>(bytes.size());
  return HostBlock<char>(bytes.data() ? static_cast<char*>(miCopyMem(bytes.data(), bytes.size())) : nullptr);
}

_t_QSStmRec* mdGetIconDataFromName(const char* name) {
  const std::string_view bytes = find(name);
  return bytes.data() ? hostQuenSupport_MemReadStreamOpen(bytes.data(), static_cast<u32>(bytes.size()))
                      : nullptr;
}

const ResourceRow* _localFindResource(void*, u32 id, const char* type, const char* name) {
  for (const ResourceRow* row = _resourceData; row->data; ++row)
    if (row->id == id && fits(type, row->type) && fits(name, row->name)) return row;
  return nullptr;
}

bool _enumResourcesInType(void* module, const char* type,
                          bool (*procedure)(void* module, const char* type, u32 id, void* data), void* data) {
  bool answer = false;
  for (const ResourceRow* row = _resourceData; row->data; ++row) {
    if (std::string_view(row->type) != type) continue;
    answer = procedure(module, type, row->id, data);
    if (!answer) return true;
  }
  return answer;
}
