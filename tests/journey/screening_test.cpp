// Screening options against the simulator.
#include <gmock/gmock.h>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "net/info/info_events.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "quote/screening/screening_dialog.h"
#include "shell/chrome/frame_chrome.h"
#include "shell/chrome/tool_bar.h"
#include "support/marketdata/served_names.h"
#include "support/platform/waiting.h"
#include "support/shell/menu_user.h"
#include "support/shell/ranking_waits.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/controls.h"

namespace vexa {
namespace {

// Every test starts with the screening form open, the name of the target block typed in and one
// criterion pressed. Screen() then runs the form and returns the messages.
class ScreeningJourney : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(terminal_.Start());
    ChooseFromMainMenu(terminal_.frame(), {"特色功能", "期权筛选"});
    Find<TXPComboBox>(form(), "XPComboBox1").setEditText("活跃期权");
    Press(form(), "XPCheckBox6");
  }

  TOptionFilterForm& form() {
    return Find<TOptionFilterForm>(terminal_.frame(), "OptionFilterForm");
  }
  // Null as long as no block of that name is stored. It is looked up on each call, so it can also
  // be used after a restart.
  static const BLOCK* Result() { return Blocks().FindBlockByName("活跃期权"_gbk); }

  // `meanwhile` runs once the progress window shows. Returns what is reported.
  QString Screen(const std::function<void(QDialog&)>& meanwhile = [](QDialog&) {}) {
    ModalScript script;
    script.OnDialog([&](QDialog& progress) {
      meanwhile(progress);
      // Stays in the dialog's callback until the progress window has gone, so the run is over
      // before the messages are collected.
      EXPECT_TRUE(WaitUntil([&] { return !progress.isVisible(); }));
    });
    Press(form(), "XPButton1");
    // Several messages would be joined by a bar, so comparing with a single text also shows that
    // nothing else was reported.
    return terminal_.prompts().TakeTexts().join(u'|');
  }

  Terminal terminal_;
  TestSimulator& simulator_ = terminal_.simulator();
};

TEST_F(ScreeningJourney, MoreOptionsThanOneRequestHoldsAreStoredAndThereAfterARestart) {
  Find<TXPEdit>(form(), "XPEdit2").setText("0.05");
  std::set<SimStock> expected;
  const auto& options = CalcCenter::Get<OptionsCalculator>();
  for (const SimStock& stock : simulator_.Instruments()) {
    const IDS* underlying = options.GetUnderlyingRecord(StoredStock(stock));
    // An instrument without an underlying is no option and cannot be part of the result.
    if (!underlying) continue;
    const SimQuote whole =
        simulator_.Quote({GetMarketCode(underlying->market), underlying->code.view()});
    // The option's open interest must exceed 0.05 percent of its underlying's. With 200,000 for
    // the underlying the right side is 10,000, so 100 contracts are not enough and 101 are.
    if (simulator_.Quote(stock).open_interest * 100.0 > whole.open_interest * 0.05) {
      expected.insert(stock);
    }
  }
  // Makes sure that the run needs more than one request; with fewer matches the test would not
  // show what its name says.
  ASSERT_GT(expected.size(), ScreeningRun::kChunkSize);

  EXPECT_EQ(Screen(), Format("筛选到%d个期权品种\r\n并成功存储到活跃期权板块", expected.size()));
  EXPECT_FALSE(form().isVisible());
  terminal_.frame().chrome().tool_bar().Button(Tool::kOptionFilter).click();
  EXPECT_TRUE(form().isVisible());
  // The stored block must be offered in the form's list when the form is opened again.
  EXPECT_GE(Find<TXPComboBox>(form(), "XPComboBox1").findText("活跃期权"), 0);
  EXPECT_EQ(Find<TXPComboBox>(form(), "XPComboBox1").currentText(), "活跃期权")
      << "and not the first block";

  ASSERT_TRUE(terminal_.Restart());
  std::set<SimStock> stored;
  for (const BLKSTKPTR& item : Result()->items) {
    // Compared by codes, as the handles in the block belong to the name tables loaded after the
    // restart.
    stored.insert({GetMarketCode(item.market), GetNameRecord(item.ToStkPtr())->code.view()});
  }
  EXPECT_EQ(stored, expected);
}

TEST_F(ScreeningJourney, EveryPhaseFetchesItsFigures) {
  // These come on top of the criterion that SetUp has already pressed.
  for (const char* criterion : {"XPCheckBox5", "XPCheckBox7", "XPRadioButton6"}) {
    Press(form(), criterion);
  }
  Find<TXPEdit>(form(), "XPEdit3").setText("1");
  Find<TXPEdit>(form(), "XPEdit4").setText("100");
  EXPECT_THAT(Screen().toStdString(), testing::HasSubstr("成功"));
  // Two or three strikes of each of the 28 series, of which nothing was streamed.
  EXPECT_THAT(Result()->items.size(), testing::AllOf(testing::Ge(28 * 4), testing::Le(28 * 6)));
}

TEST_F(ScreeningJourney, ASilentServerFailsItAndCancellingStoresNothing) {
  simulator_.Stall(Port::kInfo);
  // The count is taken when the lambda is created, before the run starts, so the wait ends only
  // with a sort request that this run has sent.
  const auto await_request = [&, asked = simulator_.RequestCount(Port::kInfo, FrameType::kSort)] {
    ASSERT_TRUE(
        WaitUntil([&] { return simulator_.RequestCount(Port::kInfo, FrameType::kSort) > asked; }));
  };
  EXPECT_EQ(Screen([&](QDialog& progress) {
              await_request();
              // Moves the time forward by the whole reply limit once the request is out, so the
              // run times out without a real wait. The clock must live until the window has
              // closed.
              const FakeClock later(UtcNow(), TickCount() + ScreeningRun::kReplyLimitMs);
              EXPECT_TRUE(WaitUntil([&] { return !progress.isVisible(); }));
            }),
            "行情数据请求失败，筛选失败");
  // Here XPButton1 belongs to the progress window and cancels the run, which reports nothing.
  EXPECT_EQ(Screen([](QDialog& progress) { Press(progress, "XPButton1"); }), "");

  simulator_.Stall(Port::kInfo, false);
  // The held-back replies come in now, and even they must not make the ended runs store a block.
  AwaitRankingsSoFar();
  EXPECT_EQ(Result(), nullptr);
  EXPECT_TRUE(form().isVisible());
}

TEST_F(ScreeningJourney, ANewNameTableFailsARun) {
  simulator_.Stall(Port::kInfo);
  ServedTables tables = TablesOf(*GetMarket(0));
  tables.names.pop_back();
  // The stalled port keeps the run waiting for its reply, so the shortened name table arrives
  // while it is still under way.
  EXPECT_EQ(Screen([&](QDialog&) { Send(FrameHandle(), MarketTablesArrived{0, tables}); }),
            "行情数据请求失败，筛选失败");
  EXPECT_EQ(Result(), nullptr);
}

}  // namespace
}  // namespace vexa
