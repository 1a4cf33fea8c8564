/*
 * Checks which orders quick actions on rows of the position and order lists lead to, and what a
 * double click on an order does. The fixture puts positions and orders straight into a trade book,
 * without a broker or a session. The tests pass keys or order numbers to the functions that make
 * the tasks and compare volumes or whole lines of text. What can be closed depends on both the
 * position and the closing orders that are still open, so a position is stored together with an
 * order that freezes part of it.
 */
#include "tradesession/orders/list_actions.h"

#include <gmock/gmock.h>

#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {
namespace {

// Turns the scripts into lines, so that one comparison covers direction, offset, hedge flag,
// volume and description. The lots to reopen appear only if there are some. The price kind is
// checked on the way and is not part of the text.
QStringList Described(const QuickTasks& tasks) {
  QStringList lines;
  for (const OrderScript& task : tasks.scripts) {
    EXPECT_EQ(task.price_kind, AnyPriceKind(task.direction));
    const QString reopens = task.reopens > 0 ? Format(" 反向开仓 %i", task.reopens) : "";
    lines.append(Format("%s%s%s %i%s: %s", TradeDirectionName(task.direction),
                        OffsetFlagName(task.offset), HedgeFlagName(task.hedge), task.volume,
                        reopens, task.description));
  }
  return lines;
}

class ListActions : public testing::Test {
 protected:
  const PositionKey& Hold(const PositionKey& key, int volume, int frozen) {
    InvestorPosition_Lite position{key};
    position.volume = volume;
    book_.AddPosition(position);
    // The frozen lots come from a queueing close for the opposite direction. With frozen at 0 an
    // order for no lots is stored, which ties up nothing.
    book_.StoreOrder({.instrument_id = key.instrument_id,
                      .direction = ClosingDirection(key.direction),
                      .offset = OffsetFlag::kClose,
                      .hedge = key.hedge,
                      .status = OrderStatus::kNoTradeQueueing,
                      .order_number = ++last_number_,
                      .volume = frozen});
    return key;
  }
  // The order is for 5 lots in all cases, and traded says how many of them were filled. Each call
  // takes a new number, so earlier orders stay in the book.
  const CVexaOrderField& Bought(OrderStatus status, int traded,
                                OffsetFlag offset = OffsetFlag::kOpen) {
    return book_.StoreOrder({.instrument_id = rebar_.instrument_id,
                             .offset = offset,
                             .status = status,
                             .order_number = ++last_number_,
                             .volume = 5,
                             .traded_volume = traded,
                             .limit_price = 3200});
  }

