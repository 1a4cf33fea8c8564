/*
 * Builds the broker's contract terms from what the simulated markets list, and works out value,
 * fee, margin and premium from them. BrokerContracts walks the markets through AddListed,
 * QuotedContract describes each instrument as a future or an option, and Add files it under its
 * code. The constructor then adds two contracts without a market, one copied from a listed GC
 * contract and one made from the date. The money functions all go through ValueOf, which applies
 * the volume multiple, while prices come from the live instrument and are 0 when there is none.
 */
#include "sim/broker/contracts.h"

#include <cmath>

#include "platform/os/format.h"

namespace vexa {
namespace {

struct NamedExchange {
  uint16_t market_code;
  GbkView id;
};

// A market whose code is not in this table gets an empty id from BrokerExchangeId, and AddListed
// then skips all its instruments.
constexpr NamedExchange kExchangeIds[] = {
    {market_code::kShfe, "SHFE"}, {market_code::kIne, "INE"},     {market_code::kDce, "DCE"},
    {market_code::kCzce, "CZCE"}, {market_code::kCffex, "CFFEX"}, {market_code::kGfex, "GFEX"},
    {market_code::kShop, "SSE"},  {market_code::kSzop, "SZSE"},   {market_code::kComex, "CME"},
};

constexpr int32_t kLargestLimitOrder = 500;
constexpr int32_t kLargestMarketOrder = 200;
constexpr double kBondMarginRate = 0.02;
constexpr double kLotFee = 3;
constexpr size_t kYymmSize = 4;
constexpr std::chrono::day kFuturesExpiryDay{15};
constexpr std::chrono::days kDeliveryDays{5};
constexpr std::chrono::days kListedDays{365};

// "SR2605" gives "SR". A code that starts with a digit gives an empty view, which DescribeOption
// takes as the sign to use the family instead.
GbkView LeadingLetters(GbkView code) { return code.Left(code.bytes().find_first_of("0123456789")); }

// Zhengzhou writes the year with one digit: SR605.
Gbk ContractId(GbkView exchange_id, GbkView letters, GbkView yymm) {
  return letters + yymm.Mid(exchange_id == "CZCE" ? 1 : 0);
}

// Needs terms.exchange_id to be set already, because the form of the code depends on it. The dates
// are derived from yymm alone: "2605" expires on 20260515, opened on 20250515, and delivers from
// 20260516 to 20260520.
void DescribeFuture(BrokerInstrument& terms, GbkView letters, GbkView yymm) {
  constexpr int kCentury = 2000;
  const SimDate expiry =
      std::chrono::year(kCentury + yymm.Left(2).ToInt()) / yymm.Mid(2).ToInt() / kFuturesExpiryDay;
  terms.instrument_id = ContractId(terms.exchange_id, letters, yymm);
  terms.product_id = letters;
  terms.open_date = static_cast<int32_t>(Yyyymmdd(expiry - kListedDays));
  terms.expiry_date = static_cast<int32_t>(Yyyymmdd(expiry));
  terms.delivery_start = static_cast<int32_t>(Yyyymmdd(expiry + std::chrono::days(1)));
  terms.delivery_end = static_cast<int32_t>(Yyyymmdd(expiry + kDeliveryDays));
}

void DescribeOption(BrokerInstrument& terms, const SimListing& listing) {
  // An option on a future names that future in written_on, and its letters and month give the
  // underlying's code. Otherwise the family itself is the underlying.
  const bool on_future = !listing.written_on.empty();
  const GbkView letters = LeadingLetters(on_future ? listing.written_on : listing.code);
  terms.instrument_id = listing.code;
  terms.product_id = (letters.empty() ? listing.family.view() : letters) + "_o";
  terms.underlying_id = on_future ? ContractId(terms.exchange_id, letters,
                                               listing.written_on.view().Mid(letters.size()))
                                  : listing.family;
  terms.product_class = ProductClass::kOptions;
  terms.option_type =
      listing.option->is_call ? ContractOptionType::kCall : ContractOptionType::kPut;
  // The expiry is turned into a Beijing calendar date before the listed days are taken off, so the
  // result is a date like the other terms.
  terms.open_date =
      static_cast<int32_t>(Yyyymmdd(BeijingDate(listing.option->expiry) - kListedDays));
  terms.expiry_date = static_cast<int32_t>(listing.tagged_values.at(RtTag::kExpiryDate));
  terms.delivery_start = terms.delivery_end = terms.expiry_date;
  terms.strike_price = listing.option->strike;
  terms.underlying_multiple = 1;
}

BrokerInstrument CommonTerms(GbkView exchange_id, GbkView name, int32_t multiple, double tick) {
  return {.exchange_id = exchange_id,
          .name = name,
          .max_limit_volume = kLargestLimitOrder,
          .max_market_volume = kLargestMarketOrder,
          .volume_multiple = multiple,
          .price_tick = tick};
}

// The contract keeps plain pointers to the market and the instrument, so both must outlive it.
BrokerContract QuotedContract(SimMarket& market, SimInstrument& instrument) {
  const SimListing& listing = instrument.listing();
  const bool foreign = market.exchange().kind == MarketKind::kForeignFutures;
  BrokerInstrument terms =
      CommonTerms(BrokerExchangeId(market), listing.name, listing.trade_unit, listing.tick);
  if (listing.option) {
    DescribeOption(terms, listing);
  } else {
    // The last four bytes of a future's name must be its year and month. The letters come from the
    // code for a foreign contract, and from the extended name for a domestic one.
    DescribeFuture(terms, LeadingLetters(foreign ? listing.code : listing.extended_name),
                   listing.name.view().Mid(listing.name.size() - kYymmSize));
  }
  BrokerContract contract{.terms = terms, .market = &market, .instrument = &instrument};
  const bool bond = instrument.group().kind == StockKind::kBondFuture;
  if (bond) contract.margin_rate = kBondMarginRate;
  // Their values say little of what a lot costs to trade.
  if (bond || foreign || listing.option) contract.fee = {.rate = 0, .per_lot = kLotFee};
  if (foreign) contract.currency = kForeignCurrency;
  return contract;
}

// The quotes name a foreign contract by its month alone, and so show the nearest year's only.
BrokerContract NextYearsContract(BrokerContract contract) {
  // An expiry_date of 20260515 gives 2027. The month is what follows the letters and the two year
  // digits in the code, so "GC2605" gives "05" and the new yymm is "2705".
  const int year = contract.terms.expiry_date / 10'000 + 1;
  const GbkView month =
      contract.terms.instrument_id.view().Mid(contract.terms.product_id.size() + 2);
  const Gbk yymm = FormatGbk("%02d%s", year % 100, month);
  const GbkView name = contract.terms.name;
  contract.terms.name = name.Left(name.size() - kYymmSize) + yymm;
  // The letters are passed as a copy, since DescribeFuture writes to product_id while it still
  // reads them.
  DescribeFuture(contract.terms, Gbk(contract.terms.product_id), yymm);
  // Without these two, Quote and PriceOf would show this year's prices for next year's contract.
  // Currency, fee and margin rate stay those of the original.
  contract.market = nullptr;
  contract.instrument = nullptr;
  return contract;
}

// Wire rod, two months ahead (wr2605 in March 2026), for which no server has a quote.
BrokerContract UnquotedContract(std::chrono::year_month_day today) {
  constexpr int32_t kTonsPerLot = 10;
  // Adding months to a year and month carries into the next year, so November 2026 gives "2701".
  const auto delivery = today.year() / today.month() + std::chrono::months(2);
  const Gbk yymm = FormatGbk("%02d%02u", int{delivery.year()} % 100, unsigned{delivery.month()});
  BrokerInstrument terms = CommonTerms("SHFE", "线材"_gbk + yymm, kTonsPerLot, 1);
  DescribeFuture(terms, "wr", yymm);
  return {terms};
}

}  // namespace

const SimQuote& BrokerContract::Quote() const {
  // Static, so that the returned reference stays valid after the call.
  static const SimQuote kNoQuote;
  return market ? market->Live(*instrument).quote() : kNoQuote;
}

double BrokerContract::PriceOf(int32_t units) const {
  return instrument ? static_cast<double>(units) / instrument->divisor() : 0;
}

double BrokerContract::MarkPrice() const {
  const SimQuote& quote = Quote();
  return PriceOf(quote.last != 0 ? quote.last : quote.Reference());
}

double BrokerContract::ClosingPrice() const {
  return market ? PriceOf(market->Live(*instrument).ClosingPrice()) : 0;
}

// Two lots at 3500 with a multiple of 10 are worth 70,000.
double BrokerContract::ValueOf(double price, int32_t lots) const {
  return RoundedToCents(price * lots * terms.volume_multiple);
}

// With the default rate of 0.0001, a value of 70,000 costs 7. With 3 per lot and no rate, two lots
// cost 6 at whatever price.
double BrokerContract::FeeOf(double price, int32_t lots) const {
  return RoundedToCents(ValueOf(price, lots) * fee.rate + lots * fee.per_lot);
}

// Two lots of a future at 3500, with a multiple of 10 and a rate of 0.1, need 7,000. One sold
// option at 50 with a strike of 3500 needs (50 + 350) * 10 = 4,000. An option's buyer owes nothing
// beyond the premium.
double BrokerContract::MarginOf(PositionDirection side, double price, int32_t lots) const {
  if (!IsOption()) return ValueOf(price * margin_rate, lots);
  if (side == PositionDirection::kLong) return 0;
  return ValueOf(price + terms.strike_price * margin_rate, lots);
}

double BrokerContract::PremiumOf(TradeDirection direction, double price, int32_t lots) const {
  return IsOption() ? ValueOf(direction == TradeDirection::kBuy ? -price : price, lots) : 0;
}

// The premium is subtracted because it is negative for a buyer. With a fee of 3 and a multiple of
// 10, buying one option at 50 costs 0 + 3 + 500 = 503. Selling it with a margin of 4,000 costs
// 4,000 + 3 - 500 = 3,503.
double BrokerContract::CostToOpen(TradeDirection direction, double price, int32_t lots) const {
  return MarginOf(SideTradedBy(direction, OffsetFlag::kOpen), price, lots) + FeeOf(price, lots) -
         PremiumOf(direction, price, lots);
}

BrokerContracts::BrokerContracts(SimWorld& world) {
  AddListed(world);
  // AddListed must have run, and the world must list a GC contract, as the result is used
  // directly. The first one in listing order is taken.
  const auto gold = std::ranges::find(contracts_, "GC"_gbk, [](const BrokerContract& contract) {
    return Gbk(contract.terms.product_id.view());
  });
  Add(NextYearsContract(*gold));
  Add(UnquotedContract(BeijingDate(world.now())));
}

void BrokerContracts::AddListed(SimWorld& world) {
  for (SimMarket& market : world.markets()) {
    if (BrokerExchangeId(market).empty()) continue;
    for (SimInstrument* instrument : market.instruments()) {
      if (instrument->listing().mirrors.empty()) Add(QuotedContract(market, *instrument));
    }
  }
}

// The first contract under a code stays, so AddListed can run again and add only new codes. The
// deque matters: growing it at the end leaves earlier elements in place, and by_code_ and the
// ledger's keys point to them.
void BrokerContracts::Add(const BrokerContract& contract) {
  const Gbk code = contract.terms.instrument_id.view();
  if (!Find(code)) by_code_[code] = &contracts_.emplace_back(contract);
}

const BrokerContract* BrokerContracts::Find(GbkView code) const {
  const auto found = by_code_.find(code);
  return found == by_code_.end() ? nullptr : found->second;
}

GbkView BrokerExchangeId(const SimMarket& market) {
  for (const auto& [code, id] : kExchangeIds) {
    if (code == market.exchange().code) return id;
  }
  return {};
}

// Adding 0 turns a negative zero, which would be printed with its sign, into a plain one.
double RoundedToCents(double money) { return std::round(money * 100) / 100 + 0.0; }

// Buying to open and selling to close both concern the long side. Every offset other than kOpen
// counts as closing, kCloseToday included.
PositionDirection SideTradedBy(TradeDirection direction, OffsetFlag offset) {
  const bool is_long = (direction == TradeDirection::kBuy) == (offset == OffsetFlag::kOpen);
  return is_long ? PositionDirection::kLong : PositionDirection::kShort;
}

}  // namespace vexa
