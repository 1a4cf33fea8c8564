#include "views/panes/command_box.h"

#include <QMouseEvent>

#include "ui/style/luminance.h"
#include "views/panes/multi_view_child.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

using enum CommandCell;

constexpr int kHeight = 14;
constexpr int kCellPitch = 17;
constexpr int kPeriodPitch = 31;

constexpr Color kDarkLines{0x875F0B};
constexpr Color kLightLines{0xFFBF7F};
constexpr Color kHotLines{0x3F96FF};

using Stroke = std::vector<QPoint>;

struct CellKind {
  CommandCell cell;
  Msg message;
  std::vector<Stroke> glyph;
};

// clang-format off
const CellKind kCellKinds[] = {
    {kClose, Msg::kClosePane,
     {{{4, 3}, {11, 10}}, {{5, 3}, {12, 10}}, {{4, 9}, {11, 2}}, {{5, 9}, {12, 2}}}},
    {kZoom, Msg::kZoomPane,
     {{{3, 2}, {13, 2}}, {{3, 3}, {12, 3}, {12, 10}, {3, 10}, {3, 3}}}},
    {kRestore, Msg::kRestorePane,
     {{{6, 5}, {6, 2}, {12, 2}, {12, 8}, {9, 8}}, {{3, 5}, {9, 5}, {9, 11}, {3, 11}, {3, 5}},
      {{3, 6}, {9, 6}}}},
    {kSplitHorizontally, Msg::kSplitHorizontally, {{{4, 6}, {14, 6}}, {{4, 7}, {14, 7}}}},
    {kSplitVertically, Msg::kSplitVertically, {{{8, 2}, {8, 12}}, {{9, 2}, {9, 12}}}},
    {kStepLeft, Msg::kStepLeft,
     {{{2, 6}, {6, 2}, {6, 4}, {13, 4}, {13, 8}, {6, 8}, {6, 10}, {2, 6}}}},
    {kStepRight, Msg::kStepRight,
     {{{13, 6}, {9, 2}, {9, 4}, {2, 4}, {2, 8}, {9, 8}, {9, 10}, {13, 6}}}},
    {kInfoPanel, Msg::kToggleInfoPanel,
     {{{1, 8}, {10, 8}}, {{10, 1}, {10, 13}},
      {{12, 3}, {14, 3}}, {{12, 5}, {14, 5}}, {{12, 7}, {14, 7}}, {{12, 9}, {14, 9}}}},
    // A clock face and a drop-down arrow.
    {kPeriod, Msg::kShowPeriodMenu,
     {{{7, 1}, {11, 1}, {14, 4}, {14, 9}, {11, 12}, {7, 12}, {4, 9}, {4, 4}, {7, 1}},
      {{9, 3}, {9, 7}, {13, 7}},
      {{19, 5}, {26, 5}}, {{20, 6}, {25, 6}}, {{21, 7}, {24, 7}}, {{22, 8}, {23, 8}}}},
};
// clang-format on

// Null for a gap.
const CellKind* KindOf(CommandCell cell) {
  const auto* kind = std::ranges::find(kCellKinds, cell, &CellKind::cell);
  return kind == std::end(kCellKinds) ? nullptr : kind;
}

void PaintCell(Canvas& canvas, const CellKind& kind, int left, Color color) {
  for (Stroke stroke : kind.glyph) {
    for (QPoint& point : stroke) point.rx() += left;
    canvas.Polyline(stroke, color);
  }
  if (kind.cell != kPeriod) canvas.Frame({left, 0, left + kCellPitch - 1, kHeight}, color);
}

}  // namespace

TMVCmdBox::TMVCmdBox(TMultiViewChild& view, std::vector<CommandCell> cells)
    : QWidget(&view), view_(view), cells_(std::move(cells)) {
  setAttribute(Qt::WA_OpaquePaintEvent);
  setMouseTracking(true);
  resize(StripWidth() - 1, kHeight);
  UpdateColors();
}

void TMVCmdBox::ReplaceCell(CommandCell old_cell, CommandCell new_cell) {
  std::ranges::replace(cells_, old_cell, new_cell);
  update();
}

void TMVCmdBox::UpdateColors() { UpdateColors(ThemeColors[ThemeColor::kBackground]); }

void TMVCmdBox::UpdateColors(Color background) {
  background_ = background;
  line_color_ = IsDark(background_) ? kLightLines : kDarkLines;
  update();
}

void TMVCmdBox::MoveTo(int x, int y) {
  move(x, y);
  raise();
}

void TMVCmdBox::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.Fill(rect(), background_);
  for (int i = 0; i < std::ssize(cells_); ++i) {
    if (const CellKind* kind = KindOf(cells_[i])) {
      PaintCell(canvas, *kind, CellLeft(i), i == hot_cell_ ? kHotLines : line_color_);
    }
  }
}

void TMVCmdBox::mouseMoveEvent(QMouseEvent* event) { SetHotCell(CellAt(event->pos().x())); }

void TMVCmdBox::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  view_.Activate();
  RunCell(CellAt(event->pos().x()));
}

void TMVCmdBox::leaveEvent(QEvent*) { SetHotCell(kNoCell); }

int TMVCmdBox::CellLeft(int index) const {
  int left = 0;
  for (int i = 0; i < index; ++i) left += cells_[i] == kPeriod ? kPeriodPitch : kCellPitch;
  return left;
}

int TMVCmdBox::CellAt(int x) const {
  for (int i = 0; i < std::ssize(cells_); ++i) {
    if (x < CellLeft(i + 1)) return i;
  }
  return kNoCell;
}

void TMVCmdBox::SetHotCell(int index) {
  if (std::exchange(hot_cell_, index) != index) update();
}

void TMVCmdBox::RunCell(int index) {
  const CellKind* kind = index == kNoCell ? nullptr : KindOf(cells_[index]);
  if (!kind) return;
  if (kind->cell == kPeriod) {
    Post(view_.handle(), PeriodMenuRequest{mapToGlobal(QPoint(CellLeft(index), kHeight))});
  } else if (kind->cell == kInfoPanel) {
    Post(view_.handle(), kind->message);
  } else {
    view_.PostToPage(kind->message);
  }
}

}  // namespace vexa
