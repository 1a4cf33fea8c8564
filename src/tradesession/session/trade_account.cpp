/*
 * Holds one account's session together. The constructor fills context_ from the gateway and reads
 * the settings and shortcuts from the account's files; later changes go to memory first and then
 * to the file. Rebuilt contracts, a restored link and the timer each set off a fixed series of
 * calls on the book, stops, conditions and orders, in which later steps build on what the earlier
 * ones have changed.
 */
#include "tradesession/session/trade_account.h"

#include <set>

#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "tradegw/account_folder.h"

namespace vexa {
namespace {

// Those that wait for prices have had some, although their handles may lead nowhere by now.
std::set<Gbk> WatchedCodes(const TradeBook& book, const ConditionOrderBook& conditions,
                           bool wait_for_prices) {
  // A default handle means that the instrument had no quotes to lose.
  const auto counts = [=](STKPTR stock) { return !wait_for_prices || stock != STKPTR(); };
  std::set<Gbk> codes;
  for (const InvestorPosition_Lite& position : book.positions()) {
    const bool has_stops = !position.stops.entries.empty();
    if (has_stops && counts(position.stock)) codes.emplace(position.instrument_id);
  }
  for (const ConditionOrder& order : conditions.all()) {
    // A condition that goes by the clock alone is left out when only those that wait for prices
    // are wanted.
    const bool is_armed = order.FiresByItself() && (order.WatchesPrice() || !wait_for_prices);
    if (is_armed && counts(order.stock)) codes.emplace(order.instrument_id);
  }
  return codes;
}

void WarnOfLostQuotes(const TradeEvents& events, const std::set<Gbk>& watched,
                      const ContractTable& contracts) {
  QStringList lost;
  for (const Gbk& code : watched) {
    // Checked against the rebuilt contracts, so what remains is what had quotes before and has
    // none now.
    if (!contracts.StockOf(code).IsValid()) lost.append(code.ToQString());
  }
  if (lost.isEmpty()) return;
  events.Notify(Format("以下合约的行情已中断，其止损止盈和条件单不会触发：%s  ", lost.join(u'、')),
                "警告", PromptIcon::kWarning);
}

}  // namespace

// The gateway must already have the session's data, since user, folder and trading day are read
// here.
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

// The new settings hold, and observers hear of them, even if the file cannot be written; the
// result only tells whether they were saved.
bool TradeAccount::ApplySettings(const TradeSettings& settings) {
  context_.settings = settings;
  const bool saved =
      EditProfile(ConsignFile(), [&](Profile& file) { WriteTradeSettings(file, settings); });
  context_.events.Tell(&TradeObserver::OnSettingsChanged);
  return saved;
}

bool TradeAccount::ChangeSetting(TradeSettingField field, int value) {
  // The field is a variant of member pointers, so the visit writes the value to whichever member
  // it names, whatever its type.
  std::visit([&](auto member) { context_.settings.*member = value; }, field);
  const bool saved = EditProfile(
      ConsignFile(), [&](Profile& file) { WriteTradeSetting(file, settings(), field); });
  context_.events.Tell(&TradeObserver::OnSettingsChanged);
  return saved;
}

void TradeAccount::LogTradeSettings(HedgeFlag hedge) const {
  // The qualifier is needed to reach the free function, which this method's own name hides.
  vexa::LogTradeSettings(context_.log, settings(), hedge);
}

bool TradeAccount::SetContractShortcuts(std::vector<ShortContractName> shortcuts) {
  contract_shortcuts_ = std::move(shortcuts);
  return EditProfile(ConsignFile(),
                     [this](Profile& file) { SaveContractShortcuts(file, contract_shortcuts_); });
}

void TradeAccount::RebuildContractInfoList(uint8_t market_index) {
  // Must be taken before the rebuild, which may leave the handles empty that show who had quotes.
  const std::set<Gbk> watched = WatchedCodes(book_, conditions_, true);
  if (!contracts_.RebuildContractInfoList(market_index)) return;
  const bool book_is_behind = positions_.Rebind();
  conditions_.Rebind();
  WarnOfLostQuotes(context_.events, watched, contracts_);
  context_.events.Tell(&TradeObserver::OnContractsChanged);
  context_.events.Tell(&TradeObserver::OnMarksChanged);
  // Comes last, once positions and conditions are bound to the new contracts and observers have
  // been told.
  if (book_is_behind) refresh_.Start();
}

// Stops are tested first, since prices may have passed them while the link was down. Then waiting
// orders go out, and the refresh fetches what the broker did meanwhile.
void TradeAccount::OnLinkUp() {
  monitor_.CatchUp();
  tasks_.OnLinkUp();
  orders_.SendWhatWaits();
  refresh_.Start();
}

std::vector<WatchedContract> TradeAccount::WatchedContracts() const {
  std::vector<WatchedContract> watched;
  // Here timed conditions and instruments without quotes count as well.
  for (const Gbk& code : WatchedCodes(book_, conditions_, false)) {
    const CContractInfo* contract = contracts_.FindTradableContract(code);
    if (contract) watched.push_back({code, TradedTimes(contract, trading_day())});
  }
  return watched;
}

// Late closes are dropped and flagged positions asked for before the stops are retried, so that
// these go by the book as it stands after that.
void TradeAccount::RunTradeTimerTasks() {
  book_.DropLateCloses();
  tasks_.CheckOrderTaskTimeouts();
  orders_.SendWhatWaits();
  positions_.RequeryFlaggedPositions();
  monitor_.RetryStops();
  monitor_.CheckTimeConditionOrders();
}

}  // namespace vexa
