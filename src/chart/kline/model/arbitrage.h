// The lines of an arbitrage chart: the spread or the ratio of two instruments, or both.
#pragma once

#include "chart/kline/model/kline_data.h"

namespace vexa {

class ArbitrageLines {
 public:
  // Writes them into the arbitrage formula, which has a point for each bar of the partner. The
  // points before `first` are those of the last call.
  void ComputeArbitrage(const KLineData& data, CVxIndex2& formula, size_t first);

  // With both lines, the ratio's is stretched to the spread's range. This is its true value.
  double RatioAt(int point) const { return point < 0 ? 0 : points_[point].ratio; }

 private:
  struct Ranges {
    bool operator==(const Ranges&) const = default;

    ScaleRange spread;
    ScaleRange ratio;
  };

  struct Point {
    double spread = 0;
    double ratio = 0;
    // Of all points up to this one, so that a new last point needs no search.
    Ranges so_far;
  };

  void AddPoint(double own, double other);
  void WriteRatioOnSpreadScale(CVxIndexLine& line, size_t first) const;

  std::vector<Point> points_;
};

}  // namespace vexa
