#include "tradesession/session/trade_account.h"

#include <set>

#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "tradegw/account_folder.h"

namespace vexa {
namespace {

// By their stops or conditions. The handles of those that had quotes count, although they may lead
// nowhere in the new name table.
std::set<Gbk> ContractsThatWaitForPrices(const TradeBook& book,
                                         const ConditionOrderBook& conditions) {
  std::set<Gbk> codes;
  for (const InvestorPosition_Lite& position : book.positions()) {
    if (!position.stops.entries.empty() && position.stock != STKPTR()) {
      codes.emplace(position.instrument_id);
    }
  }
  for (const ConditionOrder& order : conditions.all()) {
    if (order.WatchesPrice() && order.state == ConditionState::kArmed && order.stock != STKPTR()) {
      codes.emplace(order.instrument_id);
    }
  }
  return codes;
}

void WarnOfLostQuotes(const TradeEvents& events, const std::set<Gbk>& watched,
                      const ContractTable& contracts) {
  QStringList lost;
  for (const Gbk& code : watched) {
    if (!contracts.StockOf(code).IsValid()) lost.append(code.ToQString());
  }
  if (lost.isEmpty()) return;
  events.Notify(Format("以下合约的行情已中断，其止损止盈和条件单不会触发：%s  ", lost.join(u'、')),
                "警告", PromptIcon::kWarning);
}

}  // namespace

TradeAccount::TradeAccount(TradeGateway& gateway, TradeLog& log, const TradeEvents& events,
                           TradeState& state, const QuoteLink& quotes, LoginSequence::Failure fail)
    : context_{gateway,
               log,
               events,
               state,
               quotes,
               gateway.TradeGetSessionInfo().user_id,
               gateway.TradeGetSessionInfo().investor_name,
               AccountFolder(gateway.TradeGetSessionInfo().folder),
               gateway.TradeGetTradingDay()},
      login_(context_, state.stage, std::move(fail), contracts_, book_, stops_, conditions_,
             refresh_) {
  const auto file = LoadProfile(ConsignFile());
  context_.settings = ReadTradeSettings(*file);
  contract_shortcuts_ = LoadContractShortcuts(*file);
  option_shortcuts_.LoadOptionShortcuts(folder());
}

bool TradeAccount::ApplySettings(const TradeSettings& settings) {
  context_.settings = settings;
  const bool saved =
      EditProfile(ConsignFile(), [&](Profile& file) { WriteTradeSettings(file, settings); });
  context_.events.Tell(&TradeObserver::OnSettingsChanged);
  return saved;
}

bool TradeAccount::ChangeSetting(TradeSettingField field, int value) {
  std::visit([&](auto member) { context_.settings.*member = value; }, field);
  const bool saved = EditProfile(
      ConsignFile(), [&](Profile& file) { WriteTradeSetting(file, settings(), field); });
  context_.events.Tell(&TradeObserver::OnSettingsChanged);
  return saved;
}

void TradeAccount::LogTradeSettings(HedgeFlag hedge) const {
  vexa::LogTradeSettings(context_.log, settings(), hedge);
}

bool TradeAccount::SetContractShortcuts(std::vector<ShortContractName> shortcuts) {
  contract_shortcuts_ = std::move(shortcuts);
  return EditProfile(ConsignFile(),
                     [this](Profile& file) { SaveContractShortcuts(file, contract_shortcuts_); });
}

void TradeAccount::RebuildContractInfoList(uint8_t market_index) {
  const std::set<Gbk> watched = ContractsThatWaitForPrices(book_, conditions_);
  if (!contracts_.RebuildContractInfoList(market_index)) return;
  const bool book_is_behind = positions_.Rebind();
  conditions_.Rebind();
  WarnOfLostQuotes(context_.events, watched, contracts_);
  context_.events.Tell(&TradeObserver::OnContractsChanged);
  context_.events.Tell(&TradeObserver::OnMarksChanged);
  if (book_is_behind) refresh_.Start();
}

void TradeAccount::OnLinkUp() {
  monitor_.CatchUp();
  tasks_.OnLinkUp();
  orders_.SendWhatWaits();
  refresh_.Start();
}

std::vector<WatchedContract> TradeAccount::WatchedContracts() const {
  std::set<Gbk> codes;
  for (const InvestorPosition_Lite& position : book_.positions()) {
    if (!position.stops.entries.empty()) codes.emplace(position.instrument_id.view());
  }
  for (const ConditionOrder& order : conditions_.all()) {
    if (order.FiresByItself()) codes.emplace(order.instrument_id.view());
  }
  std::vector<WatchedContract> watched;
  for (const Gbk& code : codes) {
    const CContractInfo* contract = contracts_.FindTradableContract(code);
    if (contract) watched.push_back({code, TradedTimes(contract, trading_day())});
  }
  return watched;
}

void TradeAccount::RunTradeTimerTasks() {
  book_.DropLateCloses();
  tasks_.CheckOrderTaskTimeouts();
  orders_.SendWhatWaits();
  positions_.RequeryFlaggedPositions();
  monitor_.RetryStops();
  monitor_.CheckTimeConditionOrders();
}

}  // namespace vexa
