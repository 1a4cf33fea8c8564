// CommonCalculator: each exchange's rule for a contract's last trading day.
#include "calc/common_calculator.h"
#include "marketdata/calendar/trading_calendar.h"
#include "marketdata/market/market_table.h"
#include "platform/os/ascii.h"

namespace vexa {
namespace {

// Its market, as UserMarket.xml has it.
constexpr uint16_t kGfex = 2400;

// How the day is found. Whatever the method, a result on a closed day is then moved forward to a
// trading day.
enum class Method {
  kNone,
  kFixedDay,     // Day `count` of the month, or the next trading day.
  kTradingDay,   // The month's `count`-th trading day.
  kBeforeMonth,  // The `count`-th trading day before the month begins.
  kWednesday,    // The month's `count`-th Wednesday, or the next trading day.
  kFriday,       // Likewise.
};

// The default, kNone, stands for a class of contract that the exchange has no rule for.
// CalcContractExpiry then answers with the first of the delivery month.
struct ExpiryRule {
  Method method = Method::kNone;
  int count = 0;
  // The month is this many before the delivery month.
  int months_back = 0;
};

// A null `applies` means that the exchange has no exception, so FindRule tests it before calling
// it.
struct ProductRule {
  bool (*applies)(GbkView code) = nullptr;
  ExpiryRule rule{};
};

// The entries of kExchanges name these fields in this order, and a field left out keeps its
// default.
struct ExchangeRules {
  uint16_t markets[2];
  ExpiryRule future;
  ExpiryRule option;
  ProductRule exception{};  // Among the futures.
};

bool BeginsWith(GbkView code, GbkView letters) {
  return EqualsIgnoringCase(code.Left(letters.size()), letters);
}

bool IsFuelOil(GbkView code) { return BeginsWith(code, "FU"); }
bool IsThermalCoal(GbkView code) { return BeginsWith(code, "TC"); }

// Compares the whole letter prefix, because BeginsWith with "T" would take any product that starts
// with that letter. TF2412 and t2412 match, TX2412 does not.
bool IsTreasury(GbkView code) {
  const Gbk product = ToUpper(CommonCalculator::GetLetterPrefix(code));
  return product == "TF" || product == "T" || product == "TT";
}

// FindRule takes the first entry that holds the market, so a market belongs in one entry. A third
// number is months_back: {kTradingDay, 15, 1} is the 15th trading day of the month before
// delivery.
constexpr ExchangeRules kExchanges[] = {
    {.markets = {market_code::kShfe, market_code::kShfeSecond},
     .future = {Method::kFixedDay, 15},
     .option = {Method::kBeforeMonth, 5},
     .exception = {IsFuelOil, {Method::kBeforeMonth, 1}}},
    {.markets = {market_code::kDce, market_code::kDceSecond},
     .future = {Method::kTradingDay, 10},
     .option = {Method::kTradingDay, 15, 1}},
    {.markets = {market_code::kCzce, market_code::kCzceSecond},
     .future = {Method::kTradingDay, 10},
     .option = {Method::kBeforeMonth, 1, 1},
     .exception = {IsThermalCoal, {Method::kTradingDay, 5}}},
    {.markets = {market_code::kCffex, market_code::kCffexSecond},
     .future = {Method::kFriday, 3},
     .option = {Method::kFriday, 3},
     .exception = {IsTreasury, {Method::kFriday, 2}}},
    {.markets = {kGfex},
     .future = {Method::kTradingDay, 10},
     .option = {Method::kTradingDay, 5, 1}},
    {.markets = {market_code::kShse, market_code::kSzse}, .option = {Method::kWednesday, 4}},
};

// Options are answered before the exception is looked at, so an exception touches futures only.
// The result points into the static table and is null for a market in no entry.
const ExpiryRule* FindRule(uint16_t market, GbkView code, ContractClass contract) {
  for (const ExchangeRules& exchange : kExchanges) {
    if (std::ranges::count(exchange.markets, market) == 0) continue;
    if (contract == ContractClass::kOption) return &exchange.option;
    const ProductRule& exception = exchange.exception;
    return exception.applies && exception.applies(code) ? &exception.rule : &exchange.future;
  }
  return nullptr;
}

// Its first day. The month is as written, so it may not exist.
std::optional<DateTimeFields> DeliveryMonth(GbkView code) {
  constexpr size_t kMaxPrefix = 2;
  constexpr size_t kFieldDigits = 2;
  constexpr int kCentury = 2000;
  const size_t digits = FindFirstDigit(code);
  // A code with no digit, or with more than two bytes before the first one, names no month. CU2405
  // gives 1 May 2024, and so does a bare 2405, which is how stock options pass their month.
  if (digits == code.size() || digits > kMaxPrefix) return std::nullopt;
  return DateTimeFields(kCentury + code.Mid(digits, kFieldDigits).ToInt(),
                        code.Mid(digits + kFieldDigits, kFieldDigits).ToInt(), 1);
}

// Expects the first of the delivery month, and works on its own copy: back by months_back, then by
// the method, then forward past closed days.
DateTimeFields Apply(const ExpiryRule& rule, uint8_t market_index, DateTimeFields date) {
  // The limit ends the loop even when the calendar reports no trading day at all. The date then
  // stays where the last step left it.
  const auto skip_closed_days = [&](void (DateTimeFields::*step)()) {
    for (int days = 0; days < kLongestClosure; ++days) {
      if (CWorkdayMgr::GetInstance().IsTradingDay(market_index, date)) return;
      (date.*step)();
    }
  };
  // Steps before it looks, so the starting date itself is not counted.
  const auto count_trading_days = [&](void (DateTimeFields::*step)()) {
    for (int i = 0; i < rule.count; ++i) {
      (date.*step)();
      skip_closed_days(step);
    }
  };
  // Finds the first such weekday from the 1st on, then adds whole weeks. If the 1st is a
  // Wednesday, the third Friday is 3 + 14 = 17. With a count of up to 4 the day is at most 7 + 21
  // = 28, which each month has.
  const auto find_weekday = [&](int weekday) {
    while (date.DayOfWeek() != weekday) date.NextDay();
    date.day += (rule.count - 1) * kDaysPerWeek;
  };
  // For a kCzce option on a May contract this gives 1 April, from which kBeforeMonth steps back to
  // the last trading day of March.
  for (int i = 0; i < rule.months_back; ++i) date.PrevMonth();
  switch (rule.method) {
    case Method::kNone:
      return date;
    case Method::kFixedDay:
      date.day = rule.count;
      break;
    case Method::kTradingDay:
      // Starts from the last day of the month before, so that the 1st can count as the first
      // trading day.
      date.PrevDay();
      count_trading_days(&DateTimeFields::NextDay);
      break;
    case Method::kBeforeMonth:
      count_trading_days(&DateTimeFields::PrevDay);
      break;
    case Method::kWednesday:
      find_weekday(kWednesday);
      break;
    case Method::kFriday:
      find_weekday(kFriday);
      break;
  }
  // Matters after a fixed day or a weekday; the counting methods have normally stopped on a
  // trading day already.
  skip_closed_days(&DateTimeFields::NextDay);
  return date;
}

}  // namespace

// Empty when the code has no readable month. Without a rule, or for a month that does not exist,
// such as 2413, the answer is the first of the month as written, not moved to a trading day. The
// validity check comes before Apply because stepping by days needs a real date to start from.
PackedDateTime CommonCalculator::CalcContractExpiry(uint16_t market_code, GbkView code,
                                                    ContractClass contract) {
  const std::optional<DateTimeFields> month = DeliveryMonth(code);
  if (!month) return {};
  const ExpiryRule* rule = FindRule(market_code, code, contract);
  if (!rule || rule->method == Method::kNone || !month->IsValid()) return month->ToPacked();
  return Apply(*rule, FindMarketIndexByCode(market_code), *month).ToPacked();
}

}  // namespace vexa
