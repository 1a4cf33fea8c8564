/*
 * Measures the way of quotes from received bytes to the store and its notices. ShuffledQuotes
 * makes the quotes, AsStream packs them into frames, and ApplyReceivedBytes feeds the whole stream
 * to a TRealDataClnt. LookUpAndCopy copies the same quotes into a hash map, as the least that such
 * work could cost.
 */
#include <random>

#include "benchmarks/support/ratio.h"
#include "net/realtime/realtime_client.h"
#include "platform/os/format.h"
#include "support/marketdata/test_store.h"
#include "support/net/rt_frames.h"
#include "support/platform/allocations.h"

namespace vexa {
namespace {

using Quote5 = RtQuoteItem<5>;

constexpr int kInstruments = 20'000;
// Every instrument is quoted once in a round, and no quote repeats the one before it.
constexpr int kRounds = 4;
// Must divide the number of quotes, because AsStream appends full frames only: 80,000 quotes make
// 1,600 frames.
constexpr size_t kItemsPerFrame = 50;

Gbk CodeOf(int index) { return FormatGbk("%06d", index); }

TestMarket BusyMarket() {
  std::vector<TestInstrument> instruments;
  for (int i = 0; i < kInstruments; ++i) instruments.push_back({CodeOf(i)});
  return MakeMarket(market_code::kShfe, "SHFE", MarketKind::kDomesticFutures,
                    {MakeStockType(StockKind::kFuture, "ALL")}, std::move(instruments));
}

// Time and volume go up with the round, so an instrument's quotes differ even when the random
// parts agree: the volumes are 1000, 1010, 1020 and 1030.
Quote5 RandomQuote(int index, int round, std::mt19937& random) {
  Quote5 quote{.market_code = market_code::kShfe,
               .time = 100000u + round,
               .high = 5010,
               .low = 4990,
               .last = static_cast<int32_t>(5000 + random() % 3),
               .volume = 1000. + 10 * round,
               .last_volume = static_cast<float>(1 + random() % 3),
               .code = CodeOf(index).view()};
  const auto lots = [&] { return static_cast<uint32_t>(1 + random() % 3); };
  for (int i = 0; i < Quote5::kLevels; ++i) {
    // Bids go down from the last price and asks go up from one above it. A last price of 5001
    // gives bids from 5001 to 4997 and asks from 5002 to 5006.
    quote.bids[i] = {quote.last - i, lots()};
    quote.asks[i] = {quote.last + 1 + i, lots()};
  }
  return quote;
}

std::vector<Quote5> ShuffledQuotes() {
  std::mt19937 random;
  std::vector<Quote5> quotes;
  for (int round = 0; round < kRounds; ++round) {
    for (int i = 0; i < kInstruments; ++i) quotes.push_back(RandomQuote(i, round, random));
    // Shuffles the newest round alone, so an instrument's quotes stay in the order of the rounds.
    std::shuffle(quotes.end() - kInstruments, quotes.end(), random);
  }
  return quotes;
}

Bytes AsStream(const std::vector<Quote5>& quotes) {
  Bytes stream;
  Bytes items;
  for (size_t i = 1; i <= quotes.size(); ++i) {
    Append(items, Item(RtItemType::kQuote5, quotes[i - 1]));
    // The exchange hands over the collected items and leaves an empty buffer for the next frame.
    if (i % kItemsPerFrame == 0) Append(stream, ItemFrame(std::exchange(items, {})));
  }
  return stream;
}

void ApplyReceivedBytes(benchmark::State& state) {
  const TestStore store({BusyMarket()});
  GetMarket(0)->set_status(MarketStatus::kRunning);
  GetMarket(0)->SetServerTime({2026, 10, 13, 10});
  Mailbox frame;
  int notices = 0;
  frame.On<QuoteNotice>([&](const QuoteNotice&) { ++notices; });
  // The mailbox must be in place before the first Receive, or its count would fall short.
  SetFrameHandle(frame.handle());

  const Bytes stream = AsStream(ShuffledQuotes());
  TRealDataClnt client;
  // A first pass outside the timing checks the work: no allocation, and 80,000 notices, one per
  // quote.
  if (CountAllocations([&] { client.Receive(stream); }) != 0) qFatal("Quotes allocate.");
  if (notices != kRounds * kInstruments) qFatal("Quotes were lost.");
  for (auto _ : state) client.Receive(stream);
}

void LookUpAndCopy(benchmark::State& state) {
  const std::vector<Quote5> quotes = ShuffledQuotes();
  std::unordered_map<std::string, Quote5> table;
  // All codes are entered beforehand, so the lookups below find their entry and the loop adds
  // none.
  for (int i = 0; i < kInstruments; ++i) table.try_emplace(CodeOf(i).bytes());
  for (auto _ : state) {
    for (const Quote5& quote : quotes) table.find(quote.code.raw)->second = quote;
    benchmark::ClobberMemory();
  }
}

const Ratio kQuoteApply("quote-apply", 4, Timed(ApplyReceivedBytes), Timed(LookUpAndCopy));

}  // namespace
}  // namespace vexa
