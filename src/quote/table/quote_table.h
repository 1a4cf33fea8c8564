// The quote table: the instruments of one block, a row each, over a strip of block tabs.
//
// TReport holds what its collaborators share and answers the page. A quote only marks its row; the
// marked rows are repainted when the batch ends.
#pragma once

#include <memory>
#include <optional>

#include "quote/table/report_painter.h"
#include "quote/table/report_rows.h"
#include "views/child_view.h"
#include "views/places_before.h"

class QTimer;

namespace vexa {

class ReportDragDrop;
class ReportInput;
class ReportMenu;
class ReportSorter;
class ReportTabs;
class TableGrid;
class TableScroller;
class TPanel;

class TReport : public TChildView {
  Q_OBJECT

 public:
  explicit TReport(const ViewSetup& setup);
  ~TReport() override;

  void Notify(const ViewNotice& notice) override;
  void Print() override;
  void InitView() override;
  void ApplyStyle() override;
  void CollectStocks(std::set<STKMS>& stocks) const override;
  void UpdateFrameCommands() override;
  void ReloadViewOptions() override;
  void RunCommand(Command command) override;
  void OnBlockDeleted(BlockId block) override { RemoveBlockTab(block); }
  void OnMarketReset(uint8_t market_index) override;
  void BeforeBlocksRebuilt() override;
  void AfterBlocksRebuilt(uint8_t market_index) override;
  void ResumeAfterReconnect() override;
  void StoreViewData() override;
  void ComeBackTo(STKPTR stock) override;
  StockList CurrentStockList() const override;

  // Shows the block in a tab. False when all tabs are in use and the last may not be dropped.
  bool AddBlockTab(BlockId block, bool may_drop_last = false);
  // The same, but it tells the user when there is no room.
  bool ShowBlock(BlockId block);
  // Lets the user pick the block.
  void ChooseBlockTab();
  void CloseBlockTab();
  void RemoveBlockTab(BlockId block);
  // The user has chosen the selected row, which is handed over.
  void OnRowChosen();
  // What a press at that point of the grid is meant for.
  STKPTR AimedStock(QPoint point) const;
  // The program is about to move the rows. Where they have only just loaded, nobody has aimed yet.
  void KeepPlaces();
  // Selects the instrument, in another tab or a new one if need be.
  void LocateStock(STKPTR stock);
  // Of the selected instrument, in this pane or in the linked ones.
  void OpenChart();
  void AddSelectedToBlock(BlockId block);

  // Loads the current block and its column layout afresh. The user stays where he is, and the order
  // while its column is there.
  void ReloadBlock();
  // After a change in this table: the others that show its block follow, or have its columns.
  void ShareBlock();
  void ShareColumns();
  // After rows() have been reordered. The current instrument stays selected, unless it is gone. The
  // table only scrolls after a row that the user has chosen and not scrolled away from. With
  // `from_top` it shows the first rows, and selects one of them unless the user has chosen another.
  void ShowSortedRows(bool from_top);
  // After a row has been added or removed: selects the row with that index, or the nearest.
  void ShowRowsAndSelect(int index);

  ReportRows& rows() { return rows_; }
  const ReportRows& rows() const { return rows_; }
  TableGrid& grid() const { return *grid_; }
  ReportTabs& tabs() const { return *tabs_; }
  TableScroller& scroller() const { return *scroller_; }
  ReportSorter& sorter() const { return *sorter_; }
  ReportMenu& menu() const { return *menu_; }
  const ReportInput& input() const { return *input_; }

  // Null once it has been deleted.
  BLOCK* current_block() const;
  // Into rows(), and past their end in an empty table.
  int selected_index() const;
  // Whether the table scrolls after the selected row: from when the user has chosen that until he
  // has another order, whose top he then sees.
  bool follows_row() const { return follows_row_; }
  bool SelectionShows() const;
  STKPTR selected_stock() const { return rows_.Stock(selected_index()); }
  // The indexes [begin, end) of the rows on the screen.
  struct IndexRange {
    int begin;
    int end;
  };
  IndexRange shown_rows() const;

  std::optional<ColumnId> ColumnAt(int col) const;
  bool HasColumn(ColumnId id) const;
  ColumnId sort_column() const { return static_cast<ColumnId>(attr_.sort_column); }
  // By number, name or code: an order that no quote changes.
  bool InSteadyOrder() const;
  bool descending() const { return attr_.descending; }
  // Only marks the title; it moves no row.
  void SetSortOrder(ColumnId column, bool descending);

 Q_SIGNALS:
  // The rows have been loaded, or the sort column has been set.
  void SortWanted();
  void TitleDoubleClicked(vexa::ColumnId id);

 protected:
  void OnClose() override;

 private:
  void TakeOverPaneData();
  void BuildWidgets();
  void ConnectWidgets();

  void LoadBlock();
  void ShowOtherBlock();
  // Into the attributes, for ShowRows. Until the rows are in order, the place there still counts.
  void NotePlace();
  // The table stays with the selected row in a new order.
  void KeepRowChosen();
  // After they have changed: the table goes to the place that was noted. If its instrument is gone,
  // the row with that index is selected.
  void ShowRows(int otherwise = 0);
  // The rows keep their order, and new ones wait at the end until they are sorted.
  void FollowBlock(const BLOCK& block);
  void ApplyLayout();
  void TellOthers(const ViewNotice& notice);
  void FollowColumns();
  void FollowSelection();
  void ZoomFont(int step);

  void MarkQuote(STKPTR stock, QuoteChanges changes);
  void RepaintMarkedRows();
  void FadeHighlights();
  void RepaintRow(int index);

  ReportRows rows_;
  PlacesBefore places_;
  ReportPainter painter_{*this};
  TableGrid* grid_ = nullptr;
  TPanel* side_panel_ = nullptr;
  QTimer* fade_timer_ = nullptr;
  std::unique_ptr<TableScroller> scroller_;
  std::unique_ptr<ReportTabs> tabs_;
  std::unique_ptr<ReportInput> input_;
  std::unique_ptr<ReportSorter> sorter_;
  std::unique_ptr<ReportDragDrop> drag_drop_;
  ReportMenu* menu_ = nullptr;
  // Since the last load.
  bool sorted_ = false;
  bool follows_row_ = true;
  bool repaint_pending_ = false;
  bool telling_others_ = false;
};

}  // namespace vexa
