// The order that is being written in the trade window's own entry. The classic entry, the simple
// one and the quick-deal bar all show this one ticket, and all of its rules are here.
//
// The account's order style decides wherever the classic rules and the simple ones differ.
#pragma once

#include <optional>

#include <QObject>
#include <QTimer>

#include "orderentry/max_volume_query.h"
#include "orderentry/order_entry_peers.h"
#include "orderentry/rules/order_numbers.h"
#include "orderentry/rules/panel_aim.h"
#include "tradesession/session/trade_session.h"
#include "tradewindow/trade_desk.h"

namespace vexa {

inline constexpr PriceKind kEntryPriceKinds[] = {PriceKind::kOpposite, PriceKind::kQueue,
                                                 PriceKind::kLast, PriceKind::kLimitUp,
                                                 PriceKind::kLimitDown};
// In the order of their list, and of the products' default.
inline constexpr HedgeFlag kEntryHedges[] = {HedgeFlag::kSpeculation, HedgeFlag::kHedge,
                                             HedgeFlag::kArbitrage};

// What the simple entry's two buttons do, in the order of its list.
enum class EntryMode { kOpen, kCloseToday, kClose, kBuyOpen, kSellOpen };

// Only the user's own choice of a contract is asked about at the broker, or complained of.
enum class ChosenBy { kUser, kProgram };

struct EntryMessage {
  QString text;
  bool is_warning = false;
};

// Who completes a code: the user's typing, or the field that he has left with a short-cut.
enum class CodeFrom { kTyping, kShortcut };

class EntryTicket : public QObject, private SessionWatcher {
  Q_OBJECT

 public:
  EntryTicket(TradeSession& session, MaxVolumeQuery& max_volume, LotWatch& lots);

  TradeSession& session() const { return session_; }
  bool IsClassic() const { return session_.settings().keyboard_order; }

  // For a new login, and after the style has changed.
  void Clear();
  void AdoptStyle();

  // The contract and the hedge flag, in entry_ticket.cpp.

  const QString& code_text() const { return code_text_; }
  // What the text names. While that is still being typed, only the prices follow it.
  const CContractInfo* contract() const;
  STKPTR stock() const { return stock_; }
  void TypeCode(const QString& text, CodeFrom from = CodeFrom::kTyping);
  void ApplyCode(ChosenBy who);
  // For a row of a list. Without a hedge flag, it ends one that another row has brought.
  void ChooseCode(GbkView code, std::optional<HedgeFlag> hedge = {});
  // It is marked in the list of positions. What another one has filled in was for that.
  void MarkPosition(const PositionKey& position);
  // What a view or a panel has turned to. False, and an empty ticket, unless it is tradable.
  bool FillOrderPanelFromView(STKPTR stock);
  bool FollowContract(GbkView code);
  // The contract table is a new one.
  void Rebind();

  // Each contract starts with its default.
  HedgeFlag hedge() const { return hedge_; }
  // Those of the product, and that of a position which is to be closed.
  std::vector<HedgeFlag> OfferedHedges() const;
  void SetHedge(HedgeFlag hedge);

  // The price, in entry_ticket_price.cpp.

  // A number or the name of the kind, except while it is being typed.
  const QString& price_text() const { return price_text_; }
  PriceKind price_kind() const { return price_kind_; }
  bool at_market() const { return at_market_; }
  void TypePrice(const QString& text);
  void LeavePrice() { WritePrice(price_text_); }
  // 0 changes nothing.
  void SetPrice(double price);
  void SetPriceKind(PriceKind kind);
  void RestoreDefaultPriceKind();
  // The settings have changed. What the user has typed stays.
  void TakeNewDefaultPriceKind();
  void SetAtMarket(bool at_market);
  void StepPrice(SpinDirection way);
  bool SetOrderPriceFromChart(STKPTR stock, double price);

  // These two leave out the ticks that are added on sending. The first is on a simple order button,
  // and empty at the market. The second is the classic ask, for a buy, or bid.
  QString ButtonPrice(TradeDirection direction) const;
  QString ClassicPrice(TradeDirection direction) const;

  // The volume and what is said of it, in entry_ticket_volume.cpp.

  const QString& volume_text() const { return volume_text_; }
  // As the user has typed, stepped or picked it.
  void SetVolumeText(const QString& text);
  // The same.
  void TakeNewDefaultVolume();
  // The user asks, and is told in a box when that fails.
  void QueryMaxOpenVolume();
  void OnMaxVolumeReply(const MaxVolumeReply& reply);
  // What could be opened and spent before it no longer holds.
  void OnFill();
  void ShowFunds();

  // The first is the simple entry's, the others are the classic one's.
  const EntryMessage& message() const { return message_; }
  QString MaxOpenText() const;
  const QString& funds_text() const { return funds_text_; }

  // The buttons and their orders, in entry_ticket_orders.cpp.

  EntryMode mode() const { return mode_; }
  OffsetFlag OffsetOfMode() const;
  // The second also writes the mode's default volume, unless the user has typed one.
  void EnterMode(EntryMode mode);
  void SetMode(EntryMode mode);
  void Reset();
  // Whether that button is enabled, in the classic entry and in the simple one.
  bool Offers(TradeDirection direction, OffsetFlag offset) const;
  bool Offers(TradeDirection direction) const;
  void OfferAllButtons();
  // What a double click on a chart presses.
  std::optional<TradeDirection> OnlyButtonOffered() const;

