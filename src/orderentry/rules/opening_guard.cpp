#include "orderentry/rules/opening_guard.h"

namespace vexa {
namespace {

constexpr std::chrono::seconds kJust{3};
constexpr std::chrono::seconds kLeftAlone{1};
constexpr std::chrono::seconds kRemembered{10};

}  // namespace

bool OpeningGuard::SaysFirst(const QObject& button, const PositionKey& against,
                             const Opening& opening) const {
  const PositionKey side = LotWatch::SideOf(against);
  const auto told = told_.find(side);
  if (told != told_.end() && told->second.button == &button) {
    const bool have_come_since = lots_.Arrivals(side) != told->second.arrivals;
    if (told->second.since.IsRunning(kLeftAlone)) return true;
    if (!have_come_since && told->second.since.IsRunning(kRemembered)) return false;
  }
  const bool is_again = last_.button == &button && LotWatch::SideOf(last_.against) == side;
  if (is_again && IsStillForClosing()) return true;
  if (opening.has_turned) return true;
  if (lots_.OnSide(side) > 0) {
    const bool names_them =
        opening.kind == PressKind::kLock && lots_.Of(against).held > 0 && !lots_.AreBrought(side);
    return !opening.knows_lots && (!names_them || (is_again && lots_.AreBeingLocked(side)));
  }
  const bool has_gone = lots_.AreTaken(side) || lots_.HaveJustGone(side, TimeToSee::kLength);
  return has_gone && (is_again || opening.kind != PressKind::kOpen);
}

bool OpeningGuard::IsStillForClosing() const {
  switch (last_.deed) {
    case Deed::kClosed:
      return last_.since.IsRunning(kJust);
    case Deed::kTurned:
      return last_.since.IsRunning(kLeftAlone);
    case Deed::kFoundFrozen:
      // It waits for the lots to go.
      return last_.since.IsRunning(kJust) || lots_.HaveJustGone(last_.against, kJust);
    case Deed::kOpened:
      return false;
  }
  return false;
}

std::optional<PositionKey> OpeningGuard::StillCloses(const QObject& button) const {
  const bool has_closed = last_.deed == Deed::kClosed || last_.deed == Deed::kTurned;
  const bool does = last_.button == &button && has_closed;
  return does && last_.since.IsRunning(kLeftAlone) ? std::optional(last_.against) : std::nullopt;
}

void OpeningGuard::OnPressed(const QObject& button, const PositionKey& against, Deed deed) {
  last_ = {&button, against, deed};
  last_.since.Begin();
  if (deed == Deed::kOpened) lots_.OnNoticed(against);
}

void OpeningGuard::OnTold(const QObject& button, const PositionKey& against) {
  Told& told = told_[LotWatch::SideOf(against)];
  told = {&button, lots_.Arrivals(against)};
  told.since.Begin();
}

void OpeningGuard::OnNewChoice() {
  told_.clear();
  last_ = {};
}

}  // namespace vexa
