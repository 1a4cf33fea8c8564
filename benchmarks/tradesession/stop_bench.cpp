/*
 * Times how a trade session turns price quotes into stop orders, as three ratios. The first weighs
 * one quiet quote among 200 armed contracts against one contract. The other two run against a
 * simulated broker: StopRace logs in, arms stops, then feeds quote frames to the quote client,
 * whose notices reach the stop monitor through a mailbox and leave as orders through the gateway
 * client. One race compares a touched stop with an order sent directly; the other compares twenty
 * touched stops with one, over a link that delays what is sent.
 */
#include <condition_variable>
#include <deque>
#include <thread>

#include "benchmarks/support/busy_wait.h"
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

// Also the volume of each position in the quiet benchmark, so that every stop of one lot is
// covered.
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
  // With 4000 as `nearest` the stops lie at 4000, 3990, 3980, 3970 and 3960, so a price of 3999
  // reaches the first alone. The take-profit price of 9000 is above every quote used here.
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

// Arms every contract but monitors the quote of a single one, so any growth with `contract_count`
// is the cost of the contracts that did not move. The quote of 5000 stays quiet because it lies
// between the stops, at 4000 and below, and the condition prices, 6000 to 6004.
void MonitorQuietQuote(benchmark::State& state, int contract_count) {
  std::vector<BrokerInstrument> contracts;
  std::vector<PostedPositionRecord> positions;
  std::vector<ConditionOrder> conditions;
  for (int i = 0; i < contract_count; ++i) {
    const Gbk code = FormatGbk("contract%03d", i);
    contracts.push_back({.instrument_id = code.view(), .volume_multiple = 10, .price_tick = 1});
    positions.push_back({.instrument_id = code.view(), .volume = kPerContract});
    for (int n = 0; n < kPerContract; ++n) {
      // Numbers must not repeat across contracts: the fourth condition of the third contract gets
      // 2 * 5 + 3 = 13.
      conditions.push_back({.instrument_id = code.view(),
                            .number = i * kPerContract + n,
                            .volume = 1,
                            .trigger_price = 6000.0 + n});
    }
  }
  const OptionStore store({MarketOf(contracts)});
  // Must be written before the login, since nothing later in this function hands the conditions to
  // the session.
  WriteBytes(AccountFolder("8801") / "condordr.dat", EncodeConditionFile(conditions));
  HandSession hand;
  hand.LogIn(contracts, positions);
  TradeSession& session = hand.session();
  for (const auto& held : positions) GiveStops(*session.account(), held.instrument_id, 4000);

  // The middle contract, number 100 of 200, and number 0 when there is just one.
  const STKPTR stock = store.Stock(contracts[contract_count / 2].instrument_id);
  StoreQuote(stock, 5000, 5000, 5001);
  session.RunTradeTimerTasks();  // The second after which all new stops have been tested.
  const auto monitor = [&] { session.MonitorStopsAndConditions(stock); };
  // Without a login the loop would time a monitor with nothing to watch, so the run ends here
  // instead of giving a flattering figure.
  if (!session.IsTradeLoggedIn()) qFatal("Nothing is armed.");
  if (CountAllocations(monitor) != 0) qFatal("A quiet quote allocates.");
  for (auto _ : state) monitor();
}

const Ratio kStopMonitor("stop-monitor", 2,
                         Timed([](benchmark::State& state) { MonitorQuietQuote(state, 200); }),
                         Timed([](benchmark::State& state) { MonitorQuietQuote(state, 1); }));

// A long way to the broker: whatever is sent arrives 50 ms later.
class LongLink : public GatewayLink {
 public:
  // Takes over the real link, which does the sending once a parcel is due.
  explicit LongLink(std::unique_ptr<GatewayLink> link) : link_(std::move(link)) {}

  void Open() override { link_->Open(); }
  // Returns at once, so the sender never waits out the delay itself. The bytes are copied because
  // the view may no longer be valid when the carrier thread sends them.
  void Send(ByteView bytes) override {
    const std::scoped_lock lock(mutex_);
    on_the_way_.push_back({std::chrono::steady_clock::now() + kWay, bytes.ToBytes()});
    departed_.notify_one();
  }
  void Close() override { link_->Close(); }

 private:
  struct Parcel {
    std::chrono::steady_clock::time_point due;
    Bytes bytes;
  };
  // The same for every parcel, so due times never decrease along the queue and the front one is
  // always next.
  static constexpr std::chrono::milliseconds kWay{50};

