// A panel's contract, its volumes and its orders.
#include "orderentry/order_panel.h"

#include "marketdata/codes/virtual_contracts.h"
#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/pin_button.h"
#include "orderentry/inputs/price_button.h"
#include "orderentry/inputs/volume_input.h"
#include "orderentry/order_panel_mgr.h"
#include "orderentry/rules/quote_wait.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/context/trade_numbers.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr char kOtherDeed[] = "合约或开平已变，操作未执行";

// What the order closes, or opens against. The panel may have turned to another one since.
PositionKey PositionMetBy(const OrderTicket& ticket) {
  return {ticket.instrument_id, SideClosedBy(ticket.direction), ticket.hedge};
}

}  // namespace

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

  StoreContract(contract);
  ShowContractCode();
  ResetInputs(false);
  if (!query_max_volume || !contract) return ContractAnswer::kTaken;
  RequestMaxVolume();
  return ContractAnswer::kTakenAndQueried;
}

void TOrderPanel::ChooseHedge(HedgeFlag hedge) {
  if (!hedge_box_ || hedge == GetHedge()) return;
  OfferHedge(hedge);
  Requery();
}

void TOrderPanel::TakeTypedContract() {
  StoreContract(contract_box_->contract());
  ResetInputs(false);
  RequestMaxVolume();
  if (HasTradableContract()) manager_.ShowTypedContract(code_);
}

// The panel that it may be handed to has it by then, with all that it writes into its fields.
void TOrderPanel::PassContractOn() {
  if (!HasTradableContract()) return;
  const QPointer<TOrderPanel> alive(this);
  manager_.BroadcastContract(code_, this);
  if (alive) AcceptContract(GetContract());
}

FillAnswer TOrderPanel::QuickFill(const OrderFill& fill) {
  StoreContract(FindContract(fill.code));
  ShowContractCode();
  ResetInputs(false);
  if (fill.hedge) OfferHedge(*fill.hedge);
  FillOwnInputs(fill);
  volume_->SetVolume(fill.volume);
  if (fill.direction && fill.offset && IsClosing(*fill.offset)) PrepareClose(*fill.direction);
  Requery();
  return FillAnswer::kFilled;
}

void TOrderPanel::PrepareClose(TradeDirection direction) {
  prepared_close_ = {direction, GetClosableVolume(direction).value_or(0)};
}

std::optional<TradeDirection> TOrderPanel::PreparedDirection() const {
  return prepared_close_ ? std::optional(prepared_close_->direction) : std::nullopt;
}

// On a chart only the volume would tell of it.
bool TOrderPanel::HasLostClose() const {
  const std::optional<TradeDirection> direction = PreparedDirection();
  return direction && !IsEmbedded() && !IsResetDue() &&
         manager_.seen_lots().Now(PositionClosedBy(*direction)).held == 0;
}

bool TOrderPanel::HoldsOthers(std::optional<PositionDirection> side) const {
  const TradeAccount* account = session().account();
  return account && std::ranges::any_of(account->book().positions(), [&](const auto& held) {
           return Holds(held.instrument_id) && held.volume > 0 &&
                  (!side || held.direction == *side);
         });
}

// Once nothing is left that could be meant, it is ready for the next order. With other lots to
// close, a press is told first. So is one once lots or a price have been typed.
void TOrderPanel::ShowBook() {
  if (!HasLostClose()) return UpdateLabels();
  const PositionKey lost = PositionClosedBy(*PreparedDirection());
  const auto is_off = [this](const OrderButton* button) { return !button->isEnabledTo(this); };
  const bool goes_on_closing = IsSetToClose() && !session().settings().reset_to_open;
  const bool may_mean_typed =
      prepared_close_ && std::ranges::any_of(findChildren<TXPEdit*>(), &TXPEdit::isModified);
  const bool stays = goes_on_closing || may_mean_typed || WouldCloseOthers();
  const bool turns = IsSetToClose() && !stays;
  if (turns || std::ranges::any_of(findChildren<OrderButton*>(), is_off)) changed_.Begin();
  OfferAllButtons();
  if (goes_on_closing) prepared_close_.reset();
  if (stays) return UpdateLabels();
  // No price of the close stays, but the ladder's rows do.
  ResetInputs(kind_ == PanelKind::kMouse);
  FillDefaultVolume(OffsetFlag::kOpen);
  lost_ = lost;
}

