// The option board: one series in the shape of a T, with a row for each strike, the calls at its
// left and the puts at its right.
//
// TReportTStl holds what its collaborators share and answers the page. Its instrument is always the
// selected contract, which stays selected in any order. A quote only marks its row; the marked rows
// are repainted when the batch ends.
#pragma once

#include <memory>

#include <QTimer>

#include "quote/grid/table_style.h"
#include "quote/option_board/board_sorter.h"
#include "views/child_view.h"
#include "views/places_before.h"

namespace vexa {

class BoardGrids;
class BoardHeader;
class BoardInput;
class BoardPainter;

class TReportTStl : public TChildView {
  Q_OBJECT

 public:
  explicit TReportTStl(const ViewSetup& setup);
  ~TReportTStl() override;

  void Notify(const ViewNotice& notice) override;
  void Print() override;
  // Shows the series of the view's instrument, which is an option or what options are written on.
  void InitView() override;
  void ApplyStyle() override;
  void CollectStocks(std::set<STKMS>& stocks) const override;
  void UpdateFrameCommands() override;
  void ReloadViewOptions() override;
  void OnMarketReset(uint8_t) override { RefreshAll(); }
  void AfterBlocksRebuilt(uint8_t market_index) override;
  void ResumeAfterReconnect() override;
  void StoreViewData() override;
  void ComeBackTo(STKPTR stock) override;
  StockList CurrentStockList() const override { return rows_.GetContractList(attr_.stock); }

  // Turns to the option, in whichever series. False, and no change, for any other instrument.
  bool TrySetContract(STKPTR stock);
  // By the user. The row comes into sight, and its contract is handed over.
  void ChooseRow(BoardPlace wanted);
  // The row that a press is meant for, where `row` lies there by now.
  std::optional<int> AimedRow(int y_in_grid, int row) const;
  // The title of the column that is sorted by turns the order over; any other keeps the direction.
  void SortByTitle(BoardSide side, int col);
  // In this pane or in the linked ones. The chart pages through the board's contracts.
  void OpenInChart(STKPTR stock);
  // After a change by the user: all boards take over the columns that they share.
  void ShareColumns();

  const BoardRows& rows() const { return rows_; }
  BoardGrids& grids() const { return *grids_; }
  BoardHeader& header() const { return *header_; }
  const TableStyle& table_style() const { return style_; }
  // That of the rows as they show, not one that is still awaited.
  const BoardOrder& order() const { return layout_.order; }
  std::optional<ColumnId> ColumnAt(int col) const;
  int underlying_decimals() const { return underlying_decimals_; }

 protected:
  void OnClose() override { fade_timer_.stop(); }
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void ConnectWidgets();
  void LayoutGrids();
  void SizeColumn(int col, int pixels);
  void CaptureLayout();
  void FollowColumns();
  void ZoomFont(int direction);

  void ChooseSeriesOf(STKPTR stock);
  // Stands on the contract that is being traded, if the series has it.
  void OpenSeries(AfterBoardSort then);
  // Stands on attr().stock, or else on the first contract.
  void ShowSeries(AfterBoardSort then);
  void KeepPlaces();
  void RestoreSelection(BoardOrder order, AfterBoardSort then, bool rows_moved);
  void MoveTo(BoardPlace place);
  void ShowSelection(bool reveal);

  void MarkQuote(STKPTR stock, QuoteChanges changes);
  // Those of the shown contracts for which `wanted` holds, given its index.
  void RepaintContracts(bool (ReportRows::*wanted)(int));
  void RepaintMarked();
  void RefreshAll();

  BoardLayout layout_;
  TableStyle style_;
  BoardRows rows_;
  PlacesBefore places_;
  BoardSorter sorter_{rows_, mailbox_};
  BoardHeader* header_;
  std::unique_ptr<BoardGrids> grids_;
  std::unique_ptr<BoardPainter> painter_;
  std::unique_ptr<BoardInput> input_;
  QTimer fade_timer_;

  int underlying_decimals_ = 0;
  // What the rows' moneyness was last painted for.
  int32_t underlying_price_ = 0;
  bool rows_marked_ = false;
  bool header_marked_ = false;
};

}  // namespace vexa
