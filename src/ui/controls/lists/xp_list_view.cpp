/*
 * A tree widget is set up as a flat table, and its owner is told of drawing, selection, mouse and
 * scrolling. Drawing and scrolling ask first, and the handler can stop the default through a bool;
 * selection and mouse signals come after the base has done its work. Each column's alignment is
 * kept once, in the header item, where ColumnAligner finds it for the cells.
 */
#include "ui/controls/lists/xp_list_view.h"

#include <QHeaderView>
#include <QMouseEvent>
#include <QScrollBar>

namespace vexa {
namespace {

// In pixels. It binds AddColumn as well as the user's dragging: a width of 2 comes out as 4.
constexpr int kNarrowestListColumn = 4;

class ColumnAligner : public QStyledItemDelegate {
 public:
  using QStyledItemDelegate::QStyledItemDelegate;

 protected:
  void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
    QStyledItemDelegate::initStyleOption(option, index);
    const int alignment =
        index.model()->headerData(index.column(), Qt::Horizontal, Qt::TextAlignmentRole).toInt();
    option->displayAlignment = Qt::Alignment(alignment) | Qt::AlignVCenter;
  }
};

}  // namespace

TXPListView::TXPListView(QWidget* parent) : QTreeWidget(parent) {
  setItemDelegate(new ColumnAligner(this));
  setRootIsDecorated(false);
  setUniformRowHeights(true);
  setAllColumnsShowFocus(true);
  header()->setStretchLastSection(false);
  header()->setSectionsMovable(false);
  header()->setSectionsClickable(true);
  header()->setMinimumSectionSize(kNarrowestListColumn);
  // The base starts out with one column, which would otherwise stay in front of those from
  // AddColumn.
  ClearColumns();
  connect(header(), &QHeaderView::sectionClicked, this, &TXPListView::OnColumnClick);
  AskBeforeScrolling(horizontalScrollBar(), &TXPListView::OnHScroll);
  AskBeforeScrolling(verticalScrollBar(), &TXPListView::OnVScroll);
}

void TXPListView::AddColumn(const QString& title, int width, Qt::Alignment alignment) {
  const int column = columnCount();
  setColumnCount(column + 1);
  headerItem()->setText(column, title);
  // Stored as an int because ColumnAligner reads it back with toInt.
  headerItem()->setData(column, Qt::TextAlignmentRole, alignment.toInt());
  setColumnWidth(column, width);
}

QTreeWidgetItem* TXPListView::AddRow(const QStringList& cells) {
  return new QTreeWidgetItem(this, cells);
}

Rect TXPListView::CellRect(int row, int column) const {
  return visualRect(model()->index(row, column));
}

int TXPListView::SelectedRow() const {
  const QItemSelection selection = selectionModel()->selection();
  // Ranges need not come from the top down, so the smallest top is sought: 7 to 9 and 3 to 4 give
  // 3. With nothing selected the search returns the end, hence -1.
  const auto first = std::ranges::min_element(selection, {}, &QItemSelectionRange::top);
  return first == selection.end() ? -1 : first->top();
}

void TXPListView::SelectRow(int row) {
  // The current row moves along with the selection, so the arrow keys go on from here. A row of -1
  // clears both.
  selectionModel()->setCurrentIndex(
      model()->index(row, 0), QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
}

void TXPListView::drawRow(QPainter* painter, const QStyleOptionViewItem& option,
                          const QModelIndex& index) const {
  const ItemState state{.selected = selectionModel()->isSelected(index),
                        .focused = hasFocus() && currentIndex().row() == index.row(),
                        .disabled = !isEnabled()};
  // The rectangle spans all columns, even those scrolled out of sight: with 400 pixels of columns
  // scrolled by 30 it runs from -30 to 370.
  const int left = -header()->offset();
  // QRect's bottom is the last pixel inside, so a row at 20 of height 16 has 35 there and needs
  // 36.
  const Rect rect(left, option.rect.top(), left + header()->length(), option.rect.bottom() + 1);
  bool default_draw = true;
  {
    // The block ends this canvas before the base draws with the same painter.
    Canvas canvas(*painter);
    PrepareItem(canvas, rect, state, *this);
    Q_EMIT const_cast<TXPListView*>(this)->OnCustomDrawItem(canvas, index.row(), rect, state,
                                                            default_draw);
  }
  if (default_draw) QTreeWidget::drawRow(painter, option, index);
}

void TXPListView::selectionChanged(const QItemSelection& selected,
                                   const QItemSelection& deselected) {
  QTreeWidget::selectionChanged(selected, deselected);
  // Rows given up are reported first: going from row 2 to 5 sends 2 false, then 5 true, so a
  // handler that notes the last call ends up with the new state.
  ReportRows(deselected, false);
  ReportRows(selected, true);
}

void TXPListView::ReportRows(const QItemSelection& rows, bool selected) {
  for (const QModelIndex& cell : rows.indexes()) {
    // The selection lists every cell, and the first column stands for its row, which is thus
    // reported once.
    if (cell.column() == 0) Q_EMIT OnSelectItem(cell.row(), selected);
  }
}

void TXPListView::mousePressEvent(QMouseEvent* event) {
  QTreeWidget::mousePressEvent(event);
  // Qt sends a double click here when the first click has taken its row away.
  if (event->type() == QEvent::MouseButtonDblClick) return;
  Q_EMIT OnMouseDown(event->button(), event->pos().x(), event->pos().y());
}

void TXPListView::mouseReleaseEvent(QMouseEvent* event) {
  QTreeWidget::mouseReleaseEvent(event);
  Q_EMIT OnMouseUp(event->button(), event->pos().x(), event->pos().y());
}

void TXPListView::mouseDoubleClickEvent(QMouseEvent* event) {
  QTreeWidget::mouseDoubleClickEvent(event);
  if (event->button() == Qt::LeftButton) Q_EMIT OnLButtonDblClk(event->pos().x(), event->pos().y());
}

void TXPListView::AskBeforeScrolling(QScrollBar* bar,
                                     void (TXPListView::*signal)(ScrollCode, int, bool&)) {
  connect(bar, &QScrollBar::actionTriggered, this, [this, bar, signal](int action) {
    bool handled = false;
    Q_EMIT(this->*signal)(ScrollCodeOf(*bar, action), bar->sliderPosition(), handled);
    // Qt sets the value from the slider position once this returns. With the value at 10 and a
    // page down to 20, the handler is shown 20; putting the slider back to 10 leaves nothing to
    // scroll.
    if (handled) bar->setSliderPosition(bar->value());
  });
}

}  // namespace vexa
