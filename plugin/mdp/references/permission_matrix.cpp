/*
 * Fills a table of allowed operations per object for one certification level: first what each
 * level allows, then the additions of that level.
 */
#include "plugin/mdp/references/permission_matrix.h"

#include <cstring>
#include <initializer_list>
#include <span>

namespace {

struct Allowance {
  u32 object;
  std::initializer_list<u32> operations;
};

// Objects: 1 the document, 2 pages, 6 comments, 7 form fields, 8 signature fields.
// Operations: 2 create, 3 delete, 4 change, 5 copy, 12 fill in or sign, 19 save, 21 read out.
const Allowance alwaysAllow[] = {
    {1, {5, 6, 7, 8, 10, 11, 21, 22}}, {2, {5, 21, 22}},          {3, {21, 22}}, {4, {21, 22}}, {5, {21, 22}},
    {6, {5, 15, 21, 27, 22}},          {7, {21, 24, 28, 26, 22}}, {9, {21, 22}},
};
const Allowance formFillSign[] = {
    {1, {19}},
    {7, {4, 12, 20, 25}},
    {8, {12, 22}},
};
const Allowance formFillSignNotes[] = {
    {1, {19}},
    {6, {1, 2, 3, 4, 20, 26}},
    {7, {4, 12, 20, 25}},
    {8, {12, 22}},
};

}  // namespace

PermissionMatrix::PermissionMatrix(i32 level) {
  const auto allow = [&](std::span<const Allowance> table) {
    // The writes are unchecked: numbers in the tables must stay below kObjects and kOperations.
    for (const auto& [object, operations] : table)
      for (const u32 operation : operations) m_entries[object][operation] = 1;
  };
  allow(alwaysAllow);
  if (level == kMDPFillAndSign) allow(formFillSign);
  if (level == kMDPComments) allow(formFillSignNotes);
  // Sets bytes, so each u16 entry becomes 0x0101, or 257, instead of 1; whoever reads the matrix
  // must test for nonzero.
  if (level == kMDPAllChanges) std::memset(m_entries, 1, sizeof m_entries);
}

void PermissionMatrix::copyTo(u16 (*matrix)[kOperations]) const {
  // The caller provides all kObjects rows.
  std::memcpy(matrix, m_entries, sizeof m_entries);
}
