#include "orderentry/rules/panel_aim.h"

#include <ranges>

#include "orderentry/rules/press_texts.h"
#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {
namespace {

constexpr std::chrono::seconds kLeftAlone{1};
constexpr std::chrono::seconds kJust{3};
constexpr std::chrono::seconds kRemembered{10};

constexpr PositionDirection kSides[] = {PositionDirection::kLong, PositionDirection::kShort};

}  // namespace

void PanelAim::OnContract(bool is_new) {
  if (is_new) OnPointedAt({});
  Forget(Standing::kOpens);
  marked_.reset();
  OnVolume();
}

void PanelAim::OnVolume() {
  const TradeAccount* account = lots_.session().account();
  fills_before_volume_ = account ? account->book().fills().size() : 0;
}

void PanelAim::OnOffset(bool closes) {
  OnDefaults();
  presses_.clear();
  closes_ = closes;
  StandAt(closes ? Standing::kCloses : Standing::kOpens);
}

void PanelAim::OnFilledIn(const PositionKey& position) {
  OnMarked(position);
  filled_in_ = marked_ = position;
  hedge_ends_ = true;
}

void PanelAim::OnPointedAt(const PositionKey& position) {
  hedge_ends_ = lots_.Of(position).held > 0;
  std::erase_if(presses_, [](const auto& press) { return press.second.deed == Deed::kTold; });
  if (Stands(position, Standing::kOpens)) standings_.erase(LotWatch::SideOf(position));
}

void PanelAim::OnMarked(const PositionKey& position) {
  marked_.reset();
  if (!closes_either_) return;
  marked_ = position;
  // The next press is for that, however quick.
  std::erase_if(presses_, [](const auto& press) { return press.second.deed == Deed::kClosed; });
}

PanelAim::Turn PanelAim::OnLots(HedgeFlag hedge, bool is_at_closing) {
  std::erase_if(standings_, [this](const auto& one) {
    return one.second == Standing::kOpens && lots_.OnSide(one.first) == 0;
  });
  if (is_at_closing) StandAt(Standing::kCloses);
  const auto has_none = [&](auto side) { return lots_.Of({code_, side, hedge}).held == 0; };
  const bool ends = hedge_ends_ && hedge != HedgeFlag::kSpeculation;
  const bool has_gone =
      filled_in_ ? lots_.Of(*filled_in_).held == 0 : ends && std::ranges::all_of(kSides, has_none);
  const bool has_lots = std::ranges::any_of(kSides, [this](auto side) { return IsHeld(side); });
  const bool is_done = marked_ && lots_.Of(*marked_).held == 0 && lots_.AreClosedAtOnce(*marked_);
  // Where one button closes both sides, what comes after them is another matter.
  if (is_done || (closes_either_ && !has_lots)) marked_.reset();

  const bool stays = has_lots || !lots_.session().settings().reset_to_open;
  const std::optional<PositionKey> next = NextToClose();
  if (has_gone && (is_at_closing ? stays : next.has_value())) {
    filled_in_ = next;
    return Turn::kNextLots;
  }
  auto standings = standings_ | std::views::values;
  if (has_gone || (!stays && std::ranges::count(standings, Standing::kCloses) > 0)) {
    std::ranges::replace(standings, Standing::kCloses, Standing::kTurned);
    return Turn::kOpening;
  }
  // A 反手 has nothing for a moment.
  const bool is_reversed = std::ranges::any_of(kSides, [this](auto side) {
    return IsHeld(side) && Stands({code_, SideClosedBy(OpeningDirection(side))}, Standing::kTurned);
  });
  if (is_at_closing || !is_reversed) return Turn::kNone;
  StandAt(Standing::kCloses);
  return Turn::kClosing;
}

void PanelAim::OnInputsReset() {
  filled_in_.reset();
  Forget(Standing::kCloses);
}

void PanelAim::OnDefaults() {
  filled_in_.reset();
  marked_.reset();
  closes_ = false;
  standings_.clear();
}

void PanelAim::OnPressed(const QObject& button, const PanelOrder& order, const PressPlan& plan) {
  const PositionKey against = PositionMetBy(order.ticket);
  if (plan.says_first) return NotePress(button, against, Deed::kTold);
  if (plan.closes + plan.opens == 0 && lots_.Of(against).held == 0) return;
  TakeLost();
  using enum Deed;
  NotePress(button, against, plan.opens == 0 ? kClosed : plan.closes > 0 ? kTurned : kOpened);
  if (plan.closes > 0) lots_.OnCloseSent(panel_, against);
  if (plan.opens == 0) return;
  filled_in_.reset();
  hedge_ends_ = false;
  Forget(Standing::kTurned);
  const PositionKey side = LotWatch::SideOf(against);
  if (lots_.OnSide(side) > plan.closes) standings_[side] = Standing::kOpens;
  // It locks once.
  if (order.press == PressKind::kLock) standings_.erase(side);
}

bool PanelAim::ResumeClosing(bool stays) {
  if (!closes_ && !stays) return false;
  StandAt(Standing::kCloses);
  return std::ranges::any_of(kSides, [this](auto side) { return IsHeld(side); });
}

