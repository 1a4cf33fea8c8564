// The ticket's contract and its hedge flag.
#include "tradewindow/entry/entry_ticket.h"

#include "calc/common_calculator.h"
#include "core/settings/configure_mgr.h"

namespace vexa {
namespace {

bool MayTradeAsArbitrage(GbkView product) {
  return !product.empty() &&
         ConfigureMgr::GetInstance().StringListContains(
             ConfigFile::kTrading, "Business", "AllowArbitrageFlag", "IF,IH,IC,TF,T", product);
}

}  // namespace

void EntryTicket::Clear() {
  code_text_.clear();
  funds_text_.clear();
  message_ = {};
  hedge_ = HedgeFlag::kSpeculation;
  offers_arbitrage_ = hedge_given_ = at_market_ = false;
  mode_ = EntryMode::kOpen;
  SetContract(nullptr);
  SetVolume(1);
  RestoreDefaultPriceKind();
  Q_EMIT Cleared();
}

void EntryTicket::AdoptStyle() {
  code_text_ = code_.ToQString();
  Reset();
  Say({});
}

const CContractInfo* EntryTicket::contract() const {
  const TradeAccount* account = session_.account();
  return account ? account->contracts().FindTradableContract(code_) : nullptr;
}

const CContractInfo* EntryTicket::TypedContract() const {
  const TradeAccount* account = session_.account();
  return account ? account->contracts().FindTradableContract(Gbk(code_text_)) : nullptr;
}

// What was said of the old one goes with it, and so does its price.
void EntryTicket::SetContract(const CContractInfo* contract) {
  code_ = contract ? contract->instrument_id : ContractCode();
  closing_only_.reset();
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

void EntryTicket::TypeCode(const QString& text) {
  code_text_ = text;
  const CContractInfo* typed = TypedContract();
  if (!typed || typed != contract()) SetContract(nullptr);
  if (!typed) SetVolume(1);
  OfferAllButtons();
}

void EntryTicket::ApplyCode(ChosenBy who) {
  const CContractInfo* typed = TypedContract();
  if (!typed) return RefuseCode(who);
  const STKPTR stock = typed->stock;
  if (typed != contract()) ApplyNewContract(*typed, who);
  Q_EMIT ContractShown(stock);
}

void EntryTicket::ApplyNewContract(const CContractInfo& contract, ChosenBy who) {
  if (!std::exchange(hedge_given_, false)) {
    OfferHedgesOf(contract.GetProductCode());
    ChooseDefaultHedge();
  }
  SetContract(&contract);
  if (who == ChosenBy::kUser && !IsClassic()) Reset();
  ShowClosableVolumes();
  ApplyDefaultOrderVolume();
  Q_EMIT ContractChosen(stock_);
  // The focus is still on its way, and a failure opens a box. No price is asked for: the first
  // quote may not have come yet, and that box would send the volume's digits into the price.
  if (who == ChosenBy::kUser) PostTask(session_.id(), [this] { AskMaxOpenVolume(); });
}

void EntryTicket::RefuseCode(ChosenBy who) {
  SetContract(nullptr);
  if (code_text_.isEmpty() || who != ChosenBy::kUser) return;
  if (!IsClassic()) return Say("指定的合约不存在或不可交易。", true);
  PostTask(session_.id(), [this] {
    if (!session_.AccountForOrders() || contract()) return;
    ShowWarning("指定的合约不存在或不可交易。  ", "提示");
    Q_EMIT CodeRefused();
  });
}

void EntryTicket::ChooseCode(GbkView code, std::optional<HedgeFlag> hedge) {
  code_text_ = code.ToQString();
  if (hedge) SetHedgeChoice(*hedge, code);
  ApplyCode(ChosenBy::kProgram);
  Q_EMIT Changed();
}

bool EntryTicket::FillOrderPanelFromView(STKPTR stock) {
  const TradeAccount* account = session_.account();
  if (!account || account->contracts().all().empty()) return false;
  const CContractInfo* found = account->contracts().FindByStock(stock);
  const bool is_new = !found || found != contract();
  if (is_new) code_text_ = found ? found->instrument_id.ToQString() : QString();
  OfferHedgesOf(found ? found->GetProductCode() : Gbk());
  // A click that only prices a prepared close must not turn it against another position.
  if (is_new || !closing_only_) ChooseDefaultHedge();

  if (is_new) {
    funds_text_.clear();
    SetContract(found);
    RestoreDefaultPriceKind();
    if (found && !IsClassic()) Reset();
    ApplyDefaultOrderVolume();
  }
  if (found) Q_EMIT ContractShown(stock_);
  return found != nullptr;
}

std::span<const HedgeFlag> EntryTicket::OfferedHedges() const {
  return std::span(kEntryHedges).first(std::size(kEntryHedges) - (offers_arbitrage_ ? 0 : 1));
}

void EntryTicket::OfferHedgesOf(GbkView product) {
  offers_arbitrage_ = MayTradeAsArbitrage(product);
  if (!offers_arbitrage_ && hedge_ == HedgeFlag::kArbitrage) SetHedge(HedgeFlag::kSpeculation);
  Q_EMIT Changed();
}

void EntryTicket::SetHedgeChoice(HedgeFlag hedge, GbkView code) {
  OfferHedgesOf(CommonCalculator::GetLetterPrefix(code));
  SetHedge(hedge);
  hedge_given_ = true;
}

void EntryTicket::ChooseDefaultHedge() {
  const CContractInfo* typed = TypedContract();
  if (typed && typed->default_hedge >= 0 && typed->default_hedge < std::ssize(OfferedHedges())) {
    SetHedge(kEntryHedges[typed->default_hedge]);
  }
}

void EntryTicket::SetHedge(HedgeFlag hedge) {
  if (hedge == hedge_ || std::ranges::count(OfferedHedges(), hedge) == 0) return;
  hedge_ = hedge;
  ForgetMaxOpenVolumes();
  ApplyDefaultOrderVolume();
}

}  // namespace vexa
