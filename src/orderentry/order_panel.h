// The base of all order panels: the contract, the volume, what can be opened and closed, and the
// place where the panel lives. A kind adds its layout and its few rules.
//
// A panel keeps no trading state, and may be deleted under any box: hold it by QPointer.
#pragma once

#include <map>

#include <QPointer>
#include <QWidget>

#include "orderentry/inputs/press_rule.h"
#include "orderentry/order_entry_peers.h"
#include "orderentry/rules/order_road.h"
#include "ui/layout/layout.h"
#include "ui/window/time_to_see.h"
#include "ui/window/window_drag.h"

class QLineEdit;

namespace vexa {

class ContractBox;
class LockMask;
class OrderButton;
class OrderPanelMgr;
class PinButton;
class TXPComboBox;
class VolumeInput;

// The numbers are stored in the settings.
enum class PanelKind { kClassic, kVexa, kLong, kEmbedded, kMouse, kTriple, kCount };
enum class PanelHostMode { kFloating, kDocked, kEmbedded };

QString OrderPanelCaption(PanelKind kind);

// What is left out, or 0, stays as a reset has it.
struct OrderFill {
  ContractCode code;
  std::optional<OffsetFlag> offset = {};
  std::optional<TradeDirection> direction = {};
  std::optional<HedgeFlag> hedge = {};
  // The open price of the position that it comes from.
  double position_price = 0;
  double price = 0;
  int volume = 0;
};

enum class FillAnswer { kFilled, kCannotOpenShort, kCannotCloseShort };
enum class ContractAnswer { kIgnored, kTaken, kTakenAndQueried };

class TOrderPanel : public QWidget {
  Q_OBJECT

 public:
  ~TOrderPanel() override;

  PanelKind GetKind() const { return kind_; }
  QString GetCaption() const { return OrderPanelCaption(kind_); }
  QSize GetSize() const { return minimumSize(); }
  bool IsFloating() const { return mode_ == PanelHostMode::kFloating; }
  bool IsDocked() const { return mode_ == PanelHostMode::kDocked; }
  bool IsEmbedded() const { return mode_ == PanelHostMode::kEmbedded; }

  // Whether it is the one to use, even while its host is hidden. Setting it shows or hides it.
  bool IsShown() const { return shown_; }
  void SetShown(bool shown);

  // Null unless it has a tradable one. Do not keep it across a box.
  const CContractInfo* GetContract() const;
  bool HasTradableContract() const { return GetContract() != nullptr; }
  bool IsContractPinned() const;
  HedgeFlag GetHedge() const;

  // Takes a contract that was chosen elsewhere, unless it is pinned to its own. A code that cannot
  // be traded leaves it with none.
  ContractAnswer SetContract(GbkView code, bool query_max_volume);
  // Until the next order or reset.
  void ChooseHedge(HedgeFlag hedge);
  // This takes it in any case. A refusal changes nothing.
  virtual FillAnswer QuickFill(const OrderFill& fill);
  // After an order, price and volume stay.
  void ResetInputs(bool after_order);
  virtual void ResetToDefaults();
  // Asks anew what can be opened.
  virtual void Refresh();
  // Unless the keyboard is in the panel already.
  void FocusInput();
  // For a character of a code that was typed elsewhere. False unless the panel can be seen.
  bool BeginCode(const QKeyEvent& key);
  // Shows it in the other's place. The keyboard comes along from there, and from nowhere else.
  void TakeOverFrom(TOrderPanel& other);

  // The rest is what the manager tells it of.

  // Whether it has that contract, tradable or not.
  bool Holds(GbkView code) const;
  // Whether the quote is of its contract. It shows when its run has ended.
  bool MarkQuote(STKPTR stock);
  void ShowMarkedQuote();
  // Whether the reply was for this panel.
  bool OnMaxVolumeReply(const MaxVolumeReply& reply);
  // The contracts may have new places.
  void RebindContract();
  void ShowLockScreen(bool show);
  void OnSessionClosed();
  // The settings have changed. What the user has typed or chosen stays.
  virtual void TakeNewDefaults();
  // The contract, the hedge flag, the book or the broker's answer has changed.
  virtual void UpdateLabels() = 0;
  // Of its contract; ShowBook follows.
  virtual void OnOrderChanged() {}
  // Its orders or positions have changed.
  void ShowBook();
  // A close of its contract. Its inputs stay as they are.
  void OnCloseRefused();
  virtual void OnTradeWindowShown(bool /*shown*/) {}
  virtual void ApplyColourScheme() {}

