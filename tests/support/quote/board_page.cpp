/*
 * Shows an option board on made-up quotes and finds its cells for a test. SeriesStore lists calls
 * and puts on one future and gives them prices by a fixed pattern. BoardPage opens the board in a
 * window, passes quote notices to it and keeps the stocks it hands over. The cell functions turn a
 * row, a side and a column into a rectangle to click or a colour to compare.
 */
#include "support/quote/board_page.h"

#include "core/settings/theme.h"
#include "platform/os/format.h"
#include "support/platform/waiting.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

constexpr int kLowestStrike = 2900;
constexpr int kStrikeStep = 50;
constexpr int kFuturePrice = 3000;

Gbk SeriesCode(char side, int strike) { return FormatGbk("m2701-%c-%d", side, strike); }

std::vector<TestMarket> MarketsWithSeries(int strike_count, SeriesStore::Gaps gaps) {
  // The third entry is an option on m2705, so the market holds more than the one series.
  std::vector<TestInstrument> listed = {{"m2701", "豆粕2701", "m2701"},
                                        {"m2705", "豆粕2705", "m2705"},
                                        {"m-far", "豆粕2705购3100", "m2705-C-3100", 1, 1}};
  for (const auto& [side, word, gap] : {std::tuple('C', "购", 3050), std::tuple('P', "沽", 2950)}) {
    for (int i = 0; i < strike_count; ++i) {
      const int strike = kLowestStrike + i * kStrikeStep;
      // The call at 3050 (i = 3) and the put at 2950 (i = 1) are left out, so each of these
      // strikes has one side only.
      if (strike == gap && gaps != SeriesStore::Gaps::kNone) continue;
      const Gbk code = SeriesCode(side, strike);
      listed.push_back({code, FormatGbk("豆粕2701%s%d", word, strike), code, 1, 1});
    }
  }
  std::vector<TestMarket> markets = OptionMarkets();
  const MarketInfo dce = markets[kOptionDce].info;
  markets[kOptionDce] =
      MakeMarket(dce.code, "DCE", dce.kind, {dce.types[0], dce.types[1]}, std::move(listed));
  return markets;
}

void MakeUpSeriesQuote(int32_t last, QuoteRecord& quote) {
  quote.last = quote.average = last;
  // The remainder puts the settlement 5 below, at or 5 above the last price: 570 gets 565, 535
  // gets 535 and 605 gets 610.
  quote.prev_settlement = last + 5 * (last % 3 - 1);
  quote.bids[0] = {last - 5, 12};
  quote.asks[0] = {last + 5, 135};
  quote.last_volume = 6;
  quote.volume = 4000;
  quote.open_interest = 18000;
  quote.prev_open_interest = 17500;
}

ViewFactory OnlyBoards() {
  ViewFactory kinds;
  kinds.Register<TReportTStl>(ViewType::kOptionBoard);
  return kinds;
}

}  // namespace

SeriesStore::SeriesStore(int strike_count, Gaps gaps)
    : OptionStore(MarketsWithSeries(strike_count, gaps), Content::kShipped) {
  // The price rises before it is used, so the first quote gets 535 and the second 570.
  for (int32_t last = 500; QuoteRecord & quote : GetMarket(kOptionDce)->quotes()) {
    MakeUpSeriesQuote(last += 35, quote);
  }
  // The loop priced the future like an option, so it is set again here.
  MakeUpSeriesQuote(kFuturePrice, Quote("m2701"));
}

STKPTR SeriesStore::Call(int strike) { return Stock(SeriesCode('C', strike)); }

STKPTR SeriesStore::Put(int strike) { return Stock(SeriesCode('P', strike)); }

BoardPage::BoardPage(QSize size, int strike_count, SeriesStore::Gaps gaps)
    : store_(strike_count, gaps), page_(OnlyBoards(), size) {
  SelectTheme(0);
  QObject::connect(&page_.window(), &TMultiViewMain::InstrumentChosen,
                   [this](STKPTR stock) { handed_over_.push_back(stock); });
  ShowActive(page_.window());
}

BoardPage::~BoardPage() { ForgetOpTableDef(); }

TReportTStl& BoardPage::Show(STKPTR stock) {
  VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kOptionBoard);
  attr.stock = stock;
  // The cast holds because OnlyBoards registers no other kind of view.
  return static_cast<TReportTStl&>(page_.Show(attr));
}

void BoardPage::Notify(STKPTR stock, QuoteChanges changes) {
  page_.NotifyViews({.code = NoticeCode::kQuoteChanged, .stock = stock, .changes = changes});
  page_.NotifyViews({.code = NoticeCode::kBatchEnd});
  // Delivers whatever the views posted in answer to the two notices.
  DrainEvents();
}

std::vector<double> ShownStrikes(const BoardRows& rows) {
  std::vector<double> strikes;
  for (int row = 0; row < rows.count(); ++row) strikes.push_back(rows.StrikePrice(row));
  return strikes;
}

Rect BoardCellRect(const TReportTStl& board, BoardPlace place, ColumnId id) {
  // The strike side uses column 0. For the others the id must be among the board's columns, as the
  // search ends only when it is found.
  int col = 0;
  while (place.side != BoardSide::kStrike && board.ColumnAt(col).value() != id) ++col;
  return board.grids().Of(place.side).CellRect(col, TableGrid::kFirstRow + place.row);
}

Color BoardCellColor(TReportTStl& board, BoardPlace place, ColumnId id) {
  const Rect cell = BoardCellRect(board, place, id);
  // Reads the pixel one step in from the top left corner, off the cell's edge.
  return ColorAt(board.grids().Of(place.side), cell.left + 1, cell.top + 1);
}

void DoubleClickBoardTitle(TReportTStl& board, BoardSide side, ColumnId id) {
  // Row -1 comes out just above the first row of data, where the titles are.
  DoubleClick(board.grids().Of(side), BoardCellRect(board, {-1, side}, id).Center());
}

}  // namespace vexa
