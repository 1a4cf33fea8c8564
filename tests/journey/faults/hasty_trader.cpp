#include "journey/faults/hasty_trader.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QApplication>
#include <QLineEdit>
#include <QTest>

#include "core/process_values.h"
#include "journey/faults/monkey.h"
#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/price_button.h"
#include "orderentry/inputs/volume_input.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "sim/broker/broker.h"
#include "support/orderentry/input_clock.h"
#include "support/platform/waiting.h"
#include "support/shell/trade_user.h"
#include "support/tradesession/trade_rig.h"
#include "support/tradewindow/list_user.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/window/keyboard.h"
#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

constexpr int kBursts = 60;
constexpr int kLongestPause = 5;
constexpr int kFurthestMove = 6;
constexpr int kInputsForEachInterruption = 4;
constexpr int kShortestGap = 100;
constexpr int kLongestGap = 1500;
constexpr int kLongestApproach = 4000;
constexpr int kSecondMs = 1000;
// The classic entry takes up changes once it has been left alone for a second, on a clock of its
// own.
constexpr int kUntilItLooksMs = 60;
constexpr int kOrderKeys = 6;
constexpr int kPanelTabs = 3;
constexpr double kNeverShortOfMoney = 1e9;
constexpr QSize kRoomToTrade(1100, 780);
// Enough for that many positions.
constexpr int kTradeWindowHeight = 320;
constexpr int kPositionsInSight = 4;
constexpr const char* kOffsets[] = {"XPRadioButton3", "XPRadioButton4", "XPCheckBox3"};
constexpr const char* kLists[] = {"XPListView1", "XPListView2", "XPListView3"};
constexpr Qt::Key kLookingKeys[] = {Qt::Key_Escape, Qt::Key_PageUp, Qt::Key_PageDown, Qt::Key_Up,
                                    Qt::Key_Down,   Qt::Key_Return, Qt::Key_Tab};

// What is typed next replaces the text. A click would set the caret in a field that has the
// keyboard.
void GoTo(QWidget& field) {
  field.hasFocus() ? PressKey(Qt::Key_A, Qt::ControlModifier)
                   : Click(field, QPoint(kFieldHeight, field.height() / 2));
}

void PressReturnOutsideBoxes() {
  if (!QApplication::activeModalWidget()) PressKey(Qt::Key_Return);
}

void TurnWheelOver(const QWidget& widget, int notches) {
  const QWidget& window = *widget.window();
  const QPointF spot = widget.mapTo(&window, widget.rect().center());
  QWheelEvent turn(spot, window.mapToGlobal(spot), {},
                   {0, notches * QWheelEvent::DefaultDeltasPerStep}, Qt::NoButton, {},
                   Qt::NoScrollPhase, false);
  QApplication::sendEvent(window.windowHandle(), &turn);
}

}  // namespace

HastyTrader::HastyTrader(uint32_t seed)
    : dice_(seed), by_keyboard_(dice_.OneIn(2)), asks_(dice_.OneIn(2)), terminal_({.seed = seed}) {
  PresetTradeSetting("Script", "SimpleUI", FormatGbk("%d", !by_keyboard_));
  PresetTradeSetting("Config", "ExpressOrder", FormatGbk("%d", !asks_));
  EXPECT_TRUE(WriteProfileString(UserFolder() / "Consign.ini", "UI", "WndHeight",
                                 FormatGbk("%d", kTradeWindowHeight)));
  terminal_.simulator().WithBroker([](SimBroker& broker) {
    broker.Account(kTraderAccount).ledger.Deposit(kBaseCurrency, kNeverShortOfMoney);
    // He may turn to any of them.
    for (const BrokerContract& contract : broker.contracts().all()) {
      if (!contract.instrument || contract.IsOption()) continue;
      TradeWithDeepBook(broker, Gbk(contract.terms.instrument_id.view()), contract.MarkPrice());
    }
    for (const Traded& traded : kTraded) {
      const double price = broker.Contract(traded.code).MarkPrice();
      broker.Hold(kTraderAccount, {.code = traded.code, .volume = 3, .open_price = price});
    }
  });
}

