// How he closes, turns and locks at once what the list of positions shows as chosen. The list is
// short, and he also chooses contracts elsewhere.
#include <QAbstractButton>

#include "journey/faults/hasty_trader.h"
#include "orderentry/inputs/contract_box.h"
#include "platform/os/format.h"
#include "support/shell/trade_user.h"
#include "support/tradewindow/list_user.h"
#include "ui/window/keyboard.h"

namespace vexa {
namespace {

constexpr int kLotsBoughtBack = 3;
constexpr char kNeverHeld[] = "SR605";

constexpr std::pair<const char*, ShownOrder::Deed> kQuickButtons[] = {
    {"XPButton22", ShownOrder::Deed::kCloses},
    {"XPButton23", ShownOrder::Deed::kReverses},
    {"XPButton24", ShownOrder::Deed::kLocks}};

ShownOrder ReadRow(const TradeListView& positions, int row) {
  const QStringList shown = ListedRows(positions, {"合约", "方向", "持仓", "可用"})[row].split('|');
  return {.contract = shown[0],
          .side = shown[1].contains(u'买') ? TradeDirection::kSell : TradeDirection::kBuy,
          .held = shown[2].toInt(),
          .closable = shown[3].toInt()};
}

}  // namespace

TradeListView& HastyTrader::Positions() {
  return *terminal_.frame().findChild<TradeListView*>("XPListView3");
}

void HastyTrader::PlanQuickClicks() {
  TradeListView* positions = &Positions();
  if (!positions->isVisible()) {
    return Plan("back to the lists", [this] { ChooseTradePage(terminal_, TradePage::kTrade); });
  }
  if (!broker_is_slow_ && !exchange_refuses_ && dice_.OneIn(2)) {
    Plan("buy back", [this] { BuyBack(); });
  }
  const int choice = dice_.NewSeed() % SHRT_MAX;
  PlanApproach("to a position", [=, this] {
    const int count = positions->rows().rowCount();
    if (count == 0) return;
    const ShownOrder row = ReadRow(*positions, choice % count);
    ClickCell(*positions, choice % count);
    memory_.OnNewAim();
    chosen_at_ = TickCount();
    row_ = row.position();
  });
  if (!broker_is_slow_ && dice_.OneIn(2)) PlanOtherContract();
  const auto& [name, deed] = dice_.Pick(kQuickButtons);
  auto* button = &Shown<QAbstractButton>(terminal_, name);
  PlanApproach("to " + button->text(), [=] { MoveMouse(*button); });
  const bool comes_late = !broker_is_slow_ && dice_.OneIn(kPressesForEachLateClose);
  const bool fills = !broker_is_slow_ && dice_.OneIn(kPressesForEachFill);
  for (int press = 1 + dice_.Below(kMostPresses); press > 0; --press) {
    Plan(Format("click%s%s", comes_late ? " too late" : "", fills ? " under a fill" : ""),
         [=, this] {
           // A task that has failed stays before it.
           if (!button->isVisible()) return;
           ShownOrder* order = ExpectOfPosition(*button, deed);
           if (order && comes_late) {
             CloseAllButOneBefore(*order);
             CountLotsOf(*order);
             order->opens_shown = order->held;
           }
           ClickQuickly(*button, [&] {
             if (order && fills) FillPieceOf(*order);
             if (order) MeetPosition(*order);
           });
         });
    PlanGap();
  }
}

// So that some are always out of sight.
void HastyTrader::BuyBack() {
  for (const Traded& traded : kTraded) {
    ShownOrder held{.contract = traded.code};
    CountLotsOf(held);
    if (held.held == 0) FillElsewhere(traded.code, kLotsBoughtBack);
  }
}

void HastyTrader::PlanOtherContract() {
  dice_.OneIn(2) ? PlanCode(true, dice_.OneIn(2) ? kNeverHeld : "") : PlanLook();
  Plan("leave it", [this] {
    if (HoldsKeyboard(*Entry().findChild<ContractBox*>())) PressKey(Qt::Key_Tab);
  });
}

// What is selected in the list, or else the only position.
ShownOrder* HastyTrader::ExpectOfPosition(const QAbstractButton& button, ShownOrder::Deed deed) {
  if (QApplication::activeModalWidget()) return nullptr;
  const TradeListView& positions = Positions();
  std::vector<int> chosen = positions.SelectedRows();
  if (chosen.empty() && positions.rows().rowCount() == 1) chosen = {0};
  ShownOrder order = chosen.size() == 1 ? ReadRow(positions, chosen.front()) : ShownOrder();
  // The three are one to him.
  order.button = &positions;
  order.deed = deed;
  order.opens_shown = order.held;
  order.arrives = CanBePressed(button);
  return &shown_.emplace_back(order);
}

void HastyTrader::MeetPosition(ShownOrder& order) {
  has_acted_ = true;
  CountLotsOf(order);
  ShownOrder other{.contract = order.contract};
  CountLotsOf(other);
  order.locked = other.held - order.held;
  order.SettleBounds();
  const PressMemory::Press last = quick_memory_.LastIn(nullptr);
  const bool goes_on = last.button == order.button && last.at >= chosen_at_;
  const bool is_known = goes_on && last.IsLike(order);
  const bool is_soon = goes_on && TickCount() - last.at < kLeftAloneMs;
  const bool is_only_one = Positions().rows().rowCount() == 1;
  const bool may_mean_lots = !contract_.isEmpty() && traded_ == contract_;
  const bool is_elsewhere = may_mean_lots && order.contract != contract_;
  const bool has_lost_row = row_ && row_->instrument_id == order.position().instrument_id &&
                            *row_ != order.position() &&
                            !AccountOf(terminal_).book().FindPosition(*row_);
  // He first hears what the next press is for.
  const bool is_told_first = (is_soon && (!is_known || last.is_told)) ||
                             ((has_lost_row || (is_only_one && is_elsewhere)) && !is_known);
  // Whatever else he has pressed there, nothing is turned or locked until he has waited.
  const auto is_recent = [](uint32_t time) { return TickCount() - time < kLeftAloneMs; };
  const bool only_closes = order.deed == ShownOrder::Deed::kCloses;
  const bool waits = !only_closes && is_recent(worked_at_[order.contract]);
  if (is_told_first || waits) order.closes = order.opens = {};
  const bool may_wait = (goes_on && is_recent(pressed_in_vain_at_)) ||
                        (!only_closes && (broker_is_slow_ || is_recent(may_have_worked_at_)));
  const bool is_seen = order.contract == contract_ || in_sight_.endsWith("in sight");
  // The page of the tasks may have come over the list.
  const bool is_there = Positions().isVisible();
  if (!order.arrives || !is_there || !is_seen || may_wait || HasJustChanged() ||
      exchange_refuses_) {
    order.MayDoLess();
  }
}

}  // namespace vexa
