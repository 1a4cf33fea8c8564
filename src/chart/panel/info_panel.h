// The information panel beside a chart.
#pragma once

#include "chart/draw_view.h"

namespace vexa {

// Where the chart has its prices.
struct ProfileScale {
  bool operator==(const ProfileScale&) const = default;

  int32_t top = 0;
  int32_t bottom = 0;
  float ratio = 0;
};

class InfoPanel : public QWidget {
 public:
  InfoPanel(TDrawView& view, PriceDisplay&) : QWidget(&view) {}

  static int WantedWidth();

  void ApplyStyle() { update(); }
  void ReloadOptions(uint32_t) { update(); }
  void RefreshInfoGrids() { update(); }
  void CollectStocks(std::set<STKMS>&) const {}
  void OnQuoteChanged(STKPTR) {}
  void OnHistoryChanged(const HistoryChanged&) {}
  void ShowChanges() {}
  void ShowAll() { update(); }
  void SelectTab(PanelTab) {}
  void SetPriceScale(const ProfileScale&) {}
  bool frozen() const { return false; }
  bool MoveTickSelection(VirtualKey) { return false; }
  void EditBigVolume() {}
};

}  // namespace vexa
