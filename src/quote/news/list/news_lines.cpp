/*
 * Turns index records into the lines of the news list, and keeps the latest searches under
 * numbered keys in the settings file. Records are filtered first, and those that remain become
 * headlines, with separators put between them. Headlines and separators take their time from the
 * same conversion, so a day changes at midnight in the display zone.
 */
#include "quote/news/list/news_lines.h"

#include "core/settings/setting_changes.h"
#include "marketdata/calendar/display_zone.h"
#include "net/link/clients.h"
#include "net/link/session.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr int kRememberedSearches = 5;
constexpr size_t kMaxRememberedSize = 63;
// The blanks that open a headline are as wide as this.
constexpr QStringView kImportantMark = u"★";
constexpr int kIndent = 2;

PackedDateTime ShownTime(const NewsIndexRecord& record) {
  return CReferMgr::GetInstance().UtcToDisplay(record.Time());
}

bool IsWanted(const NewsIndexRecord& record, std::span<const Gbk> keywords) {
  if (NormalClient && !IsInfoTypeEnabled(record.Kind())) return false;
  // Without keywords every title passes; otherwise one match is enough.
  return keywords.empty() || std::ranges::any_of(keywords, [&](const Gbk& keyword) {
           return record.title.view().Contains(keyword);
         });
}

Gbk SearchKey(int index) { return FormatGbk("NewsSearch%d", index + 1); }

}  // namespace

NewsListLine HeadlineOf(const NewsIndexRecord& record) {
  const PackedDateTime time = ShownTime(record);
  return {Format("  %2d/%02d %2d:%02d %s", time.month(), time.day(), time.hour(), time.minute(),
                 record.title.view()),
          record.id};
}

std::vector<NewsListLine> ListNews(int kind, std::span<const Gbk> keywords) {
  std::vector<NewsIndexRecord> records = TNewsIndex::GetInstance().GetLatest(kind);
  // The index gives the oldest first.
  std::ranges::reverse(records);
  std::vector<NewsListLine> lines;
  PackedDateTime day_above;
  for (const NewsIndexRecord& record : records) {
    // Skipped before the days are compared, so a day without wanted items gets no separator.
    if (!IsWanted(record, keywords)) continue;
    const PackedDateTime day = ShownTime(record).Date();
    // The exchange must stand first, so that the day is stored for the first line too, which has
    // no separator above it. Items of 3/5, 3/5 and 3/4 get one separator, "3/4", before the third.
    if (std::exchange(day_above, day) != day && !lines.empty()) {
      lines.push_back({Format("               --- %d/%d ---", day.month(), day.day()),
                       NewsListLine::kDateSeparator});
    }
    lines.push_back(HeadlineOf(record));
    if (record.IsImportant()) lines.back().text.replace(0, kIndent, kImportantMark.toString());
  }
  return lines;
}

QStringList LoadNewsSearches() {
  QStringList searches;
  for (int i = 0; i < kRememberedSearches; ++i) {
    const Gbk text =
        ConfigureMgr::GetInstance().GetString(ConfigFile::kSetting, "MRU", SearchKey(i));
    // Unused places are empty and are left out, so fewer than five may be returned.
    if (!text.empty()) searches.append(text.view().Left(kMaxRememberedSize).ToQString());
  }
  return searches;
}

bool RememberNewsSearch(const QString& text) {
  QStringList searches = LoadNewsSearches();
  // Cut like the stored texts, or a long search would not equal its stored form and would be
  // listed twice.
  searches.prepend(Gbk(text).view().Left(kMaxRememberedSize).ToQString());
  searches.removeDuplicates();
  SettingChanges changes(ConfigFile::kSetting, "MRU");
  // All places are written: value() gives an empty string past the end, and a sixth search is
  // dropped. With a, b and c stored, a search for b leaves b, a, c and two empty places.
  for (int i = 0; i < kRememberedSearches; ++i) {
    changes.SetString(SearchKey(i), Gbk(searches.value(i)));
  }
  return changes.Save();
}

}  // namespace vexa
