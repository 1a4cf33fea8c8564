#include "orderentry/inputs/seen_lots.h"

namespace vexa {

SeenLots::Lots SeenLots::Before(const PositionKey& position) const {
  const std::vector<Lots> seen = Seen(position);
  return seen.empty() ? Now(position) : seen.front();
}

std::vector<PositionKey> SeenLots::PositionsBefore() const {
  std::vector<PositionKey> held;
  for (const auto& [position, known] : known_) {
    if (Before(position).held > 0) held.push_back(position);
  }
  return held;
}

SeenLots::Lots SeenLots::Least(const PositionKey& position) const {
  Lots least = Now(position);
  for (const Lots& lots : Seen(position)) {
    least = {std::min(least.held, lots.held), std::min(least.closable, lots.closable)};
  }
  return least;
}

int SeenLots::MostToClose(const PositionKey& position) const {
  int most = Now(position).closable;
  const auto known = known_.find(position);
  if (known == known_.end() || !session_.account()) return most;
  const LotCounts of_stops = session_.account()->tasks().LotsOfFiredStops();
  const auto found = of_stops.find(position);
  if (found != of_stops.end()) most = AddLots(most, found->second);
  for (const Change& change : known->second.changes) {
    if (change.since.IsRunning(kSurprise)) most = AddLots(most, change.taken);
  }
  for (const Lots& lots : Seen(position)) most = std::max(most, lots.closable);
  return most;
}

int SeenLots::LeftOf(int volume, const PositionKey& position) const {
  const int closable = Now(position).closable;
  const auto known = known_.find(position);
  const int taken = known == known_.end() ? 0 : known->second.taken;
  const bool may_mean_them = volume <= std::max(MostToClose(position), AddLots(closable, taken));
  return closable > 0 && may_mean_them ? std::min(volume, closable) : volume;
}

bool SeenLots::WasClosedByOthers(const PositionKey& position) const {
  const auto known = known_.find(position);
  return known != known_.end() && known->second.closed_by_others;
}

SeenLots::Lots SeenLots::Now(const PositionKey& position) const {
  const TradeAccount* account = session_.account();
  const InvestorPosition_Lite* held = account ? account->book().FindPosition(position) : nullptr;
  return held ? Lots{held->volume, held->ClosableVolume()} : Lots();
}

std::vector<SeenLots::Lots> SeenLots::Seen(const PositionKey& position) const {
  std::vector<Lots> seen;
  const auto known = known_.find(position);
  if (known == known_.end()) return seen;
  for (const Change& change : known->second.changes) {
    if (change.since.IsRunning()) seen.push_back(change.before);
  }
  return seen;
}

void SeenLots::Follow(const PositionKey& position) {
  Known& known = known_[position];
  const Lots now = Now(position);
  if (known.now == now) return;
  std::erase_if(known.changes,
                [](const Change& change) { return !change.since.IsRunning(kSurprise); });
  const Lots before = std::exchange(known.now, now);
  const int taken = known.closed_by_others ? std::max(before.held - now.held, 0) : 0;
  known.taken = before.held > 0 ? AddLots(known.taken, taken) : 0;
  known.changes.push_back({before, taken});
  known.changes.back().since.Begin();
}

bool SeenLots::IsOfUser(int order_number) const {
  const TradeAccount& account = *session_.account();
  return account.orders().IsSentFromHere(order_number) &&
         !account.tasks().TakesRefusalOf(order_number);
}

void SeenLots::OnFillAdded(const Trade_Lite& fill) {
  const auto known = known_.find(PositionKey::AffectedBy(fill));
  if (!IsClosing(fill.offset) || known == known_.end()) return;
  known->second.closed_by_others = !IsOfUser(fill.order_number);
}

// What the login has brought is no change.
void SeenLots::OnStageChanged(TradeStage stage, const QString&) {
  if (stage != TradeStage::kTrading) return;
  for (auto& [position, known] : known_) known.changes.clear();
}

void SeenLots::OnListReplaced(TradeList) {
  for (const InvestorPosition_Lite& position : session_.account()->book().positions()) {
    Follow(position);
  }
  for (const auto& [position, known] : known_) Follow(position);
}

}  // namespace vexa
