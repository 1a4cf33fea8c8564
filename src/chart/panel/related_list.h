// The page 权: the options on the chart's instrument. A double click on the header sorts them; one
// on an option freezes the list, and the next opens the option.
#pragma once

#include "chart/figures/related_options.h"
#include "chart/panel/panel_list.h"

namespace vexa {

class RelatedList : public PanelList {
 public:
  RelatedList(TDrawView& view, QWidget* parent);

  // Finds and sorts the options afresh.
  void Load();
  const std::vector<STKPTR>& options() const { return options_; }
  // Has its row repainted, if that shows.
  void InvalidateOption(STKPTR option);

 private:
  void PaintRow(Canvas& canvas, int row) override;
  void FitColumns() override;
  void LayoutChanged() override;

  void OnDoubleClick(GridCell cell);
  void PaintHeader(Canvas& canvas) const;

  TScrollBar* scroll_bar_;
  std::vector<STKPTR> options_;
  // Another chart may have changed the shared one since.
  RelatedOrder order_;
};

}  // namespace vexa
