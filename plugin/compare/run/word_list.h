// The words of one page, as the host finds them. They last as long as the list, and a finder has one list at
// a time.
#pragma once

#include <memory>

#include "host/api/pdmodel.h"
#include "plugin/foundation/base/guard.h"

struct DestroyWordFinder {
  void operator()(_t_PDWordFinder* finder) const {
    guard([&] { hostPDModel_WordFinderDestroy(finder); }, swallow);
  }
};
using OwnWordFinder = std::unique_ptr<_t_PDWordFinder, DestroyWordFinder>;

inline OwnWordFinder newWordFinder(_t_PDDoc* document) {
  return OwnWordFinder(
      hostPDModel_DocCreateWordFinder(document, nullptr, nullptr, nullptr, nullptr, 2, nullptr));
}

class WordList {
 public:
  WordList(_t_PDWordFinder* finder, i32 page) : m_finder(finder), m_page(page) {
    hostPDModel_WordFinderAcquireWordList(finder, page, nullptr, nullptr, nullptr, &m_size);
  }
  WordList(const WordList&) = delete;
  ~WordList() {
    guard([this] { hostPDModel_WordFinderReleaseWordList(m_finder, m_page); }, swallow);
  }

  i32 size() const { return m_size; }
  _t_PDWord* operator[](i32 word) const { return hostPDModel_WordFinderGetNthWord(m_finder, word); }

 private:
  _t_PDWordFinder* m_finder;
  i32 m_page, m_size = 0;
};