void TOrderPanel::ResetInputs(bool after_order) {
  EndClose();
  prepared_close_.reset();
  sent_close_.reset();
  // What could be opened was asked for the hedge flag that goes now.
  if (GetHedge() != HedgeFlag::kSpeculation) max_open_.clear();
  if (hedge_box_) hedge_box_->clear();
  OfferHedge(HedgeFlag::kSpeculation);
  if (!after_order) FillDefaultVolume(OffsetFlag::kOpen);
  ResetOwnInputs(after_order);
  UpdateLabels();
}

void TOrderPanel::ResetToDefaults() {
  ResetInputs(false);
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
  if (before != code) {
    QuickSeries::Get().OnNewMeaning(*this);
    if (!before.empty()) changed_.Begin();
  }
  max_open_.clear();
  max_open_failed_ = false;
  refresh_pending_ = false;
  const STKPTR stock = contract ? contract->stock : STKPTR();
  if (std::exchange(stock_, stock) != stock && !IsEmbedded()) manager_.WatchPanelContracts();
}

void TOrderPanel::RebindContract() {
  const CContractInfo* contract = GetContract();
  stock_ = contract ? contract->stock : STKPTR();
  UpdateLabels();
}

void TOrderPanel::OnSessionClosed() {
  StoreContract(nullptr);
  ShowContractCode();
  ResetInputs(false);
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
  max_open_failed_ = false;
  UpdateLabels();
  return true;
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
  EndClose();
  prepared_close_.reset();
  sent_close_.reset();
  FillDefaultVolume(offset, direction);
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
  volume_->SetVolume(lots);
  default_volume_ = {offset, direction, defaults, volume_->Volume()};
}

void TOrderPanel::TakeNewDefaults() {
  const auto& [offset, direction, defaults, lots] = default_volume_;
  const CContractInfo* contract = GetContract();
  const bool is_due = contract && defaults != *contract;
  if (is_due && !prepared_close_ && volume_->Volume() == lots) FillDefaultVolume(offset, direction);
}

void TOrderPanel::FillWithAll(OffsetFlag offset, TradeDirection direction) {
  const int lots =
      (IsClosing(offset) ? GetClosableVolume(direction) : GetMaxOpenVolume(direction)).value_or(0);
  if (lots > 0) QuickFill({code_, offset, direction, GetHedge(), 0, 0, lots});
}

std::optional<QuickSeries::Order> TOrderPanel::PlaceOrder(PanelOrder order,
                                                          const ConfirmWording& wording,
                                                          const PressTerms& terms) {
  if (!HasTradableContract()) return std::nullopt;
  order.ticket.instrument_id = code_;
  order.ticket.hedge = GetHedge();
  const auto place = [=, this] {
    const bool has_gone = order.ticket.volume > 0 && LotsToSend(order, terms) == 0;
    if (has_gone && !AwaitsClose()) return TellOfNothingToClose(*this);
    PlacePricedOrder(PricedAnew(order, *GetContract()), wording, terms);
  };
  if (WaitsForQuote(order, place)) return InSeries(order, terms);
  return PlacePricedOrder(order, wording, terms);
}

QuickSeries::Order TOrderPanel::InSeries(const PanelOrder& order, const PressTerms& terms) const {
  const PositionKey position = PositionMetBy(order.ticket);
  const bool has_lots = manager_.seen_lots().Now(position).closable > 0;
  const bool closes =
      terms.lots || OnlyCloses(order) || (IsClosing(order.ticket.offset) && has_lots);
  return {&session(), position, closes ? QuickSeries::Rest::kClose : QuickSeries::Rest::kAnew,
          terms.lots.value_or(order.ticket.volume)};
}

