#include "shell/quotes/market_reloader.h"

#include <algorithm>

#include <QRandomGenerator>

#include "calc/bonds/bonds_data_center.h"
#include "calc/calc_center.h"
#include "calc/data_center.h"
#include "calc/options/options_calculator.h"
#include "calc/options/options_data_center.h"
#include "calc/sessions/former_hours_center.h"
#include "core/settings/configure_mgr.h"
#include "core/text.h"
#include "marketdata/block/block_group.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/calendar/trading_calendar.h"
#include "marketdata/codes/configured_instruments.h"
#include "marketdata/codes/virtual_contracts.h"
#include "marketdata/history/data_agent.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/served_tables.h"
#include "marketdata/user_market/user_market_mgr.h"
#include "net/info/download_rules.h"
#include "net/info/info_client.h"
#include "net/info/info_events.h"
#include "net/info/request_queue.h"
#include "net/link/clients.h"
#include "platform/os/unasked.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "shell/quotes/subscription_planner.h"
#include "views/panes/multi_view_child.h"

namespace vexa {
namespace {

constexpr uint32_t kUpdateCheckSeconds = 60;
// All terminals learn of a change at once. They spread their requests over this long.
constexpr int kLongestCodeUpdateDelay = 300;

void AskForRestart() {
  const Gbk text = ConfigureMgr::GetInstance().GetString(
      ConfigFile::kSetting, "Message", "MKInfoChanged",
      "关键数据已更新，请关闭客户端重新运行。\r\n否则可能无法显示正确的行情数据！"_gbk);
  ShowUnasked(ReplaceAll(text, "^p", "\r\n").ToQString(), "注意", PromptIcon::kWarning);
}

void StartMarketAfresh(TMarketData& market) {
  market.ResetQuotesAndTrend();
  ForgetAnswersAbout({}, market.index());
}

// What is on its way goes by the ends of files that a new name table may delete.
void AbandonBarRequests(uint8_t market_index) {
  using enum KLineFileType;
  for (const STKPTR stock : CDataAgent::InstrumentsInUse()) {
    const IDS* name = stock.market == market_index ? GetNameRecord(stock) : nullptr;
    if (!name) continue;
    for (const KLineFileType type : {kMinute1, kMinute5, kMinute60, kDay}) {
      AbandonKLineRequests(name->code, market_index, static_cast<uint32_t>(type));
    }
  }
}

// They hold instruments by position.
void ReloadDataCenters(const TMarketData& market) {
  DataCenter::Get<BondsDataCenter>().Load();
  auto& options = DataCenter::Get<OptionsDataCenter>();
  // An index or a fund is listed in another market than its options.
  if (CalcCenter::Get<OptionsCalculator>().MarketHasOptions(market.code()) ||
      std::ranges::count(options.ListUnderlyings(), market.index(), &STKPTR::market) > 0) {
    options.Load();
  }
}

// A market's update takes several requests, and the reply to each asks for the next.
void RouteUpdateSteps(Mailbox& mailbox) {
  mailbox.On<MoreNamesWanted>([](const MoreNamesWanted& step) {
    if (NormalClient) NormalClient->RequestCodeUpdate(step.market_index, step.last_head);
  });
  mailbox.On<ExtendedNamesWanted>([](const ExtendedNamesWanted& step) {
    if (NormalClient) NormalClient->RequestNameTableEx(step.market_index);
  });
  mailbox.On<BondValuesWanted>([](const BondValuesWanted& step) {
    if (NormalClient) NormalClient->RequestBondValues(step.market_index);
  });
}

void LoadCalendars() {
  CReferMgr::GetInstance().Load();
  CWorkdayMgr::GetInstance().Load();
  DataCenter::Get<HisInfoDataCenter>().Load();
  for (const auto& market : MarketTable()) market->ComputeTradingDay();
}

// What the quotes of its old contract have made of the day gives way to what the server has.
void StartMirrorAfresh(STKPTR mirror) {
  *GetQuoteRecord(mirror) = {};
  *GetRecentTrades(mirror) = {};
  ForgetAnswersAbout(GetNameRecord(mirror)->code, mirror.market);
  CDataAgent::ReloadInstrument(mirror);
}

}  // namespace

MarketReloader::MarketReloader(FrameHooks& hooks, Mailbox& mailbox, FramePage& page,
                               SubscriptionPlanner& subscriptions)
    : hooks_(hooks), page_(page), subscriptions_(subscriptions) {
  RouteReplies(mailbox);
  RouteUpdateSteps(mailbox);
  hooks.each_second.Add(SecondStage::kLinks, [this](uint32_t second) {
    CountDownCodeUpdates();
    if (std::exchange(files_wanted_, false) && NormalClient) NormalClient->UpdateConfigFiles();
    if (std::exchange(calendars_changed_, false)) TakeNewCalendars();
    if (second % kUpdateCheckSeconds != 0) return;
    ScheduleCodeUpdates();
    if (std::exchange(market_list_wanted_, false) && NormalClient) NormalClient->CheckMarketInfo();
  });
}

void MarketReloader::RouteReplies(Mailbox& mailbox) {
  // Once, however often the server changes its mind.
  mailbox.On<MarketListChanged>([this](const MarketListChanged&) {
    if (!std::exchange(restart_advised_, true)) AskForRestart();
  });
  mailbox.On<MarketListUnanswered>(
      [this](const MarketListUnanswered&) { market_list_wanted_ = true; });
  mailbox.On<MarketTablesArrived>(
      [this](const auto& in) { OnMarketInfoChanged(in.market_index, in.tables); });
  mailbox.On<ServedFileChanged>([this](const ServedFileChanged& file) {
    calendars_changed_ |= IsCalendarFile(file.name);
    FollowMainContracts();
  });
  mailbox.On<WeightsArrived>([this](const WeightsArrived& weights) {
    page_.ForEachView([&](TMultiViewChild& view) {
      if (view.type() != ViewType::kKLine) return;
      view.Notify({.code = NoticeCode::kWeightsArrived, .stock = weights.stock});
    });
  });
  mailbox.On<DayTrendArrived>([this](const DayTrendArrived& trend) {
    page_.ForEachView([&](TMultiViewChild& view) {
      if (view.type() != ViewType::kTrend) return;
      view.Notify({.code = NoticeCode::kPastTrendArrived, .stock = trend.stock, .day = trend.day});
    });
  });
}

void MarketReloader::ResetMarket(uint8_t market_index) {
  TMarketData* market = FindMarketByIndex(market_index);
  if (!market) return;
  StartMarketAfresh(*market);
  CDataAgent::ReloadMarket(market_index);
  page_.ForEachView([=](TMultiViewChild& view) { view.OnMarketReset(market_index); });
  BuildVirtualContractMaps();
  hooks_.quotes_cleared.Run(market_index);
  files_wanted_ = true;
}

void MarketReloader::OnMarketInfoChanged(uint8_t market_index, const ServedTables& tables) {
  TMarketData* market = FindMarketByIndex(market_index);
  if (!market) return;
  if (Holds(*market, tables)) return AdoptTables(*market, tables);
  hooks_.before_blocks_rebuilt.Run(market_index);
  page_.ForEachView(&TMultiViewChild::BeforeBlocksRebuilt);
  AbandonBarRequests(market_index);
  AdoptTables(*market, tables);
  StartMarketAfresh(*market);
  CUserMarketMgr::GetInstance().ResolveAllBlockRefs(Blocks());
  if (NormalClient) NormalClient->CheckMarketInfo();
  BuildVirtualContractMaps();
  LoadLxIndexSet();
  ReloadDataCenters(*market);

  Blocks().ReloadAll();
  CDataAgent::ReloadMarket(market_index);
  page_.ForEachView([=](TMultiViewChild& view) { view.AfterBlocksRebuilt(market_index); });
  hooks_.after_blocks_rebuilt.Run(market_index);
  subscriptions_.RefreshSubscriptions(false);
}

void MarketReloader::ResumeAfterReconnect() {
  ResetAllQuotes();
  DeleteDaysOfFormerMains();
  LoadAfresh();
  hooks_.quotes_cleared.Run(kNoMarket);
  files_wanted_ = true;
}

void MarketReloader::LoadAfresh() {
  CDataAgent::ReloadMarket(kNoMarket);
  page_.ForEachView(&TMultiViewChild::ResumeAfterReconnect);
  subscriptions_.RefreshSubscriptions(false);
}

void MarketReloader::FollowMainContracts() {
  BuildVirtualContractMaps();
  const std::vector<STKPTR> changed = DeleteDaysOfFormerMains();
  std::ranges::for_each(changed, StartMirrorAfresh);
  if (!changed.empty()) subscriptions_.RefreshSubscriptions(false);
}

void MarketReloader::TakeNewCalendars() {
  LoadCalendars();
  LoadAfresh();
}

void MarketReloader::CountDownCodeUpdates() {
  for (uint8_t market_index = 0; market_index < MarketCount(); ++market_index) {
    int& countdown = code_update_countdowns_[market_index];
    if (countdown > 0 && --countdown == 0 && NormalClient) {
      NormalClient->RequestCodeUpdate(market_index);
    }
  }
}

void MarketReloader::ScheduleCodeUpdates() {
  for (const auto& market : MarketTable()) {
    if (!market->NeedNameDownload() || !WantsNewNames(*market)) continue;
    market->SetNeedNameDownload(false);
    int& countdown = code_update_countdowns_[market->index()];
    // One that is planned already brings the newest names, too.
    if (countdown == 0) {
      countdown = 1 + QRandomGenerator::global()->bounded(kLongestCodeUpdateDelay);
    }
  }
}

void ResetAllQuotes() {
  for (const auto& market : MarketTable()) market->ResetQuotes(false);
}

}  // namespace vexa
