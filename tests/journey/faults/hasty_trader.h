// A trader in a hurry: he presses keys in bursts, clicks twice where once would do, turns the wheel
// and looks elsewhere, while time passes and prices move, and does not wait for a slow broker or a
// broken link. Each order must be one that the screen showed when he pressed for it.
#pragma once

#include <deque>
#include <map>
#include <set>

#include "journey/faults/dice.h"
#include "journey/faults/shown_order.h"
#include "platform/gui/notice_window.h"
#include "platform/os/clock.h"
#include "support/gui/polite_desktop.h"
#include "support/shell/terminal.h"
#include "tradesession/book/trade_book.h"
#include "tradesession/context/trade_observer.h"

class QLineEdit;

namespace vexa {

// What he trades in, and holds at first. The list of positions shows four at a time.
struct Traded {
  const char* code;
  SimStock stock;
};
inline const Traded kTraded[] = {{"rb2605", sim_stock::kRebar},
                                 {"cu2604", sim_stock::kCopper},
                                 {"IF2603", sim_stock::kIndexFuture},
                                 {"al2604", {market_code::kShfe, "010204"}},
                                 {"zn2604", {market_code::kShfe, "010304"}},
                                 {"au2604", sim_stock::kGold},
                                 {"m2605", {market_code::kDce, "020305"}}};

class HastyTrader : private TradeObserver {
 public:
  explicit HastyTrader(uint32_t seed);

  void Trade();

 private:
  // Each plans a burst of inputs, with what happens between them.
  void PlanBurst();
  void PlanClicks();
  void PlanOrderKeys();
  void PlanCode(bool in_its_box, const QString& code = {});
  void PlanNumber(bool is_price);
  void PlanRow();
  void PlanLook();
  void PlanWheel();
  void PlanPause();

  // The story names it when an order is wrong.
  void Plan(const QString& deed, std::function<void()> input);
  void PassTime(int ms);
  // Between two presses of a series.
  void PlanGap(int longest = 1500);
  // Whether the terminal still takes the next one for a part of it.
  bool SeriesGoesOn();
  // Unlike QTest's own clicks, the next one may make a double click of it.
  void ClickQuickly(QWidget& widget, const std::function<void()>& under_it);
  // What he goes to, to press there a few times.
  void PlanSeries(const QString& deed, std::function<void()> input);
  void PlanTyping(const QString& text);
  // A notch would step a number that is being typed.
  void PlanInterruption(bool may_turn_wheel = true);
  void MoveMarket();
  void TakeNextInput();
  void ComeToFront();

  std::vector<QAbstractButton*> OrderButtons();
  const QWidget& Entry();
  QLineEdit& NumberField(bool is_price);
  std::string Story() const;

  // These are in hasty_trader_positions.cpp.

  void PlanQuickClicks();
  void BuyBack();
  void PlanOtherContract();
  void PlanLeavingCode();
  void PlanVainOrder();
  // Of a press that was to send the order, if any.
  void ReadNote(ShownOrder* order);
  // These two answer null where nothing may go out.
  ShownOrder* ExpectOfPosition(const QAbstractButton& button, ShownOrder::Takes takes,
                               std::optional<bool> closes);
  ShownOrder* ExpectRepeated(ShownOrder::Takes takes);

  // These are in hasty_trader_charts.cpp.

  void PlanSweep();
  void PlanLadder();
  void PlanDrag();
  void ShowChartOf(const Traded& traded);
  // Null while the chart has none.
  QAbstractButton* SweepButton(bool cancels);
  int RestBuyOf(const Traded& traded);
  double PriceOf(int number);
  void FillOneLotOf(int number);
  void ExpectCancelled(int number);

  // These are in hasty_trader_broker.cpp.

  void PlanSlowAnswer();
  void PlanBrokenLink();
  void PlanLateRefusal();
  // As a stop or another terminal does, right before he presses for an order. One more stays.
  void CloseAllButOneBefore(ShownOrder& order);
  // One lot more, by an order that takes its time.
  void FillPieceOf(const ShownOrder& order) { FillElsewhere(order.contract, 1); }
  // Bought by another terminal.
  void FillElsewhere(const QString& code, int lots);
  void CountLotsOf(ShownOrder& order);
  // When it is pressed for, some may have come or gone.
  void MeetLots(ShownOrder& order);
  // Those that others have closed. The screen still counts as showing them.
  int LotsJustGone(std::optional<TradeDirection> side) const;
  // Whether one of its presses has led to an order.
  bool SeriesHasOrdered() const { return orders_known_ > orders_before_series_; }
  std::optional<TradeDirection> OnlySideToClose(const QString& contract);
  // The broker answers, or never will.
  void EndWait(bool is_answered);

  // These are in hasty_trader_eyes.cpp.

  bool CanBePressed(const QAbstractButton& button);
  bool BrokerAnswers();
  // Notes a button's order; null when the press cannot reach it.
  ShownOrder* Expect(const QAbstractButton& button);
  // A box opens under the burst, whose rest falls on it; then he reads it.
  Answer Read(const Prompt& box);
  // Until the terminal shows what the servers have told.
  void Settle();
  bool KnowsItsOrders();
  void OnOrderChanged(const CVexaOrderField& order, RowChange) override;
  void OnListReplaced(TradeList list) override;
  bool ShowsPrices();
  // Each that has been sent since the last call must have been shown.
  void CheckOrders();
  // Those that have waited for the answer to another.
  void CheckLateOrders(std::span<const OrderRequest> sent);

  static constexpr int kTimeToSeeMs = 300;
  static constexpr int kMostPresses = 3;
  static constexpr int kPressesForEachLateClose = 5;
  static constexpr int kPressesForEachFill = 3;

  Dice dice_;
  const bool by_keyboard_;
  // Before an order.
  const bool asks_;
  Terminal terminal_;
  // What he is told unasked opens beside his work, and takes no keyboard.
  const PoliteDesktop desktop_;
  const NoticeWindow notices_;
  std::optional<FakeClock> clock_;

  std::deque<std::function<void()>> burst_;
  QStringList story_;
  std::vector<ShownOrder> shown_;
  bool broker_is_slow_ = false;
  bool exchange_refuses_ = false;
  // Pressed for meanwhile. What they open may leave only after the answer.
  std::vector<ShownOrder> unanswered_;
  size_t orders_known_ = 0;
  // Those that the terminal knows, by number. The broker's list leaves them out.
  std::set<int> refused_;
  // What the first press of a quick series found. The others may be void if it was, and open no
  // more.
  std::optional<ShownOrder> first_of_series_;
  size_t orders_before_series_ = 0;
  int last_gap_ = 0;
  // In the order entry, and when it has changed since the series began.
  QString contract_;
  std::optional<uint32_t> contract_changed_at_;
  // By a double click, until he has ordered there. If it is closed elsewhere first, he opens
  // nothing.
  QString chosen_to_close_;
  // Where an order of his has got him no lots, and he has chosen no position since. A quick button
  // may be meant for them: it first tells which other position it is for, for as long as he reads.
  QString ordered_in_vain_;
  std::optional<uint32_t> told_other_at_;
  // The press does nothing but tell why.
  bool must_be_told_ = false;
  // Once others have closed the position that he had selected, he is asked which he means, though
  // only one is left: for three seconds, and not again until he selects another.
  std::optional<uint32_t> asked_at_;
  struct GoneLots {
    uint32_t since;
    TradeDirection closed_by;
    int lots;
  };
  std::vector<GoneLots> gone_lots_;
  int boxes_ = 0;
  bool agreed_ = false;
  std::function<void()> under_next_box_;
};

}  // namespace vexa