  // With `one_button`, only the order that closes it stays on offer, until one has gone out. All
  // that is filled in is for closing the position, and goes with it. An order that opens first
  // writes the default volume over it.
  void PrepareClose(const PositionKey& position, bool one_button);
  void PrepareCloseOfOrder(const PositionKey& opened);

  // What a press of a button is for. It must not change under the press.
  LotCounts PressTarget() const;
  // For each press of a button, ahead of its order: why it does nothing, if that is so.
  QString HoldBack(TradeDirection direction, OffsetFlag offset);
  QString HoldBackInMode(TradeDirection direction);
  // Of such a close, what it leaves to orders that hold the lots.
  int LotsKeptFrom(TradeDirection direction, OffsetFlag offset) const;

  // All of these may open a box. The first two answer whether an order has gone out.
  bool PlaceOrder(TradeDirection direction, OffsetFlag offset);
  bool PlaceOrderInMode(TradeDirection direction);
  void PlaceAutoOffsetOrder(TradeDirection direction);
  // Nothing, after saying why, when the ticket will not do for one.
  std::optional<ConditionDraft> DraftConditionOrder();
  void ResetAfterConditionOrder();

 Q_SIGNALS:
  void Changed();
  // The trader seat, and with it the shipped options, may be another one now.
  void Cleared();
  // Also when it has become none.
  void StockChanged();
  // A new contract has been applied, which the panels and the views do not have yet.
  void ContractChosen(vexa::STKPTR stock);
  // It has been named or ordered, whether or not it is new.
  void ContractShown(vexa::STKPTR stock);
  // After a box, the keyboard belongs there.
  void CodeRefused();
  void PriceRefused();
  // By the classic entry, the simple one or the bar.
  void OrderSent();

 private:
  const CContractInfo* FindContract(GbkView code) const;
  bool Follow(const CContractInfo* found);
  void SetContract(const CContractInfo* contract);
  void ApplyNewContract(const CContractInfo& contract, ChosenBy who);
  void RefuseCode(ChosenBy who);
  void NoteChangeFrom(const ContractCode& before);
  HedgeFlag DefaultHedge() const;
  void EndHedgeOfRow();

  double TypedPrice() const;
  double BarePrice(PriceKind kind, TradeDirection direction) const;
  void WritePrice(const QString& text);
  void ShowKindName() { WritePrice({}); }

  // A wild one is put right. 0 for what is no number of lots.
  int VolumeToSend() const;
  // True once the user has been told.
  [[nodiscard]] bool RefusesVolume() const;
  void SetVolume(int volume);
  void OfferVolume(int volume);
  void ApplyDefaultOrderVolume();
  void SetCloseVolume(const PositionKey& position);
  const InvestorPosition_Lite* FindPosition(const PositionKey& position) const;
  // This, or that the contract is held with another hedge flag.
  QString TextWithoutLots(const char* text) const;
  int ClosableOfPosition(const PositionKey& position) const;
  // Of a close, as much as there is by now.
  int LotsToSend(const PositionKey& position, int volume) const;
  void ShowClosableVolumes();
  bool CanAskMaxOpenVolume() const;
  void AskMaxOpenVolume(MaxVolumeQuery::Refused refused = {});
  void TellRefusal(TradeResult result, QString answer);
  void ForgetMaxOpenVolumes();
  void Say(const QString& text, bool is_warning = false);
  void WarnOfExpressOrders();

  // Not by the user.
  void TurnTo(EntryMode mode);
  void FillInToOpen();
  ManualTicket TakeTicket(TradeDirection direction, OffsetFlag offset);
  // At once, or with the quote that gives its price, if that is on its way.
  bool Send(const ManualTicket& order, std::function<bool(OrderService&)> place);

  // These are in entry_ticket_changes.cpp.
  void OnPressed();
  void OnClock();
  void TakeUpChanges();
  void FollowLots();

  void OnPositionChanged(const PositionKey&, RowChange) override { FollowLots(); }
  void OnListReplaced(TradeList) override { FollowLots(); }
  void OnOrderRefused(GbkView code, OffsetFlag) override;

  TradeSession& session_;
  MaxVolumeQuery& max_volume_;

  QString code_text_;
  // The code names the contract; the handle is only for telling its quotes from others'.
  ContractCode code_;
  STKPTR stock_;
  // Since the buttons have come to do something else by themselves, as for another contract.
  TimeToSee changed_;
  // The view has last turned to a main contract, which nobody trades.
  bool view_shows_main_ = false;
  // The panels, the views and the defaults wait until the code is complete.
  bool typing_code_ = false;
  HedgeFlag hedge_ = HedgeFlag::kSpeculation;
  // It is for closing what the row showed.
  bool hedge_is_rows_ = false;

  QString price_text_;
  PriceKind price_kind_ = PriceKind::kOpposite;
  bool at_market_ = false;
  // An order has gone out with it, and the user has given no other since.
  bool price_is_spent_ = false;
  QString volume_text_ = "1";
  bool volume_is_users_ = false;
  // By which the volume was last filled in.
  ProductDefaults defaults_;

  EntryMode mode_ = EntryMode::kOpen;
  // It goes with the contract.
  bool mode_is_rows_ = false;
  // Since it has turned by itself, which concerns only the simple entry's buttons.
  TimeToSee mode_turned_;
  // The direction of the one close that is on offer, if that is so.
  std::optional<TradeDirection> closing_only_;
  // What the mode's buttons and a close that a row has filled in are for.
  PanelAim aim_;

  EntryMessage message_;
  std::optional<int> max_buy_;
  std::optional<int> max_sell_;
  QString funds_text_;

  TimeToSee pressed_;
  QTimer clock_;
};

}  // namespace vexa
