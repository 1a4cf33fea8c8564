// What the trader sees on the screen, and how the orders at the broker are held against it.
#include <QAbstractButton>
#include <QApplication>
#include <QTest>
#include <QTimer>

#include "journey/faults/hasty_trader.h"
#include "orderentry/inputs/contract_box.h"
#include "platform/gui/message_box.h"
#include "platform/os/format.h"
#include "sim/broker/broker.h"
#include "support/orderentry/panel_user.h"
#include "support/platform/waiting.h"
#include "support/shell/trader.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"
#include "ui/window/keyboard.h"

namespace vexa {
namespace {

constexpr std::chrono::milliseconds kTimeToReadMore{100};
// That a box has taken what he typed.
constexpr std::chrono::seconds kTimeToNotice{1};
// Longer than the terminal waits for an answer, as he has seen the box only after that.
constexpr int kTimeToRead = 11'000;
// By now a series of closes is over, if nothing is held.
constexpr int kGoneMs = 1000;
constexpr int kHeldMs = 3000;

std::string Compare(std::span<const OrderRequest> sent, const std::vector<ShownOrder>& shown) {
  QStringList texts;
  for (const ShownOrder& order : shown) texts.append(order.Text());
  return Format("sent %s\nshown %s\n", DescribeOrders({sent.begin(), sent.end()}).join(", "),
                texts.join(", "))
      .toStdString();
}

}  // namespace

// A list of volumes may lie over it, and a box that was left opens the keyboard's next contract.
bool HastyTrader::CanBePressed(const QAbstractButton& button) {
  const QWidget& window = *button.window();
  const bool is_in_sight = window.childAt(button.mapTo(&window, button.rect().center())) == &button;
  const bool chooses_contract = HoldsKeyboard(*Entry().findChild<ContractBox*>());
  return is_in_sight && !chooses_contract && BrokerAnswers();
}

bool HastyTrader::BrokerAnswers() {
  const bool is_there =
      terminal_.simulator().WithBroker([](SimBroker& broker) { return !broker.links().stalled(); });
  return is_there && !broker_is_slow_;
}

bool HastyTrader::SeriesGoesOn() {
  const bool turned_elsewhere =
      contract_changed_at_ && TickCount() - *contract_changed_at_ >= kTimeToSeeMs;
  if (!first_of_series_ || turned_elsewhere) return false;
  const bool repeats_close = first_of_series_->has_closed && SeriesHasOrdered();
  if (!repeats_close) return last_gap_ < QApplication::doubleClickInterval();
  ShownOrder closed = *first_of_series_;
  CountLotsOf(closed);
  const bool outlasts_its_lots = closed.takes == ShownOrder::Takes::kAllToClose;
  return last_gap_ < (closed.held > 0 || outlasts_its_lots ? kHeldMs : kGoneMs);
}

ShownOrder* HastyTrader::Expect(const QAbstractButton& button) {
  if (!button.isEnabled() || QApplication::activeModalWidget()) return nullptr;
  ShownOrder order = ReadShownOrder(button);
  const bool goes_on = SeriesGoesOn();
  if (order.goes_by_lots) {
    order.side = goes_on ? first_of_series_->side : OnlySideToClose(order.contract);
  }
  CountLotsOf(order);
  order.must_act = CanBePressed(button) && std::ranges::any_of(kTraded, [&](const auto& traded) {
                     return order.contract == traded.code;
                   });
  if (!goes_on) {
    const int just_gone = LotsJustGone(order.side);
    // Who presses on at once may still mean them.
    const bool is_repeated =
        first_of_series_ && first_of_series_->has_lost_lots && last_gap_ < kGoneMs;
    order.must_act &= !is_repeated;
    order.has_lost_lots = is_repeated || just_gone > 0;
    order.closable += just_gone;
    first_of_series_ = order;
    orders_before_series_ = orders_known_;
    contract_changed_at_.reset();
    order.may_open = order.LotsItMayOpen();
  } else if (contract_changed_at_) {
    order.must_act = false;
    order.may_open = 0;
  } else {
    order.must_act &= first_of_series_->must_act && !first_of_series_->has_lost_lots;
    order.may_open = first_of_series_->has_closed ? 0 : first_of_series_->LotsItMayOpen();
    // With nothing left to close, it only says so.
    if (first_of_series_->has_closed && order.closable == 0) order.must_act = false;
  }
  last_gap_ = 0;
  CountLotsOf(order);
  const bool may_only_close = order.contract == chosen_to_close_;
  order.may_end_early = !BrokerAnswers() || exchange_refuses_ || may_only_close;
  order.must_act &= !may_only_close || order.closable > 0;
  return &shown_.emplace_back(order);
}

Answer HastyTrader::Read(const Prompt& box) {
  ++boxes_;
  bool is_read = false;
  const Qt::Key answer_key = dice_.OneIn(4) ? Qt::Key_Escape : Qt::Key_Return;
  QTimer reader;
  reader.setSingleShot(true);
  reader.callOnTimeout([&] {
    if (!is_read) story_.append("box: " + box.text);
    const bool types_on = !burst_.empty();
    while (!burst_.empty()) TakeNextInput();
    if (types_on) clock_->Advance(kTimeToNotice);
    if (!QApplication::activeModalWidget()) return;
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
  const QString contract = Entry().findChild<ContractBox*>()->currentText();
  if (std::exchange(contract_, contract) != contract) contract_changed_at_ = TickCount();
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

// A refusal that came while the link was down is not told any more.
void HastyTrader::OnListReplaced(TradeList list) {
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
  // To know what has left by now takes a while then.
  if (broker_is_slow_ && shown_.empty()) return;
  const std::vector<OrderRequest> all = InsertsAtBroker(terminal_);
  const std::span<const OrderRequest> sent =
      std::span(all).subspan(std::exchange(orders_known_, all.size()));
  const std::vector<ShownOrder> shown = std::exchange(shown_, {});
  const int boxes = std::exchange(boxes_, 0);
  const bool is_late = BrokerAnswers() && (shown.empty() || !unanswered_.empty());
  if (!BrokerAnswers() || is_late) std::ranges::copy(shown, std::back_inserter(unanswered_));
  if (is_late) return CheckLateOrders(sent);
  if (sent.empty()) {
    for (const ShownOrder& order : shown) {
      EXPECT_TRUE(!order.must_act || order.LotsDue() == 0 || boxes > 0)
          << "swallowed " << order.Text().toStdString() << "\n"
          << Story();
    }
    return;
  }
  if (!shown.empty() && shown.front().takes == ShownOrder::Takes::kItsLots) {
    chosen_to_close_.clear();
  }
  // 平仓 goes on with the side that it has closed.
  if (first_of_series_ && !first_of_series_->side) first_of_series_->side = sent.front().direction;
  EXPECT_TRUE(std::ranges::any_of(shown, [&](const auto& order) { return order.Covers(sent); }))
      << Compare(sent, shown) << Story();
}

// They leave together, each for a press of its own. One that turns a position sends two.
void HastyTrader::CheckLateOrders(std::span<const OrderRequest> sent) {
  const std::vector<ShownOrder> shown = unanswered_;
  for (const OrderRequest& order : sent) {
    const auto press = std::ranges::find_if(unanswered_, [&](ShownOrder& pressed) {
      pressed.may_end_early = true;
      return pressed.Covers({&order, 1});
    });
    ASSERT_NE(press, unanswered_.end()) << Compare(sent, shown) << Story();
    const bool opens_next =
        press->takes == ShownOrder::Takes::kAllToReverse && IsClosing(order.offset);
    if (!opens_next) unanswered_.erase(press);
  }
}

}  // namespace vexa
