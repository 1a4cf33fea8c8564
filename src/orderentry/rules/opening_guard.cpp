#include "orderentry/rules/opening_guard.h"

#include <ranges>

namespace vexa {
namespace {

constexpr std::chrono::seconds kLeftAlone{1};
constexpr std::chrono::seconds kJust{3};
constexpr std::chrono::seconds kRemembered{10};

}  // namespace

bool OpeningGuard::SaysFirst(const QObject& button, const PositionKey& against,
                             const Opening& opening) const {
  const PositionKey side = LotWatch::SideOf(against);
  const auto found = presses_.find(side);
  const bool is_again = found != presses_.end() && found->second.button == &button;
  const Press last = is_again ? found->second : Press();
  if (last.deed != Deed::kOpened && last.since.IsRunning(kLeftAlone)) return true;
  if (opening.is_asked) return false;
  const bool have_come_since = lots_.Arrivals(side) != last.arrivals;
  const bool is_told = last.deed == Deed::kTold && last.since.IsRunning(kRemembered);
  if (is_told && !have_come_since) return false;
  if (opening.has_turned) return true;
  if (lots_.OnSide(side) > 0) {
    // 锁仓 names them, and locks once.
    const bool names_them = opening.kind == PressKind::kLock && lots_.Of(against).held > 0 &&
                            !(is_again && lots_.AreBeingLocked(side));
    return !opening.knows_lots && !names_them;
  }
  // Who presses a button that also closes may have come too late for it.
  const bool knows =
      OnlyOpens(opening.kind) ? lots_.AreClosedByHand(side) : lots_.AreClosedBy(panel_, side);
  const std::chrono::milliseconds time_to_see =
      knows && last.deed != Deed::kClosed ? TimeToSee::kLength : kJust;
  return lots_.HaveJustGone(side, time_to_see) && (is_again || opening.kind != PressKind::kOpen);
}

std::optional<PositionKey> OpeningGuard::StillCloses(const QObject& button) const {
  for (const Press& press : presses_ | std::views::values) {
    const bool has_closed = press.button == &button && press.deed == Deed::kClosed;
    if (has_closed && press.since.IsRunning(kLeftAlone)) return press.against;
  }
  return std::nullopt;
}

void OpeningGuard::OnPressed(const QObject& button, const PositionKey& against, Deed deed) {
  if (deed != Deed::kTold) presses_.clear();
  Press& press = presses_[LotWatch::SideOf(against)];
  press = {&button, against, deed, lots_.Arrivals(against)};
  press.since.Begin();
  if (deed == Deed::kOpened) lots_.OnNoticed(against);
}

}  // namespace vexa
