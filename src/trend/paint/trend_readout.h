// What lies over the intraday chart's image and follows the cross-hair: the legend, and while the
// cross-hair is up its lines, its tags and the data window.
#pragma once

#include <optional>
#include <vector>

#include <QRegion>

#include "chart/cursor_marks.h"
#include "trend/paint/trend_scene.h"

namespace vexa {

struct TrendCursor {
  bool operator==(const TrendCursor&) const = default;

  // It stands on the nearest that has a point.
  int slot = 0;
  // Nothing keeps it on the price.
  std::optional<int> y;
  // Only the data window stays while the pointer is elsewhere.
  bool with_lines = true;
};

class TrendReadout {
 public:
  struct Text {
    QString text;
    Color color{};
    Rect rect;
  };

  TrendReadout(const TrendScene& scene, const std::optional<TrendCursor>& cursor);

  void Paint(Canvas& canvas) const;
  // All that Paint touches.
  QRegion Region() const;

  const std::vector<Text>& legend() const { return legend_; }
  const std::vector<Text>& tags() const { return tags_; }
  const std::optional<DataWindow>& data_window() const { return data_window_; }
  const std::optional<QPoint>& cross() const { return cross_; }

 private:
  void WriteLegend(const TrendScene& scene, std::optional<int> slot);
  void FillDataWindow(const TrendScene& scene, int slot);
  void AddTags(const TrendScene& scene, int slot);

  Rect plot_;
  std::vector<Text> legend_;
  std::vector<Text> tags_;
  std::optional<QPoint> cross_;
  std::optional<DataWindow> data_window_;
  Rect data_window_rect_;
};

}  // namespace vexa
