#include "tradesession/stops/watch_gap.h"

#include <ranges>

#include "platform/os/format.h"
#include "platform/os/unasked.h"

namespace vexa {
namespace {

using std::chrono::milliseconds;
using std::chrono::seconds;

constexpr seconds kLongestUntold{30};
constexpr std::chrono::minutes kOneGap{10};
constexpr seconds kUntilFirstQuotes{5};
// Between two calls.
constexpr seconds kLongestSecond{10};

// The machine may have slept for days.
milliseconds TradedBetween(const TradedTimes& times, UtcTime from, UtcTime to) {
  constexpr milliseconds kMinute{60'000};
  const milliseconds step = to - from > kMinute ? kMinute : milliseconds(1000);
  milliseconds traded{0};
  for (UtcTime at = from; at < to; at += step) {
    const bool is_open = times.IsTrading(CTime32::FromSystemTime(ToCalendar(at, kChinaZone)));
    if (is_open) traded += std::min(step, to - at);
  }
  return traded;
}

}  // namespace

void WatchGap::Check(std::span<const WatchedContract> wanted, bool is_watched,
                     const QStringList& fired) {
  const UtcTime now = UtcNow();
  const UtcTime last = std::exchange(last_check_, now).value_or(now);
  const bool has_slept = now - last >= kLongestSecond;
  const bool is_late =
      gap_ && !fired.isEmpty() && now - gap_->until.value_or(now) <= kUntilFirstQuotes;
  if (is_late) gap_->late += fired;
  bool is_news = (!is_watched || has_slept) && Extend(wanted, last, now);
  const bool is_over = gap_ && is_watched && !gap_->until;
  if (is_over) gap_->until = now;
  if (is_over || is_late) is_news = !gap_->told.isEmpty();
  if (is_news) Tell(wanted);
  if (gap_ && gap_->until && now - *gap_->until >= kOneGap) gap_.reset();
}

bool WatchGap::Extend(std::span<const WatchedContract> wanted, UtcTime from, UtcTime now) {
  std::map<Gbk, milliseconds> traded;
  for (const auto& [code, times] : wanted) {
    const milliseconds time = TradedBetween(times, from, now);
    if (time > milliseconds(0)) traded[code] = time;
  }
  if (traded.empty()) return false;
  if (!gap_) gap_ = Gap{.since = from, .last_break = from};
  if (std::exchange(gap_->until, std::nullopt)) {
    ++gap_->breaks;
    gap_->last_break = from;
    gap_->last_length = {};
    gap_->is_last_told = false;
  }
  for (const auto& [code, time] : traded) gap_->missed[code] += time;
  gap_->last_length += std::ranges::max(traded | std::views::values);
  QStringList missed;
  for (const auto& [code, time] : gap_->missed) {
    if (time >= kLongestUntold) missed += code.ToQString();
  }
  // He may have read by now that the one before was over.
  const bool lasts = gap_->last_length >= kLongestUntold && !gap_->is_last_told;
  const bool is_news = std::exchange(gap_->told, missed) != missed || lasts;
  gap_->is_last_told |= is_news;
  return is_news;
}

// What he has been told of may be gone: stops expire, and lots are closed elsewhere.
void WatchGap::Tell(std::span<const WatchedContract> wanted) {
  QStringList codes;
  for (const WatchedContract& contract : wanted) {
    if (const QString code = contract.code.ToQString(); gap_->told.contains(code)) codes += code;
  }
  const bool several = gap_->breaks > 1;
  QString end = several ? " 起多次中断，从 " + TimeText(gap_->last_break) + " 起" : " 起";
  if (gap_->until) end = " 到 " + TimeText(*gap_->until) + (several ? "之间多次中断" : "");
  const char* now = gap_->until ? "现已恢复" : "不会触发";
  QString text = Format("从 %s%s，%s止损止盈和本地条件单没有监控，%s%s  ", TimeText(gap_->since),
                        end, codes.isEmpty() ? "" : "以下合约的", now,
                        codes.isEmpty() ? "。" : "：" + codes.join(u'、'));
  if (gap_->late.removeDuplicates(); !gap_->late.isEmpty()) {
    text = "监控恢复后才触发，请核对成交：" + gap_->late.join(u'、') + "\r\n" + text;
  }
  const auto begin = gap_->since.time_since_epoch().count();
  events_.TellLater(&TradeObserver::OnNotice,
                    TradeNotice{.prompt = {text, "警告", PromptIcon::kWarning},
                                .subject = "止损止盈和条件单的监控" + QString::number(begin)});
}

}  // namespace vexa
