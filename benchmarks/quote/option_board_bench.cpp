// The option board against Qt's table view with the same size, font and texts.
#include <QCoreApplication>

#include "benchmarks/support/ratio.h"
#include "benchmarks/support/table_view_reference.h"
#include "core/settings/theme.h"
#include "platform/gui/paint/canvas.h"
#include "quote/option_board/board_header.h"
#include "quote/option_board/board_painter.h"
#include "support/platform/waiting.h"
#include "support/quote/board_page.h"

namespace vexa {
namespace {

constexpr int kStrikes = 40;
constexpr int kBatches = 8;
constexpr QuoteChanges kTradeChanges = QuoteChange::kLast | QuoteChange::kLastVolume |
                                       QuoteChange::kVolume | QuoteChange::kBidPrice |
                                       QuoteChange::kAskPrice;

// A board that shows all strikes and the 23 columns that are shipped.
class BoardScene {
 public:
  // The window is resized by what the board lacks, which leaves the space around the board as it
  // was. The new layout may take some turns of the event loop, hence the wait. A board of another
  // size would spoil the comparison, because Look() takes the reference's measures from it.
  BoardScene() {
    const TableGrid& puts = board_.grids().Of(BoardSide::kPut);
    const QSize wanted(puts.x() + puts.width(),
                       puts.y() + (1 + kStrikes) * puts.DefaultRowHeight());
    QWidget& window = page_.page().window();
    window.resize(window.size() + wanted - board_.size());
    if (!WaitUntil([&] { return board_.size() == wanted; })) qFatal("The board has another size.");
    DrainEvents();
  }

  TReportTStl& board() { return board_; }

  // One batch, in which every option trades.
  void Trade(int batch) {
    for (const ReportRow& contract : board_.rows().contracts().items()) {
      QuoteRecord& quote = *GetQuoteRecord(contract.ToStkPtr());
      // Even batches add 5 and odd ones take it off again. As kBatches is even, a pass over all
      // batches ends at the prices it began with, so repeated passes don't drift.
      quote.last += batch % 2 == 0 ? 5 : -5;
      quote.bids[0].price = quote.last - 5;
      quote.asks[0].price = quote.last + 5;
      quote.last_volume = static_cast<float>(1 + batch);
      quote.volume = 4000 + batch;
      page_.page().NotifyViews({.code = NoticeCode::kQuoteChanged,
                                .stock = contract.ToStkPtr(),
                                .changes = kTradeChanges});
    }
    // The end of the batch is told after all the contracts have had their notices, each sent once
    // its record was written.
    page_.page().NotifyViews({.code = NoticeCode::kBatchEnd});
  }

  // Titles and widths are gathered in the order of ForEachColumn, which Texts() follows as well.
  // The two have to agree, since a text finds its column by position alone.
  ReferenceLook Look() const {
    ReferenceLook look{board_.size() - QSize(0, BoardHeader::kHeight),
                       board_.table_style().cell_font.ToQFont(), board_.table_style().RowHeight()};
    ForEachColumn([&](BoardSide side, int col, ColumnId id) {
      look.titles.append(ColumnTitle(id).toString());
      look.column_widths.push_back(board_.grids().Of(side).ColWidth(col));
    });
    return look;
  }

  // This is a snapshot of the quotes as they stand, so a call after another Trade() gives other
  // texts.
  std::vector<ReferenceRow> Texts() const {
    std::vector<ReferenceRow> rows(kStrikes);
    for (int row = 0; row < kStrikes; ++row) {
      ForEachColumn([&](BoardSide side, int, ColumnId id) {
        const auto option = ColumnSource::Of(board_.rows().Stock({row, side}));
        const Cell cell = MakeBoardCell(*option, id, {}, board_.underlying_decimals());
        rows[row].push_back({cell.text.view().toString(), ToQColor(ThemeColors[cell.color])});
      });
    }
    return rows;
  }

 private:
  void ForEachColumn(const std::function<void(BoardSide, int, ColumnId)>& visit) const {
    for (const BoardSide side : kBoardSides) {
      for (int col = 0; col < board_.grids().Of(side).ColCount(); ++col) {
        // Calls and puts ask ColumnAt with the same index, while the strike grid has no such
        // lookup and is named directly.
        visit(side, col, side == BoardSide::kStrike ? ColumnId::kStrike : *board_.ColumnAt(col));
      }
    }
  }

  // The page has to be declared before the board, which is a reference to what the page shows.
  BoardPage page_{{1900, 1100}, kStrikes, SeriesStore::Gaps::kNone};
  TReportTStl& board_ = page_.Show(SeriesStore::Future());
};

// The benchmark is run at once, not handed on to be run later. A caller can therefore build its
// scene first, untimed, and let `step` refer to its local variables.
double TimeOfBoardStep(const std::function<void()>& step) {
  return Timed([&](benchmark::State& state) {
    for (auto _ : state) step();
  })();
}

double PaintBoard() {
  BoardScene scene;
  // repaint() paints before it returns, so no event loop is needed and none is timed.
  return TimeOfBoardStep([&] {
    scene.board().header().repaint();
    for (const BoardSide side : kBoardSides) scene.board().grids().Of(side).repaint();
  });
}

double PaintBoardReference() {
  const BoardScene scene;
  TableViewReference view(scene.Look(), scene.Texts());
  return TimeOfBoardStep([&] { view.viewport()->repaint(); });
}

double TickBoard() {
  BoardScene scene;
  const auto trade_all = [&] {
    for (int batch = 0; batch < kBatches; ++batch) {
      scene.Trade(batch);
      // Events are handled after each batch, because Qt would otherwise merge the updates of
      // several batches into one repaint.
      QCoreApplication::processEvents();
    }
  };
  const TableGrid& puts = scene.board().grids().Of(BoardSide::kPut);
  // One pass is run untimed to prove that the rows really are painted: 8 batches of 40 strikes
  // must draw at least 320 times the number of put columns. The counter is disconnected before the
  // timing, so that counting costs nothing there.
  int painted = 0;
  const auto counter = QObject::connect(&puts, &TDrawGrid::OnDrawCell, [&] { ++painted; });
  trade_all();
  QObject::disconnect(counter);
  if (painted < kBatches * kStrikes * puts.ColCount()) qFatal("Rows were not repainted.");
  return TimeOfBoardStep(trade_all);
}

double TickBoardReference() {
  BoardScene scene;
  // The texts of all batches are made beforehand, which leaves the changing of rows and their
  // painting to be timed.
  std::vector<std::vector<ReferenceRow>> texts;
  for (int batch = 0; batch < kBatches; ++batch) {
    scene.Trade(batch);
    texts.push_back(scene.Texts());
  }
  // The view starts with the last batch's texts. The first batch is then a real change in the
  // first pass, just as it is in later passes, which follow the last batch too.
  TableViewReference view(scene.Look(), texts.back());
  // Or its fading flashes would be painted on the reference's time.
  scene.board().hide();
  return TimeOfBoardStep([&] {
    for (const std::vector<ReferenceRow>& rows : texts) {
      for (int row = 0; row < kStrikes; ++row) view.ChangeRow(row, rows[row]);
      QCoreApplication::processEvents();
    }
  });
}

const Ratio kBoardPaint("board-paint", 0.25, PaintBoard, PaintBoardReference);
const Ratio kBoardTicks("board-ticks", 0.4, TickBoard, TickBoardReference);

}  // namespace
}  // namespace vexa
