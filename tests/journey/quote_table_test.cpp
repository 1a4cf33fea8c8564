// The quote table as a trader meets it after the login.
#include "quote/table/quote_table.h"

#include <gmock/gmock.h>

#include <QElapsedTimer>
#include <QPaintEngine>

#include "core/settings/theme.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "net/wire/realtime_frames.h"
#include "platform/gui/paint/canvas.h"
#include "platform/gui/paint/image.h"
#include "platform/gui/print_job.h"
#include "platform/os/format.h"
#include "quote/columns/cell.h"
#include "quote/grid/table_printing.h"
#include "shell/menus/frame_menus.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/quote/table_page.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

using sim_stock::kCopper;

// Each test starts with a terminal that is already logged in to its own simulator. The helpers
// look up the active view on every call, so they follow whatever view a test has opened last.
class QuoteTableJourney : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(terminal_.Start()); }

  // The cast to a reference throws when the active view is no quote table, so a test cannot go on
  // with a view of another type.
  TReport& table() { return dynamic_cast<TReport&>(terminal_.active_view()); }

  void ShowBlock(GbkView identity) {
    ASSERT_TRUE(table().ShowBlock(Blocks().FindBlockIdByIdentity(identity)));
  }

  // A reference price of 0 counts as not yet quoted. An empty range gives false through the last
  // comparison, so a wait on this cannot end before the table has rows.
  bool AllShownRowsHaveQuotes() {
    const auto [begin, end] = table().shown_rows();
    for (int index = begin; index < end; ++index) {
      if (GetRefPriceOfStock(table().rows().Stock(index)) == 0) return false;
    }
    return begin < end;
  }

  // Keys each row by market code and instrument code, the form in which the simulator lists its
  // subscriptions, so that the two sets can be compared.
  std::set<SimStock> ShownStocks() {
    std::set<SimStock> stocks;
    const auto [begin, end] = table().shown_rows();
    for (int index = begin; index < end; ++index) {
      const IDS& record = *GetNameRecord(table().rows().Stock(index));
      stocks.insert({GetMarketCode(record.market), record.code.view()});
    }
    return stocks;
  }

  // Whether the server streams all of these, or none.
  bool Streams(const std::set<SimStock>& stocks, bool all) {
    const std::set<SimStock> streamed = simulator_.Subscriptions();
    // A mixed set is false either way: with A streamed and B not, neither `all` nor its opposite
    // holds for both. An empty set is true for both values.
    return std::ranges::all_of(stocks,
                               [&](const auto& one) { return streamed.contains(one) == all; });
  }

  // Must stay above simulator_, whose initializer calls into it; members are built in the order of
  // their declaration.
  Terminal terminal_;
  TestSimulator& simulator_ = terminal_.simulator();
};

TEST_F(QuoteTableJourney, TabLeavesTheKeyboardWithTheActivePane) {
  TMultiViewMain& page = table().page();
  page.RunPaneCommand(Msg::kSplitVertically, table());
  // With a second quote table beside the first there is another grid that Tab or Backtab could
  // move to.
  page.ReplaceView(*page.views().back(), DefaultViewAttr(ViewType::kReport));
  for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Backtab}) {
    PressKey(key);
    EXPECT_TRUE(table().grid().hasFocus());
  }
}

