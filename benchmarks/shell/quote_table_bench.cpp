// The quote table in the real frame, against Qt's table view with the same size, font and texts.
#include "benchmarks/shell/quote_table_bench.h"

#include <random>

#include <QCoreApplication>

#include "benchmarks/support/ratio.h"
#include "benchmarks/support/table_view_reference.h"
#include "core/settings/theme.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "net/link/clients.h"
#include "net/realtime/realtime_client.h"
#include "platform/gui/paint/canvas.h"
#include "quote/columns/cell.h"
#include "quote/columns/table_defs.h"
#include "quote/grid/table_grid.h"
#include "quote/table/quote_table.h"
#include "support/net/rt_frames.h"
#include "support/platform/waiting.h"
#include "support/shell/terminal.h"

namespace vexa {
namespace {

// Far more rows than show, so both tables hold a long list but paint only a part of it.
constexpr size_t kRows = 1000;
constexpr int kShownRows = 50;
constexpr int kColumns = 20;
// Each quotes every row that shows: the others are not streamed.
constexpr int kPackets = 8;
constexpr uint32_t kQuoteTime = 93500;

// Gathers the instruments of all markets in market order and keeps the first kRows that can be
// quoted, so every scene in a run shows the same list.
BlockId MakeLongBlock() {
  std::vector<STKPTR> stocks;
  for (const auto& market : MarketTable()) {
    for (const IDS& record : market->instruments())
      stocks.push_back(STKPTR::FromNameRecord(&record));
  }
  // A continuous contract is never quoted by its own code.
  std::erase_if(stocks,
                [](STKPTR stock) { return GetNameRecord(stock)->code.view().EndsWith("20"); });
  // Must come before the resize, which would otherwise fill a short list up with empty entries.
  if (stocks.size() < kRows) qFatal("The simulator lists too few instruments.");
  stocks.resize(kRows);
  return Blocks().SetBlock({.identity = "long", .name = "long", .items = stocks});
}

// Builds on the quote in store, with steps from 1 to 50, so the last price, volume and open
// interest differ from those stored. MakePackets receives nothing in between, so all packets start
// from the same record and do not add up.
Bytes NextQuoteItem(STKPTR stock, std::mt19937& random) {
  const QuoteRecord& now = *GetQuoteRecord(stock);
  const auto some = [&] { return static_cast<uint16_t>(1 + random() % 50); };
  RtQuoteItem<5> item{.market_code = GetMarketCode(stock.market),
                      .time = kQuoteTime,
                      .high = now.high,
                      .low = now.low,
                      .last = now.last + some(),
                      .volume = now.volume + some(),
                      .open_interest = now.open_interest + some(),
                      .amount = now.amount,
                      .last_volume = static_cast<float>(some()),
                      .code = GetNameRecord(stock)->code.view(),
                      .average = now.average};
  // For a last price of 3500 the bids run 3500, 3499 and so on down, and the asks 3501, 3502 and
  // so on up.
  for (int level = 0; level < item.kLevels; ++level) {
    item.bids[level] = {item.last - level, some()};
    item.asks[level] = {item.last + 1 + level, some()};
  }
  return Item(RtItemType::kQuote5, item);
}

// A terminal whose table shows exactly kShownRows by kColumns, all with quotes.
class Scene {
 public:
  // The order matters: the columns are cut before the frame is fitted to their widths, the frame
  // is fitted before the wait so that the rows in question show, and the packets come last because
  // they are derived from the quotes that have arrived.
  Scene() {
    if (!terminal_.Start()) qFatal("The terminal did not start.");
    TableDefOf(TableLayout::kFutures).columns.resize(kColumns);
    table().AddBlockTab(MakeLongBlock());
    table().LocateStock(table().rows().Stock(0));
    FitFrame();
    // A last price of zero means that no quote has come yet. The bottom row that shows stands for
    // those above it.
    if (!WaitUntil([&] { return GetQuoteRecord(table().rows().Stock(kShownRows - 1))->last; })) {
      qFatal("No quotes came.");
    }
    MakePackets();
  }

  TReport& table() { return static_cast<TReport&>(terminal_.active_view()); }
  const std::vector<Bytes>& packets() const { return packets_; }

  // Copies size, font, row height, titles and widths from the live grid, so that the reference has
  // the same area and the same cells to paint.
  ReferenceLook Look() {
    const TableGrid& grid = table().grid();
    ReferenceLook look{grid.size(), TableStyle::ForFontStep(1).cell_font.ToQFont(),
                       grid.DefaultRowHeight()};
    for (int col = 0; col < kColumns; ++col) {
      look.titles.append(ColumnTitle(*table().ColumnAt(col)).toString());
      look.column_widths.push_back(grid.ColWidth(col));
    }
    return look;
  }

