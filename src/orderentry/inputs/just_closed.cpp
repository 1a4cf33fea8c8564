#include "orderentry/inputs/just_closed.h"

namespace vexa {
namespace {

constexpr std::chrono::seconds kJust{3};
constexpr std::chrono::seconds kLeftAlone{1};

}  // namespace

LotsHeld JustClosed::Lots(const PositionKey& position) const {
  const TradeAccount* account = session_.account();
  const InvestorPosition_Lite* held = account ? account->book().FindPosition(position) : nullptr;
  if (!held) return {};
  return {held->volume, held->ClosableVolume(), held->closing_volume > 0};
}

bool JustClosed::SaysFirst(const QObject& button, const PositionKey& against, int volume,
                           bool has_turned) const {
  const bool is_pressed_again = last_.button == &button && last_.against == against;
  const auto found = known_.find(against);
  const Known known = found == known_.end() ? Known() : found->second;
  const bool has_gone = known.gone.IsRunning(kJust);
  if (!is_pressed_again) return has_turned || (has_gone && known.by_others);
  if (known.is_news && (has_gone || has_turned)) return true;
  switch (last_.deed) {
    case Deed::kSaidSo:
      return last_.since.IsRunning(kLeftAlone);
    case Deed::kOpened:
      return false;
    case Deed::kClosed:
      // Of the same volume once more, only the last part was left.
      if (volume == last_.volume && Lots(against).closable > 0) return true;
      break;
    case Deed::kFoundFrozen:
      break;
  }
  return has_turned || last_.since.IsRunning(kJust);
}

std::optional<PositionKey> JustClosed::StillCloses(const QObject& button) const {
  const bool does = last_.button == &button && last_.deed == Deed::kClosed;
  return does && last_.since.IsRunning(kLeftAlone) ? std::optional(last_.against) : std::nullopt;
}

bool JustClosed::IsTaken(const PositionKey& position) const {
  const auto known = known_.find(position);
  return known != known_.end() && known->second.by_others;
}

void JustClosed::OnPressed(const QObject& button, const PositionKey& against, int volume, Deed deed,
                           int closed) {
  last_ = {&button, against, volume, deed};
  last_.since.Begin();
  Known& known = known_[against];
  known.is_news = false;
  if (closed == 0) return;
  known.sent = (known.sent_at.IsRunning(kJust) ? known.sent : 0) + closed;
  known.sent_at.Begin();
}

void JustClosed::Follow(const PositionKey& position) {
  Known& known = known_[position];
  const int before = std::exchange(known.held, Lots(position).held);
  const int gone = before - known.held;
  if (gone <= 0) return;
  known.by_others = !known.sent_at.IsRunning(kJust) || known.sent < gone;
  known.sent = std::max(known.sent - gone, 0);
  known.gone.Begin();
  known.is_news = true;
}

void JustClosed::OnListReplaced(TradeList) {
  for (const InvestorPosition_Lite& position : session_.account()->book().positions()) {
    Follow(position);
  }
  for (const auto& [position, known] : known_) Follow(position);
}

void JustClosed::OnSessionClosed(const QString&) {
  known_.clear();
  last_ = {};
}

}  // namespace vexa