  // Runs on the carrier thread. After a stop request the wait still returns true while parcels are
  // queued, so those are delivered before the thread ends; it returns false only once the queue is
  // empty.
  void Carry(const std::stop_token& stop) {
    std::unique_lock lock(mutex_);
    while (departed_.wait(lock, stop, [this] { return !on_the_way_.empty(); })) {
      const Parcel next = std::move(on_the_way_.front());
      on_the_way_.pop_front();
      // Unlocked while sleeping and sending, so that more parcels can be queued meanwhile. Parcels
      // sent at 0, 1 and 2 ms therefore arrive at about 50, 51 and 52 ms, not one delay after
      // another.
      lock.unlock();
      std::this_thread::sleep_until(next.due);
      link_->Send(next.bytes);
      lock.lock();
    }
  }

  std::unique_ptr<GatewayLink> link_;
  std::mutex mutex_;
  std::condition_variable_any departed_;
  std::deque<Parcel> on_the_way_;
  // Must stay the last member: the thread starts when everything it uses exists, and is stopped
  // and joined before any of that is destroyed.
  std::jthread carrier_{[this](const std::stop_token& stop) { Carry(stop); }};
};

// Has the shape of a GatewayLinkMaker, so StopRace can take it in place of the plain TLS maker.
std::unique_ptr<GatewayLink> MakeLongLink(const TradeServerGroup& servers,
                                          GatewayLinkListener& listener) {
  return std::make_unique<LongLink>(MakeTlsGatewayLink(servers, listener));
}

// Sorts its own copy. An even count gives the upper of the two middle values, index 100 of 200; an
// empty list is not allowed.
double MedianOf(std::vector<int64_t> times) {
  std::ranges::sort(times);
  return static_cast<double>(times[times.size() / 2]);
}

// Twenty positions at the simulated broker, over TLS. The two sides of each ratio take turns, so
// that the disk's moods strike them alike.
class StopRace {
 public:
  explicit StopRace(GatewayLinkMaker make_link = MakeTlsGatewayLink)
      : gateway_(std::move(make_link)) {
    // Collects the first twenty futures that have a market. Each is held with 2 * 200 + 5 = 405
    // lots: a race closes one lot by stop and one directly, so 400 go in all races and five remain
    // to cover the five stops.
    simulator_.WithBroker([this](SimBroker& broker) {
      for (const BrokerContract& contract : broker.contracts().all()) {
        if (contract.IsOption() || !contract.market || contracts_.size() == kPositions) continue;
        contracts_.push_back(contract.terms);
        broker.Hold(kTraderAccount, {.code = contract.terms.instrument_id.view(),
                                     .volume = 2 * kRaces + kPerContract,
                                     .open_price = contract.MarkPrice()});
      }
    });
    // The store is reloaded with a market made of the broker's own contracts, so that quotes for
    // them find a stock.
    store_.Unload();
    WriteMarkets({MarketOf(contracts_)});
    store_.Reload();
    GetMarket(0)->set_status(MarketStatus::kRunning);
    GetMarket(0)->SetServerTime({2026, 10, 13, 10});
    // The way from a received quote to the stops. It has to be in place before the first quote
    // frame is received.
    frame_.On<QuoteNotice>(
        [this](auto& quote) { session_.MonitorStopsAndConditions(quote.stock); });
    SetFrameHandle(frame_.handle());
    std::ignore = session_.LogIn({.account = kTraderAccount, .password = kTraderPassword});
    // The login's own result is ignored because this wait decides: the stage is confirmed at every
    // poll until the session counts as logged in. The stops follow only then, as they need the
    // session's account.
    Await([this] {
      session_.ConfirmStage();
      return session_.IsTradeLoggedIn();
    });
    for (const auto& held : contracts_) GiveStops(*session_.account(), held.instrument_id, 4000);
  }

