#include "tradewindow/entry/order_entry_area.h"

#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/price_button.h"
#include "orderentry/order_panel_mgr.h"
#include "platform/gui/free_place.h"
#include "tradewindow/entry/classic_entry.h"
#include "tradewindow/entry/order_panel_tabs.h"
#include "tradewindow/entry/quick_deal_bar.h"
#include "tradewindow/entry/simple_entry.h"
#include "tradewindow/lists/trade_lists.h"
#include "ui/window/keyboard.h"

namespace vexa {

OrderEntryArea::OrderEntryArea(TradeDesk& desk, TradeLists& lists, OrderPanelMgr& manager)
    : SessionWatcher(desk.session()),
      desk_(desk),
      lists_(lists),
      manager_(manager),
      ticket_(desk.session(), manager.max_volume(), manager.lots()),
      tabs_(new OrderPanelTabs(manager)),
      classic_(new ClassicEntry(ticket_)),
      simple_(new SimpleEntry(ticket_)),
      bar_(new QuickDealBar(ticket_)) {
  SetBackground(*this, Color::kWhite);
  KeepClearOfQuestions(*this);
  SetContent(this, Row({tabs_, classic_, simple_}), 0);
  simple_->hide();
  bar_->setParent(this);
  Arrange();
  ConnectTicket();
  ConnectLists();

  manager_.SetHost(this);
  connect(&manager_.views(), &TradeViews::InstrumentChosen, this,
          [this](STKPTR stock) { ticket_.FillOrderPanelFromView(stock); });
  connect(tabs_, &OrderPanelTabs::PoppedOut, this, [this] {
    if (settings().auto_hide_order_panel_when_call_up) FoldByItself(true);
  });
  connect(classic_, &ClassicEntry::ConditionOrderWanted, this, &OrderEntryArea::OpenConditionOrder);
  connect(simple_, &SimpleEntry::ConditionOrderWanted, this, &OrderEntryArea::OpenConditionOrder);
  connect(bar_, &QuickDealBar::OrderSent, this, &OrderEntryArea::WindowWanted);
}

void OrderEntryArea::FoldByItself(bool folded) {
  if (folded == settings().hide_trade_panel) return;
  desk_.FoldOrderArea(folded);
  Q_EMIT ListsMoved();
}

// The faces go while their ticket is still there.
OrderEntryArea::~OrderEntryArea() {
  manager_.SetHost(nullptr);
  delete bar_.data();
  delete simple_;
  delete classic_;
}

void OrderEntryArea::ConnectTicket() {
  connect(&ticket_, &EntryTicket::StockChanged, this,
          [] { Post(FrameHandle(), Msg::kRefreshSubscriptions); });
  connect(&ticket_, &EntryTicket::ContractChosen, this, &OrderEntryArea::PassContractOn);
  connect(&ticket_, &EntryTicket::CodeRefused, classic_, &ClassicEntry::FocusContract);
  connect(&ticket_, &EntryTicket::PriceRefused, this, &OrderEntryArea::FocusPriceField);
  connect(&ticket_, &EntryTicket::OrderSent, this, &OrderEntryArea::ShowOrdersAfterSending);
}

void OrderEntryArea::ConnectLists() {
  const TradeListRequests* requests = &lists_.requests();
  connect(requests, &TradeListRequests::ChooseContract, this, &OrderEntryArea::TakeContractOfRow);
  connect(requests, &TradeListRequests::PrepareClosingOrder, this,
          &OrderEntryArea::PrepareClosingOrder);
  connect(requests, &TradeListRequests::PointAtFrozenLots, this, &OrderEntryArea::FillPanelToClose);
  connect(requests, &TradeListRequests::ActedIn, this,
          [this](const ContractCode& code) { manager_.ReturnToOpening(code); });
  // The quick buttons are for what the panel beside them shows.
  connect(&ticket_, &EntryTicket::ContractShown, requests, [this] { ShowTicketContract(); });
  connect(classic_, &ClassicEntry::CancelAllWanted, requests, [this] { lists_.CancelAllOrders(); });
}

QuickDealBar& OrderEntryArea::quick_deal_bar() const { return *bar_; }

void OrderEntryArea::Arrange() {
  tabs_->setHidden(ticket_.IsClassic());
  classic_->setHidden(!ticket_.IsClassic());
  if (!bar_) return;
  const TradeSession& session = desk_.session();
  bar_->setHidden(!session.IsTradeLoggedIn() || !settings().float_ui || !settings().quick_deal);
  bar_->setEnabled(!session.locked());
}

void OrderEntryArea::TakeContractOfRow(const Gbk& code, std::optional<PositionKey> position,
                                       bool is_marked) {
  const CContractInfo* before = ticket_.contract();
  ticket_.ChooseCode(code, position ? std::optional(position->hedge) : std::nullopt);
  // The ticket tells of a new contract only, and the active panel may hold another. After a row
  // that cannot be traded, no panel may go on ordering the last one.
  if (!ticket_.contract() || ticket_.contract() == before) manager_.BroadcastContract(code);
  if (is_marked) ticket_.MarkPosition(*position);
  if (position) manager_.PointAt(*position, is_marked);
  if (const CContractInfo* pinned = PinnedContract()) lists_.KeepContract(pinned->instrument_id);
}

const CContractInfo* OrderEntryArea::PinnedContract() const {
  const TOrderPanel* panel = ticket_.IsClassic() ? nullptr : manager_.GetActivePanel();
  return panel && panel->IsContractPinned() ? panel->GetContract() : nullptr;
}

void OrderEntryArea::ShowTicketContract() {
  const CContractInfo* contract = ticket_.contract();
  if (!contract) return;
  // The user may have come back from a row to what is kept.
  lists_.ReturnTo(contract->instrument_id);
  const bool is_kept_in_sight = PinnedContract() && manager_.GetActivePanel()->isVisible();
  if (!is_kept_in_sight) ShowPanelContract(contract->instrument_id);
}

// The position list's buttons act on what is selected, and do not wait until the code is left.
void OrderEntryArea::ShowPanelContract(GbkView code) { lists_.RevealPositionRows(code); }

void OrderEntryArea::PassContractOn(STKPTR stock) {
  manager_.BroadcastContract(ticket_.contract()->instrument_id);
  using Board = TradeViews::OptionBoard;
  manager_.views().ShowInstrument(stock, ticket_.IsClassic() ? Board::kLeave : Board::kReopen);
}

void OrderEntryArea::FillPanelToClose(const ClosingOrder& order) {
  manager_.QuickOrder({.code = order.position.instrument_id,
                       .offset = OffsetFlag::kClose,
                       .direction = order.direction(),
                       .hedge = order.position.hedge,
                       .position_price = order.reference_price,
                       .volume = order.volume});
}

void OrderEntryArea::PrepareClosingOrder(ClosingOrder order) {
  const Handle login = desk_.session().id();
  if (order.volume > 0) FillPanelToClose(order);
  if (!desk_.session().Resume(login)) return;

  const bool collapsed = settings().hide_trade_panel;
  order.order_number ? ticket_.PrepareCloseOfOrder(order.position)
                     : ticket_.PrepareClose(order.position, !collapsed);
  const EntryOrderIndex close = CloseOrderOf(order.direction());
  if (classic_->isVisible()) {
    classic_->FocusPrice();
    if (order.order_number) classic_->button(close).PutPointerHere();
  } else if (collapsed && bar_->isVisible()) {
    bar_->FocusPrice();
    bar_->button(close).PutPointerHere();
  }
}

void OrderEntryArea::SetOrderPriceFromChart(STKPTR stock, double price) {
  const ContractCode code = manager_.FindContractCode(stock);
  manager_.BroadcastContract(code);
  if (ticket_.SetOrderPriceFromChart(stock, price)) {
    manager_.QuickOrder({.code = code, .price = price});
  }
}

void OrderEntryArea::ClickOrderButtonForMode() { simple_->ClickOrderButtonForMode(); }

void OrderEntryArea::ShowPanelTab(TOrderPanel& panel) { tabs_->ShowPanel(panel); }

void OrderEntryArea::TakeNewDefaults() { ticket_.TakeNewDefaultPriceKind(); }

std::optional<STKPTR> OrderEntryArea::TradedStock() const {
  return desk_.session().IsTradeLoggedIn() ? std::optional(ticket_.stock()) : std::nullopt;
}

void OrderEntryArea::UpdateOrderPriceDisplay() {
  if (std::exchange(quoted_, false)) ShowPrices();
}

void OrderEntryArea::ShowPrices() {
  ticket_.IsClassic() ? classic_->ShowPrices() : simple_->ShowPrices();
}

void OrderEntryArea::ShowOrdersAfterSending() {
  if (settings().reset_ui && desk_.page() != TradePage::kOrders) desk_.ShowPage(TradePage::kTrade);
}

void OrderEntryArea::OpenConditionOrder() {
  const std::optional<ConditionDraft> draft = ticket_.DraftConditionOrder();
  if (draft && RunConditionDialog(*draft)) ticket_.ResetAfterConditionOrder();
}

bool OrderEntryArea::RunConditionDialog(const ConditionDraft& draft) {
  if (!condition_dialog_ || !condition_dialog_(draft)) return false;
  lists_.ShowNewCondition();
  return true;
}

void OrderEntryArea::FocusInput() {
  if (ticket_.IsClassic()) return classic_->FocusPad();
  if (TOrderPanel* panel = manager_.GetActivePanel()) panel->FocusInput();
}

void OrderEntryArea::FocusPriceField() {
  if (classic_->isVisible() && !HoldsKeyboard(*bar_)) return classic_->FocusPrice();
  if (bar_->isVisible()) bar_->FocusPrice();
}

bool OrderEntryArea::BeginCode(const QKeyEvent& letter) {
  if (classic_->isVisible()) {
    TypeInto(*classic_->fields().contract(), letter);
    return true;
  }
  TOrderPanel* panel = manager_.GetActivePanel();
  return panel && panel->BeginCode(letter);
}

bool OrderEntryArea::HasFocusOnButtons() const { return classic_->HasFocusOnButtons(); }

bool OrderEntryArea::TakeKey(QWidget& focus, const QKeyEvent& key) {
  if (bar_->isAncestorOf(&focus)) return bar_->TakeKey(focus, key);
  if (classic_->isAncestorOf(&focus)) return classic_->TakeKey(focus, key);
  return simple_->isAncestorOf(&focus) && simple_->TakeKey(focus, key);
}

void OrderEntryArea::OnAccountOpened() {
  tabs_->BuildPanels();
  ticket_.Clear();
  Arrange();
}

void OrderEntryArea::OnSessionClosed(const QString&) {
  ticket_.Clear();
  Arrange();
}

void OrderEntryArea::OnSettingsChanged() {
  const bool is_new_style = classic_->isHidden() == ticket_.IsClassic();
  if (is_new_style) ticket_.AdoptStyle();
  ticket_.TakeNewDefaultVolume();
  Arrange();
  if (is_new_style) ShowTicketContract();
}

void OrderEntryArea::OnQueryReply(const TradeReply& reply) {
  if (const auto* volume = reply.As<MaxVolumeReply>()) ticket_.OnMaxVolumeReply(*volume);
}

}  // namespace vexa
