// A terminal that gets no quotes leaves the screen alone.
#include <gmock/gmock.h>

#include <QApplication>
#include <QPaintEvent>

#include "shell/pages/page_commands.h"
#include "shell/quote_board/quote_board.h"
#include "support/platform/waiting.h"
#include "support/shell/trade_user.h"
#include "support/sim/stored_quotes.h"

namespace vexa {
namespace {

// Notes whoever paints outside the clock and the link panel.
class PaintWatch : public QObject {
 public:
  // The filter sits on the application, so it sees the paints of all widgets. The frame must
  // already hold Panel6, as clock_ is dereferenced later.
  explicit PaintWatch(TMFrame& frame) : frame_(frame), clock_(frame.findChild<QWidget*>("Panel6")) {
    qApp->installEventFilter(this);
  }

  const std::set<std::string>& painters() const { return painters_; }
  // Of the clock, since anyone else last painted.
  int quiet_ticks() const { return quiet_ticks_; }
  // Leaves quiet_ticks_ running; only a paint elsewhere resets that.
  void Forget() { painters_.clear(); }

 private:
  QRect PlaceOf(const QWidget& panel) const { return {panel.mapToGlobal(QPoint()), panel.size()}; }

  // Returns false on each path, so the watched widgets still get their events.
  bool eventFilter(QObject* target, QEvent* event) override {
    if (event->type() != QEvent::Paint || !target->isWidgetType()) return false;
    const auto& widget = static_cast<const QWidget&>(*target);
    if (&widget == clock_) ++quiet_ticks_;
    // The region comes in the widget's own coordinates and is moved to the screen's, where it can
    // be compared with the two panels.
    const QRegion area =
        static_cast<QPaintEvent*>(event)->region().translated(PlaceOf(widget).topLeft());
    // Judges by place, not by widget: a parent that repaints only the ground beneath the clock
    // does not count.
    if ((area - PlaceOf(*clock_) - PlaceOf(*frame_.findChild<QWidget*>("Panel5"))).isEmpty()) {
      return false;
    }
    painters_.insert(widget.metaObject()->className() + (" " + widget.objectName()).toStdString());
    quiet_ticks_ = 0;
    return false;
  }

  TMFrame& frame_;
  QWidget* clock_;
  std::set<std::string> painters_;
  int quiet_ticks_ = 0;
};

TEST(Idle, WithoutQuotesOnlyTheClockAndTheLinkPanelRepaint) {
  constexpr int kFourTablesPage = 1;
  constexpr int kTicksToSettle = 3;
  // Past every periodic task of the frame.
  constexpr int kSeconds = 70;
  Terminal terminal;
  ASSERT_TRUE(terminal.Start());
  TestSimulator& simulator = terminal.simulator();
  terminal.frame().pages().OpenPageAt(kFourTablesPage);
  terminal.page().RunPaneCommand(Msg::kShowTrendChart, *terminal.page().views().back());
  terminal.frame().quote_board().Show(true);
  ASSERT_TRUE(LogInToTrade(terminal));
  TradeDockOf(terminal).SetShown(true);
  // The first quote must be in before the watch begins, or its paint would blur the start.
  ASSERT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator, sim_stock::kCopper); }));
  PaintWatch watch(terminal.frame());

  // In real time, as the flashes fade and any other timer runs by that.
  simulator.Trade(1000);
  // Proves that the watch does notice a paint; without it the empty list at the end would mean
  // little.
  ASSERT_TRUE(WaitUntil([&] { return !watch.painters().empty(); }));
  ASSERT_TRUE(WaitUntil([&] { return watch.quiet_ticks() >= kTicksToSettle; }))
      << testing::PrintToString(watch.painters());

  watch.Forget();
  // Moves the simulator's clock and the terminal's by the same second, then lets the due work
  // paint.
  for (int second = 0; second < kSeconds; ++second) {
    simulator.AdvanceClock(std::chrono::seconds(1));
    terminal.PassSeconds(1);
    DrainEvents();
  }
  EXPECT_THAT(watch.painters(), testing::IsEmpty());
  // Guards against a terminal that painted nothing at all: the clock must have ticked through the
  // 70 seconds.
  EXPECT_GE(watch.quiet_ticks(), kSeconds);
}

}  // namespace
}  // namespace vexa
