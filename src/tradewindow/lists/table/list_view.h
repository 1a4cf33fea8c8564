// Shows a ListModel. Selection and scroll stay with the records when rows come and go, and what it
// reports was done by the user.
#pragma once

#include <QTableView>

#include "orderentry/inputs/click_series.h"
#include "tradewindow/lists/table/list_painter.h"
#include "ui/window/time_to_see.h"

namespace vexa {

class TradeListView : public QTableView {
  Q_OBJECT

 public:
  static constexpr int kRowHeight = 20;

  // It owns the rows.
  TradeListView(const char* name, ListModel* rows, ListLook look = {});

  ListModel& rows() const { return *rows_; }
  void SetColumns(std::vector<ShownColumn> columns);

  // From the top.
  std::vector<int> SelectedRows() const;
  // The caret stays if they are selected already.
  void SelectOnly(const std::vector<int>& rows);
  // Scrolls no further than it must.
  void RevealRow(int row);
  // Whether the user sees it whole, or has seen it when he took aim.
  bool IsInSight(int row) const;
  void RevealColumn(int id);
  // In the viewport, whether or not it shows there. Empty for a hidden column.
  Rect CellRect(int row, int id) const;

  QModelIndex indexAt(const QPoint& point) const override;
  void scrollTo(const QModelIndex& cell, ScrollHint hint) override;
  void keyboardSearch(const QString&) override {}
  QSize minimumSizeHint() const override;

 Q_SIGNALS:
  // Selected by a key, or pressed; that may be the row that was selected already.
  void RowChosen(int row);
  // With the left button. Rows may move under the mouse, and back again: a click is for the record
  // that lay there when the user took aim, wherever that is by then. The clicks that follow it
  // quickly act on the same one, or not at all.
  void CellPressed(int row, int id);
  void CellClicked(int row, int id);
  void RowDoubleClicked(int row);
  void MenuWanted(QPoint global);
  void ScrolledByUser();

  // These two also come from code.
  void SelectionChanged();
  void CellsMoved();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override;

  void dataChanged(const QModelIndex& first, const QModelIndex& last, const QList<int>&) override;
  void selectionChanged(const QItemSelection& selected, const QItemSelection&) override;
  void scrollContentsBy(int dx, int dy) override;
  void updateGeometries() override;

 private:
  // By row, while the model is reset.
  struct KeptPlaces {
    std::vector<int> selected;
    int current = -1;
    int aimed_at = -1;
    int pressed = -1;
    int top = 0;
    std::vector<int> widths;
  };

  // What was in view before one of the latest changes, from the top, by the rows of today. Those
  // that have gone are -1.
  struct Sight {
    std::vector<int> rows;
    // Whether it stood there long enough for that.
    bool was_seen = false;
    TimeToSee changed = {};
  };

  int WholeRows() const;
  void AlignTop();
  void ForgetPressedRow();
  void PaintRow(Canvas& canvas, int row, const Rect& dirty) const;
  // -1 beside the columns.
  int ColumnIdAt(QPoint point) const;
  template <typename Handler>
  void TakeInput(Handler handler);
  // Notes what the press is for. False if that does not lie there any more: then it does nothing.
  bool TakeAim(const QMouseEvent& press);
  // The event as it would have met the record that the press was aimed at.
  QMouseEvent OnAim(const QMouseEvent& event) const;
  void ShiftScroll(int row, int by);
  // Before the rows change.
  void NoteSight();
  void FollowRows(const ListModel::RowMap& new_row_of);
  // What the user had last had the time to see when he took aim, if it has changed since.
  const Sight* SightOfAim() const;
  // What lay there then. Where nothing did, what lies there now.
  QModelIndex SeenAt(QPoint point) const;
  void KeepPlaces();
  void RestorePlaces(const ListModel::RowMap& new_row_of);

  ListModel* rows_;
  ListLook look_;
  ClickSeries series_;
  QPoint series_began_at_;
  QPersistentModelIndex aimed_at_;
  // While the left button is held.
  QPersistentModelIndex pressed_;
  bool has_missed_ = false;
  KeptPlaces kept_;
  // But for what else shows above it while there is more room.
  int top_row_ = 0;
  bool in_input_ = false;
  bool selection_grew_ = false;
  std::vector<Sight> sights_;
  // Since the last change.
  bool was_painted_ = false;
};

}  // namespace vexa
