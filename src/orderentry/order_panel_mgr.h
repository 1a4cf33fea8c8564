// Knows all the order panels and which is the active one, and passes on to them what the session,
// the views and one another do. Orders, cancels and changes themselves go to OrderService.
#pragma once

#include <vector>

#include "orderentry/max_volume_query.h"
#include "orderentry/order_panel.h"

namespace vexa {

class OrderPanelMgr : private TradeObserver {
 public:
  // The frame owns the floating panels.
  OrderPanelMgr(TradeSession& session, TradeViews& views, QWidget* frame);
  OrderPanelMgr(const OrderPanelMgr&) = delete;
  OrderPanelMgr& operator=(const OrderPanelMgr&) = delete;
  // Deletes the panels that are left.
  ~OrderPanelMgr() override;

  TradeSession& session() const { return session_; }
  TradeViews& views() const { return views_; }
  // The host takes itself out again before it goes.
  void SetHost(OrderPanelHost* host) { host_ = host; }

  // Both are reset to their defaults, and null for a kind that cannot live there or is none. The
  // docked one is hidden, and ends by being deleted. The floating one is shown and active.
  TOrderPanel* CreateDockedPanel(PanelKind kind, QWidget& parent);
  TOrderPanel* CreateFloatingPanel(PanelKind kind, GbkView code);
  void CloseFloatingPanels();

  // In the order of their creation. Any of them may go while the caller works through them.
  std::vector<QPointer<TOrderPanel>> panels() const;
  // The one that QuickOrder fills; never an embedded one.
  TOrderPanel* GetActivePanel() const { return active_; }
  // Also gives it the keyboard.
  void SetActivePanel(TOrderPanel* panel);
  // The largest width and the largest height.
  QSize GetMaxDockedSize() const;
  // What they need quotes of. An embedded panel has its chart's.
  std::vector<STKPTR> GetPanelContracts() const;

  // Of what a view shows. Null, and an empty code, unless it is tradable.
  const CContractInfo* FindContractInfo(STKPTR stock) const;
  ContractCode FindContractCode(STKPTR stock) const;

  // These do nothing before the login is complete.

  // Gives it to all other panels. A panel's choice is then followed by the view and the host. What
  // the views choose comes here by itself.
  void BroadcastContract(GbkView code, const TOrderPanel* sender = nullptr);
  // Of a row, for the panels that have its contract. That of the position itself marks it.
  void PointAt(const PositionKey& position, bool is_marked);
  // A quick action has gone out there.
  void ReturnToOpening(GbkView code);
  // Fills the active panel. If that shows, a refusal may open a box.
  void QuickOrder(const OrderFill& fill);

  bool trade_window_shown() const { return trade_window_shown_; }
  void NotifyTradeWindowShown(bool shown);
  void ApplyColourSchemeAll();

  // A quote only marks the panels of its contract; they show it when its run has ended.
  void DispatchQuote(STKPTR stock);
  void ShowMarkedQuotes();
  void OnQuotesCleared();
  MaxVolumeQuery& max_volume() { return max_volume_; }
  // Each second.
  void OnQueryFinished();

  // The rest is for the panels themselves.

  // The host hears of the active panel's, while that can be seen.
  void TellOfContract(const TOrderPanel& panel) const;
  void RegisterPanel(TOrderPanel& panel);
  void UnregisterPanel(TOrderPanel& panel);
  void OnFloatingPanelClosed();
  // If the one was active, the other is now. The keyboard stays where it is.
  void PassActiveOn(const TOrderPanel& from, TOrderPanel& to);
  // Not shown yet.
  TOrderPanel* MakeFloatingPanel(PanelKind kind);
  // Null unless there is a docked one.
  TOrderPanel* ShowPanelOfKind(PanelKind kind);
  // The quotes that they need have changed.
  void WatchPanelContracts();
  void OpenConditionOrder(const ConditionDraft& draft);
  void OnOrderSent();
  LotWatch& lots() { return lots_; }

 private:
  // Reset to its defaults. Null for a kind that cannot live there.
  TOrderPanel* MakePanel(PanelKind kind, QWidget* owner, PanelHostMode mode);
  void PickActivePanel();
  void Activate(TOrderPanel* panel);
  void ForEachPanel(const std::function<void(TOrderPanel&)>& visit) const;

  // These are in order_panel_events.cpp.
  void ClearAllPanels();
  void OnMaxVolumeReply(const MaxVolumeReply& reply);
  void OnStageChanged(TradeStage stage, const QString& text) override;
  void OnSessionClosing() override { CloseFloatingPanels(); }
  void OnSessionClosed(const QString& failure) override;
  void OnLinkChanged(bool up) override;
  void OnLockChanged(bool locked) override;
  void OnSettingsChanged() override;
  void OnContractsChanged() override;
  void OnListReplaced(TradeList list) override;
  void OnOrderChanged(const CVexaOrderField& order, RowChange change) override;
  void OnFillAdded(const Trade_Lite&) override { any_filled_ = true; }
  void OnPositionChanged(const PositionKey& key, RowChange change) override;
  void OnQueryReply(const TradeReply& reply) override;

  TradeSession& session_;
  TradeViews& views_;
  QWidget* frame_;
  OrderPanelHost* host_ = nullptr;
  std::vector<TOrderPanel*> panels_;
  TOrderPanel* active_ = nullptr;
  MaxVolumeQuery max_volume_{session_};
  LotWatch lots_{session_};
  bool trade_window_shown_ = true;
  bool any_quoted_ = false;
  bool any_filled_ = false;
  bool subscriptions_due_ = false;
  QMetaObject::Connection view_watch_;
  Mailbox mailbox_;
};

}  // namespace vexa
