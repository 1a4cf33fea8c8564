#include "shell/trading/frame_order_entry.h"

#include "orderentry/order_panel_mgr.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_layout.h"
#include "shell/frame/frame_page.h"
#include "shell/quotes/subscription_planner.h"
#include "tradewindow/entry/order_entry_area.h"
#include "tradewindow/entry/quick_deal_bar.h"
#include "tradewindow/pages/work_page.h"
#include "tradewindow/trade_dialogs.h"
#include "tradewindow/trade_dock.h"
#include "tradewindow/trade_window.h"
#include "ui/skin/skin.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

void FeedOrderEntry(OrderEntryArea& entry, FrameHooks& hooks, FramePage& page) {
  hooks.quote.Add(QuoteStage::kOrderPrice,
                  [&entry](const QuoteUpdate& update) { entry.MarkQuote(update.stock); });
  hooks.batch_end.Add([&entry] { entry.UpdateOrderPriceDisplay(); });
  hooks.quotes_cleared.Add([&entry](uint8_t) { entry.ShowPrices(); });
  hooks.subscription_sources.Add(
      [&entry](WantedStocks& wanted) { wanted.AddSubscription(entry.stock()); });
  hooks.page_window_made.Add([&entry, &page] {
    page->chosen().Follow([&entry] { return entry.TradedStock(); });
    QObject::connect(page.get(), &TMultiViewMain::PriceChosen, &entry,
                     &OrderEntryArea::SetOrderPriceFromChart);
    QObject::connect(page.get(), &TMultiViewMain::OrderButtonPressed, &entry,
                     &OrderEntryArea::ClickOrderButtonForMode);
  });
}

void PlaceQuickDealBar(QuickDealBar& bar, FrameHooks& hooks, FrameLayout& layout) {
  layout.Place(FramePlace::kQuickDeal, bar);
  bar.hide();
  const auto take_colour = [&bar] { bar.SetColor(CurrentSkin().colors.tool_bar_bottom); };
  hooks.creation.Add(CreationStage::kBars, take_colour);
  hooks.skin_changed.Add(take_colour);
}

void AddTradeDialogs(OrderEntryArea& entry, FrameHooks& hooks, TradeWindow& window,
                     QWidget& frame) {
  auto* dialogs = new TradeDialogs(window, frame);
  hooks.subscription_sources.Add(
      [dialogs](WantedStocks& wanted) { wanted.AddSubscription(dialogs->ConditionStock()); });
  entry.SetConditionDialog(std::bind_front(&TradeDialogs::CreateConditionOrder, dialogs));
  QObject::connect(dialogs, &TradeDialogs::SettingsAccepted, &entry,
                   &OrderEntryArea::TakeNewDefaults);
}

}  // namespace

OrderEntryArea& InstallOrderEntry(FrameHooks& hooks, Mailbox& mailbox, FrameLayout& layout,
                                  FramePage& page, OrderPanelMgr& panels, TradeDock& dock) {
  TradeWindow& window = dock.trade_window();
  auto& entry = *new OrderEntryArea(window, window.lists(), panels);
  window.work_page().SetEntry(entry);
  PlaceQuickDealBar(entry.quick_deal_bar(), hooks, layout);
  FeedOrderEntry(entry, hooks, page);
  AddTradeDialogs(entry, hooks, window, layout.window());

  QObject::connect(&entry, &OrderEntryArea::WindowWanted, &dock, &TradeDock::ShowUncalled);
  QObject::connect(&entry, &OrderEntryArea::ListsMoved, &dock, &TradeDock::OnListsMoved);
  mailbox.On<ShowPanelTab>([&entry](const ShowPanelTab& wanted) {
    if (wanted.panel) entry.ShowPanelTab(*wanted.panel);
  });
  return entry;
}

}  // namespace vexa
