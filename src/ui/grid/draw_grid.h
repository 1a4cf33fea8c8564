// A grid that holds no data: it lays cells out, keeps the current one, and has its owner paint
// them. What it costs depends on the cells that show, not on how many there are.
//
// Points and rectangles are the widget's own. To move the current cell or scroll without events,
// hold a QSignalBlocker.
#pragma once

#include <QFrame>

#include "platform/gui/keys.h"
#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"
#include "ui/grid/grid_axis.h"

namespace vexa {

class Canvas;
class TScrollBar;

struct GridOptions {
  bool lines = true;
  bool default_drawing = true;  // Off, OnDrawCell must cover every pixel of its cell.
  bool row_select = false;
  bool col_sizing = false;
  bool col_moving = false;
  Qt::Orientations scroll_bars = Qt::Horizontal | Qt::Vertical;  // Shown when needed.
};

struct GridCell {
  static constexpr int kNone = -1;

  bool IsValid() const { return col != kNone; }
  friend bool operator==(const GridCell&, const GridCell&) = default;

  int col = kNone;
  int row = kNone;
};

struct CellState {
  bool fixed = false;
  bool selected = false;
};

class TDrawGrid : public QFrame {
  Q_OBJECT

 public:
  explicit TDrawGrid(QWidget* parent = nullptr);

  const GridOptions& Options() const { return options_; }
  void SetOptions(const GridOptions& options);
  Color BackColor() const { return color_; }
  void SetColor(Color color);
  void SetFixedColor(Color color);

  int ColCount() const { return cols_.count(); }
  int RowCount() const { return rows_.count(); }
  int FixedCols() const { return cols_.fixed(); }
  int FixedRows() const { return rows_.fixed(); }
  void SetColCount(int count);
  void SetRowCount(int count);
  void SetFixedCols(int count);
  void SetFixedRows(int count);

  int DefaultColWidth() const { return cols_.default_size(); }
  int DefaultRowHeight() const { return rows_.default_size(); }
  int ColWidth(int col) const { return cols_.Size(col); }
  int RowHeight(int row) const { return rows_.Size(row); }
  // A new default applies to every column or row.
  void SetDefaultColWidth(int width);
  void SetDefaultRowHeight(int height);
  void SetColWidth(int col, int width);
  void SetRowHeight(int row, int height);

  int LeftCol() const { return cols_.first(); }
  int TopRow() const { return rows_.first(); }
  void SetLeftCol(int col) { ScrollTo(col, TopRow()); }
  void SetTopRow(int row) { ScrollTo(LeftCol(), row); }
  // Scrolled columns and rows that show in full.
  int VisibleColCount() const { return cols_.FullyVisible(); }
  int VisibleRowCount() const { return rows_.FullyVisible(); }

  // The current cell. Setting it asks OnSelectCell and scrolls along that axis to show it.
  int Col() const { return cols_.current(); }
  int Row() const { return rows_.current(); }
  void SetCol(int col) { Select({col, Row()}); }
  void SetRow(int row) { Select({Col(), row}); }

  // The area of the cells: inside the border and beside the scroll bars.
  Rect ClientRect() const { return client_; }
  // Empty when the cell or row does not show.
  Rect CellRect(int col, int row) const;
  Rect RowRect(int row) const;
  GridCell MouseToCell(QPoint point) const;

  void InvalidateCell(int col, int row) { update(CellRect(col, row)); }
  void InvalidateRow(int row) { update(RowRect(row)); }

  QSize sizeHint() const override;

 Q_SIGNALS:
  void OnDrawCell(Canvas& canvas, int col, int row, const Rect& rect, CellState state);
  void OnSelectCell(int col, int row, bool& allowed);
  void OnClick();  // The current cell changed or was pressed again.
  void OnDblClick(QPoint point);
  void OnTopLeftChanged();
  // By the user's mouse, both.
  void OnColumnSized(int col);
  void OnColumnMoved(int from, int to);
  // Setting the key to kNone keeps it from the grid and its parents.
  void OnKeyDown(VirtualKey& key, Qt::KeyboardModifiers modifiers);
  void OnKeyUp(VirtualKey key, Qt::KeyboardModifiers modifiers);
  void OnMouseDown(Qt::MouseButton button, QPoint point);
  void OnMouseMove(Qt::MouseButtons buttons, QPoint point);
  void OnMouseUp(Qt::MouseButton button, QPoint point);
  // Positive notches are away from the user. Unless handled, they move the current row.
  void OnMouseWheel(int notches, bool& handled);

 protected:
  // What default drawing puts on the background of a cell.
  virtual void DrawContent(Canvas&, GridCell, const Rect&, CellState) {}
  virtual void MoveColumn(int from, int to);
  // The cells moved, changed size, or another became current.
  virtual void LayoutChanged() {}

  void Select(GridCell cell);

  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void keyReleaseEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  // Only the current row can look different with the focus; Qt would repaint everything.
  void focusInEvent(QFocusEvent*) override { InvalidateRow(Row()); }
  void focusOutEvent(QFocusEvent*) override { InvalidateRow(Row()); }

 private:
  // What the left button is doing while it is down.
  struct Drag {
    enum class Kind { kNone, kSelect, kSize, kMove };
    Kind kind = Kind::kNone;
    int col = 0;
    int target = 0;  // Sizing: the column's new right edge. Moving: the column it goes to.
    int grip = 0;    // Sizing: how far from the edge it was taken.
  };
  using Spans = std::vector<GridAxis::Span>;

  template <typename Change>
  void Rearrange(Change change);
  void ScrollTo(int col, int row);
  void Arrange();
  void FitClient(const Rect& client);
  TScrollBar* MakeScrollBar(Qt::Orientation orientation);

  void PaintArea(Canvas& canvas, const Rect& area, const Spans& cols, const Spans& rows);
  void DrawCell(Canvas& canvas, GridCell cell, const Rect& rect, CellState state);
  static void PaintLines(Canvas& canvas, const Rect& cells, const Spans& cols, const Spans& rows);
  void PaintDragGuide(Canvas& canvas) const;
  CellState StateOf(GridCell cell) const;

  bool Navigate(VirtualKey key, bool control);
  std::optional<GridAxis::Span> SizableColumnAt(QPoint point) const;
  void BeginDrag(QPoint point);
  void ContinueDrag(QPoint point);
  void FinishDrag();
  void SizeColumn(int col, int right_edge);
  int ColumnToward(int x);

  GridAxis cols_;
  GridAxis rows_;
  GridOptions options_;
  Color color_ = Color::kWindow;
  Color fixed_color_ = Color::kButtonFace;
  Rect client_;
  TScrollBar* horizontal_bar_;
  TScrollBar* vertical_bar_;
  Drag drag_;
  int wheel_remainder_ = 0;
};

}  // namespace vexa
