// A line that the user has drawn on a chart: all that is stored of it, and no pixels.
#pragma once

#include <vector>

#include "drawing/model/line_context.h"
#include "drawing/model/line_kinds.h"
#include "platform/gui/paint/font.h"
#include "platform/os/color.h"
#include "platform/os/gbk.h"

namespace vexa {

inline constexpr size_t kMaxDrawnLines = 256;

struct LineFont {
  bool operator==(const LineFont&) const = default;
  Font ToFont() const { return {face.ToQString(), size, flags}; }

  Gbk face = "Tahoma";
  // As Font takes its height.
  int size = 15;
  int flags = 0;
};

struct TLine {
  bool operator==(const TLine&) const = default;
  const DrawingKindInfo& info() const { return *FindDrawingKind(static_cast<int>(kind)); }
  // The room that a text takes.
  QSize TextExtent() const;
  bool LiesIn(const CLineContext& context) const {
    return formula != 0 ? formula == context.formula : pane == context.pane;
  }

  DrawingKind kind = DrawingKind::kStraightLine;
  int pane = 0;
  // The number of the sub-chart formula at whose values it was drawn: it shows wherever that does.
  // 0 for one that belongs to its pane, as in the main one.
  int formula = 0;
  // Fewer than the kind has while the line is being placed.
  std::vector<LineAnchor> anchors;
  bool visible = true;
  Color color = Color::kWhite;
  int pen_width = 1;
  // As CreateLinePen takes it.
  int pen_style = 0;
  Gbk text;
  LineFont font;
};

// Without anchors, in the colour and pen chosen for new lines. Nothing for a code that is no kind.
std::optional<TLine> CreateLine(int code);

// Black or white, whichever shows on the charts' background.
Color ContrastToChart();
// The line's colour, unless that would be lost in the background.
Color GetDrawColour(const TLine& line);

}  // namespace vexa
