#include "tradesession/orders/fired_stops.h"

#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr char kWithoutStopText[] = "这些持仓已没有止损止盈，请检查持仓和委托。  ";

}  // namespace

FiredStops::FiredStops(const TradeContext& context, TradeBook& book, StopStore& stops)
    : context_(context), book_(book), stops_(stops) {
  stops.TellOfChanges(std::bind_front(&FiredStops::OnStopsChanged, this));
}

void FiredStops::OnQuote(const PositionKey& position, double traded) {
  const auto fired = entries_.find(position);
  if (fired == entries_.end()) return;
  for (auto& [number, entry] : fired->second) {
    entry.quoted_since = true;
    if (entry.pause.EndsWithTrade(traded)) entry.pause.End();
  }
}

void FiredStops::OnExchangeOpened(const std::function<bool(const PositionKey&)>& is_there) {
  for (auto& [position, fired] : entries_) {
    if (!is_there(position)) continue;
    for (auto& [number, entry] : fired) {
      if (!entry.pause.has_begun()) continue;
      entry.pause.End();
      entry.quoted_since = true;
    }
  }
}

bool FiredStops::IsPausing(const PositionKey& position, const StopOrder& terms) const {
  const Entry* entry = Find(position, terms);
  return entry && !entry->pause.IsOver();
}

void FiredStops::OnFired(const PositionKey& position, const StopOrder& terms) {
  Entry& entry = EntryOf(position, terms);
  entry.terms = terms;
  entry.quoted_since = false;
}

void FiredStops::TellOfWaiting(const PositionKey& position, const StopOrder& terms, int lots,
                               const QString& why) {
  TellOnce(position, EntryOf(position, terms), lots, why);
}

void FiredStops::NoteHeldLots(const PositionKey& position, const StopOrder& terms, int lots) {
  Entry& entry = EntryOf(position, terms);
  if (entry.lots_held == 0) entry.held_at = TickCount();
  entry.lots_held = lots;
}

std::set<PositionKey> FiredStops::TakeRested() {
  std::set<PositionKey> rested;
  for (auto& [key, fired] : entries_) {
    const InvestorPosition_Lite* position = std::as_const(book_).FindPosition(key);
    if (!position) continue;
    for (auto& [number, entry] : fired) {
      if (!entry.pause.has_begun() || !entry.pause.IsOver()) continue;
      if (!position->stops.Find(number)) continue;
      if (std::exchange(entry.quoted_since, false)) rested.insert(key);
    }
  }
  return rested;
}

std::set<PositionKey> FiredStops::TakeFreed() {
  std::set<PositionKey> freed;
  for (const PositionKey& position : book_.TakeReleased()) {
    if (lacking_lots_.erase(position) > 0) freed.insert(position);
  }
  return freed;
}

void FiredStops::OnStopsChanged(const InvestorPosition_Lite& position,
                                const StopOrderPointer& changed, bool removes_all) {
  const auto fired = entries_.find(position);
  if (fired == entries_.end()) return;
  removes_all |= changed.entries.empty() && !position.stops.entries.empty();
  for (auto& [number, entry] : fired->second) {
    const StopOrder* before = position.stops.Find(number);
    const StopOrder* after = changed.Find(number);
    if (!after) {
      entry.is_removed |= before || removes_all;
    } else if (!before || !HaveSameTerms(*before, *after) || after->volume > before->volume) {
      entry.terms = *after;
      entry.pause = {};
      entry.lots_held = 0;
      entry.told.clear();
    }
  }
}

bool FiredStops::IsTriedAgain(const OrderScript& task) const {
  const Entry* entry =
      task.stop() ? Find(PositionKey::AffectedBy(task), task.stop()->entry) : nullptr;
  return entry && entry->pause.has_begun();
}

void FiredStops::Settle(const OrderScript& task) { EntryOf(task).pause = {}; }