  const PositionKey rebar_{GbkView("rb2605")};
  const PositionKey copper_{GbkView("cu2604"), PositionDirection::kShort, HedgeFlag::kHedge};
  // Declared before the book, which is built with it: members are constructed in the order of
  // their declaration.
  const TradeEvents events_;
  TradeBook book_{events_};
  int last_number_ = 0;
};

TEST_F(ListActions, APositionIsClosedByWhatIsFreeAndLockedByAllOfIt) {
  // The second key has no position in the book and must be passed over without a task. Of the 5
  // rebar lots 2 are frozen, so closing and reversing take 3. Locking opens lots on the other side
  // and takes all 5.
  const PositionKey keys[] = {Hold(rebar_, 5, 2), {GbkView("gone")}, Hold(copper_, 1, 0)};
  const std::pair<QuickAction, QStringList> cases[] = {
      {QuickAction::kClose,
       {"卖出平仓投机 3: 对 rb2605(买,投) 快捷平仓",
        "买入平仓保值 1: 对 cu2604(卖,  保) 快捷平仓"}},
      {QuickAction::kCloseAll,
       {"卖出平仓投机 3: 对 rb2605(买,投) 执行全部平仓",
        "买入平仓保值 1: 对 cu2604(卖,  保) 执行全部平仓"}},
      {QuickAction::kLock,
       {"卖出开仓投机 5: 对 rb2605(买,投) 快捷锁仓",
        "买入开仓保值 1: 对 cu2604(卖,  保) 快捷锁仓"}},
      {QuickAction::kReverse,
       {"卖出平仓投机 3 反向开仓 3: 对 rb2605(买,投) 快捷反手（平仓）",
        "买入平仓保值 1 反向开仓 1: 对 cu2604(卖,  保) 快捷反手（平仓）"}},
  };
  for (const auto& [action, tasks] : cases) {
    EXPECT_EQ(Described(TasksForPositions(book_, keys, action, {})), tasks);
  }
}

TEST_F(ListActions, OnlyAFinishedOrderThatOpenedLotsIsActedOn) {
  struct Case {
    OrderStatus status;
    int traded;
    OffsetFlag offset;
    QStringList tasks;
    OrderDoubleClick double_click;
  };
  // What counts is the filled part: a cancelled order with 2 of 5 filled gives a close of 2, one
  // without fills gives none. An order still queueing is cancelled by the double click, even with
  // 2 lots filled.
  const Case cases[] = {
      {OrderStatus::kAllTraded,
       5,
       OffsetFlag::kOpen,
       {"卖出平仓投机 5: 对 rb2605(买,投) 快捷平仓"},
       OrderDoubleClick::kPreparesClose},
      {OrderStatus::kCancelled,
       2,
       OffsetFlag::kOpen,
       {"卖出平仓投机 2: 对 rb2605(买,投) 快捷平仓"},
       OrderDoubleClick::kPreparesClose},
      {OrderStatus::kCancelled, 0, OffsetFlag::kOpen, {}, OrderDoubleClick::kCannotCancel},
      {OrderStatus::kPartTradedQueueing, 2, OffsetFlag::kOpen, {}, OrderDoubleClick::kCancels},
      {OrderStatus::kAllTraded, 5, OffsetFlag::kClose, {}, OrderDoubleClick::kCannotCancel},
  };
  // More than any of the orders has filled, so the position does not limit the volumes here.
  Hold(rebar_, 9, 0);
  for (const Case& one : cases) {
    const CVexaOrderField& order = Bought(one.status, one.traded, one.offset);
    EXPECT_EQ(Described(TasksForOrders(book_, {&order.order_number, 1}, QuickAction::kClose, {})),
              one.tasks);
    EXPECT_EQ(DoubleClickOn(order, {}), one.double_click);
  }
}

TEST_F(ListActions, OfAnOrdersLotsOnlyThoseStillHeldAreClosedOrLocked) {
  const int orders[] = {Bought(OrderStatus::kAllTraded, 5).order_number,
                        Bought(OrderStatus::kAllTraded, 2).order_number};
  const auto lots = [&](QuickAction action) {
    std::vector<int> volumes;
    for (const OrderScript& task : TasksForOrders(book_, orders, action, {}).scripts) {
      volumes.push_back(task.volume);
    }
    return volumes;
  };
  for (const QuickAction action : {QuickAction::kClose, QuickAction::kReverse, QuickAction::kLock})
    EXPECT_THAT(lots(action), testing::IsEmpty()) << "a naked lot";
  // An empty result alone would not say why, so the lots already closed are reported as well.
  EXPECT_TRUE(TasksForOrders(book_, orders, QuickAction::kLock, {}).met_closed_lots);
  Hold(rebar_, 6, 2);
  // 6 held less 2 frozen leaves 4. The first order would take 5 and gets these 4, and the second
  // gets no task.
  EXPECT_THAT(lots(QuickAction::kClose), testing::ElementsAre(4));
  // Frozen lots can be locked too, so 6 are shared out: 5 to the first order and the remaining one
  // to the second.
  EXPECT_THAT(lots(QuickAction::kLock), testing::ElementsAre(5, 1));
  EXPECT_EQ(TasksForOrders(book_, orders, QuickAction::kClose, {}).frozen_lots, 2);
}

TEST_F(ListActions, ThePreparedCloseOfAnOrderIsNoMoreThanCanBeClosed) {
  EXPECT_EQ(ClosingOrder::Of(Bought(OrderStatus::kAllTraded, 5), book_).volume, 0);
  Hold(rebar_, 6, 4);
  // The smaller of two limits holds: 6 less 4 frozen leaves 2 of the 5 bought, while below only
  // the one filled lot counts.
  EXPECT_EQ(ClosingOrder::Of(Bought(OrderStatus::kAllTraded, 5), book_).volume, 2);
  EXPECT_EQ(ClosingOrder::Of(Bought(OrderStatus::kCancelled, 1), book_).volume, 1);
}

}  // namespace
}  // namespace vexa
