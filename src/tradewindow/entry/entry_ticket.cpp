// The ticket's contract and its hedge flag.
#include "tradewindow/entry/entry_ticket.h"

#include "marketdata/codes/virtual_contracts.h"
#include "tradesession/sheets/product_sheet.h"

namespace vexa {

EntryTicket::EntryTicket(TradeSession& session, MaxVolumeQuery& max_volume, LotWatch& lots)
    : SessionWatcher(session),
      session_(session),
      max_volume_(max_volume),
      aim_(lots, *this, code_, false) {
  connect(&clock_, &QTimer::timeout, this, &EntryTicket::OnClock);
}

void EntryTicket::Clear() {
  code_text_.clear();
  funds_text_.clear();
  message_ = {};
  at_market_ = false;
  mode_ = EntryMode::kOpen;
  aim_.OnDefaults();
  SetContract(nullptr);
  OfferVolume(1);
  RestoreDefaultPriceKind();
  Q_EMIT Cleared();
}

void EntryTicket::AdoptStyle() {
  code_text_ = code_.ToQString();
  Reset();
  Say({});
}

const CContractInfo* EntryTicket::contract() const { return FindContract(code_); }

const CContractInfo* EntryTicket::FindContract(GbkView code) const {
  const TradeAccount* account = session_.account();
  return account ? account->contracts().FindTradableContract(code) : nullptr;
}

// What was said of the old one goes with it, and so does its price.
void EntryTicket::SetContract(const CContractInfo* contract) {
  const ContractCode before = code_;
  code_ = contract ? contract->instrument_id : ContractCode();
  typing_code_ = false;
  hedge_ = DefaultHedge();
  hedge_is_rows_ = false;
  closing_only_.reset();
  if (std::exchange(mode_is_rows_, false)) mode_ = EntryMode::kOpen;
  aim_.OnContract(before != code_);
  aim_.OnInputsReset();
  // The user's own choice stays, and is for what is held here.
  if (IsClosing(OffsetOfMode())) aim_.OnOffset(true);
  price_is_spent_ = false;
  ForgetMaxOpenVolumes();
  message_ = {};
  ShowKindName();
  Rebind();
}

void EntryTicket::Rebind() {
  const CContractInfo* bound = contract();
  const STKPTR stock = bound ? bound->stock : STKPTR();
  if (std::exchange(stock_, stock) != stock) Q_EMIT StockChanged();
  Q_EMIT Changed();
}

void EntryTicket::TypeCode(const QString& text, CodeFrom from) {
  code_text_ = text;
  const CContractInfo* typed = FindContract(Gbk(text));
  if (!typed || typed != contract()) {
    SetContract(typed);
    typing_code_ = true;
    ApplyDefaultOrderVolume();
    if (from == CodeFrom::kShortcut) changed_.Begin();
    if (typed) Q_EMIT ContractShown(stock_);
  }
  OfferAllButtons();
}

void EntryTicket::ApplyCode(ChosenBy who) {
  const CContractInfo* named = FindContract(Gbk(code_text_));
  if (!named) return RefuseCode(who);
  const STKPTR stock = named->stock;
  if (named != contract() || typing_code_) ApplyNewContract(*named, who);
  Q_EMIT ContractShown(stock);
}

void EntryTicket::ApplyNewContract(const CContractInfo& contract, ChosenBy who) {
  SetContract(&contract);
  if (who == ChosenBy::kUser && !IsClassic()) Reset();
  ShowClosableVolumes();
  ApplyDefaultOrderVolume();
  Q_EMIT ContractChosen(stock_);
  if (who == ChosenBy::kUser) AskMaxOpenVolume();
}

void EntryTicket::RefuseCode(ChosenBy who) {
  const bool is_new = typing_code_;
  SetContract(nullptr);
  if (code_text_.isEmpty() || who != ChosenBy::kUser) return;
  if (!IsClassic()) return Say("指定的合约不存在或不可交易。", true);
  // The click that leaves the field, such as one on 全部平仓, would be lost to the box each time.
  if (!is_new) return;
  PostTask(session_.id(), [this] {
    if (!session_.AccountForOrders() || contract()) return;
    ShowWarning("指定的合约不存在或不可交易。  ", "提示");
    Q_EMIT CodeRefused();
  });
}

void EntryTicket::ChooseCode(GbkView code, std::optional<HedgeFlag> hedge) {
  if (!hedge) EndHedgeOfRow();
  const ContractCode before = code_;
  code_text_ = code.ToQString();
  ApplyCode(ChosenBy::kProgram);
  NoteChangeFrom(before);
  if (hedge && contract()) {
    SetHedge(*hedge);
    hedge_is_rows_ = true;
  }
  Q_EMIT Changed();
}

void EntryTicket::MarkPosition(const PositionKey& position) {
  aim_.OnPointedAt(position);
  if (aim_.filled_in() == position) return;
  aim_.EndFill();
  if (!volume_is_users_) ApplyDefaultOrderVolume();
  OfferAllButtons();
}

void EntryTicket::NoteChangeFrom(const ContractCode& before) {
  if (!before.empty() && before != code_) changed_.Begin();
}

bool EntryTicket::FillOrderPanelFromView(STKPTR stock) {
  view_shows_main_ = FindRealContract(stock).has_value();
  const TradeAccount* account = session_.account();
  return account && Follow(account->contracts().FindByStock(stock));
}

bool EntryTicket::FollowContract(GbkView code) {
  const TradeAccount* account = session_.account();
  return account && Follow(account->contracts().FindTradableContract(code));
}

bool EntryTicket::Follow(const CContractInfo* found) {
  if (session_.account()->contracts().all().empty()) return false;
  const bool is_new = !found || found != contract();
  if (is_new) {
    const ContractCode before = code_;
    code_text_ = found ? found->instrument_id.ToQString() : QString();
    funds_text_.clear();
    SetContract(found);
    NoteChangeFrom(before);
    RestoreDefaultPriceKind();
    if (found && !IsClassic()) Reset();
    ApplyDefaultOrderVolume();
  }
  if (found) Q_EMIT ContractShown(stock_);
  return found != nullptr;
}

std::vector<HedgeFlag> EntryTicket::OfferedHedges() const {
  const Gbk product = contract() ? contract()->GetProductCode() : Gbk();
  std::vector<HedgeFlag> offered(kEntryHedges, kEntryHedges + CountHedgeChoices(product));
  if (std::ranges::count(offered, hedge_) == 0) offered.push_back(hedge_);
  return offered;
}

HedgeFlag EntryTicket::DefaultHedge() const {
  const CContractInfo* holder = contract();
  const bool offered = holder && holder->default_hedge >= 0 &&
                       holder->default_hedge < CountHedgeChoices(holder->GetProductCode());
  return offered ? kEntryHedges[holder->default_hedge] : HedgeFlag::kSpeculation;
}

void EntryTicket::EndHedgeOfRow() {
  if (hedge_is_rows_) SetHedge(DefaultHedge());
}

void EntryTicket::SetHedge(HedgeFlag hedge) {
  hedge_is_rows_ = false;
  if (std::exchange(hedge_, hedge) == hedge) return;
  aim_.EndFill();
  ForgetMaxOpenVolumes();
  if (!volume_is_users_) ApplyDefaultOrderVolume();
  Q_EMIT Changed();
}

}  // namespace vexa
