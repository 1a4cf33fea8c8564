// A panel's contract, its volumes and its orders.
#include "orderentry/order_panel.h"

#include "marketdata/codes/virtual_contracts.h"
#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/pin_button.h"
#include "orderentry/inputs/price_button.h"
#include "orderentry/inputs/volume_input.h"
#include "orderentry/order_panel_mgr.h"
#include "orderentry/rules/press_texts.h"
#include "orderentry/rules/quote_wait.h"
#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/context/trade_numbers.h"
#include "ui/window/press_note.h"

namespace vexa {

TradeSession& TOrderPanel::session() const { return manager_.session(); }

const CContractInfo* TOrderPanel::GetContract() const { return FindContract(code_); }

const CContractInfo* TOrderPanel::FindContract(GbkView code) const {
  const TradeAccount* account = session().account();
  return account ? account->contracts().FindTradableContract(code) : nullptr;
}

bool TOrderPanel::Holds(GbkView code) const { return SameContract(code_, code); }

bool TOrderPanel::IsContractPinned() const { return IsEmbedded() || (pin_ && pin_->isChecked()); }

HedgeFlag TOrderPanel::GetHedge() const {
  const QVariant chosen = hedge_box_ ? hedge_box_->currentData() : QVariant();
  return chosen.isValid() ? static_cast<HedgeFlag>(chosen.toInt()) : HedgeFlag::kSpeculation;
}

ContractAnswer TOrderPanel::SetContract(GbkView code, bool query_max_volume) {
  const CContractInfo* contract = FindContract(code);
  const bool keeps_its_own =
      HasTradableContract() && (IsContractPinned() || contract == GetContract());
  if (IsEmbedded() || keeps_its_own || !AcceptContract(contract)) return ContractAnswer::kIgnored;

  TurnToContract(contract);
  ShowContractCode();
  if (!query_max_volume || !contract) return ContractAnswer::kTaken;
  RequestMaxVolume();
  return ContractAnswer::kTakenAndQueried;
}

void TOrderPanel::PointAt(const PositionKey& position) {
  aim_.OnPointedAt(position);
  ChooseHedge(position.hedge);
}

void TOrderPanel::MarkPosition(const PositionKey& position) {
  aim_.OnMarked(position);
  if (prepared() && *prepared() != position) BeginAnew(IsSetToClose());
  PointAt(position);
  if (prepared() || !IsSetToClose()) return;
  const TradeDirection direction = ClosingDirection(position.direction);
  TurnTo(direction);
  OfferVolume(OffsetFlag::kClose, direction);
}

void TOrderPanel::ChooseHedge(HedgeFlag hedge) {
  if (!hedge_box_ || hedge == GetHedge()) return;
  if (prepared()) ResetInputs(Typed::kStays);
  OfferHedge(hedge);
  Requery();
}

void TOrderPanel::TakeTypedContract() {
  TurnToContract(contract_box_->contract());
  RequestMaxVolume();
}

// The panel that it may be handed to has it by then, with all that it writes into its fields.
void TOrderPanel::PassContractOn() {
  if (!HasTradableContract()) return;
  const QPointer<TOrderPanel> alive(this);
  manager_.BroadcastContract(code_, this);
  if (alive) AcceptContract(GetContract());
}

FillAnswer TOrderPanel::QuickFill(const OrderFill& fill) {
  aim_.OnPointedAt({});
  StoreContract(FindContract(fill.code));
  ShowContractCode();
  ResetInputs(fill.keeps_price ? Typed::kStays : Typed::kGoes);
  if (fill.hedge) OfferHedge(*fill.hedge);
  FillOwnInputs(fill);
  FillVolume(fill.offset.value_or(OffsetFlag::kOpen), fill.volume);
  if (fill.direction && fill.offset && IsClosing(*fill.offset)) {
    PrepareClose(PositionClosedBy(*fill.direction));
  }
  Requery();
  return FillAnswer::kFilled;
}

void TOrderPanel::ShowBook() {
  using enum PanelAim::Turn;
  const PanelAim::Turn turn = aim_.OnLots(GetHedge(), IsSetToClose());
  if (turn == kNextLots) {
    OfferHedge(HedgeFlag::kSpeculation);
    OfferAllButtons();
    OfferVolume(OffsetFlag::kClose);
  }
  if (turn == kOpening) ResetInputs(Typed::kStays);
  if (turn == kClosing) CloseAgain();
  turn == kNone ? FollowLots() : changed_.Begin();
  UpdateLabels();
}

void TOrderPanel::ResetInputs(Typed typed) {
  aim_.OnInputsReset();
  // What could be opened was asked for the hedge flag that goes now.
  if (GetHedge() != HedgeFlag::kSpeculation) max_open_.clear();
  if (hedge_box_) hedge_box_->clear();
  OfferHedge(HedgeFlag::kSpeculation);
  typed == Typed::kStays ? OfferVolume(OffsetFlag::kOpen) : FillDefaultVolume(OffsetFlag::kOpen);
  ResetOwnInputs(typed);
  UpdateLabels();
}

void TOrderPanel::ReturnToOpening(Typed typed) {
  const TradeSettings& settings = session().settings();
  if (!settings.reset_to_open || settings.express_order) return;
  aim_.OnDefaults();
  ResetInputs(typed);
  changed_.Begin();
}

void TOrderPanel::ResetToDefaults() {
  aim_.OnDefaults();
  ResetInputs();
  Refresh();
}

void TOrderPanel::Refresh() {
  if (session().IsTradeLoggedIn()) Requery();
}

bool TOrderPanel::MarkQuote(STKPTR stock) {
  const bool own = stock_.SameInstrument(stock);
  quoted_ |= own;
  return own;
}

void TOrderPanel::ShowMarkedQuote() {
  if (std::exchange(quoted_, false)) OnQuote();
}

void TOrderPanel::OnQuote() {
  if (std::exchange(refresh_pending_, false)) Refresh();
}

void TOrderPanel::StoreContract(const CContractInfo* contract) {
  const ContractCode code = contract ? contract->instrument_id : ContractCode();
  const ContractCode before = std::exchange(code_, code);
  const bool is_new = before != code && !before.empty();
  if (is_new) changed_.Begin();
  aim_.OnContract(is_new);
  max_open_.clear();
  max_open_failed_ = false;
  refresh_pending_ = false;
  const STKPTR stock = contract ? contract->stock : STKPTR();
  if (std::exchange(stock_, stock) != stock && !IsEmbedded()) manager_.WatchPanelContracts();
  if (before != code) manager_.TellOfContract(*this);
}

void TOrderPanel::TurnToContract(const CContractInfo* contract) {
  StoreContract(contract);
  BeginAnew(false);
}

void TOrderPanel::BeginAnew(bool stays) {
  ResetInputs();
  if (aim_.ResumeClosing(stays)) CloseAgain();
}

void TOrderPanel::CloseAgain() {
  SetToClose();
  OfferVolume(OffsetFlag::kClose);
  changed_.Begin();
  UpdateLabels();
}

void TOrderPanel::RebindContract() {
  const CContractInfo* contract = GetContract();
  stock_ = contract ? contract->stock : STKPTR();
  UpdateLabels();
}

void TOrderPanel::OnSessionClosed() {
  aim_.OnOffset(false);
  StoreContract(nullptr);
  ShowContractCode();
  ResetInputs();
  ShowLockScreen(false);
}

void TOrderPanel::ShowContractCode() {
  if (contract_box_) contract_box_->ShowCode(code_.ToQString());
}

// Only speculation is on offer, until a position of another flag is to be closed.
void TOrderPanel::OfferHedge(HedgeFlag hedge) {
  if (!hedge_box_) return;
  const int code = CodeOf(hedge);
  if (hedge_box_->findData(code) < 0) hedge_box_->addItem(HedgeFlagName(hedge), code);
  hedge_box_->setCurrentIndex(hedge_box_->findData(code));
}

void TOrderPanel::Requery() {
  max_open_.clear();
  max_open_failed_ = false;
  UpdateLabels();
  RequestMaxVolume();
}

// The manager follows the answer with the sell side.
void TOrderPanel::RequestMaxVolume() {
  // Every chart has a panel, and the broker allows few queries; it asks once it is in sight.
  if (!HasTradableContract() || (IsEmbedded() && !isVisible())) return;
  refresh_pending_ = stock_.IsValid() && !GetOrderPrice(TradeDirection::kBuy).IsValid();
  if (refresh_pending_ ||
      manager_.max_volume().QueryMaxVolume(code_, TradeDirection::kBuy, GetHedge())) {
    return;
  }
  max_open_failed_ = true;
  UpdateLabels();
}

bool TOrderPanel::OnMaxVolumeReply(const MaxVolumeReply& reply) {
  if (reply.hedge != GetHedge() || reply.offset != OffsetFlag::kOpen ||
      !SameContract(reply.instrument_id, code_) || !HasTradableContract()) {
    return false;
  }
  max_open_[reply.direction] = reply.volume;
  max_open_is_old_ = false;
  max_open_failed_ = false;
  UpdateLabels();
  return true;
}

void TOrderPanel::OnFills() {
  max_open_is_old_ = isVisible();
  if (!isVisible()) max_open_.clear();
}

bool TOrderPanel::AskAnew() {
  if (!std::exchange(max_open_is_old_, false)) return false;
  RequestMaxVolume();
  return true;
}

void TOrderPanel::OnMaxVolumeFailed(GbkView code) {
  if (!Holds(code)) return;
  max_open_.clear();
  UpdateLabels();
}

std::optional<int> TOrderPanel::GetMaxOpenVolume(TradeDirection direction) const {
  const auto known = max_open_.find(direction);
  return known == max_open_.end() ? std::nullopt : std::optional(known->second);
}

std::optional<int> TOrderPanel::GetClosableVolume(TradeDirection direction) const {
  if (!HasTradableContract()) return std::nullopt;
  return session().account()->book().ClosableVolume(code_, direction, GetHedge());
}

void TOrderPanel::TakeOffset(OffsetFlag offset, std::optional<TradeDirection> direction) {
  aim_.OnOffset(IsSetToClose());
  OfferVolume(offset, direction);
}

void TOrderPanel::OfferVolume(OffsetFlag offset, std::optional<TradeDirection> direction) {
  if (!volume_->IsUsers()) FillDefaultVolume(offset, direction);
}

void TOrderPanel::FollowLots() {
  if (volume_->IsUsers() || !IsClosing(default_volume_.offset)) return;
  // What a row has brought goes with its lots.
  const std::optional<TradeDirection> row = default_volume_.direction;
  if (row && !prepared() && !session().account()->book().FindPosition(PositionClosedBy(*row))) {
    changed_.Begin();
    return OfferVolume(OffsetFlag::kClose);
  }
  int closable = 0;
  for (const TradeDirection direction : {TradeDirection::kBuy, TradeDirection::kSell}) {
    if (prepared() && *prepared() != PositionClosedBy(direction)) continue;
    closable = std::max(closable, GetClosableVolume(direction).value_or(0));
  }
  volume_->SetVolume(std::min(volume_->Volume(), closable));
}

void TOrderPanel::FillDefaultVolume(OffsetFlag offset, std::optional<TradeDirection> direction) {
  const CContractInfo* contract = GetContract();
  ProductDefaults defaults;
  if (contract) defaults = *contract;
  int lots = defaults.default_open_volume;
  if (contract && IsClosing(offset)) {
    const std::optional<int> closable =
        std::max(GetClosableVolume(direction.value_or(TradeDirection::kBuy)),
                 GetClosableVolume(direction.value_or(TradeDirection::kSell)));
    lots = DefaultCloseVolume(defaults, closable.value_or(0));
  }
  FillVolume(offset, lots);
  default_volume_ = {offset, direction, defaults, volume_->Volume()};
}

void TOrderPanel::FillVolume(OffsetFlag offset, int lots) {
  volume_->SetVolume(lots);
  default_volume_.offset = offset;
}

void TOrderPanel::TakeNewDefaults() {
  const auto& [offset, direction, defaults, lots] = default_volume_;
  const CContractInfo* contract = GetContract();
  const bool is_due = contract && defaults != *contract;
  if (is_due && !prepared() && volume_->Volume() == lots) FillDefaultVolume(offset, direction);
}

void TOrderPanel::FillWithAll(OffsetFlag offset, TradeDirection direction) {
  const int lots =
      (IsClosing(offset) ? GetClosableVolume(direction) : GetMaxOpenVolume(direction)).value_or(0);
  // The user has set it since his last order.
  const bool keeps_price = !price_spent_on_;
  if (lots > 0) QuickFill({code_, offset, direction, GetHedge(), 0, 0, lots, keeps_price});
}

void TOrderPanel::PlaceOrder(PanelOrder order, const ConfirmWording& wording, QWidget& place) {
  if (!HasTradableContract()) return;
  order.ticket.instrument_id = code_;
  order.ticket.hedge = GetHedge();
  const PressPlan plan = aim_.PlanOf(place, order);
  if (plan.closes == 0 && plan.opens > 0) {
    PrepareOpening(order);
  } else if (plan.closes > 0 && !volume_->IsUsers()) {
    // Nothing opens behind it that nobody has typed.
    order.ticket.volume = plan.closes;
    if (plan.opens > 0) TellHeldBack(place, Format("默认数量只用于平仓，%d手未开仓", plan.opens));
  }
  const auto send = [=, this, &place] {
    PlacePricedOrder(PricedAnew(order, *GetContract()), wording, place);
  };
  if (!WaitsForQuote(order, send)) PlacePricedOrder(order, wording, place);
}

bool TOrderPanel::WaitsForQuote(const PanelOrder& order, std::function<void()> place) {
  const CContractInfo* contract = GetContract();
  const TradeAccount* account = session().AccountForOrders();
  if (!contract || !account || !HasQuotedPrice(order) ||
      !account->orders().old_prices().AwaitsQuote(*contract)) {
    return false;
  }
  QuoteWait::Begin(*this, session(), {stock_, order.ticket.direction, order.press},
                   [this, code = code_, place = std::move(place)] {
                     if (Holds(code) && HasTradableContract()) return place();
                     TellHeldBack(*this, kHasChangedText);
                   });
  return true;
}

// What a row has filled in was for its lots, which only 锁仓 opens as many of. It is never more
// than he has seen.
void TOrderPanel::PrepareOpening(PanelOrder& order) const {
  OrderTicket& ticket = order.ticket;
  if (volume_->IsUsers() || !IsClosing(default_volume_.offset)) return;
  const bool locks = order.press == PressKind::kLock;
  const int held = locks ? manager_.lots().Of(PositionMetBy(ticket)).held : 0;
  ticket.volume = std::min(ticket.volume, std::max(GetContract()->default_open_volume, held));
}

void TOrderPanel::PlacePricedOrder(const PanelOrder& order, const ConfirmWording& wording,
                                   QWidget& place) {
  const int volume = order.ticket.volume;
  const PositionKey against = PositionMetBy(order.ticket);
  const bool means_it = aim_.TakePress(place, order);
  const PressPlan plan = aim_.PlanOf(place, order);
  if (plan.closes > 0 && !means_it) {
    const int held = manager_.lots().Of(against).held;
    return TellHeldBack(place, HeldText(against.direction, held) + "，稍停再按将平仓");
  }
  if (volume > 0 && plan.closes + plan.opens == 0) return TellWhyNot(order, plan, place);
  const bool asks = !session().settings().express_order;
  if (asks && plan.is_short && kind_ == PanelKind::kClassic) {
    return ShowWarning("平仓数量超过可平手数！");
  }

  const int kept = manager_.lots().Of(against).KeptOf(volume);
  const QPointer<TOrderPanel> alive(this);
  if (!PlacePanelOrder(session(), order, plan, wording) || !alive) return;
  aim_.OnPressed(place, order, plan);
  price_spent_on_ = order.ticket.direction;
  const int left = volume - plan.closes - plan.opens;
  if (left > 0 && kept > 0) {
    TellHeldBack(place, Format(kLotsAreKeptText, kept));
  } else if (left > 0 && order.press != PressKind::kClose) {
    TellHeldBack(place, Format("只平仓，%d手未开仓", left));
  }
  manager_.OnOrderSent();
  if (plan.closes == 0 && Holds(against.instrument_id) && !volume_->IsUsers()) {
    FillVolume(OffsetFlag::kOpen, volume);
  }
  OfferAllButtons();
  const bool has_closed = plan.closes > 0 && IsSetToClose() && Holds(against.instrument_id);
  if (has_closed) ReturnToOpening(Typed::kStays);
  UpdateLabels();
}

void TOrderPanel::TellWhyNot(const PanelOrder& order, const PressPlan& plan, QWidget& place) {
  const LotsHeld lots = manager_.lots().Of(PositionMetBy(order.ticket));
  aim_.OnPressed(place, order, plan);
  // They may have been on for the closing one only.
  OfferAllButtons();
  if (!plan.says_first) return TellOfNothingToClose(place, lots, order.press);
  TellHeldBack(place, aim_.OpensNextText(order));
}

QString TOrderPanel::MissingContract() const {
  const bool shows_main = FindRealContract(manager_.views().ActiveInstrument()).has_value();
  return MissingContractText(contract_box_ ? contract_box_->currentText() : QString(), shows_main);
}

LotCounts TOrderPanel::PressTarget() const { return {{{code_, {}, GetHedge()}, 0}}; }

void TOrderPanel::PlaceOnPress(OrderButton& button, const ConfirmWording& wording,
                               std::function<PanelOrder()> order) {
  button.OnPress(
      session(), [this] { return PressTarget(); },
      [=, this, &button](const LotCounts&) {
        if (HasJustChanged(button)) return;
        if (!HasTradableContract()) return TellHeldBack(button, MissingContract());
        PlaceOrder(order(), wording, button);
      });
}

bool TOrderPanel::HasJustChanged(QWidget& place) {
  if (!changed_.IsRunning()) return false;
  TellHeldBack(place, kHasChangedText);
  return true;
}

PositionKey TOrderPanel::PositionClosedBy(TradeDirection direction) const {
  return {code_, SideClosedBy(direction), GetHedge()};
}

void TOrderPanel::CancelAll(QWidget& button) {
  TradeAccount* account = session().AccountForOrders();
  if (!account || !HasTradableContract()) return;
  const CancelReport report = account->orders().CancelOrders(OrderFilter{code_, {}, GetHedge()});
  if (!report.found_any()) TellHeldBack(button, "没有可撤的委托");
}

void TOrderPanel::TellOfNothingToClose(QWidget& place, const LotsHeld& lots,
                                       PressKind press) const {
  if (press == PressKind::kClose) session().account()->orders().EndOpenings(code_);
  if (lots.held > 0) {
    return TellHeldBack(place, lots.awaits_answer ? kCloseUnansweredText : kLotsAreFrozenText);
  }
  const auto tell = [&](const char* text) {
    TellHeldBack(place, NoneToCloseText(session().account()->book(), code_, GetHedge(), text));
  };
  if (!IsSetToClose()) return tell(kNoneToCloseText);
  for (const TradeDirection direction : {TradeDirection::kBuy, TradeDirection::kSell}) {
    const PositionKey side = PositionClosedBy(direction);
    const int closable = manager_.lots().Of(side).closable;
    if (closable == 0) continue;
    return TellHeldBack(place, Format("%s，平仓请选“%s”", HeldText(side.direction, closable),
                                      TradeDirectionName(direction)));
  }
  tell(kChooseOpeningText);
}

void TOrderPanel::OpenConditionOrder(ConditionDraft draft, double price) {
  const CContractInfo* contract = GetContract();
  if (!contract) {
    return ShowOrderError(session().IsTradeLoggedIn() ? OrderError::kNotTradable
                                                      : OrderError::kNotLoggedIn);
  }
  if (!IsPriceOnTick(price, contract->price_tick)) return ShowWarning("价格不合规");
  if (volume_->edit().HoldsBrokenNumber()) return ShowOrderError(OrderError::kNoVolume);
  draft.instrument_id = code_;
  draft.volume = volume_->Volume();
  draft.hedge = GetHedge();
  manager_.OpenConditionOrder(draft);
}

}  // namespace vexa
