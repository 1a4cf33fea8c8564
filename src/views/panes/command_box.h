// The strip of small buttons in a pane's top right corner.
#pragma once

#include <vector>

#include <QWidget>

#include "platform/os/color.h"
#include "platform/os/msg.h"

namespace vexa {

class TMultiViewChild;

enum class CommandCell {
  kGap = -1,
  kClose = 0,
  kZoom = 1,
  kRestore = 2,
  kSplitHorizontally = 3,
  kSplitVertically = 4,
  kStepLeft = 5,
  kStepRight = 6,
  kInfoPanel = 7,
  kPeriod = 8,
};

// To the box's view: open the period menu at this point of the screen.
struct PeriodMenuRequest {
  static constexpr Msg kId = Msg::kShowPeriodMenu;
  QPoint at;
};

class TMVCmdBox : public QWidget {
 public:
  TMVCmdBox(TMultiViewChild& view, std::vector<CommandCell> cells);

  // With the space after the last cell.
  int StripWidth() const { return CellLeft(static_cast<int>(cells_.size())); }
  const std::vector<CommandCell>& cells() const { return cells_; }

  void ReplaceCell(CommandCell old_cell, CommandCell new_cell);
  // On the theme's background, or on the given one.
  void UpdateColors();
  void UpdateColors(Color background);
  void MoveTo(int x, int y);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void leaveEvent(QEvent* event) override;

 private:
  static constexpr int kNoCell = -1;

  int CellLeft(int index) const;
  int CellAt(int x) const;
  void SetHotCell(int index);
  void RunCell(int index);

  TMultiViewChild& view_;
  std::vector<CommandCell> cells_;
  int hot_cell_ = kNoCell;
  Color background_;
  Color line_color_;
};

}  // namespace vexa
