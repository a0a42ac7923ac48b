/*
 * Backs the host's allocation calls with the C heap. newBlock goes through the same table entry,
 * so its blocks are released by hostQuenSupport_Free like the others.
 */
#include "host/core/memory.h"

#include <algorithm>
#include <cstdlib>

#include "host/core/provide.h"
#include "host/core/shortage.h"

namespace host {
namespace {

void* noted(void* block) {
  if (!block) noteShortage(kErrOutOfMemory);
  return block;
}

// malloc(0) may return null, which would be noted as a shortage, and realloc to 0 may free the
// block.
void* allocate(size_t size) { return noted(std::malloc(size ? size : 1)); }
void* reallocate(void* block, size_t size) { return noted(std::realloc(block, size ? size : 1)); }
void release(void* block) { std::free(block); }

const Provided provided{
    {hostQuenSupport_Malloc, allocate},
    {hostQuenSupport_Realloc, reallocate},
    {hostQuenSupport_Free, release},
};

}  // namespace

char* newBlock(std::string_view bytes) {
  char* block = static_cast<char*>(hostQuenSupport_Malloc(bytes.size() + 3));
  if (!block) throw HostError{kErrOutOfMemory, "host block"};
  char* end = std::copy(bytes.begin(), bytes.end(), block);
  std::fill_n(end, 3, '\0');
  return block;
}

}  // namespace host
