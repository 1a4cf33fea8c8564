// A trader in a hurry: he presses keys in bursts, clicks twice where once would do, turns the wheel
// and looks elsewhere, while time passes and prices move, and does not wait for a slow broker or a
// broken link. Each order must be one that the screen showed when he pressed for it.
#pragma once

#include <deque>
#include <map>
#include <set>

#include "journey/faults/dice.h"
#include "journey/faults/press_memory.h"
#include "platform/gui/notice_window.h"
#include "platform/os/clock.h"
#include "support/gui/polite_desktop.h"
#include "support/shell/terminal.h"
#include "support/ui/user.h"
#include "tradesession/book/trade_book.h"
#include "tradesession/context/trade_observer.h"

class QLineEdit;

namespace vexa {

class TradeListView;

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
  void PlanOffset();
  void PlanRow();
  void PlanLook();
  void PlanWheel();
  void PlanPause();

  // The story names it when an order is wrong.
  void Plan(const QString& deed, std::function<void()> input);
  void PassTime(int ms);
  // Between two presses.
  void PlanGap();
  // Unlike QTest's own clicks, the next one may make a double click of it.
  void ClickQuickly(QWidget& widget, const std::function<void()>& under_it, Spot at = {});
  // He looks at what he goes to, for some time.
  void PlanApproach(const QString& deed, std::function<void()> input);
  void PlanTyping(const QString& text);
  // A notch would step a number that is being typed.
  void PlanInterruption(bool may_turn_wheel = true);
  void MoveMarket();
  void TakeNextInput();
  // What a press has been told.
  void ReadNote();
  void ComeToFront();

  std::vector<QAbstractButton*> OrderButtons();
  const QWidget& Entry();
  QLineEdit& NumberField(bool is_price);
  std::string Story() const;

  // These are in hasty_trader_positions.cpp.

  TradeListView& Positions();
  void PlanQuickClicks();
  void BuyBack();
  void PlanOtherContract();
  // Null where nothing may go out.
  ShownOrder* ExpectOfPosition(const QAbstractButton& button, ShownOrder::Deed deed);
  // Settles what a press of a quick button may and must come to.
  void MeetPosition(ShownOrder& order);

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
  bool IsHeld(const QString& contract) { return !PositionsHeld(contract).empty(); }
  std::set<PositionKey> PositionsHeld(const QString& contract);
  int MostLotsOf(const ShownOrder& order);
  // Whether an order that opens on its side has yet to fill.
  bool IsUnderWay(const ShownOrder& order);
  // When it is pressed for, some may have come or gone. Settles what the press may and must come
  // to.
  void MeetLots(ShownOrder& order);
  std::optional<TradeDirection> OnlySideToClose(const QString& contract);
  // The broker answers, or never will.
  void EndWait(bool is_answered);

  // These are in hasty_trader_eyes.cpp.

  bool CanBePressed(const QAbstractButton& button);
  bool BrokerAnswers();
  // Notes a button's order; null when the press cannot reach it.
  ShownOrder* Expect(const QAbstractButton& button);
  // Of 平仓 in 三键下单. None while that says 锁仓中.
  void FindSideToClose(ShownOrder& order);
  // A box opens under the burst, whose rest falls on it; then he reads it.
  Answer Read(const Prompt& box);
  // Until the terminal shows what the servers have told.
  void Settle();
  bool KnowsItsOrders();
  // A panel at 平仓 stays there while its contract is held. Where questions follow, it returns with
  // a close and a quick action.
  void CheckOffset();
  void LookAtScreen();
  void LookAtClosingPrice();
  bool HasJustChanged() const { return TickCount() - changed_at_ < kTimeToSeeMs; }
  void OnOrderByHand(GbkView code, OffsetFlag) override {
    if (code.ToQString() == contract_) traded_ = contract_;
  }
  void OnOrderChanged(const CVexaOrderField& order, RowChange) override;
  void OnPositionChanged(const PositionKey&, RowChange) override { SeeLots(); }
  void OnListReplaced(TradeList list) override;
  void SeeLots(PressMemory::Closer closer);
  void SeeLots() {
    using enum PressMemory::Closer;
    SeeLots(others_close_ ? kOthers : misses_closes_ ? kUnknown : kHimself);
  }
  void NoteNewVolume();
  // The quick buttons of the list of positions are apart.
  PressMemory& MemoryOf(const ShownOrder& order) {
    return order.entry || order.deed == ShownOrder::Deed::kSweeps ? memory_ : quick_memory_;
  }
  bool ShowsPrices();
  // Each that has been sent since the last call must have been shown, and each press has sent one
  // or told why not.
  void CheckOrders();
  void CheckPress(const std::vector<ShownOrder>& shown, std::span<const OrderRequest> sent,
                  const QString& told);
  // Those that have waited for the answer to another.
  void CheckLateOrders(std::span<const OrderRequest> sent);

  static constexpr int kTimeToSeeMs = 300;
  static constexpr uint32_t kLeftAloneMs = 1000;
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
  PressMemory memory_;
  PressMemory quick_memory_;
  // Another terminal or a stop is closing lots.
  bool others_close_ = false;
  // While the link is down. He hears of it afterwards.
  bool misses_closes_ = false;
  // In the order entry, and what was held since it has changed.
  QString volume_;
  LotCounts most_held_;
  // In the order entry.
  QString contract_;
  // The same, once he has held or ordered lots in it since it came there. He may mean those.
  QString traded_;
  // That and the selected position. They may have changed by themselves.
  QString in_sight_;
  uint32_t changed_at_ = 0;
  // When the volume has last gone with lots that others closed. The quick buttons do not go by it.
  uint32_t volume_changed_at_ = 0;
  // When he last pressed, if that did not reach the button.
  uint32_t covered_at_ = 0;
  // When he last chose a position or a contract.
  uint32_t chosen_at_ = 0;
  // That he has marked in the list.
  std::optional<PositionKey> row_;
  // The contracts for which the order entry has been set to close lots. Once it opens by itself, it
  // first says so, however late.
  std::set<QString> set_to_close_;
  // He has typed that volume, and not a row filled it in to close lots. Those are not opened.
  bool has_typed_lots_ = false;
  // Whose price 平仓 of 三键下单 has last shown.
  std::optional<TradeDirection> priced_side_;
  // 平仓, while that is chosen.
  const QAbstractButton* at_closing_ = nullptr;
  // When a quick button has last ordered there, or he was told to wait behind that.
  std::map<QString, uint32_t> worked_at_;
  // The same of any order, where he cannot know what has come of it.
  uint32_t may_have_worked_at_ = 0;
  // When he last pressed a quick button in vain. That counts as a press, too.
  uint32_t pressed_in_vain_at_ = 0;
  // By a note, since the last check.
  QString told_;
  int boxes_ = 0;
  // By a quick button, since the panel was looked at.
  bool has_acted_ = false;
  bool agreed_ = false;
  std::function<void()> under_next_box_;
};

}  // namespace vexa
