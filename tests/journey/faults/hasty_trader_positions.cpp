// How he closes, turns and locks at once what the list of positions shows as chosen. The list is
// short, and he also chooses contracts elsewhere.
#include <QAbstractButton>

#include "journey/faults/hasty_trader.h"
#include "orderentry/inputs/contract_box.h"
#include "platform/os/format.h"
#include "sim/broker/broker.h"
#include "support/shell/trade_user.h"
#include "support/sim/stored_quotes.h"
#include "support/tradewindow/list_user.h"
#include "ui/window/keyboard.h"
#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

constexpr int kLotsBoughtBack = 3;
constexpr int kLongestQuickGap = 4000;
constexpr int kToPressAgainMs = 1000;
constexpr int kToChooseMs = 3000;
constexpr char kNeverHeld[] = "SR605";

constexpr struct {
  const char* name;
  ShownOrder::Takes takes;
  std::optional<bool> closes = {};
} kQuickButtons[] = {{"XPButton22", ShownOrder::Takes::kAllToClose, true},
                     {"XPButton23", ShownOrder::Takes::kAllToReverse},
                     {"XPButton24", ShownOrder::Takes::kAllToLock, false}};

// That of the contract in the order entry. Of several, and if it has none, the selected one.
std::optional<int> ChosenRow(const TradeListView& positions, const QString& contract) {
  const QStringList codes = ListedRows(positions, {"合约"});
  const std::vector<int> selected = positions.SelectedRows();
  const qsizetype of_contract = codes.count(contract);
  if (of_contract == 1) return codes.indexOf(contract);
  const bool is_selected =
      !selected.empty() && (of_contract == 0 || codes[selected.front()] == contract);
  if (is_selected) return selected.front();
  return codes.size() == 1 ? std::optional(0) : std::nullopt;
}

ShownOrder ReadRow(const TradeListView& positions, int row) {
  const QStringList shown = ListedRows(positions, {"合约", "方向", "持仓", "可用"})[row].split('|');
  return {.contract = shown[0],
          .side = shown[1].contains(u'买') ? TradeDirection::kSell : TradeDirection::kBuy,
          .held = shown[2].toInt(),
          .closable = shown[3].toInt()};
}

}  // namespace