TEST_F(QuoteTableJourney, APushedPriceFlashesAndFades) {
  ShowBlock("SYSBLK_SHFE");
  table().LocateStock(StoredStock(kCopper));
  ASSERT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator_, kCopper); }));
  const int row = table().grid().Row();
  // Grid row 0 holds the titles, so grid row 1 is row 0 of the model. Waiting until earlier
  // changes are no longer fresh ensures that the flash seen below comes from the push.
  ASSERT_TRUE(WaitUntil([&] { return !table().rows().FreshChanges(row - 1); }));

  // What reaches the screen by the table's own repaints; a grab would paint afresh.
  std::optional<Color> on_screen;
  // Serves as the connection's context. It is destroyed before the locals that the lambda captures
  // by reference, which ends the connection while they still exist.
  const QObject listener;
  QObject::connect(
      &table().grid(), &TDrawGrid::OnDrawCell, &listener,
      [&](Canvas& canvas, int col, int painted_row, const Rect& rect) {
        if (painted_row != row || table().ColumnAt(col) != ColumnId::kLast) return;
        const QPainter& painter = canvas.painter();
        const auto& screen = *static_cast<QImage*>(painter.paintEngine()->paintDevice());
        // The device transform turns the cell's logical corner into a pixel of the image, which
        // takes in the grid's offset and the screen's scale.
        on_screen = ToColor(screen.pixelColor(painter.deviceTransform().map(rect.TopLeft())));
      });
  // Started before the push, so the time measured includes the delivery and can overstate the
  // length of the flash but not understate it.
  QElapsedTimer since_push;
  since_push.start();
  simulator_.PushPrice(kCopper, GetQuoteRecord(StoredStock(kCopper))->last + 10);

  // The optional is empty until the cell is first repainted and then equals no colour, so the wait
  // cannot end before a paint.
  ASSERT_TRUE(WaitUntil([&] { return on_screen == ThemeColors[ThemeColor::kFlashBackground]; }));
  ASSERT_TRUE(
      WaitUntil([&] { return on_screen == ThemeColors[ThemeColor::kSelectedRowBackground]; }));
  EXPECT_GE(since_push.elapsed(), 1400);
}

TEST_F(QuoteTableJourney, GridLinesAndTheTimeZoneShowWithoutWaitingForAQuote) {
  // No quote repaints the titles.
  bool titles_painted = false;
  const QObject listener;
  QObject::connect(&table().grid(), &TDrawGrid::OnDrawCell, &listener,
                   [&](Canvas&, int, int row) { titles_painted |= row == 0; });
  FrameMenus& menus = terminal_.frame().menus();
  for (TMenuItem* item :
       {&menus.Item(MenuId::kGridLines), &menus.Item(MenuId::kTimeZones).Item(1)}) {
    DrainEvents();
    // The order matters: pending repaints are drained first and the flag is cleared after them, so
    // only a repaint that follows the click can set it.
    titles_painted = false;
    item->Click();
    EXPECT_TRUE(WaitUntil([&] { return titles_painted; }));
  }
}

TEST_F(QuoteTableJourney, ScrollingSendsOnlyAddsAndRemoves) {
  ShowBlock("SYSBLK_DCE_OPTION");
  const std::set<SimStock> first_page = ShownStocks();
  ASSERT_TRUE(WaitUntil([&] { return Streams(first_page, true); }));
  // Marks where the log stands before the scroll, so that the requests for the first page are left
  // out of the count below.
  const size_t requests_before = simulator_.Requests(Port::kRealtime).size();

  PressKey(Qt::Key_PageUp);

  const std::set<SimStock> last_page = ShownStocks();
  // The two pages must have no instrument in common. A shared one would have to be streamed for
  // the first condition and not streamed for the second, and the wait would never succeed.
  ASSERT_TRUE(WaitUntil([&] { return Streams(last_page, true) && Streams(first_page, false); }));
  std::vector<SubscriptionOp> operations;
  // The loop's own copy of the log keeps the elements alive, since the span only points into them.
  for (const auto requests = simulator_.Requests(Port::kRealtime);
       const auto& request : std::span(requests).subspan(requests_before)) {
    if (request.type == FrameType::kSubscription)
      operations.push_back(SubscriptionOp{request.body[0]});
  }
  // The match is exact in number and order: one add, then one remove. A repeated subscription of
  // the whole page would show up as a further element.
  EXPECT_THAT(operations, testing::ElementsAre(SubscriptionOp::kAdd, SubscriptionOp::kRemove));
}

