// The base of all order panels: the contract, the volume, what can be opened and closed, and the
// place where the panel lives. A kind adds its layout and its few rules.
//
// A panel keeps no trading state, and may be deleted under any box: hold it by QPointer.
#pragma once

#include <map>

#include <QPointer>
#include <QWidget>

#include "orderentry/order_entry_peers.h"
#include "orderentry/rules/panel_aim.h"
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
  bool keeps_price = false;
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
  // The user may want to close it. Its hedge flag goes with the lots, unless he opens with it.
  void PointAt(const PositionKey& position);
  // He has marked it in the list of positions. What another one has filled in was for that.
  void MarkPosition(const PositionKey& position);
  // This takes it in any case. A refusal changes nothing.
  virtual FillAnswer QuickFill(const OrderFill& fill);
  // What the user has typed goes as well, unless the panel turns to opening by itself.
  enum class Typed { kGoes, kStays };
  void ResetInputs(Typed typed = Typed::kGoes);
  // After a close, or a quick action in its contract. Without questions it goes on closing.
  void ReturnToOpening(Typed typed);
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
  // What can be opened is another number now. A panel out of sight asks once it is shown.
  void OnFills();
  // What that is, if it has not since the fills.
  bool AskAnew();
  void OnMaxVolumeFailed(GbkView code);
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
  virtual void OnTradeWindowShown(bool /*shown*/) {}
  virtual void ApplyColourScheme() {}

 protected:
  // `owner` is the frame for a floating panel, and otherwise the widget that it lies in.
  TOrderPanel(OrderPanelMgr& manager, PanelKind kind, QWidget* owner, PanelHostMode mode);

  OrderPanelMgr& manager() const { return manager_; }
  TradeSession& session() const;
  VolumeInput* volume() const { return volume_; }
  PanelAim& aim() { return aim_; }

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
  // What is filled in for closing is not opened.
  void FillVolume(OffsetFlag offset, int lots);
  // Without a direction, a close takes the larger side.
  void FillDefaultVolume(OffsetFlag offset, std::optional<TradeDirection> direction = {});
  // What a double click on a label does: fills the panel for all that can be opened or closed.
  void FillWithAll(OffsetFlag offset, TradeDirection direction);
  // The lots that the panel is filled to close. It is reset once they are gone.
  void PrepareClose(const PositionKey& position) { aim_.OnFilledIn(position); }
  const std::optional<PositionKey>& prepared() const { return aim_.filled_in(); }
  // The user has set the price, and has sent no order since.
  void OnNewPrice() { price_spent_on_.reset(); }
  bool IsPriceFor(TradeDirection direction) const {
    return price_spent_on_.value_or(direction) == direction;
  }
  // Selects the field's text, if this is the active panel.
  void OfferField(QLineEdit& field);

  PositionKey PositionClosedBy(TradeDirection direction) const;
  // Of its contract and hedge flag.
  void CancelAll(QWidget& button);
  // Each press places what the panel then has for that button.
  void PlaceOnPress(OrderButton& button, const ConfirmWording& wording,
                    std::function<PanelOrder()> order);
  // The contract and the hedge flag, which no press may miss. The side plays no part.
  LotCounts PressTarget() const;
  // Gives the order the panel's contract and hedge flag, and takes it down the road, once its quote
  // has come. The panel may be gone afterwards. `place` is what was pressed.
  void PlaceOrder(PanelOrder order, const ConfirmWording& wording, QWidget& place);
  // Whether its buttons have only just come to do something else, which a press there is told.
  bool HasJustChanged(QWidget& place);
  // Whether `place` runs later: once the panel's contract has the quote that gives the order's
  // price, or will not have it soon.
  bool WaitsForQuote(const PanelOrder& order, std::function<void()> place);
  // Why a press has closed nothing.
  void TellOfNothingToClose(QWidget& place, const LotsHeld& lots,
                            PressKind press = PressKind::kClose) const;
  // Unless `price` is off the tick grid. The contract and the volume are the panel's.
  void OpenConditionOrder(ConditionDraft draft, double price);

  // What a kind supplies.

  // The price that its button would order at.
  virtual OrderPrice GetOrderPrice(TradeDirection direction) const = 0;
  // Its own share of ResetInputs, where the volume is done already, and of QuickFill, which comes
  // after a reset and before the volume is written.
  virtual void ResetOwnInputs(Typed typed) = 0;
  virtual void FillOwnInputs(const OrderFill& fill) = 0;
  // A fill may have left only some of its buttons on.
  virtual void OfferAllButtons() {}
  // At 平仓, where it stays while its contract is held.
  virtual bool IsSetToClose() const { return false; }
  virtual void SetToClose() {}
  // With one button for both directions.
  virtual void TurnTo(TradeDirection /*direction*/) {}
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

  const CContractInfo* FindContract(GbkView code) const;
  QString MissingContract() const;
  void PlacePricedOrder(const PanelOrder& order, const ConfirmWording& wording, QWidget& place);
  void PrepareOpening(PanelOrder& order) const;
  void TellWhyNot(const PanelOrder& order, const PressPlan& plan, QWidget& place);
  void OfferVolume(OffsetFlag offset, std::optional<TradeDirection> direction = {});
  // The number that the panel has filled in is never more than can be closed.
  void FollowLots();
  void StoreContract(const CContractInfo* contract);
  void TurnToContract(const CContractInfo* contract);
  // At 平仓 if it stays there or the user has chosen that.
  void BeginAnew(bool stays);
  void CloseAgain();
  // The user is choosing a contract in the panel, and has chosen one.
  void TakeTypedContract();
  void PassContractOn();
  void ShowContractCode();
  void ChooseHedge(HedgeFlag hedge);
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
  PanelAim aim_;
  STKPTR stock_;
  bool quoted_ = false;
  bool refresh_pending_ = false;
  std::map<TradeDirection, int> max_open_;
  bool max_open_failed_ = false;
  bool max_open_is_old_ = false;
  DefaultVolume default_volume_;
  std::optional<TradeDirection> price_spent_on_;
  // Since its buttons have come to do something else, by another contract or by themselves.
  TimeToSee changed_;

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
