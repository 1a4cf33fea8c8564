#include "tradesession/stops/fired_stops.h"

#include "platform/os/format.h"

namespace vexa {

void FiredStops::OnQuote(const PositionKey& position) {
  for (Entry& entry : entries_) entry.quoted_since |= entry.position == position;
}

bool FiredStops::IsPausing(const PositionKey& position, const StopOrder& terms) {
  const Entry* entry = Find(position, terms);
  return entry && !entry->pause.IsOver();
}

bool FiredStops::OnFired(const PositionKey& position, const StopOrder& terms) {
  Entry& entry = EntryOf(position, terms);
  entry.is_under_way = true;
  entry.quoted_since = false;
  return entry.pause.has_begun();
}

void FiredStops::TellOfWaiting(const PositionKey& position, const StopOrder& terms, int lots,
                               const QString& why) {
  Tell(EntryOf(position, terms), lots, why);
}

std::set<PositionKey> FiredStops::TakeRested() {
  std::erase_if(entries_, [this](const Entry& entry) {
    return !entry.is_under_way && !IsListed(entry.position, entry.terms);
  });
  std::set<PositionKey> rested;
  for (Entry& entry : entries_) {
    if (!entry.pause.has_begun() || !entry.pause.IsOver()) continue;
    if (std::exchange(entry.quoted_since, false)) rested.insert(entry.position);
  }
  return rested;
}

void FiredStops::Settle(const OrderScript& task) {
  Entry* entry = Find(PositionKey::AffectedBy(task), task.stop);
  if (!entry) return;
  entry->is_under_way = false;
  entry->pause = {};
}

void FiredStops::GiveBack(const OrderScript& task, const QString& why, bool pauses) {
  const PositionKey position = PositionKey::AffectedBy(task);
  Entry& entry = EntryOf(position, task.stop);
  entry.is_under_way = false;
  if (pauses) entry.pause.Begin();
  StopOrder returned = task.stop;
  returned.volume = task.volume;
  stops_.GiveBack(position, returned);
  // The lots may have been closed meanwhile, or have another stop.
  if (!why.isEmpty() && IsListed(position, returned)) Tell(entry, task.volume, why);
}

FiredStops::Entry* FiredStops::Find(const PositionKey& position, const StopOrder& terms) {
  const auto found = std::ranges::find_if(entries_, [&](const Entry& entry) {
    return entry.position == position && HaveSameTerms(entry.terms, terms);
  });
  return found != entries_.end() ? &*found : nullptr;
}

FiredStops::Entry& FiredStops::EntryOf(const PositionKey& position, const StopOrder& terms) {
  Entry* known = Find(position, terms);
  return known ? *known : entries_.emplace_back(Entry{position, terms});
}

bool FiredStops::IsListed(const PositionKey& position, const StopOrder& terms) const {
  const InvestorPosition_Lite* held = book_.FindPosition(position);
  return held && std::ranges::any_of(held->stops.entries, [&](const StopOrder& entry) {
           return HaveSameTerms(entry, terms);
         });
}

void FiredStops::Tell(Entry& entry, int lots, const QString& why) {
  if (!entry.told.insert(why).second) return;
  if (untold_.isEmpty()) {
    PostTask(context_.life.handle(), [this] {
      const QStringList lines = std::exchange(untold_, {});
      context_.events.Notify(lines.join("\r\n") + "\r\n\r\n止损止盈继续有效。  ", "警告",
                             PromptIcon::kWarning);
    });
  }
  untold_.append(DescribePositionTask(entry.position,
                                      Format("的止损止盈已触发，%i手没有下单：%s", lots, why)));
}

}  // namespace vexa
