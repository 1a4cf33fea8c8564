/*
 * Works the lists of the trade window with simulated clicks and keys against a simulated broker.
 * SetUp gives the trader a position before the login and keeps the mark price from which the tests
 * count theirs. The tests change, cancel, reverse and export rows, and compare cells through
 * Shows, which waits for the lists to catch up. Answers to the terminal's questions are queued
 * before the step that raises them.
 */
#include <gmock/gmock.h>

#include <QFileDialog>

#include "orderentry/order_panel_mgr.h"
#include "platform/os/files/file.h"
#include "shell/trading/frame_order_panels.h"
#include "sim/broker/broker.h"
#include "support/gui/modal_script.h"
#include "support/shell/trade_user.h"
#include "support/tradewindow/list_user.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::SizeIs;

class TradeListsJourney : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(terminal_.Start());
    price_ = terminal_.simulator().WithBroker([](SimBroker& broker) {
      broker.Hold(kTraderAccount, {.code = "rb2605", .volume = 3, .open_price = 3000});
      return broker.Contract("rb2605").MarkPrice();
    });
    ASSERT_TRUE(LogInThroughWindow(terminal_));
    ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", price_));
  }

  TradeListView& List(const char* name) { return Shown<TradeListView>(terminal_, name); }
  TradeListView& Orders() { return List("XPListView1"); }
  // The wait covers visibility as well as cells, so the list may still be hidden at the call. The
  // rows are read again afterwards, so a failure prints what was listed last.
  [[nodiscard]] testing::AssertionResult Shows(const char* list, const QStringList& columns,
                                               const QStringList& rows) {
    const auto& view = Find<TradeListView>(terminal_.frame(), list);
    return testing::AssertionResult(
               WaitUntil([&] { return view.isVisible() && ListedRows(view, columns) == rows; }))
           << ListedRows(view, columns).join(u'\n').toStdString();
  }
  // A buy 20 below the mark price finds no match at once and stays in the list.
  void Rest(int volume) {
    ASSERT_TRUE(AccountOf(terminal_).orders().SendOrder({.instrument_id = GbkView("rb2605"),
                                                         .price = OrderPrice::Limit(price_ - 20),
                                                         .volume = volume}));
  }
  void Export(const char* button, const QString& name) {
    ModalScript script;
    script.OnDialog<QFileDialog>([&](QFileDialog& dialog) {
      ShowActive(dialog);
      TypeText(QDir::current().filePath(name));
      PressKey(Qt::Key_Return);
    });
    Click(Shown(terminal_, button));
    ShowActive(terminal_.frame());
  }

  Terminal terminal_;
  double price_ = 0;
};

TEST_F(TradeListsJourney, APriceIsChangedInPlaceTwoOrdersAreCancelledAndAPositionIsReversed) {
  for (const int volume : {1, 2, 4}) Rest(volume);
  // The newest order comes first, so row 1 is the one of 2 lots.
  ASSERT_TRUE(Shows("XPListView1", {"委手"}, {"4", "2", "1"}));

  ClickCell(Orders(), 1, "委托价格");
  TypeText("1");
  PressKey(Qt::Key_Escape);
  ClickCell(Orders(), 1, "委托价格");
  TypeText(QString::number(price_ - 10));
  terminal_.prompts().WillAnswer(Answer::kOk);
  // Beside the fields of the order panel.
  Click(*terminal_.frame().order_panels().manager().GetActivePanel(), QPoint(1, 1));
  // The changed order of 2 lots has moved to the top. One prompt in all means that the edit left
  // by Escape asked nothing.
  ASSERT_TRUE(Shows("XPListView1", {"委手"}, {"2", "4", "1"}));
  EXPECT_THAT(terminal_.prompts().TakeTexts(), SizeIs(1));

  ClickRows(Orders(), {1});
  // Extends the selection to rows 1 and 2, the orders of 4 and 1 lots, so that only the changed
  // one is left.
  PressKey(Qt::Key_Down, Qt::ShiftModifier);
  Click(Shown(terminal_, "XPButton1"));
  ASSERT_TRUE(Shows("XPListView1", {"委托价格"}, {QString::number(price_ - 10)}));

  ModalScript script;
  script.OnMenu({"快捷反手"});
  RightClickRow(List("XPListView3"), 0);
  EXPECT_TRUE(Shows("XPListView3", {"方向", "持仓"}, {"　卖|3"}));
  // Three from Rest and one for the changed price leave two for the reversal, which turns 3 lots
  // long into 3 short.
  EXPECT_THAT(InsertsAtBroker(terminal_), SizeIs(6));
}

TEST_F(TradeListsJourney, EachListIsExportedAndAFileIsReplacedOnlyAfterAQuestion) {
  const std::tuple<TradePage, const char*, const char*> lists[] = {
      {TradePage::kOrders, "XPButton53", "委托时间,合约,买卖,"},
      {TradePage::kFills, "XPButton49", "成交时间,合约,买卖,开平,成交价格,手数,投保,委托号,"},
      {TradePage::kConditions, "XPButton54", "状态,条件,"},
      {TradePage::kPositions, "XPButton28", "合约,方向,"},
  };
  // With an old file in place the first export has to ask too, which makes four questions for four
  // lists.
  WriteText("day.csv", "old");
  for (const auto& [page, button, head] : lists) {
    ChooseTradePage(terminal_, page);
    terminal_.prompts().WillAnswer(Answer::kYes);
    Export(button, "day");
    EXPECT_TRUE(ReadText("day.csv").view().StartsWith(Gbk(head))) << head;
  }
  EXPECT_THAT(terminal_.prompts().TakeTexts(), SizeIs(4));

  Export("XPButton28", "day.csv.txt");
  EXPECT_TRUE(ReadText("day.csv.txt").view().Contains("\r\nrb2605,买,-,3,3,3000,"_gbk));
  const FileFault fault(1, FileFault::Lasting::kFromThenOn);
  Export("XPButton28", "full");
  // The failure is the only text, so the export to the new name above asked nothing.
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("写文件失败！"));
}

}  // namespace
}  // namespace vexa
