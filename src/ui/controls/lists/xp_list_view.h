// A report: rows of texts under a flat header, selected as whole rows.
#pragma once

#include <QTreeWidget>

#include "ui/controls/lists/item_delegate.h"
#include "ui/controls/scroll_code.h"

namespace vexa {

class TXPListView : public QTreeWidget {
  Q_OBJECT

 public:
  explicit TXPListView(QWidget* parent = nullptr);

  // The alignment is that of the title and of the cells.
  void AddColumn(const QString& title, int width, Qt::Alignment alignment = Qt::AlignLeft);
  void ClearColumns() { setColumnCount(0); }

  // A row gets a tick box by being given a check state in its first column.
  QTreeWidgetItem* AddRow(const QStringList& cells);
  int RowCount() const { return topLevelItemCount(); }
  // In the viewport's coordinates, as are the points of all mouse events here.
  Rect CellRect(int row, int column) const;
  // -1 stands for no row.
  int RowAt(QPoint point) const { return indexAt(point).row(); }
  int SelectedRow() const;
  void SelectRow(int row);

 Q_SIGNALS:
  // `default_draw` starts out true; clearing it leaves the whole row to the handler.
  void OnCustomDrawItem(Canvas& canvas, int row, const Rect& rect, ItemState state,
                        bool& default_draw);
  // Whether by the user or from code.
  void OnSelectItem(int row, bool selected);
  void OnColumnClick(int column);
  // These follow the list's own handling.
  void OnMouseDown(Qt::MouseButton button, int x, int y);
  void OnMouseUp(Qt::MouseButton button, int x, int y);
  void OnLButtonDblClk(int x, int y);
  // The user is about to scroll to `position`. Setting `handled` keeps the list where it is.
  void OnHScroll(ScrollCode code, int position, bool& handled);
  void OnVScroll(ScrollCode code, int position, bool& handled);

 protected:
  void drawRow(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override;
  void selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

 private:
  void AskBeforeScrolling(QScrollBar* bar, void (TXPListView::*signal)(ScrollCode, int, bool&));
  void ReportRows(const QItemSelection& rows, bool selected);
};

}  // namespace vexa