void HastyTrader::Trade() {
  const InputClock input_clock;
  ASSERT_TRUE(terminal_.Start());
  terminal_.frame().showNormal();
  terminal_.frame().resize(kRoomToTrade);
  ASSERT_TRUE(LogInThroughWindow(terminal_));
  SessionOf(terminal_).AddObserver(*this);
  SeeLots();
  clock_.emplace(UtcNow(), TickCount());
  const PromptPresenter scripted =
      SetPromptPresenter([this](const Prompt& box) { return Read(box); });
  Settle();
  const auto& positions = Shown<TradeListView>(terminal_, "XPListView3");
  EXPECT_EQ(positions.viewport()->height() / TradeListView::kRowHeight, kPositionsInSight);
  for (int burst = 0; burst < kBursts && !testing::Test::HasFailure(); ++burst) {
    PlanBurst();
    while (!burst_.empty()) {
      TakeNextInput();
      Settle();
      CheckOrders();
    }
    unanswered_.clear();
  }
  SetPromptPresenter(scripted);
  SessionOf(terminal_).RemoveObserver(*this);
  EXPECT_GT(orders_known_, 0U);
}

void HastyTrader::PlanBurst() {
  constexpr void (*kPlans[])(HastyTrader&) = {
      [](HastyTrader& trader) { trader.PlanClicks(); },
      [](HastyTrader& trader) { trader.PlanClicks(); },
      [](HastyTrader& trader) { trader.PlanOrderKeys(); },
      [](HastyTrader& trader) { trader.PlanOrderKeys(); },
      [](HastyTrader& trader) { trader.PlanQuickClicks(); },
      [](HastyTrader& trader) { trader.PlanSweep(); },
      [](HastyTrader& trader) { trader.PlanLadder(); },
      [](HastyTrader& trader) { trader.PlanDrag(); },
      [](HastyTrader& trader) { trader.PlanSlowAnswer(); },
      [](HastyTrader& trader) { trader.PlanBrokenLink(); },
      [](HastyTrader& trader) { trader.PlanLateRefusal(); },
      [](HastyTrader& trader) { trader.PlanCode(true); },
      [](HastyTrader& trader) { trader.PlanCode(false); },
      [](HastyTrader& trader) { trader.PlanNumber(false); },
      [](HastyTrader& trader) { trader.PlanNumber(true); },
      [](HastyTrader& trader) { trader.PlanOffset(); },
      [](HastyTrader& trader) { trader.PlanRow(); },
      [](HastyTrader& trader) { trader.PlanLook(); },
      [](HastyTrader& trader) { trader.PlanWheel(); },
      [](HastyTrader& trader) { trader.PlanPause(); },
  };
  ComeToFront();  // After a box, the keyboard is in no field until then.
  misses_closes_ = false;
  story_.append("|");
  dice_.Pick(kPlans)(*this);
}

void HastyTrader::PlanClicks() {
  const std::vector<QAbstractButton*> buttons = OrderButtons();
  if (buttons.empty()) return;
  const QPointer<QAbstractButton> button = dice_.Pick(buttons);
  PlanApproach("to " + button->text(), [=, this] {
    if (button) MoveMouse(*button);
  });
  for (int presses = 1 + dice_.Below(kMostPresses); presses > 0; --presses) {
    const bool comes_late = !broker_is_slow_ && dice_.OneIn(kPressesForEachLateClose);
    const bool fills = !broker_is_slow_ && dice_.OneIn(kPressesForEachFill);
    Plan(Format("click%s%s", comes_late ? " too late" : "", fills ? " under a fill" : ""),
         [=, this] {
           if (!button || !button->isVisible()) return;
           ShownOrder* order = Expect(*button);
           if (comes_late && order) CloseAllButOneBefore(*order);
           if (order) order->arrives &= button->isEnabled();
           ClickQuickly(*button, [&] {
             if (fills && order) FillPieceOf(*order);
             if (order) MeetLots(*order);
           });
         });
    PlanInterruption();
    // One too many for the question, or that of other days.
    if (dice_.OneIn(3)) Plan("Enter", [] { PressReturnOutsideBoxes(); });
    PlanGap();
  }
}

// Unlike QTest's own clicks, the next one may make a double click of it.
void HastyTrader::ClickQuickly(QWidget& widget, const std::function<void()>& under_it, Spot at) {
  QWidget& window = *widget.window();
  const QPoint spot = widget.mapTo(&window, at.value_or(widget.rect().center()));
  QTest::mousePress(window.windowHandle(), Qt::LeftButton, {}, spot);
  if (under_it) under_it();
  QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, spot);
  QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
}

void HastyTrader::PlanGap() {
  const int gap = kShortestGap + dice_.Below(kLongestGap);
  Plan(Format("%d ms", gap), [=, this] { PassTime(gap); });
}

