/*
 * Shows the task page twice in a small window, each time after starting nine more tasks, and
 * checks that its log stands at the end even when a click inside the log came between.
 */
#include "tradewindow/pages/task_page.h"

#include <gtest/gtest.h>

#include <QPlainTextEdit>
#include <QScrollBar>

#include "support/platform/waiting.h"
#include "support/tradesession/trade_rig.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

TEST(OrderTaskPageTest, OpensAtTheNewestLinesEvenAfterAClickOnAnEarlierOne) {
  TradeRig rig;
  ASSERT_TRUE(rig.LogIn());
  QWidget window;
  OrderTaskPage page(rig.session());
  page.setParent(&window);
  page.resize(600, 120);
  window.show();
  const std::vector<OrderScript> unknown(9, {.instrument_id = GbkView("none"), .volume = 1});
  for (const bool again : {false, true}) {
    ASSERT_TRUE(rig.account().tasks().StartByHand(unknown));
    page.show();
    DrainEvents();
    auto& log = Find<QPlainTextEdit>(page, "XPRichEdit1");
    const QScrollBar& bar = *log.verticalScrollBar();
    // Nine tasks must overflow the small height; with a maximum of 0 the next check would prove
    // nothing.
    EXPECT_GT(bar.maximum(), 0);
    EXPECT_EQ(bar.value(), bar.maximum()) << again;
    Click(*log.viewport());
    page.hide();
  }
}

}  // namespace
}  // namespace vexa
