// The headlines that the news list and the ticker draw on. For the UI thread only.
#pragma once

#include <optional>
#include <vector>

#include "core/time/packed_time.h"
#include "platform/os/gbk.h"
#include "platform/os/msg.h"

namespace vexa {

// Kinds count from 1.
inline constexpr int kAllNewsKinds = 0;

struct NewsIndexRecord {
  bool IsImportant() const { return kind_and_mark & 1; }
  int Kind() const { return static_cast<int>(kind_and_mark >> 1); }
  bool IsOfKind(int kind) const { return kind == kAllNewsKinds || kind == Kind(); }
  // At UTC, without a year.
  PackedDateTime Time() const;

  uint32_t kind_and_mark = 0;
  // In decimal digits: the date, ending in MMDD, in the low 20 bits, and HHMM above them.
  uint32_t stamp = 0;
  int32_t id = 0;
  FixedGbk<80> title;
};
static_assert(sizeof(NewsIndexRecord) == 92);

// To the frame, which passes it on to the ticker and the news views.
struct NewsLineArrived {
  static constexpr Msg kId = Msg::kNewsLine;
  NewsIndexRecord record;
};

// To a news view: select this item in the list of its kind.
struct ShowNewsItem {
  static constexpr Msg kId = Msg::kNewsLine;
  int kind;
  int32_t id;
};

class TNewsIndex {
 public:
  // No list shows more, and no file holds more.
  static constexpr size_t kMaxRecords = 5000;

  static TNewsIndex& GetInstance();

  // The oldest first, here and below.
  void Assign(std::vector<NewsIndexRecord> records);
  std::vector<NewsIndexRecord> GetLatest(int kind, size_t max_count = kMaxRecords) const;
  // The newest with that title, whatever its case.
  std::optional<NewsIndexRecord> FindByTitle(int kind, GbkView title) const;

  // False also when there is nothing new to save.
  bool Save();

 private:
  std::vector<NewsIndexRecord> records_;
  bool dirty_ = false;
};

}  // namespace vexa