bool FiredStops::GiveBack(const OrderScript& task, int lots, const QString& why, bool pauses) {
  Entry& entry = EntryOf(task);
  if (lots < 1) return false;
  InvestorPosition_Lite* position = book_.FindPosition(PositionKey::AffectedBy(task));
  if (pauses) entry.pause.Begin(position ? TradedToday(position->stock) : 0);
  if (entry.is_removed) return false;
  if (!position) {
    // No fill has closed them.
    if (!why.isEmpty()) TellOfEnd(task, lots, why);
    return false;
  }
  // What has stayed in the list may have trailed since.
  const StopOrder* rest = position->stops.Find(entry.terms.number);
  StopOrder returned = rest ? *rest : entry.terms;
  returned.volume = lots;
  const bool is_back = stops_.GiveBack(*position, returned);
  if (is_back && !pauses) AwaitLots(*position);
  if (is_back && !why.isEmpty()) TellOnce(*position, entry, lots, why);
  return is_back;
}

void FiredStops::TellOfEnd(const OrderScript& task, int lots, const QString& why) {
  if (lots < 1) return;
  Tell(kWithoutStopText, PositionKey::AffectedBy(task), "的止损止盈已触发", lots,
       "没有成交：" + why);
}

void FiredStops::OnSweptAway(const OrderScript& task, int lots) {
  if (lots < 1) return;
  AddLots(swept_, PositionKey::AffectedBy(task), lots);
  swept_at_ = TickCount();
}

void FiredStops::TellWhatLasts(bool at_once) {
  const auto has_lasted = [&](uint32_t since) {
    constexpr uint32_t kPatience = 1000;
    return at_once || TickCount() - since >= kPatience;
  };
  for (auto& [key, fired] : entries_) {
    const InvestorPosition_Lite* position = std::as_const(book_).FindPosition(key);
    for (auto& [number, entry] : fired) {
      if (entry.lots_held == 0 || !has_lasted(entry.held_at)) continue;
      const int lots = std::exchange(entry.lots_held, 0);
      if (!position || position->frozen_volume == 0 || !position->stops.Find(number)) continue;
      TellOnce(key, entry, std::min(lots, position->frozen_volume), "已有平仓挂单，撤单后才能执行");
    }
  }
  if (has_lasted(swept_at_)) TellOfSwept();
}

void FiredStops::TellOfSwept() {
  for (const auto& [key, lots] : std::exchange(swept_, {})) {
    const InvestorPosition_Lite* position = std::as_const(book_).FindPosition(key);
    if (!position) continue;
    const int bare = std::min(lots, position->LotsWithoutStopLoss());
    if (bare < 1) continue;
    Tell(kWithoutStopText, key, "的止损止盈委托已被撤单", bare, "没有成交");
  }
}

const FiredStops::Entry* FiredStops::Find(const PositionKey& position,
                                          const StopOrder& terms) const {
  const auto fired = entries_.find(position);
  if (fired == entries_.end()) return nullptr;
  const auto entry = fired->second.find(terms.number);
  return entry != fired->second.end() ? &entry->second : nullptr;
}

FiredStops::Entry& FiredStops::EntryOf(const PositionKey& position, const StopOrder& terms) {
  return entries_[position].try_emplace(terms.number, Entry{terms}).first->second;
}

FiredStops::Entry& FiredStops::EntryOf(const OrderScript& task) {
  return EntryOf(PositionKey::AffectedBy(task), task.stop()->entry);
}

void FiredStops::TellOnce(const PositionKey& position, Entry& entry, int lots, const QString& why) {
  if (!entry.told.insert(why).second) return;
  Tell("止损止盈继续有效。  ", position, "的止损止盈已触发", lots, "没有下单：" + why);
}

void FiredStops::Tell(const char* outcome, const PositionKey& position, const char* event, int lots,
                      const QString& fate) {
  if (untold_.empty()) PostTask(context_.life.handle(), [this] { TellNow(); });
  untold_[outcome][{DescribePositionTask(position, event), fate}] += lots;
}

void FiredStops::TellNow() {
  for (const auto& [outcome, stops] : std::exchange(untold_, {})) {
    QStringList lines;
    for (const auto& [texts, lots] : stops) {
      lines += Format("%s，%i手%s", texts.first, lots, texts.second);
    }
    context_.events.Notify(lines.join("\r\n") + "\r\n\r\n" + outcome, "警告", PromptIcon::kWarning);
  }
}

}  // namespace vexa
