// What the ticket changes by itself after orders and fills. It waits until the user has left the
// buttons alone for a second, so that quick presses of one all mean the same.
#include <QGuiApplication>

#include "tradewindow/entry/entry_ticket.h"

namespace vexa {
namespace {

constexpr std::chrono::seconds kLeftAlone{1};
constexpr std::chrono::milliseconds kTicketLook{50};

}  // namespace

void EntryTicket::OnPressed() {
  pressed_.Begin();
  clock_.start(kTicketLook);
}

void EntryTicket::OnClock() {
  const TradeAccount* account = session_.account();
  const bool awaits_answer = account && account->orders().AwaitsAnswer(code_);
  const bool is_pressed = QGuiApplication::mouseButtons() != Qt::NoButton;
  if (pressed_.IsRunning(kLeftAlone) || awaits_answer || is_pressed) return;
  clock_.stop();
  TakeUpChanges();
}

void EntryTicket::TakeUpChanges() {
  if (std::exchange(price_is_spent_, false) && session_.settings().reset_to_now) ShowKindName();
  std::erase_if(says_first_, [](const auto& turned) { return turned.second; });
  const bool is_rows = to_close_ || hedge_is_rows_;
  const auto is_of_row = [this](const PositionKey& position) {
    return to_close_ ? position == *to_close_ : position.hedge == hedge_;
  };
  if (is_rows && HasGone(is_of_row)) EndRowsChoice();
  const bool turns = IsClosing(OffsetOfMode()) && session_.settings().reset_to_open;
  if (turns && HasGone([](const PositionKey&) { return true; })) TurnToOpening();
}

bool EntryTicket::HasGone(const std::function<bool(const PositionKey&)>& picks) const {
  const auto is_held = [&](const PositionKey& one) { return picks(one) && FindPosition(one); };
  return std::ranges::any_of(held_, picks) && std::ranges::none_of(held_, is_held);
}

void EntryTicket::EndRowsChoice() {
  to_close_.reset();
  const HedgeFlag before = hedge_;
  EndHedgeOfRow();
  if (hedge_ != before) changed_.Begin();
  if (!volume_is_users_) ApplyDefaultOrderVolume();
  OfferAllButtons();
}

// The user may not have noticed, however late his next press is.
void EntryTicket::TurnToOpening() {
  const std::set<PositionKey> gone = held_;
  SetMode(EntryMode::kOpen);
  for (const PositionKey& one : gone) says_first_[ClosingDirection(one.direction)] = false;
  changed_.Begin();
}

void EntryTicket::FollowAnew() {
  held_.clear();
  FollowPositions();
}

void EntryTicket::FollowPositions() {
  const TradeAccount* account = session_.account();
  if (!account) return;
  for (const InvestorPosition_Lite& position : account->book().positions()) {
    if (SameContract(position.instrument_id, code_)) held_.insert(position);
  }
  if (!clock_.isActive()) clock_.start(kTicketLook);
}

void EntryTicket::OnPositionChanged(const PositionKey& position, RowChange) {
  if (SameContract(position.instrument_id, code_)) FollowPositions();
}

void EntryTicket::OnListReplaced(TradeList list) {
  if (list == TradeList::kPositions) FollowPositions();
}

// The ticket stays as it is.
void EntryTicket::OnOrderRefused(GbkView code, OffsetFlag) {
  if (SameContract(code_, code)) price_is_spent_ = false;
}

}  // namespace vexa
