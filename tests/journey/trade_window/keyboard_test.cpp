// The keyboard is the user's: only what he does himself, or his own pause, puts it on order keys.
#include "dialogs/search/smart_keyboard.h"
#include "journey/trade_window/trade_window_journey.h"
#include "tradewindow/lists/rows/order_rows.h"
#include "tradewindow/lists/table/list_view.h"

namespace vexa {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

class KeyboardJourney : public TradeWindowJourney {
 protected:
  QWidget* search() { return terminal_.frame().findChild<TSmartKB*>(); }
  void ClickView() {
    Click(terminal_.active_view());
    DrainEvents();
  }
};

TEST_F(KeyboardJourney, APauseInTypingOrdersAndCancelsNothing) {
  PresetTradeSetting("Script", "SimpleUI", "0");
  AtBroker([](SimBroker& broker) { broker.desk().SetMatching(false); });
  StartTrading();
  FakeClock clock(UtcNow(), TickCount());
  const auto pause = [&] {
    clock.Advance(std::chrono::seconds(4));
    terminal_.PassSeconds(1);
  };

  ClickOn("ComboBox1");
  TypeText("rb26");
  pause();
  TypeText("05");
  PressKey(Qt::Key_Return);
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  TypeText("1");
  pause();
  TypeText("0");
  PressKey(Qt::Key_Return);
  TypeText("31");
  pause();
  TypeText("00");
  PressKey(Qt::Key_Return);
  terminal_.prompts().WillAnswer(Answer::kYes);
  TypeText("1");
  ASSERT_THAT(InsertsAtBroker(terminal_), SizeIs(1));
  EXPECT_EQ(InsertsAtBroker(terminal_)[0].volume, 10);
  EXPECT_EQ(InsertsAtBroker(terminal_)[0].price, 3100);
  const TradeBook& book = AccountOf(terminal_).book();
  ASSERT_TRUE(WaitUntil([&] { return book.PendingVolume({GbkView("rb2605")}) == 10; }));
  terminal_.prompts().TakeTexts();

  auto& orders = Shown<TradeListView>(terminal_, "XPListView1");
  Click(*orders.viewport(), orders.CellRect(0, OrderRows::kPrice).Center());
  pause();
  TypeText("0");
  PressKey(Qt::Key_Escape);
  ClickView();
  TypeText("6");
  pause();
  TypeText("01");
  EXPECT_NE(search(), nullptr);
  EXPECT_EQ(book.PendingVolume({GbkView("rb2605")}), 10);
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());

  PressKey(Qt::Key_Escape);
  pause();
  EXPECT_EQ(FocusName(), "XPButton39") << "from a view it returns to the order keys";
}

TEST_F(KeyboardJourney, ALoginAndItsIdlePageLeaveAnOpenSearchAlone) {
  HoldRebar(2);
  StartTrading();
  SetPositionStops(AccountOf(terminal_), {GbkView("rb2605")}, {{.volume = 2, .stop_price = 100}});
  Restart();
  PressKey(Qt::Key_F12);
  ClickView();
  TypeText("c");
  ASSERT_TRUE(LogInToTrade(terminal_, TradeStage::kReview));
  DrainEvents();
  ASSERT_EQ(page(), TradePage::kReview);
  TypeText("u");
  PressKey(Qt::Key_Return);
  DrainEvents();
  EXPECT_EQ(session().stage(), TradeStage::kReview) << "the stops were armed unread";

  session().Close();
  dock().SetShown(true);
  ClickView();
  TypeText("c");
  terminal_.PassSeconds(60);
  EXPECT_FALSE(dock().shown());
  ASSERT_NE(search(), nullptr);
  EXPECT_TRUE(search()->isAncestorOf(QApplication::focusWidget()));
}

}  // namespace
}  // namespace vexa
