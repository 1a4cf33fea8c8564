#include "views/panes/view_switching.h"

#include <QCoreApplication>
#include <QKeyEvent>

#include "core/settings/frame_options.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "views/panes/going_back.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/web_address_dialog.h"

namespace vexa {
namespace {

struct Content {
  Msg command;
  ViewType type;
};

constexpr Content kContents[] = {
    {Msg::kShowQuoteTable, ViewType::kReport}, {Msg::kShowOptionBoard, ViewType::kOptionBoard},
    {Msg::kShowTickChart, ViewType::kTrend},   {Msg::kShowTrendChart, ViewType::kTrend},
    {Msg::kShowKLineChart, ViewType::kKLine},  {Msg::kShowBackground, ViewType::kBackground},
    {Msg::kShowNews, ViewType::kNews},
};

VIEW_ATTR_15 LastOfType(const BackHistory& history, ViewType type) {
  const VIEW_ATTR_15* earlier = history.NewestOfType(type);
  VIEW_ATTR_15 attr = earlier ? *earlier : DefaultViewAttr(type);
  attr.chart_look.reset();
  return attr;
}

void ShowWebPage(TMultiViewChild& view) {
  if (!WebPagesEnabled() || TTSetNewsUrlForm::IsOpen()) return;
  const std::optional<WebAddress> address = TTSetNewsUrlForm::Ask(view.page());
  if (view.closed()) return;
  if (address) view.SetWebAddress(*address);
  if (view.type() == ViewType::kNews) return;

  VIEW_ATTR_15 attr = NextAttr(view, ViewType::kNews);
  if (address) attr.web_address = *address;
  view.page().ReplaceView(view, attr, address ? NewsMode::kWebPage : NewsMode::kDefaultNews);
}

}  // namespace

void EnsureTickMode(TMultiViewChild& view, bool on) {
  if (view.type() == ViewType::kTrend && view.attr().InTickMode() != on) view.SetTickMode(on);
}

void FollowTickPreference(TMultiViewChild& view) {
  EnsureTickMode(view, FrameOptions::Current().tick_chart_first);
}

void LeaveTicksUnlessPreferred(TMultiViewChild& view) {
  if (!FrameOptions::Current().tick_chart_first) EnsureTickMode(view, false);
}

VIEW_ATTR_15 PreferredChartOf(STKPTR stock, BlockId block, StockList list) {
  const bool as_trend = FrameOptions::Current().trend_chart_first;
  VIEW_ATTR_15 attr = DefaultViewAttr(as_trend ? ViewType::kTrend : ViewType::kKLine);
  attr.stock = stock;
  attr.current_block = block;
  attr.stock_list = std::move(list);
  return attr;
}

StockList StockListOf(std::span<const BLKSTKPTR> items, int current) {
  auto stocks = std::make_shared<std::vector<STKPTR>>();
  for (const BLKSTKPTR& item : items) stocks->push_back(item.ToStkPtr());
  return {std::move(stocks), current};
}

VIEW_ATTR_15 NextAttr(const TMultiViewChild& view, ViewType type) {
  const VIEW_ATTR_15* other = view.attr().other_chart.get();
  VIEW_ATTR_15 attr = other && other->type == type ? *other : LastOfType(view.pane().history, type);
  if (view.type() == ViewType::kEmpty) {
    attr.stock_chosen = false;  // What a new pane begins with is nobody's choice.
  } else {
    view.PassOnTo(attr);
  }
  if (type == ViewType::kTrend) attr.flags &= ~kRecalledTrendFlag;
  return attr;
}

void ChangeContent(TMultiViewChild& view, Msg command) {
  if (command == Msg::kShowWebPage) return ShowWebPage(view);
  const Content* content = std::ranges::find(kContents, command, &Content::command);
  if (content == std::end(kContents)) return;
  const bool is_shown = view.type() == content->type;
  const VIEW_ATTR_15 attr = is_shown ? view.attr() : NextAttr(view, content->type);
  if (FollowsStockList(content->type) && !GetNameRecord(attr.stock)) return;

  TMultiViewChild& shown = is_shown ? view : view.page().ReplaceView(view, attr);
  if (IsChart(shown.type())) shown.LeadLinkedCharts();
  EnsureTickMode(shown, command == Msg::kShowTickChart);
  // A code that is typed next is for a new pane, unless its page would keep the keys.
  const bool is_filled = view.type() == ViewType::kEmpty && shown.type() != ViewType::kNews;
  if (is_filled) shown.page().ActivateView(shown);
}

bool ShowStockInLinkedViews(TMultiViewMain& page, const VIEW_ATTR_15& attr) {
  const auto serves = [](const TMultiViewChild& view) {
    return view.linked() && FollowsStockList(view.type());
  };
  bool zoom_first = page.zoomed_view() && !serves(*page.zoomed_view());
  bool last_is_chart = false;
  for (TMultiViewChild* view : page.views()) {
    if (!serves(*view)) continue;
    view->ShowStockOf(attr);
    if (std::exchange(zoom_first, false)) view->PostToPage(Msg::kZoomPane);
    last_is_chart = IsChart(view->type());
  }
  return last_is_chart;
}

void OpenView(TMultiViewMain& page, const VIEW_ATTR_15& attr) {
  if (!page.active_view()) return;
  page.HandOver(attr.stock);
  if (ShowStockInLinkedViews(page, attr)) return;
  TMultiViewChild& view = page.ReplaceView(*page.active_view(), attr);
  FollowTickPreference(view);
}

void TurnTo(TMultiViewChild& view) {
  view.page().LeadTo(view);
  if (view.page().zoomed_view() && !view.zoomed()) view.PostToPage(Msg::kZoomPane);
}

TMultiViewChild& ShowInLinkedView(TMultiViewMain& page, const VIEW_ATTR_15& attr) {
  if (attr.type == ViewType::kKLine) {
    for (TMultiViewChild* view : std::vector(page.views())) BringKLinesBack(*view);
  }
  TMultiViewChild* view = page.FindViewOfType(attr.type, TMultiViewMain::Among::kLinked);
  if (!view) {
    TMultiViewChild& made = page.ReplaceView(*page.active_view(), attr);
    LeaveTicksUnlessPreferred(made);
    return made;
  }
  view->ShowStockOf(attr);
  TurnTo(*view);
  FollowTickPreference(*view);
  return *view;
}

void ShowInViewOfItsType(TMultiViewMain& page, const VIEW_ATTR_15& attr) {
  if (!page.active_view()) return;
  page.HandOver(attr.stock);
  const bool was_looking = page.active_view()->covered();
  ShowStockInLinkedViews(page, attr);
  const TMultiViewChild& shown = ShowInLinkedView(page, attr);
  // What has only followed to a look, and given way to it, is nothing to go back to.
  BackHistory& history = shown.pane().history;
  if (!was_looking && shown.covered() && IsLook(history.records().back())) history.TrimEnd(1);
}

void ShowFoundStock(TMultiViewMain& page, STKPTR stock) {
  TMultiViewChild* view = page.active_view();
  const BlockId block = Blocks().FindBlockOfStock(stock);
  if (view && FollowsStockList(view->type())) {
    page.HandOver(stock);
    view->Notify({.code = NoticeCode::kShowStock, .stock = stock, .block = block});
    if (IsChart(view->type())) Send(FrameHandle(), LinkedViewChanged{*view});
    return;
  }
  ShowInViewOfItsType(page, PreferredChartOf(stock, block));
}

void ShowTrendOfDay(TMultiViewChild& view, PackedDateTime trading_date) {
  PostTask(view.handle(), [&view, trading_date] {
    ChangeContent(view, Msg::kShowTrendChart);
    for (const TMultiViewChild* shown : view.page().views()) {
      if (&shown->pane() == &view.pane()) Send(shown->handle(), TrendDayWanted{trading_date});
    }
  });
}

void StepInChart(TMultiViewChild& view, bool right) {
  if (!IsChart(view.type())) return;
  const bool by_day = view.type() == ViewType::kTrend && !view.attr().InTickMode();
  const Qt::Key key = by_day ? (right ? Qt::Key_Up : Qt::Key_Down)  //
                             : (right ? Qt::Key_Right : Qt::Key_Left);
  QKeyEvent press(QEvent::KeyPress, key, Qt::ShiftModifier);
  QCoreApplication::sendEvent(&view, &press);
}

}  // namespace vexa
