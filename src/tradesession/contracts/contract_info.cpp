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
constexpr GbkView kThreeMonths = "3M";

// Their futures are quoted under numbers, so a shortened code could only find a foreign namesake:
// COMEX's silver for 工业硅.
constexpr GbkView kDomesticExchanges[] = {"SHFE", "INE", "DCE", "CZCE", "CFFEX", "GFEX"};

bool IsThreeMonthCode(GbkView code) { return code.size() == 5 && code.EndsWith(kThreeMonths); }

GbkView WithoutLast(GbkView text, size_t bytes) {
  return text.size() < bytes ? text : text.Left(text.size() - bytes);
}

// "沪铜" of "沪铜04" and of "沪铜2604".
GbkView NameWithoutMonth(GbkView name, GbkView code) {
  if (IsThreeMonthCode(code)) return WithoutLast(name, kThreeMonths.size() + 1);
  const GbkView year_and_month = code.Mid(WithoutLast(code, kYearDigits + kMonthDigits).size());
  const bool has_year = !year_and_month.empty() && name.EndsWith(year_and_month);
  return WithoutLast(name, has_year ? year_and_month.size() : kMonthDigits);
}

// "豆粕期权" of "豆粕2605购3000".
Gbk NameOfOptionProduct(GbkView name) {
  static const QRegularExpression kMonthSideAndStrike("[0-9购沽].*");
  return Gbk(name.ToQString().remove(kMonthSideAndStrike) + "期权");
}

const IDS* FindByWholeId(GbkView id) {
  for (const uint8_t market : PriorityMarkets()) {
    if (const IDS* record = FindStockByMappedCode(id, market)) return record;
  }
  return nullptr;
}

}  // namespace

Gbk CContractInfo::GetProductCode() const {
  const size_t tail =
      IsThreeMonthCode(instrument_id) ? kThreeMonths.size() : kYearDigits + kMonthDigits;
  return instrument_id.size() > tail ? WithoutLast(instrument_id, tail) : instrument_id.view();
}

Gbk CContractInfo::GetDisplayName() const {
  const IDS* record = NameRecord();
  if (!record) return GetProductCode();
  // An option's code ends in its strike, so only the broker can say which ones belong together.
  if (is_option && !product_id.empty()) {
    return Gbk(product_id.view()) + " " + NameOfOptionProduct(record->name);
  }
  return GetProductCode() + " " + NameWithoutMonth(record->name, instrument_id);
}

const IDS* CContractInfo::NameRecord() const {
  const IDS* record = GetNameRecord(stock);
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
  if (id.size() < 5 || id.size() > 7 || IsThreeMonthCode(id)) return id;
  const GbkView product = WithoutLast(id, kYearDigits + kMonthDigits);
  const GbkView month = id.Mid(id.size() - kMonthDigits);
  const bool is_a50 = product == GbkView("CN") && IsAsciiDigit(id.bytes()[product.size()]);
  return (is_a50 ? GbkView("A50") : product) + month;
}

const IDS* FindQuotedInstrument(const BrokerInstrument& instrument) {
  const GbkView id = instrument.instrument_id;
  if (instrument.product_class == ProductClass::kOptions) {
    const IDS* record = FindStockRecordAnyMarket(QuoteLookupCode(id));
    return record ? record : FindByWholeId(id);
  }
  const IDS* record = FindByWholeId(id);
  if (record || std::ranges::count(kDomesticExchanges, instrument.exchange_id.view()) > 0) {
    return record;
  }
  return FindStockRecordAnyMarket(QuoteLookupCode(id));
}

}  // namespace vexa
