#include "views/panes/view_switching.h"

#include <QCoreApplication>
#include <QKeyEvent>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "core/settings/frame_options.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/web_address_dialog.h"
#include "views/typing.h"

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

// None in a list that lacks the instrument.
StockList PlaceInList(StockList list, STKPTR stock) {
  if (!list.items) return {};
  const std::vector<STKPTR>& items = *list.items;
  const auto is_wanted = [stock](STKPTR item) { return item.SameInstrument(stock); };
  if (list.current < std::ssize(items) && is_wanted(items[list.current])) return list;
  const auto place = std::ranges::find_if(items, is_wanted);
  list.current = static_cast<int>(place - items.begin());
  return place == items.end() ? StockList() : list;
}

// A table then scrolls to it.
void MoveOnTo(VIEW_ATTR_15& attr, STKPTR stock) {
  if (!stock.SameInstrument(attr.stock)) attr.flags &= ~kStaysInPlaceFlag;
  attr.stock = stock;
}

// The user comes back to the instrument that they have moved on to since.
void CatchUp(VIEW_ATTR_15& earlier, const TMultiViewChild& view) {
  if (IsLook(view.attr())) return;
  const STKPTR stock = view.ChosenStock();
  if (IsQuoteList(earlier.type) || earlier.type == ViewType::kRanking) {
    if (Lists(earlier, stock)) MoveOnTo(earlier, stock);
  } else if (FollowsStockList(earlier.type) && stock.IsValid() &&
             !stock.SameInstrument(earlier.stock)) {
    TakeAlong(earlier, view);
  }
}

// A chart that was opened in place of one of its kind: with the same instrument, that one would
// come back as what the user is leaving.
bool ShowsTheSame(const TMultiViewChild& view) {
  const std::vector<VIEW_ATTR_15>& earlier = view.pane().history.records();
  return FollowsStockList(view.type()) && !earlier.empty() &&
         IsSameKind(earlier.back(), view.attr());
}

// To another pane, or null. A view that has taken no other's place stays: it leads to the page's
// own list, of several to the one that shows its block.
TMultiViewChild* WayOut(const TMultiViewChild& view) {
  const TMultiViewMain& page = view.page();
  if (IsQuoteList(view.type())) return nullptr;
  if (view.active() && page.led_from()) return page.led_from();
  if (!view.pane().history.records().empty()) return nullptr;
  const auto fits = [&view](const TMultiViewChild* other) {
    if (!IsQuoteList(other->type())) return 0;
    return other->attr().current_block == view.attr().current_block ? 2 : 1;
  };
  TMultiViewChild* list = std::ranges::max(page.views(), {}, fits);
  return fits(list) ? list : nullptr;
}

// Whether going back from there ends a look, rather than leading to an earlier part of it.
bool EndsLook(const TMultiViewChild& view) {
  const VIEW_ATTR_15* covered = view.covered();
  return covered && covered == &view.pane().history.records().back();
}

// The order entry takes an underlying that was opened from its option board. Back there, that was
// only a look.
void EndLookAtUnderlying(const VIEW_ATTR_15& earlier, const TMultiViewChild& view) {
  if (earlier.type != ViewType::kOptionBoard || !earlier.stock_chosen || TypesBeside(view)) return;
  const auto options =
      CalcCenter::Get<OptionsCalculator>().GetOptionsOfUnderlying(view.ChosenStock());
  if (std::ranges::count(options, earlier.stock)) view.page().HandOver(earlier.stock);
}

void GoBackToQuoteTable(TMultiViewChild& view) {
  if (IsQuoteList(view.type())) return;
  VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kReport);
  attr.stock = view.attr().stock;
  attr.current_block = view.attr().current_block;
  view.page().ReplaceView(view, attr).pane().history.TrimEnd(1);
}

void ShowEarlier(TMultiViewChild& view) {
  BackHistory& history = view.pane().history;
  if (history.records().empty()) return GoBackToQuoteTable(view);
  VIEW_ATTR_15 earlier = history.records().back();
  const bool is_same = earlier.type == view.type() && !FollowsStockList(view.type());
  if (history.records().size() == 1 && is_same) return;
  EndLookAtUnderlying(earlier, view);
  // By going back to it. After a look, that depends on what the order entry held, but a page in the
  // background stays as it was.
  const bool is_background = !IsChart(earlier.type) && !IsQuoteList(earlier.type);
  earlier.stock_chosen = !IsLook(view.attr()) || (is_background && earlier.stock_chosen);
  CatchUp(earlier, view);
  BackHistory rest = history;
  rest.TrimAfterGoingBack();
  view.page().ReplaceView(view, earlier);
  history = std::move(rest);
}

}  // namespace

bool Lists(const VIEW_ATTR_15& list, STKPTR stock) {
  if (list.type == ViewType::kOptionBoard) {
    return CalcCenter::Get<OptionsCalculator>().IsOption(stock);
  }
  return std::ranges::any_of(list.blocks, [stock](BlockId id) {
    const BLOCK* block = Blocks().FindBlockById(id);
    return block && block->Contains(stock);
  });
}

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

void ShowStockOf(const VIEW_ATTR_15& attr, TMultiViewChild& view) {
  view.Notify({.code = NoticeCode::kShowStock,
               .stock = attr.stock,
               .block = attr.current_block,
               .source = &attr,
               .by_timer = !attr.stock_chosen});
}