bool TOrderPanel::WaitsForQuote(const PanelOrder& order, std::function<void()> place) {
  const CContractInfo* contract = GetContract();
  const TradeAccount* account = session().AccountForOrders();
  if (!contract || !account || !HasQuotedPrice(order) ||
      !account->orders().old_prices().AwaitsQuote(*contract)) {
    return false;
  }
  QuoteWait::Begin(*this, session(), {stock_, order.ticket.direction, order.ticket.offset},
                   [this, code = code_, place = std::move(place)] {
                     if (Holds(code) && HasTradableContract()) return place();
                     TellHeldBack(*this, kOtherDeed);
                   });
  return true;
}

std::optional<QuickSeries::Order> TOrderPanel::PlacePricedOrder(PanelOrder order,
                                                                const ConfirmWording& wording,
                                                                const PressTerms& terms) {
  const OrderTicket& ticket = order.ticket;
  const QPointer<TOrderPanel> alive(this);
  const int shown = ticket.volume;
  QuickSeries::Order sent = InSeries(order, terms);
  order.ticket.volume = LotsToSend(order, terms);
  if (terms.lots) {
    order.ticket.offset = OffsetFlag::kClose;
    order.shortage = Shortage::kSendAsTyped;
  }
  if (shown > 0 && ticket.volume == 0) {
    const bool is_prepared = AwaitsClose();
    const bool means_close = is_prepared ? PreparedDirection() == ticket.direction
                                         : manager_.seen_lots().WasClosedByOthers(sent.position);
    if (is_prepared || terms.lots) TellOfNothingToClose(*this);
    if (is_prepared) {
      ResetInputs(false);
      if (!means_close) changed_.Begin();
    }
    if (!means_close) return std::nullopt;
    // Who presses again at once still does. An opening button is for no lots that come meanwhile.
    sent.rest = QuickSeries::Rest::kClose;
    if (kind_ == PanelKind::kTriple && !IsClosing(ticket.offset)) sent.lots = 0;
    return sent;
  }
  TradeSession& trade = session();
  const bool closes_nothing =
      sent.rest == QuickSeries::Rest::kClose && manager_.seen_lots().Now(sent.position).held == 0;
  if (closes_nothing && IsSetToClose() && IsResetDue()) return TurnToOpening(sent);
  if (!PlacePanelOrder(trade, order, wording)) return std::nullopt;
  if (!alive) return sent;
  manager_.OnOrderSent();
  lost_.reset();
  if (prepared_close_) sent_close_ = std::exchange(prepared_close_, std::nullopt);
  // A contract that has come since keeps what it came with.
  if (IsClosing(ticket.offset) && trade.settings().reset_to_open && Holds(ticket.instrument_id)) {
    OfferAllButtons();
    closed_ = sent.position;
    QuickSeries::Get().WhenOver(*this, [this](QuickSeries::Over how) { OnCloseOver(how); });
    UpdateLabels();
  }
  return sent;
}

// Who presses the same button again may only want to be sure. The other one he has not used yet.
std::optional<QuickSeries::Order> TOrderPanel::TurnToOpening(const QuickSeries::Order& close) {
  const bool presses_again = closed_ == close.position;
  ResetInputs(true);
  changed_.Begin();
  TellHeldBack(*this, presses_again ? kNothingLeft : "已无可平，再按才开仓");
  if (presses_again) return close;
  QuickSeries::Get().OnNewMeaning(*this);
  return std::nullopt;
}

void TOrderPanel::OnCloseRefused() {
  if (sent_close_) prepared_close_ = std::exchange(sent_close_, std::nullopt);
  EndClose();
  ShowBook();
}

void TOrderPanel::EndClose() {
  QuickSeries::Get().DropTask(*this);
  closed_.reset();
  lost_.reset();
}

void TOrderPanel::OnCloseOver(QuickSeries::Over how) {
  if (!closed_) return;  // Another owner's task has reset it.
  if (GoesOnClosing(how)) {
    if (!IsSetToClose()) EndClose();
    return UpdateLabels();
  }
  if (how == QuickSeries::Over::kByTime && IsSetToClose()) changed_.Begin();
  ResetInputs(true);
}