  // Both sides end when the order is in the book.
  double OfOneStopToADirectOrder() {
    std::vector<int64_t> by_stop;
    std::vector<int64_t> direct;
    const BrokerInstrument& contract = contracts_[0];
    const Path file = StopOrderFolder("8801") / "reference.bin";
    // Every race closes one lot by a touched stop and then one by a direct order.
    for (int race = 0; race < kRaces; ++race) {
      // Sets all five stops afresh, because the quote of the race before reached the one at 4000.
      GiveStops(*session_.account(), contract.instrument_id, 4000);
      // Built outside the timed part, which then starts with the receipt of the frame.
      const Bytes quote = ItemFrame(TouchingQuote(contract));
      by_stop.push_back(TimeOneClose([&] {
        const size_t orders_before = book().orders().size();
        quotes_.Receive(quote);
        WaitBusily([&] { return book().orders().size() > orders_before; }, kNoOrder);
      }));
      direct.push_back(TimeOneClose([&] {
        // Gives the direct side a file write too: 8 bytes and four StopOrders, as many as are left
        // when one of five has gone.
        std::ignore = SaveFile(file, Bytes(8 + (kPerContract - 1) * sizeof(StopOrder)));
        const size_t orders_before = book().orders().size();
        gateway_.TradeSendOrder({contract.exchange_id, contract.instrument_id,
                                 TradeDirection::kSell, OffsetFlag::kClose, HedgeFlag::kSpeculation,
                                 OrderPriceType::kAnyPrice, 0, 1});
        WaitBusily([&] { return book().orders().size() > orders_before; }, kNoOrder);
      }));
    }
    return MedianOf(by_stop) / MedianOf(direct);
  }

  // Both sides end when the last order is at the broker.
  double OfAllStopsToOne() {
    constexpr int kRounds = 15;
    std::vector<int64_t> all;
    std::vector<int64_t> one;
    for (int round = 0; round < kRounds; ++round) {
      // If every order waited for the one before to cross the link, twenty would take about twenty
      // delays of 50 ms; sent together they share one, and the ratio stays near 1.
      all.push_back(TimeArrivals(contracts_));
      one.push_back(TimeArrivals(std::span(contracts_).first(1)));
    }
    return MedianOf(all) / MedianOf(one);
  }

 private:
  static constexpr size_t kPositions = 20;
  static constexpr int kRaces = 200;
  static constexpr char kNoOrder[] = "A stop led to no order.";

  const TradeBook& book() { return session_.account()->book(); }

  // The last price of 3999 is one below the nearest stop. The volume rises with every quote made,
  // so no two are alike.
  Bytes TouchingQuote(const BrokerInstrument& contract) {
    return Item(RtItemType::kQuote5, RtQuoteItem<5>{.market_code = market_code::kShfe,
                                                    .time = 100000,
                                                    .last = 3999,
                                                    .volume = volume_++,
                                                    .code = contract.instrument_id.view(),
                                                    .bids = {{3999, 100}},
                                                    .asks = {{4000, 100}}});
  }

  // Times from the receipt of one frame, holding a quote for each contract, until the broker has
  // that many more orders.
  int64_t TimeArrivals(std::span<const BrokerInstrument> contracts) {
    const auto arrived = [this] { return simulator_.WithBroker(InsertsAt).size(); };
    // Both targets are taken before any quote goes out, or an early order would already be counted
    // in them.
    const size_t arrivals = arrived() + contracts.size();
    const size_t fills = book().fills().size() + contracts.size();
    Bytes quotes;
    for (const BrokerInstrument& contract : contracts) {
      GiveStops(*session_.account(), contract.instrument_id, 4000);
      Append(quotes, TouchingQuote(contract));
    }
    const Bytes frame = ItemFrame(quotes);
    const int64_t start = MicrosecondCount();
    quotes_.Receive(frame);
    WaitBusily([&] { return arrived() >= arrivals; }, kNoOrder);
    const int64_t time = MicrosecondCount() - start;
    // Waits outside the measured time for the fills, so that nothing of this round is still under
    // way in the next.
    Await([&] { return book().fills().size() >= fills; });
    return time;
  }

  static void Await(const std::function<bool()>& done) {
    if (!WaitUntil(done)) qFatal("The broker does not answer.");
  }

  // Times `close` alone, then waits for its fill, so that the next close starts with this one
  // settled.
  int64_t TimeOneClose(const std::function<void()>& close) {
    const size_t fills_before = book().fills().size();
    const int64_t start = MicrosecondCount();
    close();
    const int64_t time = MicrosecondCount() - start;
    Await([&] { return book().fills().size() > fills_before; });
    return time;
  }

  OptionStore store_;
  TestSimulator simulator_;
  std::vector<BrokerInstrument> contracts_;
  GatewayClient gateway_;
  // Built on the gateway client, so it must be declared after it.
  TradeSession session_{gateway_};
  Mailbox frame_;
  TRealDataClnt quotes_;
  double volume_ = 1000;
};

const Ratio kStopToOrder("stop-to-order", 3, [] { return StopRace().OfOneStopToADirectOrder(); });
const Ratio kStopsAtOnce("stops-at-once", 2,
                         [] { return StopRace(MakeLongLink).OfAllStopsToOne(); });

}  // namespace
}  // namespace vexa
