/*
 * Remembers a fired stop by its position and terms while its order is being worked out. OnFired
 * opens or reuses an entry, and Settle or GiveBack ends the attempt. Giving back can begin a
 * pause, which IsPausing reports and after which TakeRested names the position for another look.
 * An entry is forgotten once it is neither under way nor listed with its position. Messages to the
 * user are gathered and sent by a posted task.
 */
#include "tradesession/stops/fired_stops.h"

#include "platform/os/format.h"

namespace vexa {

void FiredStops::OnQuote(const PositionKey& position) {
  for (Entry& entry : entries_) entry.quoted_since |= entry.position == position;
}

bool FiredStops::IsPausing(const PositionKey& position, const StopOrder& terms) const {
  const Entry* entry = Find(position, terms);
  return entry && !entry->pause.IsOver();
}

void FiredStops::OnFired(const PositionKey& position, const StopOrder& terms) {
  Entry& entry = EntryOf(position, terms);
  entry.is_under_way = true;
  entry.quoted_since = false;
  stops_.OnFired(position, terms);
}

void FiredStops::TellOfWaiting(const PositionKey& position, const StopOrder& terms, int lots,
                               const QString& why) {
  TellOnce(EntryOf(position, terms), lots, why);
}

std::set<PositionKey> FiredStops::TakeRested() {
  // An entry under way stays even with its stop off the list, or its pause and the reasons told
  // would be lost before the outcome is known.
  std::erase_if(entries_, [this](const Entry& entry) {
    return !entry.is_under_way && !IsListed(entry.position, entry.terms);
  });
  std::set<PositionKey> rested;
  for (Entry& entry : entries_) {
    if (!entry.pause.has_begun() || !entry.pause.IsOver()) continue;
    // The mark is cleared here, so a position comes again only after another quote. The pause
    // itself stays begun, which IsTriedAgain relies on.
    if (std::exchange(entry.quoted_since, false)) rested.insert(entry.position);
  }
  return rested;
}

bool FiredStops::IsTriedAgain(const OrderScript& task) const {
  const Entry* entry =
      task.stop() ? Find(PositionKey::AffectedBy(task), task.stop()->entry) : nullptr;
  return entry && entry->pause.has_begun();
}

void FiredStops::Settle(const OrderScript& task) {
  Entry& entry = EntryOf(PositionKey::AffectedBy(task), task.stop()->entry);
  entry.is_under_way = false;
  entry.pause = {};
}

bool FiredStops::GiveBack(const OrderScript& task, int lots, const QString& why, bool pauses) {
  const PositionKey position = PositionKey::AffectedBy(task);
  StopOrder returned = task.stop()->entry;
  // Do not use this reference after another entry has been added, since growing the vector moves
  // them.
  Entry& entry = EntryOf(position, returned);
  entry.is_under_way = false;
  if (lots < 1) return false;
  if (pauses) entry.pause.Begin();
  // Just the lots without an order go back: of a stop for 5 with `lots` at 2, the returned one is
  // for 2.
  returned.volume = lots;
  const StopReturn outcome = stops_.GiveBack(position, returned);
  const bool is_back = outcome == StopReturn::kListed;
  if (why.isEmpty()) return is_back;
  if (is_back) TellOnce(entry, lots, why);
  if (outcome == StopReturn::kLost) TellOfEnd(task, lots, why);
  return is_back;
}

void FiredStops::TellOfEnd(const OrderScript& task, int lots, const QString& why) {
  if (lots < 1) return;
  Tell("这些持仓已没有止损止盈，请检查持仓和委托。  ",
       DescribePositionTask(PositionKey::AffectedBy(task),
                            Format("的止损止盈已触发，%i手没有成交：%s", lots, why)));
}

const FiredStops::Entry* FiredStops::Find(const PositionKey& position,
                                          const StopOrder& terms) const {
  const auto found = std::ranges::find_if(entries_, [&](const Entry& entry) {
    return entry.position == position && HaveSameTerms(entry.terms, terms);
  });
  return found != entries_.end() ? &*found : nullptr;
}

FiredStops::Entry& FiredStops::EntryOf(const PositionKey& position, const StopOrder& terms) {
  const Entry* known = Find(position, terms);
  return known ? entries_[known - entries_.data()] : entries_.emplace_back(Entry{position, terms});
}

bool FiredStops::IsListed(const PositionKey& position, const StopOrder& terms) const {
  const InvestorPosition_Lite* held = book_.FindPosition(position);
  return held && held->stops.Has(terms);
}

void FiredStops::TellOnce(Entry& entry, int lots, const QString& why) {
  if (!entry.told.insert(why).second) return;
  Tell("止损止盈继续有效。  ",
       DescribePositionTask(entry.position,
                            Format("的止损止盈已触发，%i手没有下单：%s", lots, why)));
}

void FiredStops::Tell(const char* outcome, const QString& line) {
  // A line already waiting means that the task is posted, so stops that fail together post one.
  if (untold_.empty()) PostTask(context_.life.handle(), [this] { TellNow(); });
  untold_[outcome].append(line);
}

void FiredStops::TellNow() {
  // Emptied before the notices go out, so that a line added meanwhile posts a task of its own.
  for (const auto& [outcome, lines] : std::exchange(untold_, {})) {
    context_.events.Notify(lines.join("\r\n") + "\r\n\r\n" + outcome, "警告", PromptIcon::kWarning);
  }
}

}  // namespace vexa