 protected:
  // `owner` is the frame for a floating panel, and otherwise the widget that it lies in.
  TOrderPanel(OrderPanelMgr& manager, PanelKind kind, QWidget* owner, PanelHostMode mode);

  OrderPanelMgr& manager() const { return manager_; }
  TradeSession& session() const;
  VolumeInput* volume() const { return volume_; }

  // A kind's constructor lays out volume() and these, and ends with SetBody.
  QLayout* MakeContractRow(const char* contract_name, const char* hedge_name);
  TXPComboBox* hedge_box() const { return hedge_box_; }
  // 查可开, 复位 and the button for a condition order.
  QLayout* MakeCommandRow(QStringView condition_caption, std::function<void()> open_condition);
  // A window is titled after its kind. With `sizeable`, `size` is the least height.
  void SetBody(LayoutItem content, QSize size, int margin, bool sizeable = false);

  // For an order of that direction. Nothing while it is not known.
  std::optional<int> GetMaxOpenVolume(TradeDirection direction) const;
  std::optional<int> GetClosableVolume(TradeDirection direction) const;
  bool MaxOpenQueryFailed() const { return max_open_failed_; }
  // Without a direction, a close takes the larger side.
  void FillDefaultVolume(OffsetFlag offset, std::optional<TradeDirection> direction = {});
  // What a double click on a label does: fills the panel for all that can be opened or closed.
  void FillWithAll(OffsetFlag offset, TradeDirection direction);
  // The lots that can be closed now are what the next order in that direction is for.
  void PrepareClose(TradeDirection direction);
  // What it has been prepared to close, until that has gone out.
  virtual std::optional<TradeDirection> PreparedDirection() const;
  // Whether others have closed that.
  bool HasLostClose() const;
  // Whether a press that finds nothing to close may be meant for that, and ends its preparation.
  bool AwaitsClose() const { return prepared_close_ || HasLostClose(); }
  // Whether the same button might close other lots.
  virtual bool WouldCloseOthers() const { return HoldsOthers(SideClosedBy(*PreparedDirection())); }
  // Of its contract, with any hedge flag.
  bool HoldsOthers(std::optional<PositionDirection> side) const;
  // Selects the field's text, if this is the active panel.
  void OfferField(QLineEdit& field);

  PositionKey PositionClosedBy(TradeDirection direction) const;
  // Of its contract and hedge flag.
  void CancelAll(QWidget& button);
  // For a press that closes, and finds no lots or only frozen ones.
  static void TellOfNothingToClose(QWidget& place);
  // Gives the order the panel's contract and hedge flag, and takes it down the road. What it would
  // open beyond the limits is left out. The panel may be gone afterwards.
  std::optional<QuickSeries::Order> PlaceOrder(PanelOrder order, const ConfirmWording& wording,
                                               const PressTerms& terms);
  // Each press places what the panel then has for that button.
  void PlaceOnPress(OrderButton& button, const ConfirmWording& wording,
                    std::function<PanelOrder()> order);
  // Whether its buttons have only just come to do something else, which a press there is told.
  bool HasJustChanged(QWidget& place) const;
  // Whether `place` runs later: once the panel's contract has the quote that gives the order's
  // price, or will not have it soon.
  bool WaitsForQuote(const PanelOrder& order, std::function<void()> place);
  virtual PressMeaning MeaningOf(const PanelOrder& order) const;
  // Unless `price` is off the tick grid. The contract and the volume are the panel's.
  void OpenConditionOrder(ConditionDraft draft, double price);

  // What a kind supplies.

