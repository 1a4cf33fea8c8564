/*
 * Rows live in the base widget's items; this code adds their layout, owner drawing and signals for
 * what the user does. A new height, column count or widest text schedules a layout, and
 * doItemsLayout then settles column width and scroll bar together. Mouse clicks are pieced
 * together from press and release through pressed_on_row_. The check list builds on this and
 * compares a row's tick before and after the base handles an edit.
 */
#include "ui/controls/lists/xp_list_box.h"

#include <QKeyEvent>
#include <QMetaMethod>
#include <QScrollBar>

namespace vexa {
namespace {

// What the style keeps free beside a row's text, both sides together.
constexpr int kTextMargins = 6;

}  // namespace

TXPListBox::TXPListBox(QWidget* parent) : QListWidget(parent) {
  const auto owner_draws = [this] {
    return isSignalConnected(QMetaMethod::fromSignal(&TXPListBox::OnDrawItem2));
  };
  delegate_ = new ItemDelegate(this, owner_draws, std::bind_front(&TXPListBox::OnDrawItem2, this));
  setItemDelegate(delegate_);
  setUniformItemSizes(true);
  setResizeMode(Adjust);
  ReportScrolling(horizontalScrollBar(), &TXPListBox::OnHScroll);
  ReportScrolling(verticalScrollBar(), &TXPListBox::OnVScroll);
}

int TXPListBox::Add(const QString& text, qint64 data) {
  auto* row = new QListWidgetItem(text);
  row->setData(Qt::UserRole, data);
  addItem(row);
  return count() - 1;
}

// An index outside the list makes an invalid model index, whose missing data converts to an empty
// text, and to 0 in Data.
QString TXPListBox::Text(int index) const { return model()->index(index, 0).data().toString(); }

qint64 TXPListBox::Data(int index) const {
  return model()->index(index, 0).data(Qt::UserRole).toLongLong();
}

QList<int> TXPListBox::SelectedRows() const {
  QList<int> rows;
  for (const QModelIndex& index : selectedIndexes()) rows.append(index.row());
  std::sort(rows.begin(), rows.end());
  return rows;
}

void TXPListBox::MoveSelected(int step) {
  QList<int> rows = SelectedRows();
  // The leading row must go first. With 2 and 3 selected and a step of 1, 3 moves to 4 and leaves
  // its place to 2; in the other order 2 would find 3 selected and stay.
  if (step > 0) std::ranges::reverse(rows);
  for (int row : rows) {
    const QListWidgetItem* neighbour = item(row + step);
    if (neighbour && !neighbour->isSelected()) {
      // Qt wants the row to insert before, counted with the moved row still in place: row 3 goes
      // down with 5 and up with 2.
      model()->moveRow({}, row, {}, step < 0 ? row - 1 : row + 2);
    }
  }
}

void TXPListBox::SetItemHeight(int height) {
  delegate_->SetHeight(height);
  scheduleDelayedItemsLayout();
}

void TXPListBox::SetColumns(int columns) {
  columns_ = columns;
  setWrapping(columns > 0);
}

void TXPListBox::SetWidestText(int width) {
  widest_text_ = width;
  scheduleDelayedItemsLayout();
}

// Left to decide on the scroll bar, Qt would keep room for it even while it does not show.
void TXPListBox::doItemsLayout() {
  const Rect room = contentsRect();
  const int columns = VisibleColumns();
  delegate_->SetWidth(columns > 0 ? room.Width() / columns : 0);
  // Only whole rows count: a height of 100 and rows of 16 give 6 a column, so 3 columns hold 18
  // and a 19th row brings the bar. Empty lists are ruled out first, as sizeHintForRow gives -1 for
  // them.
  const bool overflows =
      columns > 0 && count() > 0 && count() > columns * (room.Height() / sizeHintForRow(0));
  setHorizontalScrollBarPolicy(overflows ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
  QListWidget::doItemsLayout();
}

int TXPListBox::VisibleColumns() const {
  const int fitting = contentsRect().width() / (widest_text_ + kTextMargins);
  // In a width of 200 with a widest text of 60, 200 / 66 fits 3 columns: 5 become 3, and 2 stay 2.
  // A narrow list keeps one, while 0 stays 0 and means a plain list.
  return std::min(columns_, std::max(fitting, 1));
}

void TXPListBox::ReportScrolling(QScrollBar* bar, void (TXPListBox::*signal)(ScrollCode, int)) {
  connect(bar, &QScrollBar::actionTriggered, this, [this, bar, signal](int action) {
    // Qt has moved the slider but not yet the value. Setting it here scrolls the list before the
    // owner hears of it.
    bar->setValue(bar->sliderPosition());
    Q_EMIT(this->*signal)(ScrollCodeOf(*bar, action), bar->value());
  });
}

void TXPListBox::keyPressEvent(QKeyEvent* event) {
  const int before = currentRow();
  QListWidget::keyPressEvent(event);
  if (currentRow() != before) Q_EMIT OnClick();
}

// A press below the last row leaves the selection as it is.
void TXPListBox::mousePressEvent(QMouseEvent* event) {
  pressed_on_row_ = indexAt(event->pos()).isValid();
  if (pressed_on_row_) QListWidget::mousePressEvent(event);
}

void TXPListBox::mouseReleaseEvent(QMouseEvent* event) {
  // The exchange comes first so that a release of any button clears the flag.
  const bool clicked = std::exchange(pressed_on_row_, false) && event->button() == Qt::LeftButton;
  QListWidget::mouseReleaseEvent(event);
  if (clicked) Q_EMIT OnClick();
}

void TXPListBox::mouseDoubleClickEvent(QMouseEvent* event) {
  // Looked up first, since handling the double click may change the rows.
  const bool on_row = event->button() == Qt::LeftButton && indexAt(event->pos()).isValid();
  QListWidget::mouseDoubleClickEvent(event);
  if (on_row) Q_EMIT OnDblClick();
}

void TXPListBox::resizeEvent(QResizeEvent* event) {
  if (columns_ > 0) scheduleDelayedItemsLayout();
  QListWidget::resizeEvent(event);
}

bool TXPCheckListBox::Checked(int index) const {
  return item(index) && item(index)->checkState() == Qt::Checked;
}

void TXPCheckListBox::SetChecked(int index, bool checked) {
  if (item(index)) item(index)->setCheckState(checked ? Qt::Checked : Qt::Unchecked);
}

// Qt shows a box only on a row that has been given a check state.
void TXPCheckListBox::rowsInserted(const QModelIndex& parent, int first, int last) {
  // A row without a state reads as unticked and gets that written to it; a ticked one stays
  // ticked.
  for (int index = first; index <= last; ++index) SetChecked(index, Checked(index));
  TXPListBox::rowsInserted(parent, first, last);
}

// The way that clicks and the space bar take to a row's box.
bool TXPCheckListBox::edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) {
  const bool before = Checked(index.row());
  const bool handled = TXPListBox::edit(index, trigger, event);
  // The base can handle an event without changing the tick, so `handled` cannot decide this.
  if (Checked(index.row()) == before) return handled;
  setCurrentIndex(index);
  Q_EMIT OnClickCheck(index.row());
  return handled;
}

}  // namespace vexa
