// The trade window's order entry: the panels' tabs or the classic entry, as the account likes, and
// the quick-deal bar. It is what the lists, the views and the panels hand contracts and prices to.
#pragma once

#include <functional>

#include "tradewindow/entry/entry_ticket.h"
#include "tradewindow/trade_desk.h"

namespace vexa {

class ClassicEntry;
class OrderPanelMgr;
class OrderPanelTabs;
class QuickDealBar;
class SimpleEntry;
class TOrderPanel;
class TradeLists;
struct ClosingOrder;

class OrderEntryArea : public OrderArea, private OrderPanelHost, private SessionWatcher {
  Q_OBJECT

 public:
  // True when an order has been added.
  using ConditionDialog = std::function<bool(const ConditionDraft&)>;

  // It must go before the manager does.
  OrderEntryArea(TradeDesk& desk, TradeLists& lists, OrderPanelMgr& manager);
  ~OrderEntryArea() override;

  // For the frame to place. It shows and hides itself, and goes with the area.
  QuickDealBar& quick_deal_bar() const;
  void SetConditionDialog(ConditionDialog dialog) { condition_dialog_ = std::move(dialog); }

  // What a chart's quote does on a click, and on a double click that orders.
  void SetOrderPriceFromChart(STKPTR stock, double price);
  void ClickOrderButtonForMode();

  void ShowPanelTab(TOrderPanel& panel);
  // The settings dialog was closed with OK.
  void TakeNewDefaults();

  // No instrument while it is empty, and nothing before the login.
  std::optional<STKPTR> TradedStock() const;
  // What it needs quotes of. A quote only marks the prices; they show when its run has ended.
  STKPTR stock() const { return ticket_.stock(); }
  void MarkQuote(STKPTR stock) { quoted_ = quoted_ || stock.SameInstrument(ticket_.stock()); }
  void UpdateOrderPriceDisplay();
  void ShowPrices();

  void FocusInput() override;
  void FocusPriceField() override;
  bool BeginCode(const QKeyEvent& letter) override;
  bool HasFocusOnButtons() const override;
  HedgeFlag hedge() const override { return ticket_.hedge(); }
  bool TakeKey(QWidget& focus, const QKeyEvent& key) override;

 Q_SIGNALS:
  // An order has gone out from the bar, and the window may be hidden.
  void WindowWanted();
  // The lists beside it, though the user has only opened or closed a panel.
  void ListsMoved();

 private:
  const TradeSettings& settings() const { return desk_.session().settings(); }
  void FoldByItself(bool folded);
  void ConnectTicket();
  void ConnectLists();
  void Arrange();
  void TakeContractOfRow(const Gbk& code, std::optional<PositionKey> position, bool is_marked);
  // Of the panel that the user works with, if that keeps it whatever others turn to.
  const CContractInfo* PinnedContract() const;
  void ShowTicketContract();
  void PassContractOn(STKPTR stock);
  void ShowOrdersAfterSending();
  void OpenConditionOrder();
  bool RunConditionDialog(const ConditionDraft& draft);
  void PrepareClosingOrder(ClosingOrder order);
  void FillPanelToClose(const ClosingOrder& order);

  void FollowTradeContract(GbkView code) override { ticket_.FollowContract(code); }
  void ShowPanelContract(GbkView code) override;
  void CreateConditionOrder(const ConditionDraft& draft) override { RunConditionDialog(draft); }
  void EndPreparedOrder() override { ticket_.OfferAllButtons(); }
  void ExpandOrderArea() override { FoldByItself(false); }

  void OnAccountOpened() override;
  void OnStageChanged(TradeStage, const QString&) override { Arrange(); }
  void OnSessionClosed(const QString& failure) override;
  void OnLockChanged(bool) override { Arrange(); }
  void OnSettingsChanged() override;
  void OnContractsChanged() override { ticket_.Rebind(); }
  void OnFillAdded(const Trade_Lite&) override { ticket_.OnFill(); }
  void OnFundsChanged() override { ticket_.ShowFunds(); }
  void OnQueryReply(const TradeReply& reply) override;

  TradeDesk& desk_;
  TradeLists& lists_;
  OrderPanelMgr& manager_;
  EntryTicket ticket_;
  ConditionDialog condition_dialog_;
  bool quoted_ = false;

  OrderPanelTabs* tabs_;
  ClassicEntry* classic_;
  SimpleEntry* simple_;
  QPointer<QuickDealBar> bar_;
};

}  // namespace vexa
