// A chart with nothing but drawn lines on it, and a geometry that is easy to work out by hand.
//
// The newest 37 day bars are shown, in slots 0 to 36. The centre of slot s is x = 10 s + 6. In the
// main pane, from y = 20 to 220, the price p lies at y = 220 - p. The bar in slot s closes at
// 100 + s, and reaches 10 higher and lower, but for slot 8, whose high is 138. A second pane, from
// y = 240 to 340, shows the values from -1 to 1. A third one would be 120 below, and show the same.
#pragma once

#include <QWidget>

#include "drawing/control/drawn_lines.h"

namespace vexa {

class LineBoard : public QWidget, public LineChart {
 public:
  static constexpr int kSlots = 37;
  static constexpr int XOfSlot(int slot) { return 10 * slot + 6; }

  explicit LineBoard(int bar_count = 100);

  PackedDateTime TimeOfSlot(int slot) const { return times_[times_.size() - kSlots + slot]; }
  LineAnchor Anchor(int slot, float price) const { return {TimeOfSlot(slot), price}; }
  // Through as many of (56, 170), (156, 120) and (206, 160) as the kind takes.
  TLine Sample(DrawingKind kind) const;
  CLineContext Context(int pane = 0) const;

  // A move to the point, a press and a release.
  void Click(QPoint point);
  // Picks the kind's tool, and clicks at each point.
  void Draw(DrawingKind kind, std::initializer_list<QPoint> points);
  // What a paint shows now.
  QImage Picture(qreal pixel_ratio = 1);

  QWidget& LineSurface() const override { return const_cast<LineBoard&>(*this); }
  LineOwner ShownLineOwner() const override { return owner; }
  bool BuildLineContext(CLineContext& context, int pane) const override;
  bool AllowsRegression() const override { return !overlaid; }
  void HideDataWindow() override {}
  void ShowToolTipAt(QPoint, const QString& text) override { tip = text; }

  LineOwner owner{"SHFE", "010101", 8};
  int pane_count = 2;
  // What the panes below the main one show.
  int formula = 0;
  // In bars, towards the older ones.
  int scrolled = 0;
  double pitch = 10;
  ScaleRange range{0, 200};
  bool reversed = false;
  bool overlaid = false;
  QString tip;
  DrawnLines lines{*this};

 private:
  std::vector<PackedDateTime> times_;
  std::vector<KLineBar> bars_;
};

void PrintTo(const LineAnchor& anchor, std::ostream* out);

}  // namespace vexa
