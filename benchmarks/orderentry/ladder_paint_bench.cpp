// A quote and the repaint of a price ladder of 2,000 rows, with 30 showing and 200 working orders.
#include <QApplication>

#include "benchmarks/support/ratio.h"
#include "benchmarks/support/table_view_reference.h"
#include "support/orderentry/panel_rig.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

constexpr char kLadderCode[] = "rb2605";
constexpr int kLadderPrice = 3200;
constexpr int kLadderRows = 2000;
constexpr int kLadderRowsShown = 30;
constexpr int kLadderOrders = 200;

class BusyLadder {
 public:
  // The rig, the order book and the panel are set up here, outside the timed loops. The closing
  // Quote(0) leaves the last price at 3200, so the first timed step, which is 1, already moves it
  // to 3201.
  BusyLadder() {
    if (!rig_.LogIn()) qFatal("no login");
    rig_.Market(kLadderCode, kLadderPrice);
    // With 3200 as the middle, the limits become 4200 and 2201, which is 2,000 prices with both
    // ends counted. They are set before the panel is opened.
    quote().limit_up = kLadderPrice + kLadderRows / 2;
    quote().limit_down = quote().limit_up - kLadderRows + 1;
    // One hundred buys lie at 3199 down to 3180 and one hundred sells at 3202 up to 3221, so there
    // are five orders at each of these prices.
    for (int i = 0; i < kLadderOrders / 2; ++i) {
      rig_.Order(kLadderCode, TradeDirection::kBuy, OffsetFlag::kOpen, 1,
                 kLadderPrice - 1 - i % 20);
      rig_.Order(kLadderCode, TradeDirection::kSell, OffsetFlag::kOpen, 1,
                 kLadderPrice + 2 + i % 20);
    }
    panel_ = &rig_.Float(PanelKind::kMouse, kLadderCode);
    panel_->resize(panel_->width(),
                   (kLadderFixedRows + kLadderRowsShown) * (grid().DefaultRowHeight() + 1) + 2);
    DrainEvents();
    grid().Refresh();
    Quote(0);
  }

  LadderGrid& grid() const { return LadderOf(*panel_); }

  // An odd and an even step differ in the last price, and the depth moves with it. The modulo
  // keeps bid volumes within 100 to 899 and ask volumes within 200 to 899, however many steps are
  // run.
  void Quote(uint32_t step) {
    const int32_t last = kLadderPrice + step % 2;
    quote().last = last;
    for (int level = 0; level < kDepthLevels / 2; ++level) {
      quote().bids[level] = {last - level, 100 + (step + level) % 800};
      quote().asks[level] = {last + 1 + level, 200 + (step + level) % 700};
    }
    rig_.manager().DispatchQuote(stock_);
    rig_.manager().ShowMarkedQuotes();
  }

 private:
  QuoteRecord& quote() const { return *GetQuoteRecord(stock_); }

  PanelRig rig_;
  STKPTR stock_ = PanelRig::StockOf(kLadderCode);
  TOrderPanel* panel_;
};

void PaintLadder(benchmark::State& state) {
  BusyLadder ladder;
  for (uint32_t step = 0; [[maybe_unused]] auto _ : state) {
    ladder.Quote(++step);
    QApplication::processEvents();
  }
}

void PaintLadderReference(benchmark::State& state) {
  BusyLadder ladder;
  const LadderGrid& grid = ladder.grid();
  ReferenceLook look{grid.size(), Font(u"Arial", 16).ToQFont(), grid.DefaultRowHeight() + 1};
  std::vector<ReferenceRow> rows(grid.RowCount());
  for (int col = 0; col < kLadderColumnCount; ++col) {
    look.titles.append("持仓量");
    look.column_widths.push_back(grid.ColWidth(col) + 1);
    for (int row = 0; row < grid.RowCount(); ++row) {
      rows[row].push_back({QString::fromStdString(grid.painter().CellText({col, row})), Qt::black});
    }
  }
  // The reference shares the event loop with the ladder, whose window would otherwise be painted
  // on its time.
  grid.window()->hide();
  TableViewReference table(look, std::move(rows));
  // Both begin at the same top row, so the table shows the same part of the 2,000 rows as the
  // ladder does.
  table.scrollTo(table.model()->index(grid.TopRow(), 0), QAbstractItemView::PositionAtTop);
  for ([[maybe_unused]] auto _ : state) {
    table.viewport()->update();
    QApplication::processEvents();
  }
}

const Ratio kLadderPaint("ladder-paint", 0.5, Timed(PaintLadder), Timed(PaintLadderReference));

}  // namespace
}  // namespace vexa
