// The program: loads the plug-ins that stand beside it and lists what they export.
#include <cstdio>
#include <filesystem>

#include "host/api/verane.h"
#include "host/core/extensions.h"
#include "host/core/tables.h"

namespace {

void listExports(const TableInfo& info) {
  const HostTable* table = host::findTable(info.name, info.offered);
  if (!table) return;
  i32 provided = 0;
  for (i32 selector = 1; selector <= table->count; ++selector) provided += table->provides(selector);
  std::printf("%s, version %u: %d of %d selectors\n", info.name, table->version, provided, table->count);
}

}  // namespace

int main() {
  const std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  const std::vector<std::string> refusals = host::startExtensions({folder / "verane.so"});
  for (const std::string& refusal : refusals) std::fprintf(stderr, "%s\n", refusal.c_str());
  listExports(kVeraneTable);
  listExports(kVeranePrivTable);
  host::endExtensions();
  return refusals.empty() ? 0 : 1;
}
