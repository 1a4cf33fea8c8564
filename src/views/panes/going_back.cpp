#include "views/panes/going_back.h"

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "marketdata/block/block_group.h"
#include "views/panes/multi_view_main.h"
#include "views/typing.h"

namespace vexa {
namespace {

// The user comes back to the instrument that they have moved on to since.
void CatchUp(VIEW_ATTR_15& earlier, const TMultiViewChild& view) {
  const STKPTR stock = view.ChosenStock();
  earlier.stock_chosen = true;
  if (!FollowsStockList(earlier.type)) {
    if (earlier.Lists(stock)) earlier.MoveOnTo(stock);
  } else if (stock.IsValid() && !stock.SameInstrument(earlier.stock)) {
    view.PassOnTo(earlier);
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
  if (!IsLook(view.attr())) {
    CatchUp(earlier, view);
  } else if (IsChart(earlier.type)) {
    earlier.stock_chosen = false;  // The order entry may hold something else.
  }
  BackHistory rest = history;
  rest.TrimAfterGoingBack();
  view.page().ReplaceView(view, earlier);
  history = std::move(rest);
}

// To where the user was when it began.
void LeadToStartOfLook(TMultiViewMain& page) {
  while (page.led_from() && page.active_view()->number() != page.look_began_in()) {
    page.LeadTo(*page.led_from());
  }
}

// False if there was nothing to leave.
bool Leave(TMultiViewChild& view) {
  BackHistory& history = view.pane().history;
  while (ShowsTheSame(view)) history.TrimEnd(1);
  TMultiViewChild* out = WayOut(view);
  // Before it may lie an earlier part of the look.
  const bool ends_look = view.covered() && !IsLook(history.records().back());
  if (ends_look && out) LeadToStartOfLook(view.page());
  if ((ends_look || IsQuoteList(view.type())) && EndLooks(view.page(), &view)) return true;
  out ? view.page().LeadTo(*out) : ShowEarlier(view);
  return !view.active();
}

}  // namespace

void GoBack(TMultiViewChild& view) {
  TMultiViewMain& page = view.page();
  ChooseUnderLooks(page);
  const bool leaves_chart = IsChart(view.type()) && !view.covered();
  const bool has_left = Leave(view);
  if (page.zoomed_view()) page.Zoom(*page.active_view(), true);
  EndLookUnlessIn(*page.active_view());
  if (!has_left) return;
  TMultiViewChild& shown = *page.active_view();
  shown.ComeBackTo(page.chosen().Get());
  // A row that was only clicked turns no chart.
  if (leaves_chart || IsChart(shown.type())) shown.LeadLinkedCharts();
}

bool EndLooks(TMultiViewMain& page, const TMultiViewChild* also) {
  bool ended = false;
  for (TMultiViewChild* chart : std::vector(page.views())) {
    if (!chart->covered() || !(chart->linked() || chart == also)) continue;
    BackHistory& history = chart->pane().history;
    while (IsLook(history.records().back())) history.TrimEnd(1);
    ShowEarlier(*chart);
    ended = true;
  }
  return ended;
}

void ChooseUnderLooks(TMultiViewMain& page) {
  const TMultiViewChild* list = page.active_view();
  const STKPTR stock = page.chosen().Get();
  if (!list || !IsQuoteList(list->type()) || !stock.IsValid() || IsOnlyWatched(stock)) return;
  for (TMultiViewChild* chart : page.views()) {
    VIEW_ATTR_15* covered = chart->linked() ? chart->covered() : nullptr;
    if (covered && FollowsStockList(covered->type) && !stock.SameInstrument(covered->stock)) {
      covered->stock = stock;
      covered->current_block = Blocks().FindBlockOfStock(stock);
      covered->stock_list = {};
    }
  }
}

void EndLookUnlessIn(TMultiViewChild& view) {
  TMultiViewMain& page = view.page();
  if (!page.chosen().IsLook() || TypesBeside(view)) return;
  const VIEW_ATTR_15& attr = view.attr();
  // A list that opens has yet to find it.
  const bool will_choose = !view.initialised() && page.chosen().Get().SameInstrument(attr.stock);
  const bool shows_it =
      FollowsStockList(attr.type) || attr.stock_chosen || (will_choose && attr.Lists(attr.stock));
  if (IsOnlyWatched(attr.stock) && shows_it) return;
  page.HandOver(page.chosen().EndLook());
  const STKPTR chosen = page.chosen().Get();
  const bool is_chosen = !chosen.IsValid() || chosen.SameInstrument(attr.stock);
  FollowsStockList(attr.type) && is_chosen ? view.SyncOrderPanel() : view.ComeBackTo(chosen);
}

void BringKLinesBack(TMultiViewChild& view) {
  const bool shows_their_day =
      view.type() == ViewType::kTrend && view.attr().flags & kRecalledTrendFlag;
  const std::vector<VIEW_ATTR_15>& earlier = view.pane().history.records();
  const bool has_them = !earlier.empty() && earlier.back().type == ViewType::kKLine;
  if (view.linked() && shows_their_day && has_them) ShowEarlier(view);
}

}  // namespace vexa
