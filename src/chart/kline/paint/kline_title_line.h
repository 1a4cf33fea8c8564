// The top line of a K-line chart: its title, the quote, two buttons and the download's progress.
#pragma once

#include "chart/kline/model/kline_model.h"

namespace vexa {

class KLineTitleLine {
 public:
  enum class PanelPlace { kHidden, kLeft, kRight };

  static Rect RectOf(const KLineLayout& layout);

  // The quote shows while the information panel does not.
  void Paint(Canvas& canvas, const KLineModel& model, PanelPlace panel,
             std::optional<QPoint> pointer);

  // As last painted; empty for a button that had no room or no use.
  const Rect& overlay_button() const { return overlay_button_; }
  const Rect& options_button() const { return options_button_; }

  // In percent; nothing while no history is on its way.
  std::optional<int> load_progress;

 private:
  void DrawLoadProgress(Canvas& canvas, const Rect& line) const;

  Rect overlay_button_;
  Rect options_button_;
};

}  // namespace vexa