void HastyTrader::PlanOrderKeys() {
  if (!by_keyboard_) return PlanClicks();
  PlanApproach("to the pad", [this] { Click(Shown(terminal_, "OwnerDrawPanel1"), QPoint(1, 1)); });
  const int key = 1 + dice_.Below(kOrderKeys);
  for (int presses = 1 + dice_.Below(kMostPresses); presses > 0; --presses) {
    Plan(Format("press %d", key), [=, this] {
      constexpr const char* kCaptions[] = {"买开仓", "卖平今", "卖平仓",
                                           "卖开仓", "买平今", "买平仓"};
      for (const QAbstractButton* button : OrderButtons()) {
        if (button->text() != kCaptions[key - 1]) continue;
        if (ShownOrder* order = Expect(*button)) MeetLots(*order);
      }
      TypeText(QString::number(key));
    });
    PlanInterruption();
    PlanGap();
  }
}

void HastyTrader::PlanCode(bool in_its_box, const QString& code) {
  // Elsewhere it opens the search or leads to the box, but another field would take it as its own,
  // and a list not at all.
  const bool leads_there =
      !KeyboardIsInUse() && !qobject_cast<QAbstractItemView*>(QApplication::focusWidget());
  if (in_its_box || !leads_there) {
    Plan("to the contract", [this] { GoTo(*Entry().findChild<ContractBox*>()); });
  }
  PlanTyping(code.isEmpty() ? dice_.Pick(kTraded).code : code);
  if (dice_.OneIn(3)) return;
  const Qt::Key end = dice_.OneIn(2) ? Qt::Key_Return : Qt::Key_Tab;
  Plan("end it", [end] { PressKey(end); });
}

void HastyTrader::PlanNumber(bool is_price) {
  if (!NumberField(is_price).isEnabled()) return;
  QString number = QString::number(1 + dice_.Below(12));
  if (is_price) {
    const ShownOrder shown = ReadShownOrder(*OrderButtons().at(0));
    if (shown.price == 0) return;
    number = QString::number(*shown.price + dice_.Below(2) * 10);
  }
  Plan(is_price ? "to the price" : "to the volume", [=, this] {
    GoTo(NumberField(is_price));
    if (NumberField(is_price).hasFocus()) return;
    // The window may have moved under the click, and says so.
    ReadNote();
    EXPECT_TRUE(told_.endsWith("请稍停再点")) << told_.toStdString() << "\n" << Story();
    PassTime(kSecondMs);
    GoTo(NumberField(is_price));
  });
  PlanTyping(number);
  Plan("look at it", [=, this] {
    EXPECT_EQ(NumberField(is_price).text(), number) << Story();
    has_typed_lots_ |= !is_price;
    if (!is_price) NoteNewVolume();
  });
}

void HastyTrader::PlanOffset() {
  const char* name = dice_.Pick(kOffsets);
  Plan(Format("choose %s", name), [=, this] {
    auto* choice = Entry().findChild<QAbstractButton*>(name);
    if (!choice || !choice->isVisible() || !choice->isEnabled()) return;
    Click(*choice);
    const bool closes = choice->objectName() == "XPRadioButton4";
    memory_.OnNewChoice(Entry(), closes ? std::set<PositionKey>() : PositionsHeld(contract_));
    at_closing_ = nullptr;
    set_to_close_.clear();
  });
}

void HastyTrader::PlanRow() {
  const char* name = dice_.Pick(kLists);
  const bool twice = dice_.OneIn(2);
  const int choice = dice_.NewSeed() % SHRT_MAX;
  Plan(Format("%s row of %s", twice ? "double" : "click", name), [=, this] {
    auto* list = terminal_.frame().findChild<TradeListView*>(name);
    if (!list || !list->isVisible() || list->rows().rowCount() == 0) return;
    const int row = choice % list->rows().rowCount();
    memory_.OnNewAim();
    chosen_at_ = TickCount();
    if (!twice) return ClickCell(*list, row);
    DoubleClickRow(*list, row);
    memory_.Forget(Entry());
    at_closing_ = nullptr;
    has_typed_lots_ = false;
    set_to_close_.insert(Entry().findChild<ContractBox*>()->currentText());
  });
}

void HastyTrader::PlanLook() {
  if (!by_keyboard_ && dice_.OneIn(3)) {
    const int tab = dice_.Below(kPanelTabs);
    return Plan(Format("to tab %d", tab), [=, this] {
      auto& tabs = Shown<TXPTabControl>(terminal_, "XPTabControl6");
      Click(tabs, tabs.TabRect(tab).Center());
      has_typed_lots_ = false;
      at_closing_ = nullptr;
    });
  }
  Plan("to the view", [this] { Click(terminal_.active_view()); });
  for (int keys = dice_.Below(kMostPresses); keys > 0; --keys) {
    const Qt::Key key = dice_.Pick(kLookingKeys);
    Plan(QKeySequence(key).toString(), [key] { PressKey(key); });
  }
}

