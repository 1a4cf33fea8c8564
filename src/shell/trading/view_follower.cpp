#include "shell/trading/view_follower.h"

#include <QApplication>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "marketdata/block/block_group.h"
#include "quote/option_board/option_board.h"
#include "quote/table/quote_table.h"
#include "quote/tabs/block_tabs.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "tradesession/session/trade_session.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

bool LeadsBackToOptionBoard(const TMultiViewChild& view, STKPTR stock) {
  const auto& options = CalcCenter::Get<OptionsCalculator>();
  return options.IsOption(stock) && !options.IsOption(view.attr().stock) &&
         view.pane().history.NewestOfType(ViewType::kOptionBoard);
}

}  // namespace

ViewFollower::ViewFollower(FrameHooks& hooks, FramePage& page, const TradeSession& session)
    : page_(page), session_(session) {
  hooks.page_window_made.Add([this] {
    connect(page_.get(), &TMultiViewMain::InstrumentChosen, this, &TradeViews::InstrumentChosen);
  });
}

STKPTR ViewFollower::ActiveInstrument() const {
  const TMultiViewChild* view = page_.active_view();
  return view ? view->CurrentStock() : STKPTR();
}

void ViewFollower::ShowInstrument(STKPTR stock, OptionBoard board) {
  TMultiViewChild* view = page_.active_view();
  if (!view || !stock.IsValid()) return;
  const QPointer<QWidget> focus = QApplication::focusWidget();
  page_->chosen().TurnTo(stock);
  if (session_.settings().sync_contract) Follow(*view, stock, board);
  if (focus && focus->isVisible()) focus->setFocus();
}

void ViewFollower::Follow(TMultiViewChild& view, STKPTR stock, OptionBoard board) {
  if (IsChart(view.type())) {
    view.Notify({.code = NoticeCode::kShowStock,
                 .stock = stock,
                 .block = Blocks().FindBlockOfStock(stock)});
  } else if (auto* table = qobject_cast<TReport*>(&view)) {
    if (board == OptionBoard::kReopen && LeadsBackToOptionBoard(view, stock)) {
      ReplaceView(view, ViewType::kOptionBoard, stock);
    } else {
      ChooseRow(*table, stock);
    }
  } else if (auto* options = qobject_cast<TReportTStl*>(&view)) {
    if (!options->TrySetContract(stock)) ReplaceView(view, ViewType::kReport, stock);
  }
}

// In the pane that lists it already, or else has a tab for it, rather than in a second one.
void ViewFollower::ChooseRow(TReport& active, STKPTR stock) {
  std::vector<TReport*> tables = {&active};
  for (TMultiViewChild* view : page_->views()) {
    auto* table = qobject_cast<TReport*>(view);
    if (table && table != &active && table->isVisible()) tables.push_back(table);
  }
  const auto lists = [stock](TReport* table) { return table->rows().Find(stock).has_value(); };
  const auto has_tab = [stock](TReport* table) {
    return FindTabOfStock(table->attr(), stock).has_value();
  };
  auto chosen = std::ranges::find_if(tables, lists);
  if (chosen == tables.end()) chosen = std::ranges::find_if(tables, has_tab);
  TReport& table = chosen == tables.end() ? active : **chosen;
  if (&table != &active) page_->LeadTo(table);
  if (!table.closed()) table.LocateStock(stock);
}

void ViewFollower::ReplaceView(TMultiViewChild& view, ViewType type, STKPTR stock) {
  const VIEW_ATTR_15* earlier = view.pane().history.NewestOfType(type);
  VIEW_ATTR_15 attr = earlier && type == ViewType::kReport ? *earlier : DefaultViewAttr(type);
  attr.stock = stock;
  attr.current_block = Blocks().FindBlockOfStock(stock);
  page_->ReplaceView(view, attr);
}

}  // namespace vexa
