// The list's set-up, its painting, and keeping its places.
#include "tradewindow/lists/table/list_view.h"

#include <ranges>

#include <QHeaderView>
#include <QPaintEvent>
#include <QScrollBar>

namespace vexa {
namespace {

// What was seen counts for so long after it has gone, if nothing has stood still since: the time
// for a change that passes, and for the one that ends it.
constexpr std::chrono::milliseconds kTimeToAim = 2 * TimeToSee::kLength;

}  // namespace

TradeListView::TradeListView(const char* name, ListModel* rows, ListLook look)
    : rows_(rows), look_(look) {
  setObjectName(name);
  rows->setParent(this);
  connect(rows, &ListModel::modelAboutToBeReset, this, &TradeListView::KeepPlaces);
  setModel(rows);
  setSelectionBehavior(SelectRows);
  setSelectionMode(ExtendedSelection);
  setEditTriggers(NoEditTriggers);
  setTabKeyNavigation(false);
  setShowGrid(false);
  setHorizontalScrollMode(ScrollPerPixel);
  setAttribute(Qt::WA_InputMethodEnabled, false);
  viewport()->setAttribute(Qt::WA_OpaquePaintEvent);

  verticalHeader()->hide();
  verticalHeader()->setMinimumSectionSize(kRowHeight);
  verticalHeader()->setDefaultSectionSize(kRowHeight);
  horizontalHeader()->setMinimumSectionSize(0);
  horizontalHeader()->setSectionsClickable(false);
  horizontalHeader()->setHighlightSections(false);
  horizontalHeader()->setDefaultAlignment(Qt::AlignLeft);

  connect(rows, &ListModel::RowsRearranged, this, &TradeListView::RestorePlaces);
  connect(rows, &ListModel::rowsAboutToBeInserted, this, &TradeListView::NoteSight);
  connect(rows, &ListModel::rowsAboutToBeRemoved, this, &TradeListView::NoteSight);
  connect(rows, &ListModel::rowsInserted, this, [this](auto&, int row) { ShiftScroll(row, 1); });
  connect(rows, &ListModel::rowsRemoved, this, [this](auto&, int row) { ShiftScroll(row, -1); });
  for (QScrollBar* bar : {horizontalScrollBar(), verticalScrollBar()}) {
    connect(bar, &QScrollBar::actionTriggered, this, &TradeListView::ScrolledByUser);
    connect(bar, &QScrollBar::sliderPressed, this, &TradeListView::ScrolledByUser);
  }
  // What he sees there is new to him.
  connect(this, &TradeListView::ScrolledByUser, this, [this] { sights_.clear(); });
}

void TradeListView::SetColumns(std::vector<ShownColumn> columns) {
  rows_->SetColumns(std::move(columns));
  for (int place = 0; const ShownColumn& column : rows_->columns()) {
    setColumnWidth(place++, column.width);
  }
}

std::vector<int> TradeListView::SelectedRows() const {
  std::set<int> rows;
  for (const QItemSelectionRange& range : selectionModel()->selection()) {
    for (int row = range.top(); range.isValid() && row <= range.bottom(); ++row) rows.insert(row);
  }
  return {rows.begin(), rows.end()};
}

void TradeListView::SelectOnly(const std::vector<int>& rows) {
  if (rows == SelectedRows()) return;
  QItemSelection selection;
  for (const int row : rows) selection.select(rows_->index(row, 0), rows_->index(row, 0));
  if (!rows.empty()) {
    ForgetPressedRow();
    selectionModel()->setCurrentIndex(rows_->index(rows.front(), 0), QItemSelectionModel::NoUpdate);
  }
  selectionModel()->select(selection,
                           QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
}

// Shift selects from the current row, but with Qt 6.4 from the one that was pressed last. The
// selection goes, too, and its next change paints the whole list.
void TradeListView::ForgetPressedRow() {
  const QSignalBlocker unheard(selectionModel());
  setCurrentIndex({});
}

void TradeListView::RevealRow(int row) {
  executeDelayedItemsLayout();
  QScrollBar& bar = *verticalScrollBar();
  bar.setValue(std::clamp(bar.value(), row - WholeRows() + 1, row));
}

bool TradeListView::IsInSight(int row) const {
  const int top = verticalScrollBar()->value();
  if (row >= top && row < top + WholeRows()) return true;
  const Sight* sight = SightOfAim();
  return sight && std::ranges::count(sight->rows, row) > 0;
}

int TradeListView::WholeRows() const { return std::max(viewport()->height() / kRowHeight, 1); }

void TradeListView::RevealColumn(int id) {
  const Rect cell = CellRect(0, id);
  const int beyond = std::max(cell.right - viewport()->width(), 0);
  horizontalScrollBar()->setValue(horizontalScrollBar()->value() + std::min(cell.left, beyond));
}

Rect TradeListView::CellRect(int row, int id) const {
  const int place = rows_->DisplayIndexOf(id);
  if (place < 0) return {};
  return {QPoint(columnViewportPosition(place), rowViewportPosition(row)),
          QSize(columnWidth(place), kRowHeight)};
}

QSize TradeListView::minimumSizeHint() const { return {kRowHeight, kRowHeight}; }

void TradeListView::paintEvent(QPaintEvent* event) {
  was_painted_ = true;
  Canvas canvas(viewport());
  const Rect dirty = event->rect();
  canvas.Fill(dirty, Color::kWhite);
  for (int row = rowAt(dirty.top); row >= 0 && row < rows_->rowCount(); ++row) {
    if (rowViewportPosition(row) >= dirty.bottom) break;
    PaintRow(canvas, row, dirty);
  }
}

void TradeListView::PaintRow(Canvas& canvas, int row, const Rect& dirty) const {
  const RowLook look = !selectionModel()->isSelected(rows_->index(row, 0)) ? RowLook::kPlain
                       : hasFocus()                                        ? RowLook::kSelected
                                                                           : RowLook::kSelectedIdle;
  const int top = rowViewportPosition(row);
  canvas.Fill({dirty.left, top, dirty.right, top + kRowHeight}, RowBackground(row, look));
  for (int place = 0; place < rows_->columnCount(); ++place) {
    const Rect cell(QPoint(columnViewportPosition(place), top),
                    QSize(columnWidth(place), kRowHeight));
    if (cell.Intersects(dirty)) PaintListCell(canvas, cell, *rows_, row, place, look, look_);
  }
}

void TradeListView::focusInEvent(QFocusEvent* event) {
  QTableView::focusInEvent(event);
  viewport()->update();
}

void TradeListView::focusOutEvent(QFocusEvent* event) {
  QTableView::focusOutEvent(event);
  viewport()->update();
}

// Each list has another size on its own page, and the user comes back from there.
void TradeListView::resizeEvent(QResizeEvent* event) {
  const int top = top_row_;
  QTableView::resizeEvent(event);
  verticalScrollBar()->setValue(top);
  top_row_ = top;
}

void TradeListView::dataChanged(const QModelIndex& first, const QModelIndex& last,
                                const QList<int>&) {
  if (!isVisible()) return;
  viewport()->update(Rect(columnViewportPosition(first.column()), rowViewportPosition(first.row()),
                          columnViewportPosition(last.column()) + columnWidth(last.column()),
                          rowViewportPosition(last.row()) + kRowHeight));
}

void TradeListView::selectionChanged(const QItemSelection& selected, const QItemSelection&) {
  selection_grew_ |= !selected.isEmpty();
  viewport()->update();
  Q_EMIT SelectionChanged();
}

// A whole row lies at the top, also at the end: Qt would align the last one to the bottom there,
// and one more row would move them all.
void TradeListView::AlignTop() {
  verticalHeader()->setOffset(verticalScrollBar()->value() * kRowHeight);
  viewport()->update();
}

void TradeListView::scrollContentsBy(int dx, int dy) {
  QTableView::scrollContentsBy(dx, dy);
  AlignTop();
  top_row_ = verticalScrollBar()->value();
  Q_EMIT CellsMoved();
}

void TradeListView::updateGeometries() {
  QTableView::updateGeometries();
  AlignTop();
  Q_EMIT CellsMoved();
}

// The rows in sight stay there, unless the change is among them.
void TradeListView::ShiftScroll(int row, int by) {
  FollowRows([&](int old_row) {
    if (old_row < row) return old_row;
    return old_row == row && by < 0 ? -1 : old_row + by;
  });
  const int top = verticalScrollBar()->value();
  const int top_row = top_row_ + (row < top_row_ ? by : 0);
  QTableView::updateGeometries();
  if (row < top) verticalScrollBar()->setValue(top + by);
  AlignTop();
  top_row_ = top_row;
  Q_EMIT CellsMoved();
}

void TradeListView::NoteSight() {
  std::erase_if(sights_, [](const Sight& sight) { return !sight.changed.IsRunning(kTimeToAim); });
  if (std::exchange(was_painted_, false)) {
    const int top = verticalOffset();
    const int bottom = std::min(top + viewport()->height(), rows_->rowCount() * kRowHeight);
    const bool was_seen = sights_.empty() || !sights_.back().changed.IsRunning();
    Sight& sight = sights_.emplace_back(Sight{.was_seen = was_seen});
    for (int row = top / kRowHeight; row * kRowHeight < bottom; ++row) sight.rows.push_back(row);
  }
  if (!sights_.empty()) sights_.back().changed.Begin();
}

void TradeListView::FollowRows(const ListModel::RowMap& new_row_of) {
  for (Sight& sight : sights_) {
    for (int& row : sight.rows) row = row < 0 ? -1 : new_row_of(row);
  }
}

const TradeListView::Sight* TradeListView::SightOfAim() const {
  if (sights_.empty() || !sights_.back().changed.IsRunning()) return nullptr;
  for (const Sight& sight : sights_ | std::views::reverse) {
    if (sight.was_seen && sight.changed.IsRunning(kTimeToAim)) return &sight;
  }
  // The list never stands still, and is seen as it moves.
  return &*std::ranges::find_if(sights_, [](const Sight& one) { return one.changed.IsRunning(); });
}

QModelIndex TradeListView::SeenAt(QPoint point) const {
  const QModelIndex met = indexAt(point);
  // A button that was held may be released above the list.
  if (point.y() < 0) return met;
  const auto row_in = [&](const Sight& sight) {
    const int place = point.y() / kRowHeight;
    return place < std::ssize(sight.rows) ? sight.rows[place] : met.row();
  };
  // It may have stood there all the time while others have moved.
  const bool has_stood = std::ranges::all_of(sights_, [&](const Sight& sight) {
    return !sight.changed.IsRunning() || row_in(sight) == met.row();
  });
  const Sight* sight = SightOfAim();
  return has_stood || !sight ? met : rows_->index(row_in(*sight), 0);
}

void TradeListView::KeepPlaces() {
  NoteSight();
  kept_ = {.selected = SelectedRows(),
           .current = currentIndex().row(),
           .aimed_at = aimed_at_.row(),
           .pressed = pressed_.row(),
           .top = std::min(top_row_, std::max(rows_->rowCount() - 1, 0))};
  for (int place = 0; place < rows_->columnCount(); ++place) {
    kept_.widths.push_back(columnWidth(place));
  }
}

void TradeListView::RestorePlaces(const ListModel::RowMap& new_row_of) {
  FollowRows(new_row_of);
  const auto moved = [&](int row) { return rows_->index(row < 0 ? -1 : new_row_of(row), 0); };
  for (int place = 0; const int width : kept_.widths) setColumnWidth(place++, width);
  QItemSelection selection;
  for (const int row : kept_.selected) {
    if (const QModelIndex cell = moved(row); cell.isValid()) selection.select(cell, cell);
  }
  selectionModel()->setCurrentIndex(moved(kept_.current), QItemSelectionModel::NoUpdate);
  selectionModel()->select(selection, QItemSelectionModel::Select | QItemSelectionModel::Rows);
  aimed_at_ = moved(kept_.aimed_at);
  pressed_ = moved(kept_.pressed);

  doItemsLayout();
  const QModelIndex top = moved(kept_.top > 0 ? kept_.top : -1);
  const int top_row = top.isValid() ? top.row() : kept_.top;
  verticalScrollBar()->setValue(top_row);
  top_row_ = top_row;
  Q_EMIT SelectionChanged();
}

}  // namespace vexa
