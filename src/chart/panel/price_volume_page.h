// The page 价: the day's volume at each price, beside the intraday chart's own scale.
#pragma once

#include "chart/chart_view.h"
#include "chart/panel/price_volume_painter.h"

namespace vexa {

class PriceVolumePage : public QWidget {
 public:
  PriceVolumePage(TDrawView& view, QWidget* parent);

  // For a new instrument. The range stays.
  void Load();
  // The chart has been rendered, perhaps with other prices or in other rows.
  void FollowChart();

  // With every tick that the agent has now.
  const PriceVolumeFigures& Figures();
  const PriceVolumeRange& range() const { return range_; }

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;

 private:
  struct ChartScale {
    bool operator==(const ChartScale&) const = default;

    int bottom_row = 0;
    ScaleRange range;
  };

  std::optional<ProfilePrices> ChartPrices() const;
  std::optional<int32_t> CursorPrice();
  void EditRange();

  TDrawView& view_;
  PriceVolumeCounter counter_;
  PriceVolumeRange range_ = PriceVolumeRange::LoadDefault();
  ChartScale followed_;
  std::optional<int> hovered_row_;
  bool compare_ = true;
};

}  // namespace vexa