// What a chart shows stays in sight, though a timer has turned to it. It is not traded for that.
void TakeAlong(VIEW_ATTR_15& attr, const TMultiViewChild& view) {
  const STKPTR current = view.CurrentStock();
  const STKPTR shown = view.attr().stock;
  const bool stays = FollowsStockList(view.type()) && FollowsStockList(attr.type);
  MoveOnTo(attr, stays && shown.IsValid() ? shown : current);
  attr.stock_chosen = attr.stock.SameInstrument(current);
  attr.current_block = attr.stock.SameInstrument(view.attr().stock)
                           ? view.attr().current_block
                           : Blocks().FindBlockOfStock(attr.stock);
  attr.stock_list = PlaceInList(view.CurrentStockList(), attr.stock);
}

VIEW_ATTR_15 NextAttr(const TMultiViewChild& view, ViewType type) {
  const VIEW_ATTR_15* other = view.attr().other_chart.get();
  VIEW_ATTR_15 attr = other && other->type == type ? *other : LastOfType(view.pane().history, type);
  if (view.type() == ViewType::kEmpty) {
    attr.stock_chosen = false;  // What a new pane begins with is nobody's choice.
  } else {
    TakeAlong(attr, view);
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
  if (IsChart(shown.type())) LeadLinkedCharts(shown);
  EnsureTickMode(shown, command == Msg::kShowTickChart);
}

bool GoBack(TMultiViewChild& view) {
  BackHistory& history = view.pane().history;
  while (ShowsTheSame(view)) history.TrimEnd(1);
  TMultiViewChild* out = WayOut(view);
  const bool ends_look = EndsLook(view);
  if (ends_look && out) view.page().LeadToStartOfLook();
  if ((ends_look || IsQuoteList(view.type())) && EndLooks(view.page(), &view)) return true;
  out ? TurnTo(*out) : ShowEarlier(view);
  return !view.active();
}

bool EndLooks(TMultiViewMain& page, const TMultiViewChild* also) {
  bool ended = false;
  for (TMultiViewChild* chart : std::vector(page.views())) {
    if (!chart->covered() || !(chart->linked() || chart == also)) continue;
    while (!EndsLook(*chart)) chart->pane().history.TrimEnd(1);
    ShowEarlier(*chart);
    ended = true;
  }
  return ended;
}

void ChooseUnderLooks(TMultiViewMain& page) {
  const TMultiViewChild* list = page.active_view();
  const STKPTR stock = page.Chosen();
  if (!list || !IsQuoteList(list->type()) || !stock.IsValid() || IsOnlyWatched(stock)) return;
  for (TMultiViewChild* chart : page.views()) {
    VIEW_ATTR_15* covered = chart->linked() ? chart->covered() : nullptr;
    if (!covered || !FollowsStockList(covered->type) || stock.SameInstrument(covered->stock))
      continue;
    covered->stock = stock;
    covered->current_block = Blocks().FindBlockOfStock(stock);
    covered->stock_list = {};
  }
}

void LeadLinkedCharts(const TMultiViewChild& leader) {
  const bool leads = IsQuoteList(leader.type()) || (IsChart(leader.type()) && leader.linked());
  if (!leads || !leader.attr().stock_chosen) return;
  for (TMultiViewChild* chart : leader.page().views()) {
    const bool follows = chart->linked() && IsChart(chart->type());
    if (follows && !chart->attr().stock.SameInstrument(leader.attr().stock)) {
      ShowStockOf(leader.attr(), *chart);
    }
  }
}

bool ShowStockInLinkedViews(TMultiViewMain& page, const VIEW_ATTR_15& attr) {
  const auto serves = [](const TMultiViewChild& view) {
    return view.linked() && FollowsStockList(view.type());
  };
  bool zoom_first = page.zoomed_view() && !serves(*page.zoomed_view());
  bool last_is_chart = false;
  for (TMultiViewChild* view : page.views()) {
    if (!serves(*view)) continue;
    ShowStockOf(attr, *view);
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

void BringKLinesBack(TMultiViewChild& view) {
  const bool shows_their_day =
      view.type() == ViewType::kTrend && view.attr().flags & kRecalledTrendFlag;
  const std::vector<VIEW_ATTR_15>& earlier = view.pane().history.records();
  const bool has_them = !earlier.empty() && earlier.back().type == ViewType::kKLine;
  if (view.linked() && shows_their_day && has_them) ShowEarlier(view);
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
  ShowStockOf(attr, *view);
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
  if (!was_looking && shown.covered() && !EndsLook(shown)) shown.pane().history.TrimEnd(1);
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

void StepInChart(TMultiViewChild& view, bool right) {
  if (!IsChart(view.type())) return;
  const bool by_day = view.type() == ViewType::kTrend && !view.attr().InTickMode();
  const Qt::Key key = by_day ? (right ? Qt::Key_Up : Qt::Key_Down)  //
                             : (right ? Qt::Key_Right : Qt::Key_Left);
  QKeyEvent press(QEvent::KeyPress, key, Qt::ShiftModifier);
  QCoreApplication::sendEvent(&view, &press);
}

}  // namespace vexa
