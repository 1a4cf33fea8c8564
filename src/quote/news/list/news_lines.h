// What the news list shows of the index, and the texts that the user has searched it for.
#pragma once

#include <span>

#include <QStringList>

#include "quote/news/news_index.h"

namespace vexa {

struct NewsListLine {
  static constexpr int32_t kClosing = -2;
  static constexpr int32_t kDateSeparator = -3;

  QString text;
  // That of the item, or one of the above.
  int32_t id;
};

// With the time in the display zone, and without the mark of an important item.
NewsListLine HeadlineOf(const NewsIndexRecord& record);

// The permitted items of the kind, the newest first, with a separator between days. If there are
// keywords, a title must hold one of them.
std::vector<NewsListLine> ListNews(int kind, std::span<const Gbk> keywords);

// The latest first.
QStringList LoadNewsSearches();
[[nodiscard]] bool RememberNewsSearch(const QString& text);

}  // namespace vexa