  std::vector<ReferenceRow> Texts() {
    std::vector<ReferenceRow> rows(kRows);
    for (int index = 0; ReferenceRow & row : rows) {
      // The index moves on here, so the row number given to MakeCell below starts at 1 while the
      // stock is taken from 0.
      const auto source = ColumnSource::Of(table().rows().Stock(index++));
      for (int col = 0; col < kColumns; ++col) {
        const Cell cell = MakeCell(*source, *table().ColumnAt(col), {.row_number = index});
        row.push_back({cell.text.view().toString(), ToQColor(ThemeColors[cell.color])});
      }
    }
    return rows;
  }

 private:
  // The frame is resized by what the grid still lacks: if the grid is 900 wide and 1000 is wanted,
  // the frame grows by 100. One row height is added for the titles. It is repeated because the
  // grid takes its new size only as events are handled.
  void FitFrame() {
    const TableGrid& grid = table().grid();
    const QSize wanted(grid.ColumnsWidth(0, kColumns), (1 + kShownRows) * grid.DefaultRowHeight());
    TMFrame& frame = terminal_.frame();
    frame.showNormal();
    const bool fits = WaitUntil([&] {
      DrainEvents();
      frame.resize(frame.size() + wanted - grid.size());
      return grid.size() == wanted;
    });
    if (!fits) qFatal("The table did not take its size.");
  }

  void MakePackets() {
    // Has the default seed, so each scene draws the same series of steps.
    std::mt19937 random;
    for (int i = 0; i < kPackets; ++i) {
      Bytes items;
      for (int row = 0; row < kShownRows; ++row) {
        Append(items, NextQuoteItem(table().rows().Stock(row), random));
      }
      packets_.push_back(ItemFrame(items));
    }
  }

  Terminal terminal_;
  std::vector<Bytes> packets_;
};

// Timed only returns a function; the call at the end runs it at once, while the scene that `step`
// refers to is still alive.
double TimeOf(const std::function<void()>& step) {
  return Timed([&](benchmark::State& state) {
    for (auto _ : state) step();
  })();
}

double PaintOurs() {
  Scene scene;
  return TimeOf([&] { scene.table().grid().repaint(); });
}

double TickOurs() {
  Scene scene;
  // Events are handled after each packet, so that each gets a paint of its own. Handled once at
  // the end, the eight would merge into a single paint.
  const auto receive_all = [&] {
    for (const Bytes& packet : scene.packets()) {
      RealDataClient->Receive(packet);
      QCoreApplication::processEvents();
    }
  };
  // A trial round before the timing: 8 packets of 50 rows and 20 columns must paint at least 8000
  // cells. Otherwise a table that skips its work would look fast.
  int painted = 0;
  const auto counter =
      QObject::connect(&scene.table().grid(), &TDrawGrid::OnDrawCell, [&] { ++painted; });
  receive_all();
  // The counting must not be part of what is timed.
  QObject::disconnect(counter);
  if (painted < kPackets * kShownRows * kColumns) qFatal("Rows were not repainted.");
  return TimeOf(receive_all);
}

// The texts after each packet are made beforehand, so the reference pays for changing and painting
// its rows but not for formatting them. Our side pays for everything from the packet on.
double TickReference() {
  Scene scene;
  std::vector<std::vector<ReferenceRow>> texts;
  for (const Bytes& packet : scene.packets()) {
    RealDataClient->Receive(packet);
    texts.push_back(scene.Texts());
  }
  TableViewReference view(scene.Look(), texts.back());
  // Or its fading flashes would be painted on the reference's time.
  scene.table().hide();
  return TimeOf([&] {
    for (const std::vector<ReferenceRow>& rows : texts) {
      for (int row = 0; row < kShownRows; ++row) view.ChangeRow(row, rows[row]);
      QCoreApplication::processEvents();
    }
  });
}

const Ratio kTablePaint("table-paint", 0.2, PaintOurs, TimeReferenceRepaint);
const Ratio kTableTicks("table-ticks", 0.4, TickOurs, TickReference);

}  // namespace

// Stands outside the unnamed namespace because the search benchmark divides by it too. The repaint
// is immediate, so each step holds one whole paint and needs no events.
double TimeReferenceRepaint() {
  Scene scene;
  TableViewReference view(scene.Look(), scene.Texts());
  return TimeOf([&] { view.viewport()->repaint(); });
}

}  // namespace vexa
