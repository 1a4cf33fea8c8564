// The part of the day's trades that the tick chart shows. Its work follows what is shown and what
// is new, not the length of the day.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "marketdata/history/files/history_records.h"
#include "trend/model/trend_plot.h"

namespace vexa {

class TickTrend {
 public:
  static constexpr int kZoomLevels = 7;

  // Another instrument or another day: it follows the newest trade again.
  void Restart();
  // The trades have been read afresh, and may differ anywhere.
  void Recount();

  int zoom() const { return zoom_; }
  // 0 is the narrowest. The last shown trade stays.
  void SetZoom(int level);
  // How many trades fit into that many pixels.
  int Capacity(int width) const;

  bool following() const { return !end_; }
  // Back for a negative count. It follows the newest once it gets there.
  void Scroll(int trades, size_t held, int width);

  // Between two Recounts, `ticks` may only grow.
  TrendPlot Plot(STKPTR stock, std::span<const TickRecord> ticks, int width, bool with_average);

 private:
  size_t ShownEnd(size_t held, int width) const;
  void ExtendAverages(std::span<const TickRecord> ticks);

  int zoom_ = 0;
  // One past the last shown trade, while scrolled back.
  std::optional<size_t> end_;
  // Weighted by volume, up to each trade.
  std::vector<double> averages_;
  double turnover_ = 0;
  double volume_ = 0;
};

}  // namespace vexa
