// What the tool box and the charts share: the tool in use, and the box's switches.
#pragma once

#include <QObject>

#include "drawing/model/line_kinds.h"

namespace vexa {

// The tag of a button of the tool box: one of these, or a DrawingKind.
enum class LineTool {
  kNone = -1,
  kDelete = 18,
  kDeleteAll = 19,
  kPlanetTable = 28,
  kHide = 40,
  kHideAll = 41,
  kShowAll = 42,
  kSettings = 43,
};

constexpr LineTool ToolFor(DrawingKind kind) { return static_cast<LineTool>(kind); }

class LineTools : public QObject {
  Q_OBJECT

 public:
  static LineTools& Current();

  LineTool tool() const { return tool_; }
  // Null unless the tool draws lines.
  const DrawingKindInfo* kind() const { return FindDrawingKind(static_cast<int>(tool_)); }
  void SetTool(LineTool tool);
  void ReleaseToolButton() { SetTool(LineTool::kNone); }

  // Both are the tool box's to set, and off while there is none.
  bool box_shown = false;
  bool snap = false;

 Q_SIGNALS:
  void ToolChanged();
  // By a chart's menu.
  void BoxToggleRequested();

 private:
  LineTool tool_ = LineTool::kNone;
};

}  // namespace vexa
