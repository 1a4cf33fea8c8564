// A chart's drawn lines, and all that the user does with them. The chart hands it the mouse before
// it acts itself, and lets it paint over the finished image.
//
// Under a menu or a dialog the chart may turn to another instrument. Those therefore hold a line
// and its owner by value, and change nobody else's.
#pragma once

#include <QDialog>
#include <QPointer>

#include "drawing/control/line_chart.h"
#include "drawing/control/line_cursor.h"
#include "drawing/control/line_list.h"
#include "drawing/model/line_gesture.h"
#include "platform/os/messages.h"

namespace vexa {

class Canvas;

class DrawnLines : public QObject {
  Q_OBJECT

 public:
  explicit DrawnLines(LineChart& chart);

  // Those of panes that the chart lacks included.
  const std::vector<TLine>& lines() const { return list_.lines(); }
  // The first bar that the visible ones need, if they need any.
  std::optional<PackedDateTime> FirstNeededBar() const;
  // A line is being placed or moved.
  bool editing() const { return gesture_.has_value(); }

  // Whenever the chart has taken up other data. A dialog on a line is closed first.
  void LoadLines();
  void PaintLines(Canvas& canvas);

  // These take the left button and return whether the event was theirs.
  bool LineMouseDown(QPoint point);
  bool LineMouseUp(QPoint point);
  bool LineDoubleClick(QPoint point);
  LineCursor LineMouseMove(QPoint point);
  void LineMouseLeave();
  bool ShowLineHoverTip(QPoint point);
  bool ShowLineMenu(QPoint point);
  // For the Delete key: the line that is being moved, or whose anchor is under the pointer.
  bool DeleteHeldLine();

  void DeleteAllLines(const QString& question);
  void HideAllLines();
  void ShowAllLines();
  // The sub-charts have changed. By pane, the numbers of the formulas that they have shown until
  // now: a line that belongs to its pane, as earlier versions have stored it, stays with that
  // formula.
  void LeaveFormulas(const std::vector<int>& shown);

 Q_SIGNALS:
  // They were loaded or changed, and may need other bars.
  void LinesChanged();
  // A new line is finished.
  void LineDrawn();

 private:
  struct Hit {
    size_t index;
    int code;
  };
  enum class OnReload { kCloses, kStaysOpen };

  // In drawn_lines.cpp: the list and its changes.
  void FollowChart();
  std::optional<CLineContext> ContextOf(int pane) const;
  // Nothing while no pane shows it.
  std::optional<CLineContext> ContextOf(const TLine& line) const;
  std::optional<CLineContext> ContextAt(QPoint point) const;
  // Nothing once its pane does not show the line any more.
  std::optional<CLineContext> ContextOfGesture() const;
  bool IsWithHiddenFormula(const TLine& line) const;
  std::vector<Hit> HitsAt(QPoint point);
  void EndGesture();
  void Change(const LineOwner& owner, const LineEdit& edit);
  void Replace(const LineOwner& owner, const TLine& line, std::optional<TLine> replacement);
  void SetAllVisible(const LineOwner& owner, bool visible);

  // In drawn_lines_mouse.cpp.
  LinePointer PointerAt(QPoint point, int pane) const;
  bool BeginLine(QPoint point);
  bool PickUpLine(QPoint point);
  void PlaceLineAnchor(QPoint point, bool pressed);
  void FinishLine(TLine line);
  LineCursor DragLine(QPoint point);
  LineCursor AimTool(QPoint point);
  LineCursor Hover(QPoint point);
  void MarkLineAnchor(const CLineContext& context, QPoint point);

  // In drawn_lines_dialogs.cpp.
  bool RunLineDialog(QDialog* dialog, OnReload on_reload);
  std::optional<TLine> EditTextLine(const TLine& line, OnReload on_reload);
  void EditLineProperties(const LineOwner& owner, const TLine& line);

  LineChart& chart_;
  LineList list_;
  std::optional<LineGesture> gesture_;
  // Where it began. Two sub-charts may show the line.
  int gesture_pane_ = 0;
  // The index of the line that the gesture moves.
  size_t moved_ = 0;
  // The press that has picked it up is not over.
  bool picking_up_ = false;
  // The lines under the pointer, which show their handles.
  std::vector<Hit> hovered_;
  QPoint hover_point_;
  std::optional<LineAnchor> snap_mark_;
  QPointer<QDialog> dialog_;
  bool reload_pending_ = false;
  Mailbox mailbox_;
};

}  // namespace vexa
