// The whole terminal with a K-line chart in its active pane.
#pragma once

#include <gmock/gmock.h>

#include <QGuiApplication>

#include "chart/kline/kline_chart.h"
#include "marketdata/market/market_table.h"
#include "net/info/info_client.h"
#include "net/info/request_queue.h"
#include "net/link/clients.h"
#include "support/platform/waiting.h"
#include "support/printers.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"
#include "views/panes/view_switching.h"

namespace vexa {

class KLineJourney : public testing::Test {
 protected:
  explicit KLineJourney(const SimOptions& options = {}) : terminal_(options) {}
  void SetUp() override { ASSERT_TRUE(terminal_.Start()); }

  TTechForm& chart() { return dynamic_cast<TTechForm&>(terminal_.active_view()); }
  KLineModel& model() { return chart().model(); }
  std::span<const KLineBar> bars() { return model().data().bars(); }

  [[nodiscard]] static bool WaitForReplies() {
    return WaitUntil([] {
      DrainEvents();
      constexpr FrameType kReplies[] = {FrameType::kKLine, FrameType::kTrend, FrameType::kWeights};
      return std::ranges::none_of(kReplies, FindPendingRequest);
    });
  }

  // Until the chart has its history, and its last close is the simulator's last price.
  [[nodiscard]] bool WaitForBars(const SimStock& stock) {
    const auto follows = [&] {
      return model().data().stock() == StoredStock(stock) && !bars().empty() &&
             StoreHasQuote(simulator_, stock) &&
             bars().back().close == simulator_.Quote(stock).last;
    };
    if (!WaitForReplies() || !WaitUntil(follows)) return false;
    terminal_.PassSeconds(1);  // For all but the close, and for the sub-charts.
    return true;
  }

  // In the active pane.
  [[nodiscard]] bool Open(const SimStock& stock, ChartCycle period = ChartCycle::kDay) {
    VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kKLine);
    attr.stock = StoredStock(stock);
    attr.period = static_cast<uint8_t>(period);
    terminal_.page().ReplaceView(terminal_.active_view(), attr);
    return WaitForBars(stock);
  }

  // What shows and its formulas may need more than the first page.
  [[nodiscard]] bool WaitForHistory() {
    return WaitUntil([&] {
      const size_t count = bars().size();
      chart().grab();
      DrainEvents();
      return WaitForReplies() && bars().size() == count;
    });
  }

  // In a new pane below, which becomes the active one.
  [[nodiscard]] bool OpenBelow(const SimStock& stock, ChartCycle period = ChartCycle::kDay) {
    terminal_.page().Split(terminal_.active_view(), Side::kBottom);
    terminal_.page().views().back()->Activate();
    return Open(stock, period);
  }

  // After the simulator has changed its list of Shanghai's futures.
  [[nodiscard]] bool FetchNameTable() {
    const auto rebuilt = std::make_shared<bool>();
    terminal_.frame().hooks().after_blocks_rebuilt.Add([rebuilt](uint8_t) { *rebuilt = true; });
    NormalClient->RequestCodeUpdate(FindMarketIndexByCode(market_code::kShfe));
    return WaitUntil([&] { return *rebuilt; });
  }

  // Without a window manager, nobody hands the keyboard back after a dialog.
  void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::NoModifier) {
    if (!QGuiApplication::focusWindow()) ShowActive(terminal_.frame());
    PressKey(key, modifiers);
    DrainEvents();
  }

  // Of each pane: "K+MA VOL MACD".
  static std::string FormulasOf(const TTechForm& chart) {
    QStringList panes;
    for (int pane = 0; pane < chart.model().panes().count(); ++pane) {
      QStringList names;
      for (const CVxIndex2* index : chart.model().panes().Chain(pane)) {
        names << index->GetFormulaName().ToQString();
      }
      panes << names.join('+');
    }
    return panes.join(' ').toStdString();
  }

  Terminal terminal_;
  TestSimulator& simulator_ = terminal_.simulator();
};

}  // namespace vexa