TEST_F(QuoteTableJourney, OptionsOutOfSightStillNeedTheirUnderlyings) {
  ShowBlock("SYSBLK_SHFE_OPTION");
  ASSERT_TRUE(WaitUntil([&] { return AllShownRowsHaveQuotes(); }));
  PressKey(Qt::Key_PageUp);
  ASSERT_TRUE(WaitUntil([&] { return AllShownRowsHaveQuotes(); }));
  // Asked only after the second page has its quotes, so copper is looked up once the scroll has
  // taken effect.
  EXPECT_TRUE(Streams({kCopper}, true));
}

TEST_F(QuoteTableJourney, EveryCellOfEveryShippedBlockFitsItsColumn) {
  // Taken at the table's own font step, so the texts are measured in the fonts that go with its
  // column widths.
  const TableStyle style = TableStyle::ForFontStep(table().attr().font_step);
  // The user's own blocks take instruments of every kind.
  BLOCK& own = *Blocks().AddUserBlock("杂项"_gbk);
  for (const BLOCK& block : Blocks().BlockTable()) {
    // The new block is skipped as a source because it would otherwise be read while it is being
    // filled.
    if (!block.in_use || block.items.empty() || &block == &own) continue;
    const STKPTR last = block.items.back().ToStkPtr();
    // One instrument from each block is enough for a mixture, and one that ends several blocks
    // goes in once.
    if (!own.Contains(last)) own.Append(last);
  }
  QStringList clipped;
  for (const BLOCK& block : Blocks().BlockTable()) {
    if (!block.in_use || block.items.empty()) continue;
    table().AddBlockTab(block.id, true);
    // Cells without figures would fit nearly any column, so nothing is measured before the shown
    // rows have quotes.
    ASSERT_TRUE(WaitUntil([&] { return AllShownRowsHaveQuotes(); }))
        << block.identity.view().bytes();
    for (int index = 0; index < table().rows().count(); ++index) {
      const auto source = ColumnSource::Of(table().rows().Stock(index));
      // ColumnAt gives nothing past the last column, which ends the loop.
      for (int col = 0; const auto id = table().ColumnAt(col); ++col) {
        const Cell cell = MakeCell(*source, *id, {.row_number = index + 1});
        const Font& font = id == ColumnId::kName ? style.name_font : style.cell_font;
        // Six pixels are kept free beside the text: a text 50 wide fits a column of 56 and is
        // reported for one of 55.
        if (font.Width(cell.text.view()) + 6 <= table().grid().ColWidth(col)) continue;
        // Misfits are collected instead of failing at once, so a single run names every clipped
        // cell with its block and column.
        clipped.append(Format("%s %s %s", block.name, ColumnTitle(*id), cell.text.view()));
      }
    }
  }
  EXPECT_TRUE(clipped.empty()) << clipped.join('\n').toStdString();
}

TEST_F(QuoteTableJourney, ThePdfHoldsThePictureOfTheTable) {
  terminal_.frame().resize(800, 500);
  ASSERT_TRUE(WaitUntil([&] { return AllShownRowsHaveQuotes(); }));
  const Path file("table.pdf");
  ModalScript script;
  // The answer has to be in place before Print, because a modal dialog holds up the caller until
  // it is closed.
  script.OnPrintDialog(file.Resolve());

  table().Print();
  // The file is read further down, so the outstanding print jobs have to finish first.
  PrintJob::AwaitAll();

  QImage sheet = MakeImage(table().size(), Color::kWhite, kPictureDensity);
  // The picture is drawn a second time with the same density, and only its size is compared with
  // the file.
  const QSize picture = PictureOfTable(table(), std::move(sheet), true).InBlackAndWhite().size();
  const Bytes pdf = ReadBytes(file);
  // A PDF states the size of an embedded image as plain text in its dictionary, so a search
  // through the raw bytes finds it.
  EXPECT_THAT(
      std::string(pdf.begin(), pdf.end()),
      testing::HasSubstr(
          Format("/Width %d\n/Height %d\n", picture.width(), picture.height()).toStdString()));
  EXPECT_THAT(terminal_.prompts().TakeTexts(), testing::IsEmpty());
}

}  // namespace
}  // namespace vexa
