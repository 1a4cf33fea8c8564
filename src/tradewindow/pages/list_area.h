// Lays the lists out: one that fills the page, or the trade page's two with a splitter between.
#pragma once

#include <array>

#include "tradewindow/trade_desk.h"

namespace vexa {

class DragBar;

struct ListSplit {
  QRect first;
  QRect splitter;
  QRect second;
};

// Above each other or side by side, by the settings' lists and shares.
ListSplit SplitListArea(QSize area, const TradeSettings& settings);

class ListArea : public QWidget, private SessionWatcher {
 public:
  explicit ListArea(TradeSession& session);

  // Adopts it.
  void SetList(ListPlace place, QWidget& list);
  void ShowPage(TradePage page);
  // The positions if they show, and else the first that does. May be null.
  QWidget* MainList() const;

 protected:
  void resizeEvent(QResizeEvent*) override { Arrange(); }

 private:
  void Arrange();
  void DragSplitterTo(QPoint global);
  void KeepShares();

  void OnAccountOpened() override { OnSettingsChanged(); }
  void OnSettingsChanged() override;

  TradeSession& session_;
  // The account's, but for the shares while the splitter is dragged.
  TradeSettings settings_;
  TradePage page_ = TradePage::kTrade;
  std::array<QWidget*, kListPlaceCount> lists_{};
  DragBar* splitter_;
};

}  // namespace vexa