// It does not turn under the hand of a user who is about to close more. He may have cancelled the
// first close elsewhere.
bool TOrderPanel::GoesOnClosing(QuickSeries::Over how) const {
  using enum QuickSeries::Over;
  const bool is_at_work = how == kByInputThere;
  const bool is_held = manager_.seen_lots().Now(*closed_).held > 0;
  if (IsSetToClose()) return is_at_work || (how != kByTime && is_held);
  // After a reset, it would close something else.
  const bool is_locked = GetClosableVolume(OpeningDirection(closed_->direction)) > 0;
  return is_at_work && is_held && (is_locked || GetHedge() != HedgeFlag::kSpeculation);
}

// All that can be closed, and no more to open than the limit. None that were for a position which
// has gone.
int TOrderPanel::LotsToSend(const PanelOrder& order, const PressTerms& terms) const {
  // The ladder has no buttons that were only for the close.
  if (HasLostClose() && kind_ != PanelKind::kMouse) return 0;
  const OrderTicket& ticket = order.ticket;
  const PositionKey position = PositionMetBy(ticket);
  const int closable = manager_.seen_lots().Now(position).closable;
  if (terms.lots) return std::min({*terms.lots, ticket.volume, closable});
  const int opens = LotsOpenedBy(order, closable);
  const int lots = ticket.volume - std::max(opens - LimitFor(position, terms.limits), 0);
  if (!OnlyCloses(order)) return lots;
  const bool goes_on = closed_ == position && closable > 0;
  return goes_on ? std::min(lots, closable) : manager_.seen_lots().LeftOf(lots, position);
}

QString TOrderPanel::MissingContract() const {
  const bool shows_main = FindRealContract(manager_.views().ActiveInstrument()).has_value();
  return MissingContractText(contract_box_ ? contract_box_->currentText() : QString(), shows_main);
}

void TOrderPanel::PlaceOnPress(OrderButton& button, const ConfirmWording& wording,
                               std::function<PanelOrder()> order) {
  button.OnPress(
      session(), [this, order] { return MeaningOf(order()); },
      [=, this, &button](const PressTerms& terms) {
        if (HasJustChanged(button)) return std::optional<QuickSeries::Order>();
        if (HasTradableContract()) return PlaceOrder(order(), wording, terms);
        TellHeldBack(button, MissingContract());
        return std::optional<QuickSeries::Order>();
      });
}

bool TOrderPanel::HasJustChanged(QWidget& place) const {
  const bool has = changed_.IsRunning();
  if (has) TellHeldBack(place, kOtherDeed);
  return has;
}

PressMeaning TOrderPanel::MeaningOf(const PanelOrder& order) const {
  const TradeDirection direction = order.ticket.direction;
  const PositionKey position = PositionClosedBy(direction);
  int seen = manager_.seen_lots().MostToClose(position);
  // What the user chose to close here may have been closed in another way since.
  if (prepared_close_ && prepared_close_->direction == direction) {
    seen = std::max(seen, prepared_close_->closable);
  }
  const int closable = GetClosableVolume(direction).value_or(0);
  const bool may_mean_lost = lost_ && lost_->direction == position.direction && closable == 0 &&
                             manager_.seen_lots().MostToClose(*lost_) > 0;
  const bool will_open = IsSetToClose() && session().settings().reset_to_open;
  return {{position,
           {LotsOpenedBy(order, closable), may_mean_lost ? 0 : LotsOpenedBy(order, seen), closable,
            OnlyCloses(order) && !will_open}}};
}

PositionKey TOrderPanel::PositionClosedBy(TradeDirection direction) const {
  return {code_, SideClosedBy(direction), GetHedge()};
}

void TOrderPanel::CancelAll(QWidget& button) {
  TradeAccount* account = session().AccountForOrders();
  if (!account || !HasTradableContract()) return;
  const CancelReport report = account->orders().CancelOrders(OrderFilter{code_, {}, GetHedge()});
  if (report.sent == 0) TellHeldBack(button, "没有可撤的委托");
}

void TOrderPanel::TellOfNothingToClose(QWidget& place) { TellHeldBack(place, kNothingToClose); }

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
