// The trade window by itself, on a TradeRig.
#pragma once

#include "support/tradesession/trade_rig.h"
#include "support/tradewindow/list_user.h"
#include "tradewindow/lists/trade_lists.h"
#include "tradewindow/trade_window.h"
#include "ui/style/xp_style.h"
#include "ui/window/time_to_see.h"

namespace vexa {

// Shows a trade window on the session of its base. The window is an optional because it is built
// in the constructor's body, after the style is installed, and as a member it is destroyed before
// the TradeRig whose session it was given.
class ListRig : public TradeRig {
 public:
  explicit ListRig(uint64_t seed = 1) : TradeRig(TempHome::Content::kShipped, seed) {
    InstallXPStyle();
    window_.emplace(session()).PrepareTradeWindow();
    window_->resize(1200, 320);
    ShowActive(*window_);
  }

  TradeWindow& window() { return *window_; }
  TradeListRequests& requests() { return window_->lists().requests(); }
  TradeListView& orders() { return Find<TradeListView>(*window_, "XPListView1"); }
  TradeListView& fills() { return Find<TradeListView>(*window_, "XPListView2"); }
  TradeListView& positions() { return Find<TradeListView>(*window_, "XPListView3"); }
  TradeListView& conditions() { return Find<TradeListView>(*window_, "XPListViewConditionOrder"); }

  void ShowPage(TradePage page) {
    window_->ShowPage(page);
    DrainEvents();
  }
  // These are for what he has had the time to see. A button is not pressed as one of a series.
  void ClickCell(TradeListView& list, int row, const QString& caption = "合约") {
    clock().Advance(TimeToSee::kLength);
    // The name must be qualified: within the class a plain ClickCell means the member itself and
    // hides the free function.
    vexa::ClickCell(list, row, caption);
  }
  void ClickRows(TradeListView& list, const std::vector<int>& rows) {
    clock().Advance(TimeToSee::kLength);
    vexa::ClickRows(list, rows);
  }
  void ClickButton(const char* name) {
    DrainEvents();
    // The key press falls between this button press and an earlier one, so that they do not make a
    // series.
    PressKey(Qt::Key_Shift);
    clock().Advance(TimeToSee::kLength);
    // The button is looked for beneath Panel4, so a control of the same name elsewhere in the
    // window is not taken.
    Click(Find<QAbstractButton>(Find<QWidget>(*window_, "Panel4"), name));
    Settle();
  }
  void DoubleClickSeenRow(TradeListView& list, int row) {
    clock().Advance(TimeToSee::kLength);
    DoubleClickRow(list, row);
  }

 private:
  std::optional<TradeWindow> window_;
};

}  // namespace vexa
