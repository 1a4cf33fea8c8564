// Headlines in the news index, for as long as it lives.
#pragma once

#include "quote/news/news_index.h"

namespace vexa {

struct Headline {
  int kind;
  // At UTC.
  uint32_t mmdd;
  uint32_t hhmm;
  Gbk title;
  bool important = false;

  NewsIndexRecord ToRecord(int32_t id) const {
    return {static_cast<uint32_t>(kind * 2 + important), hhmm << 20 | (260000 + mmdd), id,
            title.view()};
  }
};

class FilledNewsIndex {
 public:
  // The oldest first; their ids count from 1.
  explicit FilledNewsIndex(const std::vector<Headline>& headlines) {
    std::vector<NewsIndexRecord> records;
    for (const Headline& headline : headlines) {
      records.push_back(headline.ToRecord(static_cast<int32_t>(records.size()) + 1));
    }
    TNewsIndex::GetInstance().Assign(std::move(records));
  }
  ~FilledNewsIndex() { TNewsIndex::GetInstance().Assign({}); }
};

}  // namespace vexa
