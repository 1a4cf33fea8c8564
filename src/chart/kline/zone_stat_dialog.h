// The statistics of a run of a K-line chart's bars, whose ends the user can step.
#pragma once

#include "chart/kline/model/kline_data.h"
#include "ui/layout/dialog.h"

namespace vexa {

// Sent to the chart: the times of the first and the last bar that are summed up.
struct ZoneChosen {
  static constexpr Msg kId = Msg::kShowZone;
  TimeRange range;
};

// It holds times, not indexes: the bars go on changing behind it.
class TZoneStatDlg : public Dialog {
 public:
  // `data` belongs to `owner`, and `chart` is its handle.
  TZoneStatDlg(QWidget& owner, Handle chart, const KLineData& data, TimeRange range);

 private:
  enum class End { kStart, kEnd };

  QLayout* MakeStepper(TXPEdit* edit, const char* name, End end);
  void Step(End end, int step);
  void FillStatistics();

  Handle chart_;
  const KLineData& data_;
  TimeRange range_;
  TXPEdit* start_ = MakeEdit("XPEdit1");
  TXPEdit* end_ = MakeEdit("XPEdit2");
  // In the order of the table of figures.
  std::vector<std::pair<QLabel*, TXPPriceEdit*>> figures_;
  QLabel* count_ = Named("Label14", MakeLabel(u""));
};

}  // namespace vexa