void HastyTrader::PlanWheel() {
  const bool over_view = dice_.OneIn(2);
  const int notches = dice_.OneIn(2) ? 1 : -2;
  Plan(Format("turn %d over the %s", notches, over_view ? "view" : "entry"),
       [=, this] { TurnWheelOver(over_view ? terminal_.active_view() : Entry(), notches); });
}

void HastyTrader::PlanPause() {
  const int seconds = 1 + dice_.Below(kLongestPause);
  Plan(Format("wait %d s", seconds), [=, this] {
    for (int second = 0; second < seconds; ++second) {
      PassTime(kSecondMs);
      terminal_.PassSeconds(1);
    }
  });
}

void HastyTrader::Plan(const QString& deed, std::function<void()> input) {
  burst_.push_back([=, this] {
    story_.append(deed);
    input();
  });
}

void HastyTrader::PlanApproach(const QString& deed, std::function<void()> input) {
  const int look = kTimeToSeeMs + dice_.Below(kLongestApproach);
  Plan(Format("%s in %d ms", deed, look), [=, this] {
    PassTime(look);
    input();
  });
}

// What real time would bring along comes at once. In one leap, a long time could pass for a silent
// link.
void HastyTrader::PassTime(int ms) {
  constexpr int kLeapMs = 3000;
  for (int left = ms; left > 0; left -= kLeapMs) {
    clock_->Advance(std::chrono::milliseconds(std::min(left, kLeapMs)));
    EXPECT_TRUE(WaitUntil([this] {
      return terminal_.simulator().WithBroker(
          [](SimBroker& broker) { return broker.links().HeartbeatsAreSent(); });
    }));
  }
  QTest::lastMouseTimestamp += ms;
  if (by_keyboard_ && ms >= kSecondMs) QTest::qWait(kUntilItLooksMs);
}

void HastyTrader::PlanTyping(const QString& text) {
  for (const QChar character : text) {
    Plan(character, [character] { TypeText(character); });
    PlanInterruption(character.isLetter());
  }
}

void HastyTrader::PlanInterruption(bool may_turn_wheel) {
  if (broker_is_slow_ || !dice_.OneIn(kInputsForEachInterruption)) return;
  if (may_turn_wheel && dice_.OneIn(3)) return PlanWheel();
  if (dice_.OneIn(4)) {
    return Plan("refresh", [this] { AccountOf(terminal_).refresh().StartByHand(); });
  }
  dice_.OneIn(2) ? PlanPause() : Plan("the market moves", [this] { MoveMarket(); });
}

void HastyTrader::TakeNextInput() {
  const std::function<void()> input = std::move(burst_.front());
  burst_.pop_front();
  ComeToFront();
  input();
  ReadNote();
}

void HastyTrader::ReadNote() {
  const auto* note = terminal_.frame().findChild<EToolTip*>("PressNote");
  if (note && note->isVisible()) told_ = note->lines().join(u' ');
}

void HastyTrader::ComeToFront() {
  EXPECT_TRUE(WaitUntil([this] { return FrontWindow(terminal_.frame()).isActiveWindow(); }));
}

void HastyTrader::MoveMarket() {
  const char* code = dice_.Pick(kTraded).code;
  const int ticks = dice_.Below(2 * kFurthestMove + 1) - kFurthestMove;
  terminal_.simulator().WithBroker([&](SimBroker& broker) {
    const BrokerContract& contract = broker.Contract(code);
    TradeWithDeepBook(broker, code, contract.MarkPrice() + ticks * contract.terms.price_tick);
  });
}

std::string HastyTrader::Story() const { return story_.join(", ").toStdString(); }

std::vector<QAbstractButton*> HastyTrader::OrderButtons() {
  std::vector<QAbstractButton*> shown;
  for (OrderButton* button : terminal_.frame().findChildren<OrderButton*>()) {
    if (button->isVisible() && button->window() == &terminal_.frame()) shown.push_back(button);
  }
  return shown;
}

const QWidget& HastyTrader::Entry() { return EntryAround(*OrderButtons().at(0)); }

QLineEdit& HastyTrader::NumberField(bool is_price) {
  for (const StepInput* input : Entry().findChildren<StepInput*>()) {
    if (is_price != (qobject_cast<const VolumeInput*>(input) != nullptr)) return input->edit();
  }
  qFatal("the entry lacks a field");
}

}  // namespace vexa