PressPlan PanelAim::PlanOf(const QObject& button, const PanelOrder& order) const {
  const PositionKey against = PositionMetBy(order.ticket);
  const int volume = order.ticket.volume;
  const int most = lots_.MostSince(against, fills_before_volume_);
  if (order.asks_if_short && volume > most) return {volume};
  PressPlan plan = PlanPress(order.press, volume, lots_.Of(against), most,
                             SaysFirst(button, against, order.press));
  const bool is_known = order.press == PressKind::kLock || Stands(against, Standing::kOpens);
  if (plan.closes == 0 && plan.opens > 0 && !is_known) {
    plan.held_against = lots_.OnSide(against);
    plan.has_lost_lots = Stands(against, Standing::kTurned) ||
                         (lots_.HaveJustGone(against, kJust) && !lots_.AreClosedByHand(against));
  }
  plan.is_short = order.press == PressKind::kClose && volume > most;
  return plan;
}

QString PanelAim::OpensNextText(const PanelOrder& order) const {
  const PositionKey against = PositionMetBy(order.ticket);
  const int held = lots_.OnSide(against);
  if (held == 0) return kOpensNextText;
  return Format("%s，稍停再按将开仓%s", HeldText(against.direction, held),
                TradeDirectionName(order.ticket.direction));
}

bool PanelAim::SaysFirst(const QObject& button, const PositionKey& against, PressKind kind) const {
  const PositionKey side = LotWatch::SideOf(against);
  const auto found = presses_.find(side);
  const bool is_again = found != presses_.end() && found->second.button == &button;
  const Press last = is_again ? found->second : Press();
  if (last.deed != Deed::kOpened && last.since.IsRunning(kLeftAlone)) return true;
  // A question will say what the press opens.
  if (!lots_.session().settings().express_order) return false;
  const bool have_come_since = lots_.Arrivals(side) != last.arrivals;
  const bool is_told = last.deed == Deed::kTold && last.since.IsRunning(kRemembered);
  if (is_told && !have_come_since) return false;
  if (Stands(side, Standing::kTurned)) return true;
  if (lots_.OnSide(side) > 0) {
    // 锁仓 names them, and locks once.
    const bool names_them = kind == PressKind::kLock && lots_.Of(against).held > 0 &&
                            !(is_again && lots_.AreBeingLocked(side));
    return !Stands(side, Standing::kOpens) && !names_them;
  }
  // Who presses a button that also closes may have come too late for it.
  const bool knows =
      OnlyOpens(kind) ? lots_.AreClosedByHand(side) : lots_.AreClosedBy(panel_, side);
  const std::chrono::milliseconds time_to_see =
      knows && last.deed != Deed::kClosed ? TimeToSee::kLength : kJust;
  return lots_.HaveJustGone(side, time_to_see) && (is_again || kind != PressKind::kOpen);
}

std::optional<PositionKey> PanelAim::StillCloses(const QObject& button) const {
  for (const Press& press : presses_ | std::views::values) {
    const bool has_closed = press.button == &button && press.deed == Deed::kClosed;
    if (has_closed && press.since.IsRunning(kLeftAlone)) return press.against;
  }
  return std::nullopt;
}

// Quick presses are still for what the first one has closed, and the next one, unless it asks, for
// lots that have gone without the user.
bool PanelAim::TakePress(const QObject& button, const PanelOrder& order) {
  if (OnlyOpens(order.press)) return true;
  const PositionKey against = PositionMetBy(order.ticket);
  const std::optional<PositionKey> lost = TakeLost();
  const bool means_lost = lost && lots_.session().settings().express_order;
  const std::optional<PositionKey> meant = means_lost ? lost : StillCloses(button);
  if (!meant || !SameContract(meant->instrument_id, code_)) return true;
  if (meant->direction != against.direction && !closes_either_) return true;
  NotePress(button, *meant, Deed::kClosed);
  return *meant == against;
}

std::optional<PositionKey> PanelAim::TakeLost() {
  if (!marked_ || lots_.Of(*marked_).held > 0) return std::nullopt;
  return std::exchange(marked_, std::nullopt);
}

// Which of two is for the user to say.
std::optional<PositionKey> PanelAim::NextToClose() const {
  const auto is_held = [this](auto side) { return lots_.Of({code_, side}).held > 0; };
  if (!closes_either_ || std::ranges::count_if(kSides, is_held) != 1) return std::nullopt;
  return PositionKey{code_, *std::ranges::find_if(kSides, is_held)};
}

bool PanelAim::Stands(const PositionKey& position, Standing standing) const {
  const auto found = standings_.find(LotWatch::SideOf(position));
  return found != standings_.end() && found->second == standing;
}

void PanelAim::StandAt(Standing standing) {
  for (const PositionDirection side : kSides) {
    if (IsHeld(side)) standings_[{code_, side}] = standing;
  }
}

void PanelAim::Forget(Standing standing) {
  std::erase_if(standings_, [standing](const auto& one) { return one.second == standing; });
}

void PanelAim::NotePress(const QObject& button, const PositionKey& against, Deed deed) {
  if (deed != Deed::kTold) presses_.clear();
  Press& press = presses_[LotWatch::SideOf(against)];
  press = {&button, against, deed, lots_.Arrivals(against)};
  press.since.Begin();
  if (deed == Deed::kOpened) lots_.OnNoticed(against);
}

}  // namespace vexa
