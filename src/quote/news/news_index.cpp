/*
 * Holds the headlines in memory, oldest first, and writes them to a file when they have changed.
 * Lookups walk from the back, so the newest match is met first. Assign replaces all records and
 * marks them as unsaved; Save clears that mark only on success.
 */
#include "quote/news/news_index.h"

#include "core/files.h"

namespace vexa {
namespace {

constexpr char kIndexFile[] = "..\\data\\info\\news.ntl";
constexpr GbkView kMagic = "vxni01";

constexpr int kDateBits = 20;
constexpr int kTwoDigits = 100;

}  // namespace

PackedDateTime NewsIndexRecord::Time() const {
  // With 241231 in the low 20 bits and 1530 above them, this gives month 12, day 31, 15:30. The
  // digits before MMDD are dropped.
  const int date = static_cast<int>(stamp & ((1U << kDateBits) - 1));
  const int time = static_cast<int>(stamp >> kDateBits);
  return {0, date / kTwoDigits % kTwoDigits, date % kTwoDigits, time / kTwoDigits,
          time % kTwoDigits};
}

TNewsIndex& TNewsIndex::GetInstance() {
  static TNewsIndex index;
  return index;
}

void TNewsIndex::Assign(std::vector<NewsIndexRecord> records) {
  records_ = std::move(records);
  dirty_ = true;
}

std::vector<NewsIndexRecord> TNewsIndex::GetLatest(int kind, size_t max_count) const {
  std::vector<NewsIndexRecord> latest;
  // The index is tested before it is decremented, so an empty list ends the loop at once.
  for (size_t i = records_.size(); i-- > 0 && latest.size() < max_count;) {
    if (records_[i].IsOfKind(kind)) latest.push_back(records_[i]);
  }
  // Collected newest first, so the order is turned back to oldest first.
  std::ranges::reverse(latest);
  return latest;
}

std::optional<NewsIndexRecord> TNewsIndex::FindByTitle(int kind, GbkView title) const {
  const auto found = std::find_if(records_.rbegin(), records_.rend(), [&](const auto& record) {
    return record.IsOfKind(kind) && EqualsIgnoringCase(record.title, title);
  });
  return found == records_.rend() ? std::nullopt : std::optional(*found);
}

bool TNewsIndex::Save() {
  if (!dirty_ || records_.empty()) return false;
  Bytes content = ByteView(kMagic).ToBytes();
  // Raw records follow the magic directly, so the layout of NewsIndexRecord is the file format.
  Append(content, ByteView::OfAll(GetLatest(kAllNewsKinds)));
  // A failure leaves the mark set, and the next call tries again.
  dirty_ = !MakeDirs(Path(kIndexFile).Folder()) || !SaveFile(kIndexFile, content, {.flush = false});
  return !dirty_;
}

}  // namespace vexa
