#include "orderentry/inputs/just_closed.h"

#include <ranges>

namespace vexa {
namespace {

constexpr std::chrono::seconds kJust{3};
constexpr std::chrono::seconds kLeftAlone{1};
constexpr std::chrono::seconds kRemembered{10};

bool HasJustBegun(const std::map<PositionKey, TimeToSee>& times, const PositionKey& side,
                  std::chrono::milliseconds length) {
  const auto time = times.find(side);
  return time != times.end() && time->second.IsRunning(length);
}

}  // namespace

LotsHeld JustClosed::Lots(const PositionKey& position) const {
  const TradeAccount* account = session_.account();
  const InvestorPosition_Lite* held = account ? account->book().FindPosition(position) : nullptr;
  if (!held) return {};
  return {held->volume, held->ClosableVolume(), held->closing_volume > 0};
}

int JustClosed::LotsOnSide(const PositionKey& position) const {
  int lots = 0;
  const TradeAccount* account = session_.account();
  if (!account) return lots;
  for (const InvestorPosition_Lite& held : account->book().positions()) {
    if (SideOf(held.key()) == SideOf(position)) lots = AddLots(lots, held.volume);
  }
  return lots;
}

int JustClosed::MostLots(const PositionKey& position, size_t fill_count) const {
  const PositionKey side = SideOf(position);
  const TradeBook& book = session_.account()->book();
  int held = LotsOnSide(side);
  int most = held;
  for (const CVexaOrderField& order : book.orders()) {
    const bool brings_some = order.offset == OffsetFlag::kOpen && IsOrderWorking(order) &&
                             order.traded_volume > 0 &&
                             SideOf(PositionKey::AffectedBy(order)) == side;
    if (brings_some) most = AddLots(most, PendingVolume(order));
  }
  for (size_t place = book.fills().size(); place > fill_count; --place) {
    const Trade_Lite& fill = book.fills()[place - 1];
    if (SideOf(PositionKey::AffectedBy(fill)) != side) continue;
    held = AddLots(held, IsClosing(fill.offset) ? fill.volume : -int64_t{fill.volume});
    most = std::max(most, held);
  }
  return most;
}

bool JustClosed::SaysFirst(const QObject& button, const PositionKey& against,
                           const Opening& opening) const {
  const PositionKey side = SideOf(against);
  const bool meets_lots = LotsOnSide(side) > 0;
  const auto told = told_.find(side);
  if (told != told_.end() && told->second.button == &button) {
    if (told->second.since.IsRunning(kLeftAlone)) return true;
    if (!told->second.has_lapsed && told->second.since.IsRunning(kRemembered)) return false;
  }
  const bool is_again = last_.button == &button && SideOf(last_.against) == side;
  if (is_again && IsStillForClosing()) return true;
  if (opening.has_turned) return true;
  if (meets_lots) {
    const bool names_them = opening.kind == PressKind::kLock && Lots(against).held > 0 &&
                            !HasJustBegun(brought_, side, TimeToSee::kLength);
    // The first order of two presses may not have been reported yet.
    const bool has_locked = last_.since.IsRunning(kLeftAlone) || IsBeingOpened(side);
    return !opening.knows_lots && (!names_them || (is_again && has_locked));
  }
  const bool has_gone = IsTaken(against) || HasJustBegun(gone_, side, TimeToSee::kLength);
  return has_gone && (is_again || opening.kind != PressKind::kOpen);
}

bool JustClosed::IsBeingOpened(const PositionKey& against) const {
  const TradeAccount& account = *session_.account();
  const auto opens = [&](const CVexaOrderField& order) {
    return order.offset == OffsetFlag::kOpen && IsOrderWorking(order) &&
           PositionKey{order.instrument_id, SideClosedBy(order.direction)} == against;
  };
  return account.orders().AwaitsAnswer(against.instrument_id) ||
         std::ranges::any_of(account.book().orders(), opens);
}

bool JustClosed::IsStillForClosing() const {
  switch (last_.deed) {
    case Deed::kClosed:
      return last_.since.IsRunning(kJust);
    case Deed::kTurned:
      return last_.since.IsRunning(kLeftAlone);
    case Deed::kFoundFrozen:
      // It waits for the lots to go.
      return last_.since.IsRunning(kJust) || HasJustBegun(gone_, SideOf(last_.against), kJust);
    case Deed::kOpened:
      return false;
  }
  return false;
}

std::optional<PositionKey> JustClosed::StillCloses(const QObject& button) const {
  const bool has_closed = last_.deed == Deed::kClosed || last_.deed == Deed::kTurned;
  const bool does = last_.button == &button && has_closed;
  return does && last_.since.IsRunning(kLeftAlone) ? std::optional(last_.against) : std::nullopt;
}

bool JustClosed::IsTaken(const PositionKey& position) const {
  return HasJustBegun(taken_, SideOf(position), kJust);
}

void JustClosed::OnPressed(const QObject& button, const PositionKey& against, Deed deed) {
  last_ = {&button, against, deed};
  last_.since.Begin();
  if (deed == Deed::kOpened) taken_.erase(SideOf(against));
}

void JustClosed::OnTold(const QObject& button, const PositionKey& against) {
  Told& told = told_[SideOf(against)];
  told = {&button};
  told.since.Begin();
}

void JustClosed::OnNewChoice() {
  told_.clear();
  last_ = {};
}

bool JustClosed::IsByHand(const PositionKey& side, bool closes) const {
  const TradeAccount& account = *session_.account();
  for (const Trade_Lite& fill : account.book().fills() | std::views::reverse) {
    if (IsClosing(fill.offset) == closes && SideOf(PositionKey::AffectedBy(fill)) == side) {
      return account.orders().IsByHand(fill.order_number);
    }
  }
  return false;
}

void JustClosed::Follow(const PositionKey& side) {
  const int held = LotsOnSide(side);
  const int before = std::exchange(held_[side], held);
  if (before == 0 && held > 0) {
    if (!IsByHand(side, false)) brought_[side].Begin();
    told_[side].has_lapsed = true;
  }
  if (held >= before) return;
  gone_[side].Begin();
  if (!IsByHand(side, true)) taken_[side].Begin();
}

void JustClosed::OnListReplaced(TradeList) {
  for (const InvestorPosition_Lite& position : session_.account()->book().positions()) {
    Follow(SideOf(position.key()));
  }
  for (const PositionKey& side : held_ | std::views::keys) Follow(side);
}

void JustClosed::OnSessionClosed(const QString&) {
  held_.clear();
  brought_.clear();
  gone_.clear();
  taken_.clear();
  OnNewChoice();
}

}  // namespace vexa
