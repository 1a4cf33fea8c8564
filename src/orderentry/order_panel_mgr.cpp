// The registry, and what the windows ask of it.
#include "orderentry/order_panel_mgr.h"

#include "orderentry/kinds/classic_order_panel.h"
#include "orderentry/kinds/long_order_panel.h"
#include "orderentry/kinds/triple_order_panel.h"
#include "orderentry/kinds/vexa_order_panel.h"
#include "orderentry/ladder/mouse_order_panel.h"

namespace vexa {

// Observer callbacks and view signals can arrive as soon as this has run. It starts with no
// panels: each one adds itself through RegisterPanel when it is constructed.
OrderPanelMgr::OrderPanelMgr(TradeSession& session, TradeViews& views, QWidget* frame)
    : session_(session), views_(views), frame_(frame) {
  session_.AddObserver(*this);
  // The lambda holds a bare this and the connection has no receiver object, so Qt cannot cut it
  // when the manager goes. The handle is kept for the destructor to do that.
  view_watch_ = QObject::connect(&views, &TradeViews::InstrumentChosen, [this](STKPTR stock) {
    BroadcastContract(FindContractCode(stock));
  });
}

OrderPanelMgr::~OrderPanelMgr() {
  // Both sources of events are cut first, so that none reaches a manager whose panels are half
  // gone.
  QObject::disconnect(view_watch_);
  session_.RemoveObserver(*this);
  // Each deleted panel calls UnregisterPanel. With no active panel that never picks a successor,
  // which would itself be deleted a moment later.
  active_ = nullptr;
  ForEachPanel([](TOrderPanel& panel) { delete &panel; });
}

// A chart makes its own, and no ladder is docked.
TOrderPanel* OrderPanelMgr::MakePanel(PanelKind kind, QWidget* owner, PanelHostMode mode) {
  // Stays null when no line below matches, such as for a docked ladder, and callers must check for
  // that.
  TOrderPanel* panel = nullptr;
  if (kind == PanelKind::kClassic) panel = new TClassicOrderPanel(*this, owner, mode);
  if (kind == PanelKind::kVexa) panel = new TVexaOrderPanel(*this, owner, mode);
  if (kind == PanelKind::kLong) panel = new TLongOrderPanel(*this, owner, mode);
  if (kind == PanelKind::kTriple) panel = new TTripleOrderPanel(*this, owner, mode);
  const bool is_ladder = kind == PanelKind::kMouse && mode == PanelHostMode::kFloating;
  if (is_ladder) panel = new TMouseOrderPanel(*this, owner);
  if (panel) panel->ResetToDefaults();
  return panel;
}

TOrderPanel* OrderPanelMgr::CreateDockedPanel(PanelKind kind, QWidget& parent) {
  TOrderPanel* panel = MakePanel(kind, &parent, PanelHostMode::kDocked);
  // Hidden panels are passed over by PickActivePanel, so a new docked panel cannot become active
  // by that way until it is shown.
  if (panel) panel->SetShown(false);
  return panel;
}

TOrderPanel* OrderPanelMgr::MakeFloatingPanel(PanelKind kind) {
  return MakePanel(kind, frame_, PanelHostMode::kFloating);
}

TOrderPanel* OrderPanelMgr::CreateFloatingPanel(PanelKind kind, GbkView code) {
  TOrderPanel* panel = MakeFloatingPanel(kind);
  if (!panel) return nullptr;
  // Active before it gets its contract: if SetContract hands an option to the long panel,
  // PassActiveOn moves the role on only from the active panel. FocusInput does nothing yet, as the
  // panel is not visible.
  SetActivePanel(panel);
  panel->SetContract(code, true);
  // It stays hidden if it has handed an option on.
  if (panel->IsShown()) panel->show();
  // Through active_ and not panel, because after a handover the long panel is the active one. The
  // caller still gets the panel it asked for, which may be hidden.
  active_->FocusInput();
  return panel;
}

void OrderPanelMgr::CloseFloatingPanels() {
  // Closing a panel unregisters it and may close its companion too, so panels_ shrinks during this
  // walk.
  ForEachPanel([](TOrderPanel& panel) {
    if (panel.IsFloating()) panel.close();
  });
}

std::vector<QPointer<TOrderPanel>> OrderPanelMgr::panels() const {
  return {panels_.begin(), panels_.end()};
}

// Walks a copy, so visit may create, close or delete panels. Those added meanwhile are not
// visited.
void OrderPanelMgr::ForEachPanel(const std::function<void(TOrderPanel&)>& visit) const {
  for (const QPointer<TOrderPanel>& panel : panels()) {
    // The QPointer alone is not enough: a closed panel is unregistered at once but may be deleted
    // later. If visiting A closes its companion B, B is no longer in panels_ and is skipped. A
    // deleted panel reads as null, which is never in the list.
    if (std::ranges::find(panels_, panel.data()) != panels_.end()) visit(*panel);
  }
}

// Runs inside the base constructor, before the derived panel exists, so it may only store the
// pointer.
void OrderPanelMgr::RegisterPanel(TOrderPanel& panel) { panels_.push_back(&panel); }

void OrderPanelMgr::UnregisterPanel(TOrderPanel& panel) {
  // Erased before a successor is picked, or the leaving panel could be chosen again.
  std::erase(panels_, &panel);
  if (active_ == &panel) PickActivePanel();
  WatchPanelContracts();
}

void OrderPanelMgr::SetActivePanel(TOrderPanel* panel) {
  if (!panel || panel->IsEmbedded()) return;
  Activate(panel);
  panel->FocusInput();
}

void OrderPanelMgr::PassActiveOn(const TOrderPanel& from, TOrderPanel& to) {
  if (active_ == &from) Activate(&to);
}

// The first shown floating panel wins, else the first shown docked one. With docked A, then
// floating B and C, it is B. If none is shown, nothing is active.
void OrderPanelMgr::PickActivePanel() {
  TOrderPanel* next = nullptr;
  for (TOrderPanel* panel : panels_) {
    if (panel->IsEmbedded() || !panel->IsShown()) continue;
    if (!next || (panel->IsFloating() && !next->IsFloating())) next = panel;
  }
  Activate(next);
}

void OrderPanelMgr::Activate(TOrderPanel* panel) {
  // active_ is set before TellOfContract runs, as that checks it. Activating the same panel again
  // tells the host nothing.
  if (std::exchange(active_, panel) != panel && panel) TellOfContract(*panel);
}

void OrderPanelMgr::TellOfContract(const TOrderPanel& panel) const {
  // A panel that becomes active while hidden is not reported here, but its Show event calls this
  // again. HasTradableContract comes before GetContract is dereferenced below.
  const bool is_in_use = &panel == active_ && panel.isVisible() && panel.HasTradableContract();
  if (host_ && is_in_use) host_->ShowPanelContract(panel.GetContract()->instrument_id);
}

// A ladder does not stand in for the order area.
void OrderPanelMgr::OnFloatingPanelClosed() {
  // The closing panel must already be unregistered, or it would count itself as left. closeEvent
  // keeps to that order.
  const bool any_left = std::ranges::any_of(panels_, [](const TOrderPanel* panel) {
    return panel->IsFloating() && panel->GetKind() != PanelKind::kMouse;
  });
  if (host_ && !any_left && session_.settings().auto_hide_order_panel_when_call_up) {
    host_->ExpandOrderArea();
  }
}

TOrderPanel* OrderPanelMgr::ShowPanelOfKind(PanelKind kind) {
  const auto found = std::ranges::find_if(panels_, [kind](const TOrderPanel* panel) {
    return panel->IsDocked() && panel->GetKind() == kind;
  });
  if (found == panels_.end()) return nullptr;
  Send(FrameHandle(), ShowPanelTab{*found});
  return *found;
}

// Width and height are taken separately: 200 x 300 and 260 x 250 give 260 x 300. Without docked
// panels it is 0 x 0.
QSize OrderPanelMgr::GetMaxDockedSize() const {
  QSize largest(0, 0);
  for (const TOrderPanel* panel : panels_) {
    if (panel->IsDocked()) largest = largest.expandedTo(panel->GetSize());
  }
  return largest;
}

// Two panels on the same contract put it in the list twice.
std::vector<STKPTR> OrderPanelMgr::GetPanelContracts() const {
  std::vector<STKPTR> stocks;
  for (const TOrderPanel* panel : panels_) {
    const CContractInfo* contract = panel->GetContract();
    if (contract && contract->stock.IsValid() && !panel->IsEmbedded()) {
      stocks.push_back(contract->stock);
    }
  }
  return stocks;
}

// Once for all the panels of a broadcast.
void OrderPanelMgr::WatchPanelContracts() {
  // The flag stays set until the posted task runs, so further calls in between add no second task.
  if (std::exchange(subscriptions_due_, true)) return;
  PostTask(mailbox_.handle(), [this] {
    // Cleared before the message goes out, so that a change made while it is handled posts a new
    // refresh.
    subscriptions_due_ = false;
    Send(FrameHandle(), Msg::kRefreshSubscriptions);
  });
}

const CContractInfo* OrderPanelMgr::FindContractInfo(STKPTR stock) const {
  const TradeAccount* account = session_.account();
  return account ? account->contracts().FindByStock(stock) : nullptr;
}

ContractCode OrderPanelMgr::FindContractCode(STKPTR stock) const {
  const CContractInfo* contract = FindContractInfo(stock);
  return contract ? contract->instrument_id : ContractCode();
}

void OrderPanelMgr::BroadcastContract(GbkView chosen, const TOrderPanel* sender) {
  // The login check also covers session_.account(), which is used below without a null check.
  if (!session_.IsTradeLoggedIn()) return;
  const ContractCode code = chosen;  // A panel's own may change under way.
  bool query = sender == nullptr;    // A sender has asked, and all panels hear the answer.
  ForEachPanel([&](TOrderPanel& panel) {
    if (&panel == sender) return;
    // Panels are offered the right to query until one uses it. If the first of three does not
    // query and the second does, the third is passed false.
    if (panel.SetContract(code, query) == ContractAnswer::kTakenAndQueried) query = false;
  });
  // Without a sender the choice came from outside the panels, as from the views' own signal, and
  // is not sent back to them.
  if (!sender) return;
  // A later year's foreign contract has no quote that a view could show.
  const STKPTR stock = session_.account()->contracts().StockOf(code);
  if (stock.IsValid()) views_.ShowInstrument(stock, TradeViews::OptionBoard::kLeave);
  if (host_) host_->FollowTradeContract(code);
}

void OrderPanelMgr::PointAt(const PositionKey& position, bool is_marked) {
  if (!session_.IsTradeLoggedIn()) return;
  ForEachPanel([&](TOrderPanel& panel) {
    if (!panel.Holds(position.instrument_id)) return;
    is_marked ? panel.MarkPosition(position) : panel.PointAt(position);
  });
}

void OrderPanelMgr::ReturnToOpening(GbkView code) {
  ForEachPanel([&](TOrderPanel& panel) {
    if (panel.Holds(code)) panel.ReturnToOpening(TOrderPanel::Typed::kGoes);
  });
}

// A hidden active panel is filled as well; only the message depends on its being visible.
void OrderPanelMgr::QuickOrder(const OrderFill& fill) {
  if (!session_.IsTradeLoggedIn() || !active_) return;
  // What shows in place of a hidden one may well close them.
  const bool is_refused = active_->QuickFill(fill) == FillAnswer::kCannotCloseShort;
  if (!is_refused || !active_->isVisible()) return;
  ShowInformation(
      "此下单板仅支持平多，如需平空，请换其它下单板。\r\n或者您也可以直接使用“快捷平仓”功能。");
}

void OrderPanelMgr::OpenConditionOrder(const ConditionDraft& draft) {
  if (host_ && session_.AccountForOrders()) host_->CreateConditionOrder(draft);
}

void OrderPanelMgr::OnOrderSent() {
  if (host_) host_->EndPreparedOrder();
}

void OrderPanelMgr::NotifyTradeWindowShown(bool shown) {
  // Stored before the panels are told, so one that asks trade_window_shown() in its handler gets
  // the new state.
  trade_window_shown_ = shown;
  ForEachPanel([shown](TOrderPanel& panel) { panel.OnTradeWindowShown(shown); });
}

void OrderPanelMgr::ApplyColourSchemeAll() { ForEachPanel(&TOrderPanel::ApplyColourScheme); }

}  // namespace vexa
