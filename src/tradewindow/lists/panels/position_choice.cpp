#include "tradewindow/lists/panels/position_choice.h"

#include "platform/os/format.h"
#include "tradewindow/lists/panels/list_panel.h"

namespace vexa {
namespace {

constexpr std::chrono::seconds kAgain{1};

}  // namespace

PositionChoice::Positions PositionChoice::TradedOf(Positions positions) const {
  std::erase_if(positions, [this](const PositionKey& one) { return one.instrument_id != traded_; });
  return positions;
}

void PositionChoice::OnRowChosen(const PositionKey& position) {
  traded_ = position.instrument_id;
  is_chosen_ = true;
  changed_ = {};
  presses_ = {.row = position, .has_traded = true};
}

void PositionChoice::OnContractKept(const ContractCode& code) {
  if (!presses_.row.instrument_id.empty()) traded_ = code;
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
  // Chosen anew, it is still the one where he may mean lots that have gone.
  const bool has_traded = code == Meant() && presses_.has_traded;
  traded_ = code;
  presses_ = {.has_traded = has_traded || !Traded().empty()};
  SelectTraded();
  if (selected_ != before) changed_.Begin();
}

// What the user has chosen himself stays selected while his contract has no position.
void PositionChoice::SelectTraded() {
  const Positions traded = Traded();
  if (traded.empty() && is_chosen_) return;
  const Positions chosen = is_chosen_ ? TradedOf(selected_) : Positions();
  selected_ = traded.size() == 1 ? traded : chosen;
  is_chosen_ = !chosen.empty();
}

bool PositionChoice::OnPositionsChanged(const Positions& held, bool closes_row) {
  const Positions before = selected_;
  const bool held_traded = !Traded().empty();
  const Positions held_before = std::exchange(held_, held);
  if (!Traded().empty()) OnTraded(traded_);
  const auto is_held = [&](const PositionKey& one) { return std::ranges::count(held, one) > 0; };
  const Positions& turned = presses_.turned;
  const bool has_gone = std::ranges::count(held_before, presses_.row) > 0 && !is_held(presses_.row);
  if (has_gone && !HaveContractOfRow(before) && turned.empty() && !closes_row) {
    presses_.has_lost_row = true;
    presses_.named = ContractCode();
  }
  if (before.empty() && !turned.empty() && std::ranges::all_of(turned, is_held)) {
    selected_ = std::exchange(presses_.turned, {});
  } else if (Meant() == traded_ &&
             (!held_traded ||
              (before.empty() ? has_gone || !presses_.last.empty() : !is_chosen_))) {
    // Also what he has left of it himself. Between two of them the program chooses none.
    SelectTraded();
  }
  const bool selects_others = selected_ != before;
  if (selects_others && has_gone) {
    presses_.last_at.Begin();
    presses_.told_at.Begin();
  }
  if (!held_before.empty() && (before.empty() || selects_others)) changed_.Begin();
  presses_.is_taken_over |=
      selects_others && !selected_.empty() && std::ranges::any_of(before, is_held);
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

QString PositionChoice::OnPressed(const Positions& chosen, QuickAction action) {
  const QString name = QuickActionName(action);
  if (chosen.empty()) {
    OnHeldBack();
    return selected_.empty() && held_.size() > 1
               ? Format("请先选中需要%s的合约。按住 Ctrl 键可进行多选。", name)
               : "持仓有变，操作未执行";
  }
  if (TakePress(chosen, action)) return {};
  const PositionKey& next = chosen.front();
  presses_.named = next.instrument_id;
  const bool is_other_side = next.instrument_id == Meant();
  return WhyNot(next) + Format("稍停再按将%s %s", name,
                               is_other_side ? PositionName(next) : next.instrument_id.ToQString());
}

bool PositionChoice::HaveContractOfRow(const Positions& positions) const {
  const ContractCode& code = presses_.row.instrument_id;
  return std::ranges::count(positions, code, &PositionKey::instrument_id) > 0;
}

bool PositionChoice::HasLostRow(const PositionKey& chosen) const {
  return presses_.has_lost_row && chosen != presses_.row && chosen.instrument_id == Meant();
}

QString PositionChoice::WhyNot(const PositionKey& chosen) const {
  if (HasLostRow(chosen)) return PositionName(presses_.row) + "已平，";
  const bool is_elsewhere = held_.size() == 1 && chosen.instrument_id != Meant();
  return presses_.has_traded && is_elsewhere ? Meant().ToQString() + " 没有持仓，" : QString();
}

// Who presses again within a second means what he has pressed for. Nor does he mean the next
// position while he goes on pressing, unless he now closes what he has turned or locked.
bool PositionChoice::TakePress(const Positions& chosen, QuickAction action) {
  const bool closes_anew = OnlyCloses(action) && !OnlyCloses(presses_.action);
  const bool is_again = (closes_anew ? presses_.told_at : presses_.last_at).IsRunning(kAgain);
  const bool is_named =
      WhyNot(chosen.front()).isEmpty() || chosen.front().instrument_id == presses_.named;
  const bool is_meant = is_again ? std::ranges::includes(presses_.last, chosen) : is_named;
  presses_.last_at.Begin();
  if (is_meant || !is_named) presses_.told_at.Begin();
  if (!is_meant) return false;
  presses_.last = chosen;
  presses_.action = action;
  return true;
}

void PositionChoice::OnActed(const Positions& chosen, QuickAction action) {
  // Other rows that were marked with it say nothing of its other side.
  if (HaveContractOfRow(chosen)) presses_.has_lost_row = false;
  presses_.turned = action == QuickAction::kReverse ? chosen : Positions();
  for (PositionKey& side : presses_.turned) {
    side.direction = SideClosedBy(OpeningDirection(side.direction));
  }
}

}  // namespace vexa
