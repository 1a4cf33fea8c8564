// A ranking is one record of figures for each instrument asked about; the terminal does the
// sorting.
#include "net/wire/replies.h"
#include "sim/info/answers.h"

namespace vexa {
namespace {

using Stock = const SimInstrument&;

constexpr int kOrderBalanceLevels = 5;
// How far back the fast change looks.
constexpr int kFuturesFastMinutes = 1;
constexpr int kOtherFastMinutes = 5;

// The figures are written from left to right in the order of the template arguments, each in its
// own type, so the table below sets both the layout and the length of a record.
template <auto... Figures>
void Write(Bytes& out, Stock stock) {
  (AppendRecord(out, Figures(stock)), ...);
}

// The return type is that of the quote's field, so changing the field's type also changes the
// width on the wire.
template <auto Field>
auto Quoted(Stock stock) {
  return stock.quote().*Field;
}

template <SimQuote::Book SimQuote::* Side>
int32_t BestPrice(Stock stock) {
  return (stock.quote().*Side)[0].price;
}

// Adds up the first levels of one side of the book; with one level it is the volume at the best
// price.
template <SimQuote::Book SimQuote::* Side, int Levels>
double BookVolume(Stock stock) {
  double total = 0;
  for (int level = 0; level < Levels; ++level) total += (stock.quote().*Side)[level].volume;
  return total;
}

template <RtTag Tag>
double Tagged(Stock stock) {
  // An instrument without this tag gives 0, so its record keeps its length.
  const std::map<RtTag, double> values = stock.TaggedValues();
  return values.contains(Tag) ? values.at(Tag) : 0;
}

int32_t Reference(Stock stock) { return stock.quote().Reference(); }

// Instruments that settle look back one minute, the others five.
int32_t EarlierPrice(Stock stock) {
  return stock.PriceMinutesAgo(stock.Settles() ? kFuturesFastMinutes : kOtherFastMinutes);
}

using Q = SimQuote;
constexpr auto kLast = Quoted<&Q::last>;

struct Ranking {
  RankingKey key;
  void (*write_figures)(Bytes&, Stock);
};

// Where a ranking is by a derived value, the row lists what it is worked out from, not the result.
// So change and percent change send the same pair: with a last price of 1050 and a reference of
// 1000, both send 1050 and 1000.
constexpr Ranking kRankings[] = {
    {RankingKey::kPrevClose, Write<Quoted<&Q::prev_close>>},
    {RankingKey::kOpen, Write<Quoted<&Q::open>>},
    {RankingKey::kHigh, Write<Quoted<&Q::high>>},
    {RankingKey::kLow, Write<Quoted<&Q::low>>},
    {RankingKey::kLast, Write<kLast>},
    {RankingKey::kVolume, Write<Quoted<&Q::volume>>},
    {RankingKey::kAmount, Write<Quoted<&Q::amount>>},
    {RankingKey::kLastVolume, Write<Quoted<&Q::last_volume>>},
    {RankingKey::kBid, Write<BestPrice<&Q::bids>>},
    {RankingKey::kAsk, Write<BestPrice<&Q::asks>>},
    {RankingKey::kBidVolume, Write<BookVolume<&Q::bids, 1>>},
    {RankingKey::kAskVolume, Write<BookVolume<&Q::asks, 1>>},
    {RankingKey::kAverage, Write<Quoted<&Q::average>>},
    {RankingKey::kRange, Write<Quoted<&Q::high>, Quoted<&Q::low>, Reference>},
    {RankingKey::kChange, Write<kLast, Reference>},
    {RankingKey::kChangePercent, Write<kLast, Reference>},
    {RankingKey::kVolumeRatio, Write<Quoted<&Q::volume>, Quoted<&Q::volume_ratio_base>>},
    {RankingKey::kStrength, Write<kLast, Quoted<&Q::prev_close>>},
    {RankingKey::kOrderBalance,
     Write<BookVolume<&Q::bids, kOrderBalanceLevels>, BookVolume<&Q::asks, kOrderBalanceLevels>>},
    {RankingKey::kSettlement, Write<Quoted<&Q::settlement>>},
    {RankingKey::kOpenInterest, Write<Quoted<&Q::open_interest>>},
    {RankingKey::kPrevSettlement, Write<Quoted<&Q::prev_settlement>>},
    {RankingKey::kPrevOpenInterest, Write<Quoted<&Q::prev_open_interest>>},
    {RankingKey::kFastChange, Write<kLast, EarlierPrice>},
    {RankingKey::kOpenInterestChange,
     Write<Quoted<&Q::open_interest>, Quoted<&Q::prev_open_interest>>},
    {RankingKey::kHistVolatility, Write<Tagged<RtTag::kHistVolatility>>},
    {RankingKey::kImpliedVolatility, Write<Tagged<RtTag::kImpliedVolatility>>},
    {RankingKey::kMoneyness, Write<Tagged<RtTag::kDelta>>},
    {RankingKey::kEffectiveLeverage, Write<kLast, Reference, Tagged<RtTag::kDelta>>},
    {RankingKey::kActivity, Write<Tagged<RtTag::kActivity>>},
};

std::vector<WireStock> StocksOfBlock(SimWorld& world, uint16_t market_code, uint16_t stock_type) {
  std::vector<WireStock> stocks;
  const SimMarket* market = world.FindMarket(market_code);
  // An unknown market ends the loop before it starts and gives an empty list.
  for (uint16_t index = 0; market && index < market->instruments().size(); ++index) {
    if (stock_type == SortRequestHead::kAllStockTypes ||
        stock_type == market->instruments()[index]->group_index()) {
      stocks.push_back({market_code, index});
    }
  }
  return stocks;
}

// An unknown instrument gets one of zeros.
void AddRecord(Bytes& out, SimWorld& world, const Ranking& ranking, WireStock stock) {
  // The instrument comes before its figures, so a record can be matched to its instrument whatever
  // the order of the reply.
  AppendRecord(out, stock);
  SimMarket* market = world.FindMarket(stock.market_code);
  if (market && stock.index < market->instruments().size()) {
    return ranking.write_figures(out, market->Live(*market->instruments()[stock.index]));
  }
  const SimExchange& anywhere = SimExchanges().front();
  ranking.write_figures(out, SimInstrument({.group = anywhere.groups.front().code}, anywhere, 0));
}

}  // namespace

Reply AnswerRanking(InfoContent& content, ByteView request) {
  const auto head = request.Read<SortRequestHead>();
  if (!head) return NoData();
  const auto* ranking = std::ranges::find(kRankings, head->key, &Ranking::key);
  if (ranking == std::end(kRankings)) return NoData();

  // One field of the head has two senses: for a block it is the market code, otherwise it is the
  // number of instruments listed after the head.
  std::vector<WireStock> stocks =
      head->is_block ? StocksOfBlock(content.world, head->market_code_or_count, head->stock_type)
                     : request.ReadUpTo<WireStock>(head->market_code_or_count);
  // The reversal has to come before the indices are put in, or they would end up last.
  if (content.habits.ranks_backwards) std::ranges::reverse(stocks);
  if (ranking->key == RankingKey::kStrength) {
    // Strength is relative to the exchanges' indices, which come first.
    stocks.insert(stocks.begin(), {{market_code::kShse, 0}, {market_code::kSzse, 0}});
  }
  // The head repeats the key, which tells the receiver what figures the records hold.
  Reply reply{.head = BytesOf(SortReplyHead{head->key})};
  for (const WireStock stock : stocks) AddRecord(reply.records, content.world, *ranking, stock);
  return reply;
}

}  // namespace vexa
