/*
 * Runs a trading session against a simulated broker, with a small store of quotes beside it. The
 * two are fed separately: a trade goes into the broker's book first and then into the store, after
 * which the session checks its stops and conditions for that contract. What the session sends is
 * carried to the broker at once, but the answers wait until the model settles. The constructor
 * sets the time and the trading days before it starts the first session, and a restart replaces
 * only the session.
 */
#include "support/tradesession/trade_rig.h"

#include <cmath>

#include "core/process_values.h"
#include "marketdata/market/live_quotes.h"
#include "platform/os/format.h"
#include "support/sim/test_simulator.h"

namespace vexa {
namespace {

constexpr uint16_t kComexCode = 5100;

}  // namespace

std::vector<TestMarket> TradeMarkets() {
  const StockTypeInfo futures = MakeStockType(StockKind::kFuture, "FUTURE");
  const StockTypeInfo night_futures =
      MakeStockType(StockKind::kFuture, "FUTURE", {{2100, 2500}, {3300, 3900}});
  const StockTypeInfo options = MakeStockType(StockKind::kFutureOption, "OPTION");
  constexpr MarketKind kDomestic = MarketKind::kDomesticFutures;
  // The order must stay that of the TradeMarket enum, because ReplaceTradeNames uses one number
  // both as an index into this list and as the market's number in the store.
  return {
      MakeMarket(market_code::kShfe, "SHFE", kDomestic, {night_futures},
                 {{"010104", "沪铜04", "cu2604"}, {"011105", "螺纹05", "rb2605"}}),
      MakeMarket(market_code::kCffex, "CFFEX", kDomestic, {futures},
                 {{"040103", "沪深03", "IF2603", 0, 1}}),
      MakeMarket(market_code::kDce, "DCE", kDomestic, {futures, options},
                 {{"020305", "豆粕05", "m2605"}, {"m-call", "豆粕购3000", "m2605-C-3000", 1, 1}}),
      MakeMarket(kComexCode, "COMEX", MarketKind::kForeignFutures, {futures},
                 {{"GC04", "美黄金04", "", 0, 1}, {"SI05", "美白银05", "", 0, 3}}),
      MakeMarket(market_code::kCzce, "CZCE", kDomestic, {futures}, {{"030305", "PTA05", "TA2605"}}),
      MakeMarket(market_code::kGfex, "GFEX", kDomestic, {futures},
                 {{"060105", "工业硅05", "si2605"}}),
  };
}

void ReplaceTradeNames(uint8_t market, int strangers, bool with_own) {
  std::vector<TestInstrument> instruments;
  // Strangers come first and so shift the market's own instruments: with two of them, the codes
  // 999900 and 999901 take places 0 and 1, and the first own one moves from 0 to 2.
  for (int i = 0; i < strangers; ++i) instruments.push_back({FormatGbk("9999%02i", i), "其他"});
  if (with_own) std::ranges::copy(TradeMarkets()[market].instruments, back_inserter(instruments));
  std::vector<IDS> names;
  std::ranges::transform(instruments, back_inserter(names), MakeNameRecord);
  GetMarket(market)->ReplaceNames(names);
  for (const TestInstrument& one : instruments)
    GetMarket(market)->SetExtName(one.code, one.ext_name);
  GetMarket(market)->ResetQuotes(false);
}

void StoreQuote(STKPTR stock, double last, double bid, double ask, int lots) {
  // Prices are kept as integers, scaled by the instrument's divisor. Rounding matters because a
  // product can fall just short: 0.29 * 100 is slightly below 29 in a double, and a plain cast
  // would store 28.
  const auto stored = [divisor = GetNameRecord(stock)->divisor](double price) {
    return static_cast<int32_t>(std::lround(price * divisor));
  };
  QuoteRecord& quote = *GetQuoteRecord(stock);
  RecentTrades& recent = *GetRecentTrades(stock);
  // Moves everything one place on, so that index 0 is the newest and the oldest drops out.
  const auto push = [](auto& series, auto newest) {
    std::shift_right(std::begin(series), std::end(series), 1);
    series[0] = newest;
  };
  const bool trades = lots > 0 || stored(last) != quote.last;
  // The history takes the values of the quote before this one, so it has to be filled before they
  // are overwritten below. A new last price with no lots also gets here, though the volume then
  // stays as it was.
  if (trades) {
    push(recent.last, quote.last);
    push(recent.bid, quote.bids[0].price);
    push(recent.ask, quote.asks[0].price);
    push(recent.volume, static_cast<uint32_t>(quote.volume));
  }
  quote.last = stored(last);
  quote.volume += lots;
  // The comparison fills the second field: 1 if there is a price, 0 if there is none.
  quote.bids[0] = {stored(bid), bid > 0};
  quote.asks[0] = {stored(ask), ask > 0};
  const DateTimeFields& day = GetMarket(stock.market)->trading_day();
  const DateTimeFields& clock = GetMarket(stock.market)->clock();
  quote.time = {day.month, day.day, clock.hour, clock.minute, clock.second};
  if (trades) quote.traded_at = quote.time;
  MarkQuoteLive(stock);
}

// For rb2605 with its tick of 1, a price of 3200 gives an ask of 3201. Trade passes the answer on
// to Quote, so that the store shows the same best ask as the broker's book.
double TradeWithDeepBook(SimBroker& broker, const Gbk& code, double price) {
  constexpr uint32_t kDeepBook = 1000;
  const double ask = price + broker.Contract(code).terms.price_tick;
  broker.TradeAt(code, price, kDeepBook);
  broker.SetBook(code, {{price, kDeepBook}}, {{ask, kDeepBook}});
  return ask;
}

std::vector<OrderRequest> InsertsAt(SimBroker& broker) {
  std::vector<OrderRequest> orders;
  for (const auto& request : broker.Requests<gateway::InsertOrder>()) {
    orders.push_back(request.order);
  }
  return orders;
}

TradeRig::TradeRig(TempHome::Content content, uint64_t seed)
    : clock_(TestStartTime()), store_(TradeMarkets(), content), model_(clock_, seed) {
  // The quotes are of the broker's day.
  SetSystemNow({2026, 3, 11, 1, 35});
  // StoreQuote stamps each quote with its market's trading day and clock, so both are set before
  // any quote is written.
  for (uint8_t market = 0; market < MarketCount(); ++market) {
    GetMarket(market)->InitClock();
    std::ignore = GetMarket(market)->ComputeTradingDay();
  }
  Restart();
}

testing::AssertionResult TradeRig::LogIn(TradeStage until, const Gbk& account) {
  if (const auto failure = session_->LogIn({.account = account, .password = kTraderPassword})) {
    return testing::AssertionFailure() << failure->toStdString();
  }
  // Each pass settles first, since only the replies can bring the next stage, and then confirms a
  // stage that waits for the user. Any other stage short of the goal ends the loop, such as that
  // of a login which was refused.
  for (Settle(); session_->stage() < until && WaitsForUser(session_->stage()); Settle()) {
    session_->ConfirmStage();
  }
  // Stages compare by their order. A login that should stop at kReview thus also succeeds if there
  // is nothing to review and it has gone on to kTrading.
  if (session_->stage() >= until) return testing::AssertionSuccess();
  return testing::AssertionFailure() << "stage " << CodeOf(session_->stage()) << ": "
                                     << events_.failure.value_or("").toStdString();
}

// The old session is destroyed before the new one is built, so references taken from session(),
// account() or book() are dead afterwards. The new one has neither observer nor quote link until
// they are set here. The recorder keeps what it had.
void TradeRig::Restart() {
  session_.emplace(model_.gateway());
  session_->AddObserver(events_);
  session_->SetQuoteLink(true);
}

// Goes second by second, so that the timer tasks run once for each: a count of 3 runs them three
// times. The second Settle brings the answers to what they sent before the next second starts.
void TradeRig::PassSeconds(int count) {
  for (int second = 0; second < count; ++second) {
    model_.Advance(std::chrono::seconds(1));
    session_->RunTradeTimerTasks();
    Settle();
  }
}

void TradeRig::Trade(const Gbk& code, double price) {
  // The argument is evaluated before Quote runs, so the broker's deep book already stands when the
  // session reacts to the price with an order.
  Quote(code, price, price, TradeWithDeepBook(broker(), code, price));
  Settle();
}

void TradeRig::Quote(const Gbk& code, double last) {
  Quote(code, last, last, last + broker().Contract(code).terms.price_tick);
}

void TradeRig::Quote(const Gbk& code, double last, double bid, double ask, int lots) {
  StoreQuote(StockOf(code), last, bid, ask, lots);
  session_->MonitorStopsAndConditions(StockOf(code));
  model_.Carry();
}

int TradeRig::Order(const Gbk& code, TradeDirection direction, OffsetFlag offset, int volume,
                    double price) {
  // Read before sending, as this is the number that the next order will get. If it was 7 and is 8
  // after settling, the order reached the broker as 7. If it has not risen, the answer is 0, even
  // though SendOrder succeeded.
  const int number = broker().next_order_number();
  const bool sent = account().orders().SendOrder(
      {code.view(), direction, offset, HedgeFlag::kSpeculation,
       price > 0 ? OrderPrice::Limit(price) : OrderPrice::Market(), volume});
  Settle();
  return sent && broker().next_order_number() > number ? number : 0;
}

const InvestorPosition_Lite* TradeRig::Position(const Gbk& code, PositionDirection side) {
  return book().FindPosition({code.view(), side});
}

int TradeRig::Held(const Gbk& code, PositionDirection side) {
  return Position(code, side) ? Position(code, side)->volume : 0;
}

void TradeRig::SetStops(const Gbk& code, PositionDirection side, std::vector<StopOrder> entries) {
  SetPositionStops(account(), {code.view(), side}, std::move(entries));
}

STKPTR TradeRig::StockOf(const Gbk& code) {
  // A further foreign contract has to be added here, or it would be looked up under SHFE, as the
  // domestic ones of every exchange are.
  const bool foreign = code == "GC2604" || code == "SI2605";
  const GbkView exchange = foreign ? GbkView("CME") : GbkView("SHFE");
  return STKPTR::FromNameRecord(
      FindQuotedInstrument({.exchange_id = exchange, .instrument_id = code.view()}));
}

}  // namespace vexa