  // The price that its button would order at.
  virtual OrderPrice GetOrderPrice(TradeDirection direction) const = 0;
  // Its own share of ResetInputs, where the volume is done already, and of QuickFill, which comes
  // after a reset and before the volume is written.
  virtual void ResetOwnInputs(bool after_order) = 0;
  virtual void FillOwnInputs(const OrderFill& fill) = 0;
  // A fill may have left only some of its buttons on.
  virtual void OfferAllButtons() {}
  // Whether its buttons close, and would open after a reset.
  virtual bool IsSetToClose() const { return false; }
  // A close has gone out, and the panel is reset once its series is over, or a press finds nothing
  // to close.
  bool IsResetDue() const { return closed_.has_value(); }
  // The user has chosen between opening and closing himself.
  void TakeOffset(OffsetFlag offset, std::optional<TradeDirection> direction = {});
  // Once after each run of quotes that had one of its contract.
  virtual void OnQuote();

  bool event(QEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;
  void closeEvent(QCloseEvent* event) override;

 private:
  // What was last filled in, and for what.
  struct DefaultVolume {
    OffsetFlag offset = OffsetFlag::kOpen;
    std::optional<TradeDirection> direction;
    ProductDefaults defaults;
    int lots = 0;
  };
  struct PreparedClose {
    TradeDirection direction = TradeDirection::kBuy;
    int closable = 0;
  };

  const CContractInfo* FindContract(GbkView code) const;
  QString MissingContract() const;
  std::optional<QuickSeries::Order> PlacePricedOrder(PanelOrder order,
                                                     const ConfirmWording& wording,
                                                     const PressTerms& terms);
  // What the order makes of the presses that follow.
  QuickSeries::Order InSeries(const PanelOrder& order, const PressTerms& terms) const;
  int LotsToSend(const PanelOrder& order, const PressTerms& terms) const;
  // None is left of what the order would close. Answers what the presses that follow belong to.
  std::optional<QuickSeries::Order> TurnToOpening(const QuickSeries::Order& close);
  void OnCloseOver(QuickSeries::Over how);
  bool GoesOnClosing(QuickSeries::Over how) const;
  void EndClose();
  void StoreContract(const CContractInfo* contract);
  // The user is choosing a contract in the panel, and has chosen one.
  void TakeTypedContract();
  void PassContractOn();
  void ShowContractCode();
  void OfferHedge(HedgeFlag hedge);
  void Requery();
  void RequestMaxVolume();

  // These are in order_panel_handover.cpp.
  bool AcceptContract(const CContractInfo* contract);
  void HandOverToLongPanel(GbkView option);
  bool HandBackToCompanion(GbkView future);

  // These are in order_panel_window.cpp.
  void PlaceFloating();
  void OnBodyPressed(const QMouseEvent& press);
  bool TakeKey(QWidget& control, const QKeyEvent& key);
  bool MoveOn(const QWidget& field);

  OrderPanelMgr& manager_;
  PanelKind kind_;
  PanelHostMode mode_;
  bool registered_ = true;
  bool shown_ = true;

  // The code names the contract; the handle is only for telling its quotes from others'.
  ContractCode code_;
  STKPTR stock_;
  bool quoted_ = false;
  bool refresh_pending_ = false;
  std::map<TradeDirection, int> max_open_;
  bool max_open_failed_ = false;
  DefaultVolume default_volume_;
  // Until the next order or reset.
  std::optional<PreparedClose> prepared_close_;
  // The one that has gone out, in case it is refused.
  std::optional<PreparedClose> sent_close_;
  // Since its buttons have come to do something else, by another contract or by themselves.
  TimeToSee changed_;
  // What it has last closed of, until it is reset for that.
  std::optional<PositionKey> closed_;
  // What it was prepared to close when others did. Until the next order, a press may still be meant
  // for it.
  std::optional<PositionKey> lost_;

  // Of a long panel: the one that handed it an option. Of that one, while floating: the long panel.
  QPointer<TOrderPanel> companion_;
  QPointer<TOrderPanel> long_panel_;

  VolumeInput* volume_;
  // An embedded panel has none of these three.
  ContractBox* contract_box_ = nullptr;
  PinButton* pin_ = nullptr;
  TXPComboBox* hedge_box_ = nullptr;
  // What is typed into, one after the other.
  std::vector<QWidget*> fields_;
  QWidget* body_;
  LockMask* mask_ = nullptr;
  WindowDrag drag_;
};

// Sent to the frame: the tab of this docked panel is to be selected.
struct ShowPanelTab {
  static constexpr Msg kId = Msg::kShowPanelTab;
  QPointer<TOrderPanel> panel;
};

}  // namespace vexa
