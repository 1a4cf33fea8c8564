// An option board on the screen, over a store with one long series, without the frame or a server.
//
//   BoardPage page;
//   TReportTStl& board = page.Show(SeriesStore::Put(3000));
#pragma once

#include "net/wire/requests.h"
#include "quote/option_board/board_grids.h"
#include "quote/option_board/option_board.h"
#include "support/calc/option_store.h"
#include "support/views/test_page.h"

namespace vexa {

// The markets of OptionStore with the shipped settings, but m2701 has calls and puts at
// `strike_count` strikes from 2900 in steps of 50. The future stands at 3000, and all have quotes.
class SeriesStore : public OptionStore {
 public:
  enum class Gaps { kNone, kNoPutAt2950NoCallAt3050 };

  explicit SeriesStore(int strike_count = 5, Gaps gaps = Gaps::kNoPutAt2950NoCallAt3050);

  static STKPTR Future() { return Stock("m2701"); }
  static STKPTR Call(int strike);
  static STKPTR Put(int strike);
};

// One record of a ranking reply.
template <typename... Figures>
void AppendRanked(Bytes& reply, STKPTR stock, Figures... figures) {
  AppendRecord(reply, WireStock{GetMarketCode(stock.market), stock.index});
  (AppendRecord(reply, figures), ...);
}

class BoardPage {
 public:
  explicit BoardPage(QSize size = {1600, 400}, int strike_count = 5,
                     SeriesStore::Gaps gaps = SeriesStore::Gaps::kNoPutAt2950NoCallAt3050);
  ~BoardPage();

  TReportTStl& Show(STKPTR stock);
  // As the frame tells of a batch with one quote.
  void Notify(STKPTR stock, QuoteChanges changes);

  SeriesStore& store() { return store_; }
  TestPage& page() { return page_; }
  // What the order panels have been given since the last call.
  std::vector<STKPTR> TakeHandedOver() { return std::exchange(handed_over_, {}); }

 private:
  SeriesStore store_;
  std::vector<STKPTR> handed_over_;
  TestPage page_;
};

// From the top down.
std::vector<double> ShownStrikes(const BoardRows& rows);
// Row -1 is that of the titles. The column plays no part among the strikes.
Rect BoardCellRect(const TReportTStl& board, BoardPlace place, ColumnId id = ColumnId::kLast);
// What the screen shows behind the text of that cell.
Color BoardCellColor(TReportTStl& board, BoardPlace place, ColumnId id = ColumnId::kLast);
void DoubleClickBoardTitle(TReportTStl& board, BoardSide side, ColumnId id = ColumnId::kLast);

}  // namespace vexa
