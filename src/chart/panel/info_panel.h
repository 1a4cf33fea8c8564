// The information panel beside a chart: the quote block, the order panel, the page that a tab has
// chosen, and the tabs. It only composes them; each page paints itself.
#pragma once

#include "chart/chart_view.h"

namespace vexa {

class InfoPage;
class OrderPanelBox;
class PanelList;
class PanelTabs;
class PriceVolumePage;
class QuoteBlock;
class RelatedList;
class TickList;

class InfoPanel : public QWidget {
 public:
  // The quote block switches `display` between plain and converted prices.
  InfoPanel(TDrawView& view, PriceDisplay& display);

  // That of the tick list's columns, in the theme's fonts.
  static int WantedWidth();

  void Arrange();
  void ApplyStyle();
  void ReloadOptions(uint32_t changed_properties);
  // After the view's agents were bound. The tab stays if the instrument has it.
  void RefreshInfoGrids();
  // The related options and the underlying.
  void CollectStocks(std::set<STKMS>& stocks) const;

  // What comes with quotes is only noted, and shown once for the whole batch.
  void OnQuoteChanged(STKPTR stock, QuoteChanges changes);
  void OnHistoryChanged(const HistoryChanged& change);
  void ShowChanges();
  void ShowAll();

  PanelTab tab() const { return tab_; }
  // Nothing happens unless the instrument has that tab.
  void SelectTab(PanelTab tab);
  // The price profile stays level with it.
  void OnChartRendered();
  void EditBigVolume();

  // A list that a double click has frozen takes the wheel, and Up and Down.
  bool frozen() const { return FrozenList(); }
  bool MoveTickSelection(VirtualKey key);
  bool TakeWheel(QEvent& wheel);

  QuoteBlock& quote_block() const { return *block_; }
  OrderPanelBox& order_panel_box() const { return *order_box_; }
  TickList& tick_list() const { return *ticks_; }
  PriceVolumePage& price_volume() const { return *profile_; }
  InfoPage& info_page() const { return *info_; }
  RelatedList& related_list() const { return *related_; }
  PanelTabs& tabs() const { return *tabs_; }

 protected:
  void resizeEvent(QResizeEvent*) override { Arrange(); }
  void showEvent(QShowEvent*) override { ShowAll(); }
  void mousePressEvent(QMouseEvent*) override { view_.Activate(); }
  void paintEvent(QPaintEvent* event) override;

 private:
  void BuildInfoTabs();
  void ShowTab(PanelTab tab);
  PanelList* FrozenList() const;
  STKPTR Underlying() const;

  TDrawView& view_;
  QuoteBlock* block_;
  OrderPanelBox* order_box_;
  TickList* ticks_;
  PriceVolumePage* profile_;
  InfoPage* info_;
  RelatedList* related_;
  PanelTabs* tabs_;
  PanelTab tab_ = PanelTab::kTicks;
  bool block_is_stale_ = false;
  bool page_is_stale_ = false;
};

}  // namespace vexa
