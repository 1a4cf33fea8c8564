// Grids that keep a text for each cell, and may let the user edit it in place.
#pragma once

#include <map>

#include <QStringList>

#include "ui/grid/draw_grid.h"

class QLineEdit;

namespace vexa {

class TStringGrid : public TDrawGrid {
  Q_OBJECT

 public:
  using TDrawGrid::TDrawGrid;

  QString Cell(int col, int row) const;
  void SetCell(int col, int row, const QString& text);
  void SetRowTexts(int row, const QStringList& texts);

  // Editing starts with typing, Enter, F2, or a click on the current cell. The cell follows each
  // keystroke, so there is never a value left to commit; Escape puts the old text back.
  void SetEditable(bool editable);
  bool EditorMode() const { return edited_.IsValid(); }

 Q_SIGNALS:
  void OnSetEditText(int col, int row, const QString& text);

 protected:
  void DrawContent(Canvas& canvas, GridCell cell, const Rect& rect, CellState state) override;
  void MoveColumn(int from, int to) override;
  void LayoutChanged() override;

  bool eventFilter(QObject* watched, QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

 private:
  bool ShowEditor();
  void HideEditor();
  void TakeEditedText(const QString& text);
  bool HandleEditorKey(QKeyEvent& event);

  std::map<int, QStringList> texts_;
  QLineEdit* editor_ = nullptr;
  GridCell edited_;
  QString text_before_edit_;
};

// The string grid of dialogs: flat, inside the XP border.
class TXPStringGrid : public TStringGrid {
  Q_OBJECT

 public:
  explicit TXPStringGrid(QWidget* parent = nullptr);
};

}  // namespace vexa
