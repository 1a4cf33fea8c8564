/*
 * Answers requests about whole markets: their list, their states, their names, and the figures of
 * their shares and bonds. Most answers find the market by the code in the request head, walk its
 * instruments in order, and turn each fitting one into a wire record; an unreadable head or an
 * unknown market gives the no-data reply. Stamps on the market list and the name tables let a
 * terminal that is up to date get a bare head instead of the records. The habits in the content
 * change the order or the completeness of some answers.
 */
#include "calc/bonds/bond_data.h"
#include "marketdata/market/instrument.h"
#include "net/wire/replies.h"
#include "sim/info/answers.h"

namespace vexa {
namespace {

// A longer name table takes several requests.
constexpr size_t kNamesPerReply = 1000;
// Capacities leave room for new listings, and seldom change.
constexpr size_t kCapacityStep = 256;
// Shares and profits are told in ten thousands.
constexpr double kFinanceUnit = 1e4;

// Markets and stock types differ in length but share one list, so each is brought to the same
// entry size. The size is counted from where this entry starts, not from the start of the list.
template <Record T>
void AppendEntry(Bytes& list, const T& record, size_t size) {
  const size_t start = list.size();
  Append(list, ByteView::Of(record).TakeUpTo(size));
  list.resize(start + kMarketListEntrySize);
}

StockTypeInfo Describe(const SimGroup& group, GbkView prefix) {
  StockTypeInfo type{.kind = group.kind,
                     .group_name = Gbk(group.name).view(),
                     .group_code = (Gbk(prefix) + Gbk(group.code)).view(),
                     .depth_levels = static_cast<uint8_t>(group.depth)};
  for (const SimHours session : group.sessions) {
    // The session count is also the slot being filled, so it goes up only after both times are
    // stored: two sessions fill slots 0 and 1 and leave a count of 2.
    type.opens[type.session_count] = session.open;
    type.closes[type.session_count++] = session.close;
  }
  return type;
}

void AppendMarket(Bytes& list, const SimMarket& market, const ServerHabits& habits) {
  const SimExchange& exchange = market.exchange();
  // This leaves from 257 to 512 free places. With 300 instruments, 300 / 256 gives 1, plus 2 is 3,
  // so the capacity is 768; it stays there up to 511 and becomes 1024 at 512.
  const size_t capacity = (market.instruments().size() / kCapacityStep + 2) * kCapacityStep;
  const MarketInfo info{
      .code = exchange.code,
      .kind = exchange.kind,
      .name = Gbk(exchange.name).view(),
      .folder = Gbk(exchange.code == habits.no_folder ? "" : exchange.folder).view(),
      .time_zone = static_cast<int16_t>(exchange.zone),
      .capacity = static_cast<uint16_t>(capacity),
      .type_count = static_cast<uint16_t>(exchange.groups.size()),
      .open = exchange.day.open,
      .close = exchange.day.close};
  // The market's entry ends before its types field. The types follow as entries of their own, and
  // the type count tells how many belong to this market.
  AppendEntry(list, info, offsetof(MarketInfo, types));
  for (const SimGroup& group : exchange.groups) {
    AppendEntry(list, Describe(group, habits.group_prefix), sizeof(StockTypeInfo));
  }
}

// The low 32 bits go into the first part and the next 16 into the second; the top 16 are dropped.
// So 0x0000000200000003 becomes 3 and 2.
NameTableStamp StampOf(const SimMarket& market) {
  const uint64_t bits = market.NameTableStamp();
  return {static_cast<uint32_t>(bits), static_cast<uint16_t>(bits >> 32)};
}

IDS NameRecord(const SimInstrument& instrument) {
  const SimListing& listing = instrument.listing();
  return {.type = instrument.group_index(),
          .decimals = static_cast<uint8_t>(listing.decimals),
          .code = listing.code.view(),
          .name = listing.name.view(),
          .divisor = instrument.divisor(),
          .trade_unit = listing.trade_unit,
          .volume_unit = listing.lot};
}

// Made up from the price and the turnover, with the ratios of an ordinary company.
FinanceFigures FiguresOf(const SimListing& share) {
  // The seed depends on the market and the code alone, so a share's figures do not change with the
  // time of the request. The draws are taken in sequence, so adding or moving one changes the
  // figures after it.
  SimRandom random(MixText(share.market_code, share.code.bytes()));
  // A price of 20 and a ratio of 10 give earnings of 2 per share; a return of 0.1 then makes the
  // net assets 20 per share.
  const double earnings = share.price / random.Between(6, 35);
  const double net_assets = earnings / random.Between(0.06, 0.2);
  // The day's volume is taken as 0.3 to 3 percent of the floating shares. At 1 percent, 100,000
  // lots of 100 shares mean a billion shares, told as 100,000.
  const double floating = share.daily_lots * share.lot / random.Between(0.003, 0.03) / kFinanceUnit;
  const double total = floating * random.Between(1, 1.4);
  // Liabilities are a multiple of the equity, and the total assets below are the sum of both, so
  // the balance adds up.
  const double liabilities = net_assets * total * random.Between(0.3, 2);
  return {.net_assets_per_share = static_cast<float>(net_assets),
          .earnings_per_share = static_cast<float>(earnings),
          .expected_earnings_per_share = static_cast<float>(earnings * random.Between(0.9, 1.2)),
          .net_profit = static_cast<float>(earnings * total),
          .total_shares = static_cast<float>(total),
          .float_shares = static_cast<float>(floating),
          .total_assets = static_cast<float>(net_assets * total + liabilities),
          .total_liabilities = static_cast<float>(liabilities)};
}

// The terminal only passes the figures on. Ours are a valuation, its range, and a day's move.
BondValueRecord ValuesOf(const SimListing& bond) {
  const auto value = static_cast<float>(bond.price);
  // A price of 100 with a volatility of 0.01 gives a move of 1 and a range from 99 to 101.
  const auto move = static_cast<float>(bond.price * bond.volatility);
  return {.market_code = bond.market_code,
          .code = bond.code.view(),
          .figures = {value, value - move, value + move, move}};
}

// A result that is not null also proves that the head was read, so callers may use the head once
// they have checked the market.
template <typename Head>
const SimMarket* MarketOf(InfoContent& content, const std::optional<Head>& head) {
  return head ? content.world.FindMarket(head->market_code) : nullptr;
}

}  // namespace

Reply AnswerMarketList(InfoContent& content, ByteView request) {
  Bytes list;
  const std::deque<SimMarket>& markets = content.world.markets();
  for (size_t i = 0; i < markets.size(); ++i) {
    const size_t place = content.habits.lists_markets_backwards ? markets.size() - 1 - i : i;
    AppendMarket(list, markets[place], content.habits);
  }
  // The stamp is computed from the finished list, so a change in its order, its names or a
  // capacity gives a new one. A request too short to hold a stamp equals none and gets the whole
  // list.
  const auto stamp = std::bit_cast<MarketListStamp>(MixText(0, ByteView(list).AsText().bytes()));
  if (request.Read<MarketListStamp>() == stamp) return {.preface = BytesOf(MarketListHead{stamp})};
  const MarketListHead head{stamp, static_cast<uint16_t>(content.world.markets().size())};
  return {.preface = BytesOf(head), .records = list};
}

Reply AnswerMarketStates(InfoContent& content, ByteView) {
  Reply reply;
  // The request's body plays no part. The name stamp is the one that the name table answer
  // compares and sends, so a terminal can tell from here that its names are old.
  for (const SimMarket& market : content.world.markets()) {
    reply.Add(MarketStateRecord{.market_code = market.exchange().code,
                                .status = static_cast<uint8_t>(market.Status()),
                                .date = Yyyymmdd(market.clock().date),
                                .time = market.clock().Hhmmss(),
                                .name_stamp = StampOf(market),
                                .stock_count = static_cast<uint16_t>(market.instruments().size())});
  }
  return reply;
}

// To a terminal that holds the present table, the bare head says so.
Reply AnswerNameTable(InfoContent& content, ByteView request) {
  auto head = request.Read<ReplyHeadNameTable>();
  const SimMarket* market = MarketOf(content, head);
  if (!market) return NoData();
  const std::span all(market->instruments());
  // Only a request from the start can be answered as current. A later page must bring its records
  // even when the stamp matches, or a table being fetched would stay incomplete.
  const bool current = head->first == 0 && head->stamp == StampOf(*market);
  // A start beyond the end is brought back to the end and gives an empty page.
  const auto rest = all.subspan(current ? all.size() : std::min<size_t>(head->first, all.size()));
  const bool broken = head->market_code == content.habits.broken_names;
  // A table of 2500 names goes out as 1000, 1000 and 500 for starts of 0, 1000 and 2000. The
  // broken market gives one record at start 0 and none after, while the total still tells the full
  // size.
  const auto page =
      rest.first(std::min(rest.size(), broken ? size_t{head->first == 0} : kNamesPerReply));
  head->stamp = StampOf(*market);
  head->count = static_cast<uint16_t>(page.size());
  head->total = static_cast<uint16_t>(all.size());
  Reply reply{.head = BytesOf(*head), .record_size = kNameRecordSize};
  for (const SimInstrument* instrument : page) {
    // The record is cut to the size that the reply declares, so that fragments break between
    // names.
    Append(reply.records, ByteView::Of(NameRecord(*instrument)).TakeUpTo(kNameRecordSize));
  }
  return reply;
}

Reply AnswerExtendedNames(InfoContent& content, ByteView request) {
  const auto head = request.Read<ExtendedNamesHead>();
  const SimMarket* market = MarketOf(content, head);
  if (!market) return NoData();
  Reply reply{.head = BytesOf(*head)};
  for (const SimInstrument* instrument : market->instruments()) {
    const SimListing& listing = instrument->listing();
    if (listing.extended_name.empty()) continue;
    reply.Add(ExtendedNameRecord{listing.code.view(), listing.extended_name.view()});
  }
  return reply;
}

Reply AnswerFinance(InfoContent& content, ByteView request) {
  const auto head = request.Read<FinanceHead>();
  const SimMarket* market = MarketOf(content, head);
  if (!market) return NoData();
  Reply reply{.preface = BytesOf(*head)};
  // The index is the position among all the market's instruments, not among the shares: if only
  // positions 1 and 3 hold shares, the entries carry 1 and 3.
  for (uint16_t index = 0; index < market->instruments().size(); ++index) {
    const SimInstrument& instrument = *market->instruments()[index];
    const StockKind kind = instrument.group().kind;
    if (kind != kAShareKind && kind != kBShareKind) continue;
    reply.Add(FinanceEntry{index, FiguresOf(instrument.listing())});
  }
  return reply;
}

// With no bonds, the bare head still tells the terminal to go on with its update.
Reply AnswerBondValues(InfoContent& content, ByteView request) {
  const auto head = request.Read<BondValuesHead>();
  const SimMarket* market = MarketOf(content, head);
  if (!market) return NoData();
  Reply reply{.head = BytesOf(*head)};
  for (const SimInstrument* instrument : market->instruments()) {
    if (HasBondValues(instrument->group().kind)) reply.Add(ValuesOf(instrument->listing()));
  }
  return reply;
}

}  // namespace vexa
