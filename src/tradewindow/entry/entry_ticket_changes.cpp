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
  if (account) TakeUpChanges();
}

void EntryTicket::TakeUpChanges() {
  if (std::exchange(price_is_spent_, false) && session_.settings().reset_to_now) ShowKindName();
  const bool closes = IsClosing(OffsetOfMode());
  const auto turn = aim_.OnLots(hedge_is_rows_ ? hedge_ : HedgeFlag::kSpeculation, closes);
  // Lots on the other side may be what the user has opened since with the bar.
  if (turn == PanelAim::Turn::kNone || turn == PanelAim::Turn::kClosing) return;
  const HedgeFlag before = hedge_;
  EndHedgeOfRow();
  if (hedge_ != before) changed_.Begin();
  if (turn == PanelAim::Turn::kOpening && closes) {
    TurnTo(EntryMode::kOpen);
    mode_turned_.Begin();
  }
  if (!volume_is_users_) ApplyDefaultOrderVolume();
  OfferAllButtons();
}

void EntryTicket::FollowLots() {
  if (!clock_.isActive()) clock_.start(kTicketLook);
}

// The ticket stays as it is.
void EntryTicket::OnOrderRefused(GbkView code, OffsetFlag) {
  if (SameContract(code_, code)) price_is_spent_ = false;
}

}  // namespace vexa