void HastyTrader::PlanQuickClicks() {
  auto* positions = terminal_.frame().findChild<TradeListView*>("XPListView3");
  if (!positions->isVisible()) {
    return Plan("back to the lists", [this] { ChooseTradePage(terminal_, TradePage::kTrade); });
  }
  if (!broker_is_slow_ && !exchange_refuses_) Plan("buy back", [this] { BuyBack(); });
  const int choice = dice_.NewSeed() % SHRT_MAX;
  PlanSeries("to a position", [=, this] {
    const int count = positions->rows().rowCount();
    if (count == 0) return;
    ClickCell(*positions, choice % count);
    ordered_in_vain_.clear();
    asked_at_.reset();
  });
  if (!broker_is_slow_ && dice_.OneIn(2)) {
    asks_ || exchange_refuses_ || dice_.OneIn(2) ? PlanOtherContract() : PlanVainOrder();
  }
  const auto& [name, takes, closes] = dice_.Pick(kQuickButtons);
  auto* button = &Shown<QAbstractButton>(terminal_, name);
  PlanSeries("to " + button->text(), [=] { MoveMouse(*button); });
  const bool comes_late = !broker_is_slow_ && dice_.OneIn(kPressesForEachLateClose);
  const bool fills = !broker_is_slow_ && dice_.OneIn(kPressesForEachFill);
  for (int press = 1 + dice_.Below(kMostPresses); press > 0; --press) {
    Plan(Format("click%s%s", comes_late ? " too late" : "", fills ? " under a fill" : ""),
         [=, this] {
           // A task that has failed stays before it.
           if (!button->isVisible()) return;
           ShownOrder* order = ExpectOfPosition(*button, takes, closes);
           if (order && comes_late) CloseAllButOneBefore(*order);
           ClickQuickly(*button, [&] {
             if (!order) return;
             if (fills) FillPieceOf(*order);
             CountLotsOf(*order);
             // Lots that come back to a closed position belong to the series, too.
             if (order->held > 0) last_gap_ = 0;
           });
           ReadNote(order);
         });
    PlanGap(kLongestQuickGap);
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
  dice_.OneIn(2) ? PlanCode(true) : PlanLook();
  PlanLeavingCode();
}

void HastyTrader::PlanLeavingCode() {
  Plan("leave it", [this] {
    if (HoldsKeyboard(*Entry().findChild<ContractBox*>())) PressKey(Qt::Key_Tab);
  });
}

// In a contract that he does not hold.
void HastyTrader::PlanVainOrder() {
  PlanCode(true, kNeverHeld);
  PlanLeavingCode();
  PlanSeries("order in vain", [this] {
    if (QApplication::activeModalWidget() || contract_ != kNeverHeld) return;
    EXPECT_TRUE(WaitUntil([this] {
      return StoreHasQuote(terminal_.simulator(), sim_stock::kSugar);
    })) << Story();
    terminal_.simulator().WithBroker([](SimBroker& broker) {
      broker.faults().Add<gateway::InsertOrder>({.mishap = BrokerMishap::kWithholdExchangeId});
    });
    QAbstractButton& button = *OrderButtons().front();
    Expect(button);
    ClickQuickly(button, {});
  });
  Plan("it waits", [this] {
    terminal_.simulator().WithBroker([](SimBroker& broker) { broker.faults().Clear(); });
    if (contract_ == kNeverHeld && SeriesHasOrdered()) ordered_in_vain_ = kNeverHeld;
  });
}

void HastyTrader::ReadNote(ShownOrder* order) {
  const auto* note = terminal_.frame().findChild<EToolTip*>("PressNote");
  const QString text = note && note->isVisible() ? note->lines().join(u' ') : QString();
  EXPECT_TRUE(!must_be_told_ || !text.isEmpty()) << "refused without a word\n" << Story();
  must_be_told_ = false;
  if (text.startsWith("请先选中")) {
    if (!asked_at_) asked_at_ = TickCount();
    // Of several, he has to select one.
    const auto& positions = Shown<TradeListView>(terminal_, "XPListView3");
    const bool may_ask = positions.rows().rowCount() > 1 && positions.SelectedRows().empty();
    if (order && (may_ask || TickCount() - *asked_at_ < kToChooseMs)) order->must_act = false;
  }
  if (ordered_in_vain_.isEmpty() || !text.startsWith(ordered_in_vain_)) return;
  ordered_in_vain_.clear();
  told_other_at_ = TickCount();
}

ShownOrder* HastyTrader::ExpectOfPosition(const QAbstractButton& button, ShownOrder::Takes takes,
                                          std::optional<bool> closes) {
  if (QApplication::activeModalWidget()) return nullptr;
  const bool goes_on = SeriesGoesOn();
  if (goes_on && SeriesHasOrdered()) return ExpectRepeated(takes);
  last_gap_ = 0;
  const auto& positions = Shown<TradeListView>(terminal_, "XPListView3");
  const QString contract = Entry().findChild<ContractBox*>()->currentText();
  const std::optional<int> row = ChosenRow(positions, contract);
  const bool reads = told_other_at_ && TickCount() - *told_other_at_ < kToPressAgainMs;
  if (ListedRows(positions, {"合约"}).contains(ordered_in_vain_)) ordered_in_vain_.clear();
  const bool expects_lots = !contract.isEmpty() && ordered_in_vain_ == contract;
  must_be_told_ = !row || reads || expects_lots;
  if (must_be_told_) return nullptr;
  ShownOrder order = ReadRow(positions, *row);
  order.takes = takes;
  order.closes = closes;
  order.may_open = order.LotsOpened();
  order.may_end_early = takes == ShownOrder::Takes::kAllToReverse;
  // What he sees nowhere is shown to him first.
  const bool is_seen = order.contract == contract || positions.IsInSight(*row);
  order.must_act = CanBePressed(button) && !goes_on && is_seen;
  order.has_closed = true;
  first_of_series_ = order;
  orders_before_series_ = orders_known_;
  contract_changed_at_.reset();
  return &shown_.emplace_back(order);
}

// A close goes on with what is left of its position. Once that has gone, its time runs from the
// press that has acted, however often he presses.
ShownOrder* HastyTrader::ExpectRepeated(ShownOrder::Takes takes) {
  ShownOrder order = *first_of_series_;
  CountLotsOf(order);
  const bool closes = takes == ShownOrder::Takes::kAllToClose;
  if (!closes || order.held > 0) last_gap_ = 0;
  if (!closes) return nullptr;
  order.must_act = false;
  return &shown_.emplace_back(order);
}

}  // namespace vexa
