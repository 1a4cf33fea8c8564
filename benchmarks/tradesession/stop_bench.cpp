#include "benchmarks/support/ratio.h"
#include "net/realtime/realtime_client.h"
#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "support/net/rt_frames.h"
#include "support/platform/allocations.h"
#include "support/platform/waiting.h"
#include "support/sim/test_simulator.h"
#include "support/tradesession/hand_session.h"
#include "support/tradesession/trade_rig.h"
#include "tradegw/account_folder.h"

namespace vexa {
namespace {

constexpr int kPerContract = 5;

// The quotes know each under its own code.
TestMarket MarketOf(const std::vector<BrokerInstrument>& contracts) {
  std::vector<TestInstrument> instruments;
  for (const BrokerInstrument& contract : contracts) {
    const GbkView code = contract.instrument_id;
    instruments.push_back({code, code, code});
  }
  return MakeMarket(market_code::kShfe, "SHFE", MarketKind::kDomesticFutures,
                    {MakeStockType(StockKind::kFuture, "ALL")}, std::move(instruments));
}

// At `nearest` and below.
void GiveStops(TradeAccount& account, GbkView code, double nearest) {
  std::vector<StopOrder> stops;
  for (int i = 0; i < kPerContract; ++i) {
    stops.push_back({.volume = 1,
                     .stop_price = nearest - 10 * i,
                     .float_step = 5000,
                     .take_profit_price = 9000,
                     .float_base = 5000});
  }
  SetPositionStops(account, {code}, stops);
}

void MonitorQuietQuote(benchmark::State& state, int contract_count) {
  std::vector<BrokerInstrument> contracts;
  std::vector<PostedPositionRecord> positions;
  std::vector<ConditionOrder> conditions;
  for (int i = 0; i < contract_count; ++i) {
    const Gbk code = FormatGbk("contract%03d", i);
    contracts.push_back({.instrument_id = code.view(), .volume_multiple = 10, .price_tick = 1});
    positions.push_back({.instrument_id = code.view(), .volume = kPerContract});
    for (int n = 0; n < kPerContract; ++n) {
      conditions.push_back({.instrument_id = code.view(),
                            .number = i * kPerContract + n,
                            .volume = 1,
                            .trigger_price = 6000.0 + n});
    }
  }
  const OptionStore store({MarketOf(contracts)});
  WriteBytes(AccountFolder("8801") / "condordr.dat", EncodeConditionFile(conditions));
  HandSession hand;
  hand.LogIn(contracts, positions);
  TradeSession& session = hand.session();
  for (const auto& held : positions) GiveStops(*session.account(), held.instrument_id, 4000);

  const STKPTR stock = store.Stock(contracts[contract_count / 2].instrument_id);
  StoreQuote(stock, 5000, 5000, 5001);
  const auto monitor = [&] { session.MonitorStopsAndConditions(stock); };
  if (!session.IsTradeLoggedIn()) qFatal("Nothing is armed.");
  if (CountAllocations(monitor) != 0) qFatal("A quiet quote allocates.");
  for (auto _ : state) monitor();
}

const Ratio kStopMonitor("stop-monitor", 2,
                         Timed([](benchmark::State& state) { MonitorQuietQuote(state, 200); }),
                         Timed([](benchmark::State& state) { MonitorQuietQuote(state, 1); }));

// Twenty positions at the simulated broker, over TLS. Both sides of the ratio end when the order's
// number is back, and take turns, so that the disk's moods strike them alike.
class StopRace {
 public:
  StopRace() {
    simulator_.WithBroker([this](SimBroker& broker) {
      for (const BrokerContract& contract : broker.contracts().all()) {
        if (contract.IsOption() || !contract.market || contracts_.size() == kPositions) continue;
        contracts_.push_back(contract.terms);
        broker.Hold(kTraderAccount, {.code = contract.terms.instrument_id.view(),
                                     .volume = 2 * kRaces + kPerContract,
                                     .open_price = contract.MarkPrice()});
      }
    });
    store_.Unload();
    WriteMarkets({MarketOf(contracts_)});
    store_.Reload();
    GetMarket(0)->set_status(MarketStatus::kRunning);
    GetMarket(0)->SetServerTime({2026, 10, 13, 10});
    frame_.On<QuoteNotice>(
        [this](auto& quote) { session_.MonitorStopsAndConditions(quote.stock); });
    SetFrameHandle(frame_.handle());
    std::ignore = session_.LogIn({.account = kTraderAccount, .password = kTraderPassword});
    Await([this] {
      session_.ConfirmStage();
      return session_.IsTradeLoggedIn();
    });
    for (const auto& held : contracts_) GiveStops(*session_.account(), held.instrument_id, 4000);
  }

  double Quotient() {
    std::vector<int64_t> by_stop;
    std::vector<int64_t> direct;
    const BrokerInstrument& contract = contracts_[0];
    const Path file = StopOrderFolder("8801") / "reference.bin";
    for (int race = 0; race < kRaces; ++race) {
      GiveStops(*session_.account(), contract.instrument_id, 4000);
      const Bytes quote = ItemFrame(
          Item(RtItemType::kQuote5, RtQuoteItem<5>{.market_code = market_code::kShfe,
                                                   .time = 100000,
                                                   .last = 3999,
                                                   .volume = 1000. + race,
                                                   .code = contract.instrument_id.view()}));
      by_stop.push_back(TimeOneClose([&] { quotes_.Receive(quote); }));
      direct.push_back(TimeOneClose([&] {
        std::ignore = SaveFile(file, Bytes(8 + (kPerContract - 1) * sizeof(StopOrder)));
        std::ignore = gateway_.TradeInsertOrder(
            {contract.exchange_id, contract.instrument_id, TradeDirection::kSell,
             OffsetFlag::kClose, HedgeFlag::kSpeculation, OrderPriceType::kAnyPrice, 0, 1});
      }));
    }
    return Median(by_stop) / Median(direct);
  }

 private:
  static constexpr size_t kPositions = 20;
  static constexpr int kRaces = 200;

  static void Await(const std::function<bool()>& done) {
    if (!WaitUntil(done)) qFatal("The broker does not answer.");
  }
  static double Median(std::vector<int64_t> times) {
    std::ranges::sort(times);
    return static_cast<double>(times[times.size() / 2]);
  }

  int64_t TimeOneClose(const std::function<void()>& close) {
    const TradeBook& book = session_.account()->book();
    const size_t fills_before = book.fills().size();
    const int64_t start = MicrosecondCount();
    close();
    const int64_t time = MicrosecondCount() - start;
    Await([&] { return book.fills().size() > fills_before; });
    return time;
  }

  OptionStore store_;
  TestSimulator simulator_;
  std::vector<BrokerInstrument> contracts_;
  GatewayClient gateway_;
  TradeSession session_{gateway_};
  Mailbox frame_;
  TRealDataClnt quotes_;
};

const Ratio kStopToOrder("stop-to-order", 3, [] { return StopRace().Quotient(); });

}  // namespace
}  // namespace vexa
