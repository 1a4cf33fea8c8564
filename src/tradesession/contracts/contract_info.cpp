/*
 * Works out what a broker's contract is called, which product it belongs to and which instrument
 * quotes it. Names and codes are cut from their ends by bytes, since the month stands last. The
 * search for a quote has two routes, the whole id in the priority markets and the shortened code
 * in all markets; each serves as the fallback of the other, and both pass over markets that do not
 * suit the exchange.
 */
#include "tradesession/contracts/contract_info.h"

#include <algorithm>

#include <QRegularExpression>

#include "marketdata/market/lookups.h"
#include "platform/os/ascii.h"
#include "tradegw/exchanges.h"

namespace vexa {
namespace {

constexpr size_t kYearDigits = 2;
constexpr size_t kMonthDigits = 2;
constexpr size_t kShortMonthSize = 3;
constexpr GbkView kThreeMonths = "3M";

bool IsThreeMonthCode(GbkView code) { return code.size() == 5 && code.EndsWith(kThreeMonths); }

// Text shorter than the cut comes back whole, not empty.
GbkView WithoutLast(GbkView text, size_t bytes) {
  return text.size() < bytes ? text : text.Left(text.size() - bytes);
}

// How many digits the code ends in.
size_t CountLastDigits(GbkView code) {
  // "TA605" gives 3. A code of nothing but digits finds no other byte and counts in full.
  const size_t other = code.bytes().find_last_not_of("0123456789");
  return code.size() - (other == GbkView::npos ? 0 : other + 1);
}

// "沪铜" of "沪铜04" and of "沪铜2604"; "白糖" of "白糖2605", whose code is "SR605".
GbkView NameWithoutMonth(GbkView name, GbkView code) {
  if (IsThreeMonthCode(code)) return WithoutLast(name, kThreeMonths.size() + 1);
  // For the code "cu2604" this is "604". The name "沪铜2604" ends in it, which leaves "沪铜2", and the
  // digit still there goes too. "沪铜04" does not end in it and loses just two bytes. A code under
  // three bytes gives an empty text here and takes the second way.
  const GbkView short_month = code.Mid(WithoutLast(code, kShortMonthSize).size());
  const bool has_year = short_month.size() == kShortMonthSize && name.EndsWith(short_month);
  if (!has_year) return WithoutLast(name, kMonthDigits);
  const GbkView rest = WithoutLast(name, kShortMonthSize);
  return WithoutLast(rest, CountLastDigits(rest) > 0 ? 1 : 0);
}

// "豆粕期权" of "豆粕2605购3000".
Gbk NameOfOptionProduct(GbkView name) {
  // Cuts from the first digit or side mark to the end, so the month and the strike go together.
  static const QRegularExpression kMonthSideAndStrike("[0-9购沽].*");
  return Gbk(name.ToQString().remove(kMonthSideAndStrike) + "期权");
}

bool IsDomesticMarket(const TMarketData& market) {
  return market.kind() == MarketKind::kDomesticFutures ||
         market.kind() == MarketKind::kDomesticStocks;
}

// New York's silver is not Guangzhou's silicon, though both are "si". Without an exchange it may
// lie anywhere.
bool MayQuote(uint8_t market_index, GbkView exchange_id) {
  return exchange_id.empty() ||
         IsDomesticExchange(exchange_id) == IsDomesticMarket(*GetMarket(market_index));
}

const IDS* FindByWholeId(const BrokerInstrument& instrument) {
  // The order of the priority markets matters, as the first hit is taken.
  for (const uint8_t market : PriorityMarkets()) {
    if (!MayQuote(market, instrument.exchange_id)) continue;
    if (const IDS* record = FindStockByMappedCode(instrument.instrument_id, market)) return record;
  }
  return nullptr;
}

const IDS* FindByLookupCode(const BrokerInstrument& instrument) {
  const Gbk code = QuoteLookupCode(instrument.instrument_id);
  for (uint8_t market = 0; market < MarketCount(); ++market) {
    if (!MayQuote(market, instrument.exchange_id)) continue;
    if (const IDS* record = FindStockByCode(code, market)) return record;
  }
  return nullptr;
}

}  // namespace

Gbk CodeWithoutMonth(const BrokerInstrument& instrument) {
  const GbkView id = instrument.instrument_id;
  size_t tail = kYearDigits + kMonthDigits;
  if (IsThreeMonthCode(id)) tail = kThreeMonths.size();
  // Zhengzhou's TA605 must not become the bond T.
  const bool is_future = instrument.product_class != ProductClass::kOptions;
  if (is_future && CountLastDigits(id) == kShortMonthSize) tail = kShortMonthSize;
  // A code no longer than its tail is kept, or the product would be empty.
  return id.size() > tail ? WithoutLast(id, tail) : id;
}

Gbk CContractInfo::GetDisplayName() const {
  if (quote_name.empty()) return GetProductCode();
  // An option's code ends in its strike, so only the broker can say which ones belong together.
  if (is_option && !product_id.empty()) {
    return Gbk(product_id.view()) + " " + NameOfOptionProduct(quote_name);
  }
  return GetProductCode() + " " + NameWithoutMonth(quote_name, instrument_id);
}

const IDS* CContractInfo::NameRecord() const {
  const IDS* record = GetNameRecord(stock);
  // The stock may point to a place that a new name table has given to another instrument; the code
  // tells.
  return record && record->code.view() == quote_code.view() ? record : nullptr;
}

bool ContractUsesCloseToday(const CContractInfo& contract) {
  return TradeIsCloseTodayMarket(contract.exchange_id);
}

OffsetFlag OffsetFor(const CContractInfo& contract, OffsetFlag offset) {
  return offset == OffsetFlag::kCloseToday && !ContractUsesCloseToday(contract) ? OffsetFlag::kClose
                                                                                : offset;
}

Gbk QuoteLookupCode(GbkView id) {
  // What passes has a product of one to three bytes before its four digits of year and month;
  // anything else is looked up as it is.
  if (id.size() < 5 || id.size() > 7 || IsThreeMonthCode(id)) return id;
  const GbkView product = WithoutLast(id, kYearDigits + kMonthDigits);
  const GbkView month = id.Mid(id.size() - kMonthDigits);
  // The product is all but the last four bytes, so there is a byte behind it to test. "CN2604"
  // becomes "A5004", while "GC2604" becomes "GC04".
  const bool is_a50 = product == GbkView("CN") && IsAsciiDigit(id.bytes()[product.size()]);
  return (is_a50 ? GbkView("A50") : product) + month;
}

const IDS* FindQuotedInstrument(const BrokerInstrument& instrument) {
  const bool is_option = instrument.product_class == ProductClass::kOptions;
  // Options try the shortened code first, and all others the whole id, so the order decides when
  // both would find something.
  const IDS* record = is_option ? FindByLookupCode(instrument) : FindByWholeId(instrument);
  if (record) return record;
  return is_option ? FindByWholeId(instrument) : FindByLookupCode(instrument);
}

}  // namespace vexa
