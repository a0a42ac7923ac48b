#include "plugin/compare/visual/shared_words.h"

#include <string>

namespace {

PageTexts::Text takeWithPicture(PageTexts& texts, i32 page, const SharedWords::Picture& picture) {
  PageTexts::Text text = texts.take(page);
  if (!text.all || text.length > 0) return text;
  return guard(
      [&]() -> PageTexts::Text {
        const size_t hash = picture();
        return {sha256Of(std::to_string(hash)), {{hash, 1}}, 1};
      },
      fail(PageTexts::Text()));
}

}  // namespace

bool SharedWords::AreUnlike(i32 a, i32 b) {
  const Look &textOfA = m_textsOfA.of(a).all, &textOfB = m_textsOfB.of(b).all;
  return textOfA && textOfB && textOfA != textOfB;
}

Look SharedWords::AddPageOfB(i32 page, const Picture& picture) {
  const PageTexts::Text text = takeWithPicture(m_textsOfB, page, picture);
  for (const auto& [hash, count] : text.words)
    m_occurrences.push_back({hash, static_cast<i32>(m_lengthsOfB.size()), count});
  m_lengthsOfB.push_back(text.length);
  return text.all;
}

Look SharedWords::AddPageOfA(i32 page, const Picture& picture) {
  constexpr i64 kMostSteps = i64{1} << 31;
  if (!m_pages) {
    std::ranges::sort(m_occurrences, {}, &Occurrence::word);
    m_pages.emplace(m_lengthsOfB);
  }
  const PageTexts::Text text = takeWithPicture(m_textsOfA, page, picture);
  if (m_steps > kMostSteps) return text.all;
  std::vector<i32> shared(m_lengthsOfB.size());
  m_steps += std::ssize(shared);
  auto next = m_occurrences.begin();
  for (const auto& [hash, count] : text.words) {
    next = std::ranges::lower_bound(next, m_occurrences.end(), hash, {}, &Occurrence::word);
    for (; next != m_occurrences.end() && next->word == hash; ++next, ++m_steps)
      shared[static_cast<size_t>(next->page)] += std::min(count, next->count);
  }
  m_pages->AddPageOfA(text.length, shared);
  return text.all;
}
