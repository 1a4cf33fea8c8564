// What the trader sees on the screen, and how the orders at the broker are held against it.
#include <QAbstractButton>
#include <QApplication>
#include <QTest>
#include <QTimer>

#include "journey/faults/hasty_trader.h"
#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/price_button.h"
#include "platform/gui/message_box.h"
#include "platform/os/format.h"
#include "sim/broker/broker.h"
#include "support/orderentry/panel_user.h"
#include "support/platform/waiting.h"
#include "support/shell/trader.h"
#include "support/sim/stored_quotes.h"
#include "support/tradesession/trade_rig.h"
#include "support/tradewindow/list_user.h"
#include "ui/window/keyboard.h"

namespace vexa {
namespace {

constexpr std::chrono::milliseconds kTimeToReadMore{100};
// That a box has taken what he typed.
constexpr std::chrono::seconds kTimeToNotice{1};
// Longer than the terminal waits for an answer, as he has seen the box only after that.
constexpr int kTimeToRead = 11'000;

PressMemory::Told MeaningOf(const QString& note) {
  using enum PressMemory::Told;
  if (note.contains("稍停再按")) return kOpensNext;
  return note.contains("撤单后才能平仓") || note.contains("平仓委托已发出") ? kLotsAreHeld
                                                                            : kNothing;
}

std::string Compare(std::span<const OrderRequest> sent, const std::vector<ShownOrder>& shown) {
  QStringList texts;
  for (const ShownOrder& order : shown) texts.append(order.Text());
  return Format("sent %s\nshown %s\n", DescribeOrders({sent.begin(), sent.end()}).join(", "),
                texts.join(", "))
      .toStdString();
}

}  // namespace

// A list of volumes may lie over it, and a box that was left opens the keyboard's next contract.
// The rest of a double click on what has lain there is not for the button.
bool HastyTrader::CanBePressed(const QAbstractButton& button) {
  const QWidget& window = *button.window();
  const bool is_in_sight = window.childAt(button.mapTo(&window, button.rect().center())) == &button;
  const auto double_click = static_cast<uint32_t>(QApplication::doubleClickInterval());
  const bool is_reached = is_in_sight && TickCount() - covered_at_ >= double_click;
  // A series of quick presses goes on with each.
  covered_at_ = is_reached ? 0 : TickCount();
  const bool chooses_contract = HoldsKeyboard(*Entry().findChild<ContractBox*>());
  return is_reached && !chooses_contract && BrokerAnswers();
}

bool HastyTrader::BrokerAnswers() {
  const bool is_there =
      terminal_.simulator().WithBroker([](SimBroker& broker) { return !broker.links().stalled(); });
  return is_there && !broker_is_slow_;
}

ShownOrder* HastyTrader::Expect(const QAbstractButton& button) {
  if (!button.isEnabled() || QApplication::activeModalWidget()) return nullptr;
  ShownOrder order = ReadShownOrder(button);
  if (!order.side) FindSideToClose(order);
  CountLotsOf(order);
  order.opens_shown = order.Opens();
  order.arrives = CanBePressed(button) && std::ranges::any_of(kTraded, [&](const auto& traded) {
                    return order.contract == traded.code;
                  });
  return &shown_.emplace_back(order);
}

void HastyTrader::FindSideToClose(ShownOrder& order) {
  const PressMemory::Press last = memory_.LastIn(order.entry);
  order.goes_on =
      last.button == order.button && last.at >= chosen_at_ && TickCount() - last.at < kLeftAloneMs;
  if (order.goes_on) {
    order.side = ClosingDirection(last.position.direction);
  } else {
    order.side = OnlySideToClose(order.contract);
    if (!order.side && order.price) order.side = priced_side_;
  }
}

Answer HastyTrader::Read(const Prompt& box) {
  ++boxes_;
  bool is_read = false;
  const bool declines = dice_.OneIn(4);
  // Nor does he insist on closing more lots than he holds.
  const bool is_short = box.text.contains("持仓数量可能不足");
  const Qt::Key answer_key = declines || is_short ? Qt::Key_Escape : Qt::Key_Return;
  QTimer reader;
  reader.setSingleShot(true);
  reader.callOnTimeout([&] {
    if (!is_read) story_.append("box: " + box.text);
    const bool types_on = !burst_.empty();
    // A click may take the question back. What follows is for the window again.
    while (!burst_.empty() && QApplication::activeModalWidget()) TakeNextInput();
    if (!QApplication::activeModalWidget()) return;
    if (types_on) clock_->Advance(kTimeToNotice);
    is_read = true;
    if (under_next_box_) std::exchange(under_next_box_, nullptr)();
    ComeToFront();
    QTest::lastMouseTimestamp += kTimeToRead;
    PressKey(answer_key);
    reader.start(kTimeToReadMore);  // A notice that another has just joined stays.
  });
  reader.start(0);
  const Answer answer = ShowMessageBox(box);
  agreed_ = answer == Answer::kYes || answer == Answer::kOk;
  // It leaves only now.
  for (ShownOrder& order : shown_) order.pressed_at = TickCount();
  EXPECT_TRUE(is_read || !agreed_ || box.buttons == PromptButtons::kOk)
      << "agreed unread: " << box.text.toStdString() << "\n"
      << Story();
  return answer;
}

void HastyTrader::Settle() {
  DrainEvents();
  EXPECT_TRUE(WaitUntil([this] { return KnowsItsOrders(); })) << Story();
  EXPECT_TRUE(WaitUntil([this] { return ShowsPrices(); })) << Story();
  DrainEvents();
  LookAtScreen();
  CheckOffset();
}

void HastyTrader::LookAtScreen() {
  const QString contract = Entry().findChild<ContractBox*>()->currentText();
  if (std::exchange(contract_, contract) != contract) {
    chosen_at_ = TickCount();
    if (row_ && row_->instrument_id != Gbk(contract).view()) row_.reset();
    has_typed_lots_ = false;
    at_closing_ = nullptr;
    const bool is_whole = AccountOf(terminal_).contracts().FindTradableContract(Gbk(contract));
    if (is_whole && traded_ != contract) traded_ = IsHeld(contract) ? contract : QString();
    memory_.Forget(Entry());
    memory_.OnNewAim();
  }
  const QString volume = NumberField(false).text();
  if (std::exchange(volume_, volume) != volume) {
    NoteNewVolume();
    if (others_close_) volume_changed_at_ = TickCount();
  }
  LookAtClosingPrice();
  const TradeListView& positions = Positions();
  QString in_sight = contract;
  for (const int row : positions.SelectedRows()) {
    in_sight += ListedRows(positions, {"合约", "方向"})[row];
    if (positions.IsInSight(row)) in_sight += " in sight";
  }
  if (std::exchange(in_sight_, in_sight) != in_sight) changed_at_ = TickCount();
}

// A price that is typed is that of both sides.
void HastyTrader::LookAtClosingPrice() {
  const auto price_on = [this](const char* name) {
    const auto* button = Entry().findChild<PriceButton*>(name);
    return button ? button->band() : QString();
  };
  const QString buying = price_on("XPButtonBuy");
  const QString selling = price_on("XPButtonSell");
  const QString closing = price_on("XPButtonClose");
  if (buying == selling) return;
  priced_side_.reset();
  if (closing == buying) priced_side_ = TradeDirection::kBuy;
  if (closing == selling) priced_side_ = TradeDirection::kSell;
}

bool HastyTrader::KnowsItsOrders() {
  if (broker_is_slow_) return true;
  TradeAccount& trader = AccountOf(terminal_);
  if (trader.tasks().state() == OrderTaskRunner::State::kRunning) return false;
  return terminal_.simulator().WithBroker([&](SimBroker& broker) {
    if (broker.links().stalled()) return true;
    if (!SessionOf(terminal_).link_up() || trader.refresh().running()) return false;
    const BrokerAccount& account = broker.Account(kTraderAccount);
    const auto is_known = [&](const CVexaOrderField& order) {
      if (order.submit_status == SubmitStatus::kInsertRejected) {
        return refused_.contains(order.order_number);
      }
      const CVexaOrderField* known = trader.book().FindOrder(order.order_number);
      return known && known->status == order.status;
    };
    return account.Fills().size() == trader.book().fills().size() &&
           std::ranges::all_of(account.Orders(), is_known);
  });
}

void HastyTrader::OnOrderChanged(const CVexaOrderField& order, RowChange) {
  if (order.submit_status == SubmitStatus::kInsertRejected) refused_.insert(order.order_number);
}

void HastyTrader::SeeLots(PressMemory::Closer closer) {
  if (IsHeld(contract_)) traded_ = contract_;
  for (const Traded& traded : kTraded) {
    for (const TradeDirection closing : {TradeDirection::kBuy, TradeDirection::kSell}) {
      ShownOrder order{.contract = traded.code, .side = closing};
      CountLotsOf(order);
      memory_.OnLots(order.position(), order.held, closer);
      int& most = most_held_[order.position()];
      most = std::max(most, order.held);
    }
  }
}

void HastyTrader::NoteNewVolume() {
  most_held_.clear();
  SeeLots();
}

// A refusal that came while the link was down is not told any more.
void HastyTrader::OnListReplaced(TradeList list) {
  SeeLots(PressMemory::Closer::kUnknown);
  if (list != TradeList::kOrders) return;
  terminal_.simulator().WithBroker([&](SimBroker& broker) {
    for (const CVexaOrderField& order : broker.Account(kTraderAccount).Orders()) {
      OnOrderChanged(order, RowChange::kChanged);
    }
  });
}

bool HastyTrader::ShowsPrices() {
  const QString contract = Entry().findChild<ContractBox*>()->currentText();
  const std::set<SimStock> streamed = terminal_.simulator().Subscriptions();
  return std::ranges::all_of(kTraded, [&](const Traded& traded) {
    return streamed.contains(traded.stock) ? StoreHasQuote(terminal_.simulator(), traded.stock)
                                           : contract != traded.code;
  });
}

void HastyTrader::CheckOrders() {
  const QString told = std::exchange(told_, {});
  if (broker_is_slow_ && shown_.empty()) return;
  // To know what has left takes a while. What was not pressed for shows at the next check.
  const std::chrono::milliseconds patience(BrokerAnswers() ? 300 : 0);
  const std::vector<OrderRequest> all = shown_.empty() && unanswered_.empty()
                                            ? terminal_.simulator().WithBroker(InsertsAt)
                                            : InsertsAtBroker(terminal_, patience);
  const std::span<const OrderRequest> sent =
      std::span(all).subspan(std::exchange(orders_known_, all.size()));
  for (const OrderRequest& order : sent) {
    if (IsClosing(order.offset) && row_ == PositionKey::AffectedBy(order)) row_.reset();
  }
  const std::vector<ShownOrder> shown = std::exchange(shown_, {});
  const PressMemory::Told meaning = MeaningOf(told);
  const bool has_read = std::exchange(boxes_, 0) > 0;
  if (!BrokerAnswers() || !unanswered_.empty() || shown.empty()) {
    for (const ShownOrder& order : shown) {
      if (meaning != PressMemory::Told::kNothing) MemoryOf(order).OnPressed(order, {}, meaning);
      if (meaning == PressMemory::Told::kOpensNext) continue;
      MemoryOf(order).OnUnanswered(order);
      unanswered_.push_back(order);
    }
    return CheckLateOrders(sent);
  }
  if (sent.empty() && has_read) {
    if (!agreed_) return;
    for (const ShownOrder& order : shown) MemoryOf(order).OnUnanswered(order);
    return;
  }
  CheckPress(shown, sent, told);
}

void HastyTrader::CheckPress(const std::vector<ShownOrder>& shown,
                             std::span<const OrderRequest> sent, const QString& told) {
  const char* fault = sent.empty() ? nullptr : "not pressed for";
  for (const ShownOrder& order : shown) {
    fault = order.FaultOf(sent);
    if (!fault && sent.empty() && order.arrives && told.isEmpty()) fault = "nothing without a word";
    if (fault) continue;
    if (order.button == &Positions() && (!sent.empty() || told.contains("刚成交"))) {
      (exchange_refuses_ ? may_have_worked_at_ : worked_at_[order.contract]) = TickCount();
    }
    const PressMemory::Told meaning = MeaningOf(told);
    if (!sent.empty() || meaning != PressMemory::Told::kNothing || order.goes_on) {
      MemoryOf(order).OnPressed(order, sent, meaning);
    } else if (order.button == &Positions()) {
      pressed_in_vain_at_ = TickCount();
    }
    const auto opens = [](const OrderRequest& one) { return !IsClosing(one.offset); };
    const bool is_entrys = order.button && order.deed <= ShownOrder::Deed::kAuto;
    const bool has_returned = !asks_ || !is_entrys || sent.empty() || !at_closing_;
    EXPECT_TRUE(has_returned) << "stays at closing\n" << Story();
    if (is_entrys && std::ranges::any_of(sent, opens)) set_to_close_.clear();
    break;
  }
  EXPECT_FALSE(fault) << fault << "\n"
                      << Compare(sent, shown) << "told " << told.toStdString() << "\n"
                      << Story();
}

void HastyTrader::CheckOffset() {
  const auto* closes = Entry().findChild<QAbstractButton*>("XPRadioButton4");
  const bool is_chosen = closes && closes->isChecked();
  const bool has_turned = at_closing_ && closes == at_closing_ && !is_chosen;
  const bool may_return = asks_ && (std::exchange(has_acted_, false) || (boxes_ > 0 && agreed_));
  EXPECT_FALSE(has_turned && IsHeld(contract_) && !may_return) << "turned to opening\n" << Story();
  at_closing_ = is_chosen ? closes : nullptr;
  if (is_chosen) set_to_close_.insert(contract_);
}

// They leave together, each for a press of its own. One that turns a position sends two.
void HastyTrader::CheckLateOrders(std::span<const OrderRequest> sent) {
  const std::vector<ShownOrder> shown = unanswered_;
  if (!shown.empty()) may_have_worked_at_ = TickCount();
  for (const OrderRequest& order : sent) {
    const auto press = std::ranges::find_if(unanswered_, [&](ShownOrder& pressed) {
      pressed.MayDoLess();
      return !pressed.FaultOf({&order, 1});
    });
    ASSERT_NE(press, unanswered_.end()) << Compare(sent, shown) << Story();
    MemoryOf(*press).OnPressed(*press, {&order, 1}, PressMemory::Told::kNothing);
    const bool opens_next = press->opens.most > 0 && IsClosing(order.offset);
    if (!opens_next) unanswered_.erase(press);
  }
}

}  // namespace vexa
