// The page 笔: the day's trades. It follows the newest until a double click freezes it.
#pragma once

#include <array>

#include "chart/figures/tick_rows.h"
#include "chart/panel/panel_list.h"

namespace vexa {

class TickList : public PanelList {
 public:
  enum Column { kTime, kPrice, kVolume, kInterest, kNature, kColumnCount };

  TickList(TDrawView& view, QWidget* parent);

  // Those of a futures market.
  static std::array<int, kColumnCount> ColumnWidths();

  // For a new instrument. The filter is the saved one again.
  void Load();
  // Takes up the agent's ticks.
  void RebuildTickGrid();
  // Thaws the list, and scrolls to the newest tick.
  void Follow();
  void EditBigVolume();

  // Nothing for the header.
  std::optional<TickRow> TickAt(int row) const;

 private:
  void PaintRow(Canvas& canvas, int row) override;
  void FitColumns() override;

  bool NewestFirst() const;
  void SetBigVolume(int lots);
  void ToggleFrozen();
  void ShowNewest();
  void PaintHeader(Canvas& canvas, const LoadedStock& stock) const;
  void PaintTime(Canvas& canvas, int row, const TickRow& tick) const;

  TickRows rows_;
};

}  // namespace vexa
