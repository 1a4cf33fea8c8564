#include "tradewindow/lists/panels/position_choice.h"

#include "platform/os/format.h"
#include "tradewindow/lists/panels/list_panel.h"

namespace vexa {

PositionChoice::Positions PositionChoice::TradedOf(Positions positions) const {
  std::erase_if(positions, [this](const PositionKey& one) { return one.instrument_id != traded_; });
  return positions;
}

void PositionChoice::OnRowChosen(const PositionKey& position) {
  traded_ = position.instrument_id;
  is_chosen_ = true;
  changed_ = {};
  presses_ = {.row = traded_, .has_traded = true};
}

void PositionChoice::OnContractKept(const ContractCode& code) {
  if (!presses_.row.empty()) traded_ = code;
}

bool PositionChoice::OnContractShown(const ContractCode& code) {
  if (code == traded_) return false;
  TurnTo(code);
  return true;
}

bool PositionChoice::OnContractMeant(const ContractCode& code) {
  // A click below the rows selects none.
  const bool is_left = code != Meant() || selected_.empty();
  if (code != traded_ || !is_left || !TradedOf(selected_).empty()) return false;
  TurnTo(code);
  return true;
}

void PositionChoice::TurnTo(const ContractCode& code) {
  const Positions before = selected_;
  traded_ = code;
  presses_ = {.has_traded = !Traded().empty()};
  SelectTraded();
  if (selected_ != before) changed_.Begin();
}

// What the user has chosen himself stays selected while his contract has no position.
void PositionChoice::SelectTraded() {
  const Positions traded = Traded();
  if (traded.empty() && is_chosen_) return;
  selected_ = traded.size() == 1 ? traded : TradedOf(selected_);
  is_chosen_ = false;
}

bool PositionChoice::OnPositionsChanged(const Positions& held) {
  const Positions before = selected_;
  const bool held_traded = !Traded().empty();
  const bool held_some = !std::exchange(held_, held).empty();
  if (!Traded().empty()) OnTraded(traded_);
  const auto is_held = [&](const PositionKey& one) { return std::ranges::count(held, one) > 0; };
  const Positions& turned = presses_.turned;
  if (before.empty() && !turned.empty() && std::ranges::all_of(turned, is_held)) {
    selected_ = std::exchange(presses_.turned, {});
    presses_.turned_at.Begin();
  } else if (Meant() == traded_ && (!held_traded || (before.empty() && !presses_.last.empty()))) {
    // Also what he has left of it himself.
    SelectTraded();
  }
  const bool selects_others = selected_ != before;
  if (held_some && (before.empty() || selects_others)) changed_.Begin();
  if (selects_others) presses_.has_locked = false;
  presses_.is_taken_over |= selects_others && std::ranges::any_of(before, is_held);
  return selects_others;
}

// Whatever a note has named before that.
void PositionChoice::OnTraded(const ContractCode& code) {
  if (code != traded_) return;
  presses_.has_traded = true;
  presses_.named = ContractCode();
}

LotCounts PositionChoice::Offered(const TradeBook& book) const {
  const bool is_clear = !changed_.IsRunning() && (!selected_.empty() || held_.size() == 1);
  LotCounts lots;
  for (const PositionKey& one : selected_.empty() ? held_ : selected_) {
    const InvestorPosition_Lite* position = book.FindPosition(one);
    if (position) lots[one] = is_clear ? position->volume : 0;
  }
  return lots;
}

QString PositionChoice::DoubtAbout(const Positions& chosen, QuickAction action) {
  const QString name = QuickActionName(action);
  if (chosen.empty()) {
    return selected_.empty() && held_.size() > 1
               ? Format("请先选中需要%s的合约。按住 Ctrl 键可进行多选。", name)
               : "持仓有变，操作未执行";
  }
  if (action == QuickAction::kLock && presses_.has_locked) {
    return "锁仓已发出，再次锁仓请先重新选中持仓";
  }
  if (TakePress(chosen, action)) return {};
  presses_.named = chosen.front().instrument_id;
  const QString next = Format("稍停再按将%s %s", name, presses_.named.ToQString());
  return IsElsewhere() ? Format("%s 没有持仓，%s", Meant().ToQString(), next) : next;
}

bool PositionChoice::IsElsewhere() const {
  return presses_.has_traded && held_.size() == 1 && held_.front().instrument_id != Meant();
}

// Who presses again within a second means what he has pressed for. Nor does he mean the next
// position while he only goes on with that button.
bool PositionChoice::TakePress(const Positions& chosen, QuickAction action) {
  constexpr std::chrono::seconds kAgain{1};
  const bool turns_back = action == QuickAction::kReverse && presses_.turned_at.IsRunning(kAgain);
  const bool is_again = presses_.last_at.IsRunning(kAgain) || turns_back;
  const bool is_named = !IsElsewhere() || chosen.front().instrument_id == presses_.named;
  const bool is_meant = is_again ? std::ranges::includes(presses_.last, chosen) : is_named;
  if (is_meant) presses_.last = chosen;
  if (is_meant || !is_named || action == presses_.action) {
    presses_.action = action;
    presses_.last_at.Begin();
  }
  return is_meant;
}

void PositionChoice::OnActed(const Positions& chosen, QuickAction action) {
  presses_.has_locked |= action == QuickAction::kLock;
  presses_.turned = action == QuickAction::kReverse ? chosen : Positions();
  for (PositionKey& side : presses_.turned) {
    side.direction = SideClosedBy(OpeningDirection(side.direction));
  }
}

}  // namespace vexa
