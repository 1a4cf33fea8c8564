// OptionsCalculator: nothing in an instrument's record says what an option is written on, so that
// is read from its names.
#include "calc/common_data_center.h"
#include "calc/options/options_calculator.h"
#include "core/settings/configure_mgr.h"
#include "core/text.h"
#include "marketdata/market/lookups.h"
#include "platform/os/ascii.h"

namespace vexa {
namespace {

using ParsedCode = std::optional<OptionCode>;

// Where a rule looks for the contract that proves it right.
struct RuleMarkets {
  std::vector<int> Codes() const {
    return ConfigureMgr::GetInstance().GetIntListCached(ConfigFile::kSetting, "OptionParseRule",
                                                        key, fallback);
  }
  bool Contains(uint16_t market_code) const { return std::ranges::count(Codes(), market_code) > 0; }
  // The markets are asked in the order of the list, and the first match wins.
  const IDS* Find(GbkView code) const {
    for (const int market : Codes()) {
      if (const IDS* record = lookup(code, FindMarketIndexByCode(market))) return record;
    }
    return nullptr;
  }
  // Takes an unsplit code as well, so callers can pass a parse result straight in.
  const IDS* FindContractOf(const ParsedCode& code) const {
    return code ? Find(code->contract) : nullptr;
  }
  // A split alone proves little, as a name may fit more than one rule by chance. It stands only if
  // its contract is found in the rule's markets.
  ParsedCode Confirm(ParsedCode code) const {
    return FindContractOf(code) ? std::move(code) : std::nullopt;
  }

  GbkView key;
  GbkView fallback;
  const IDS* (*lookup)(GbkView code, uint8_t market_index);
};

constexpr RuleMarkets kRule1{"Rule1", "", FindStockByMappedCode};
constexpr RuleMarkets kRule2{"Rule2", "2100,2101", FindStockByMappedCode};
constexpr RuleMarkets kRule3{"Rule3", "2000,2001,2200,2201", FindStockByMappedCode};
constexpr RuleMarkets kRule4{"Rule4", "2300,2301,2390", FindStockByMappedCode};
constexpr RuleMarkets kRule5{"Rule5", "1000", FindStockByCode};
constexpr RuleMarkets kRule6{"Rule6", "1001", FindStockByCode};

// No rule splits a name closer than this to either end.
constexpr size_t kShortestSide = 2;
constexpr size_t kStockCodeLength = 6;
// The sum of the columns that ParseRule6 reads: 6 + 1 + 4 + 1 + 6.
constexpr size_t kFixedNameLength = 18;

GbkView ExtName(STKPTR option) { return CommonDataCenter::GetExtName(option); }

GbkView Name(STKPTR option) {
  const IDS* record = GetNameRecord(option);
  return record ? record->name.view() : GbkView();
}

bool IsCallPutLetter(char byte) { return std::string_view("CcPp").find(byte) != GbkView::npos; }

// Reads the byte before `at`, so `at` must be at least 1 and less than the size. The loops that
// call this keep to that.
bool DigitsStartAt(GbkView text, size_t at) {
  return IsAsciiDigit(text.bytes()[at]) && !IsAsciiDigit(text.bytes()[at - 1]);
}

// Into what comes before the first such letter that stands between digits, the letter, and the
// rest.
ParsedCode SplitAtLetter(GbkView text, bool (*is_wanted)(char)) {
  const std::string_view bytes = text.bytes();
  // The bounds keep both neighbours inside the text, and adding on the left avoids the wrap that a
  // subtraction from a short size would cause. m2701C3000 splits at 5 into m2701, C and 3000.
  for (size_t at = kShortestSide; at + kShortestSide < bytes.size(); ++at) {
    if (IsAsciiDigit(bytes[at - 1]) && is_wanted(bytes[at]) && IsAsciiDigit(bytes[at + 1])) {
      return OptionCode{text.Left(at), text.Mid(at, 1), text.Mid(at + 1)};
    }
  }
  return std::nullopt;
}

// Reads names that begin with the letter and end with the contract. In C68000CU2405 the first
// digit followed by a non-digit is at 5, which gives CU2405, C and the strike 68000.
ParsedCode SplitAfterStrike(GbkView text) {
  const std::string_view bytes = text.bytes();
  if (text.empty() || !IsCallPutLetter(bytes[0])) return std::nullopt;
  for (size_t at = kShortestSide; at + kShortestSide < bytes.size(); ++at) {
    if (IsAsciiDigit(bytes[at]) && !IsAsciiDigit(bytes[at + 1])) {
      // The strike starts at 1 and its last digit is at `at`, so its length is `at` itself.
      return OptionCode{text.Mid(at + 1), ToUpper(text.Left(1)), text.Mid(1, at)};
    }
  }
  return std::nullopt;
}

// What to do with a name of more than three fields: rule 2 turns it down, rule 4 takes the first
// three.
enum class ExtraFields { kRefused, kIgnored };

ParsedCode SplitAtDashes(GbkView text, ExtraFields extra) {
  constexpr size_t kFields = 3;
  const std::vector<Gbk> fields = SplitQuoted(text, "-");
  if (fields.size() < kFields) return std::nullopt;
  if (fields.size() > kFields && extra == ExtraFields::kRefused) return std::nullopt;
  return OptionCode{fields[0], fields[1], fields[2]};
}

// What goes with one month of an index option.
struct IndexContracts {
  Gbk future;
  uint16_t index_market;
  Gbk index;
};

// Joins the month to the future's product. By the fallback, IO with 2406 gives the future IF2406
// and the index 000300 on market 1000. A setting under the product's name can put other contracts
// in their place.
std::optional<IndexContracts> ReadSpecialRule(GbkView product, GbkView month) {
  enum Field { kFutureProduct, kIndexMarket, kIndexCode, kFieldCount };
  GbkView fallback;
  if (product == "IO") fallback = "IF,1000,000300";
  if (product == "HO") fallback = "IH,1000,000016";
  const std::vector<Gbk> fields = ConfigureMgr::GetInstance().GetStringListCached(
      ConfigFile::kSetting, "SpecialOptionParseRule", product, fallback);
  if (fields.size() < kFieldCount) return std::nullopt;
  return IndexContracts{fields[kFutureProduct] + month,
                        static_cast<uint16_t>(fields[kIndexMarket].view().ToInt()),
                        fields[kIndexCode]};
}

// Nothing unless the future of that month is listed.
std::optional<IndexContracts> FindIndexContracts(const ParsedCode& code) {
  const GbkView series = code ? code->contract.view() : GbkView();
  // The first place where digits start decides, whether or not it leads to a listed future: IO2406
  // is cut into IO and 2406.
  for (size_t at = 1; at < series.size(); ++at) {
    if (!DigitsStartAt(series, at)) continue;
    auto contracts = ReadSpecialRule(series.Left(at), series.Mid(at));
    return contracts && kRule4.Find(contracts->future) ? std::move(contracts) : std::nullopt;
  }
  return std::nullopt;
}

// "50ETF购6月3100": the name keeps the strike as first listed, the extended name the present one.
ParsedCode WithPresentStrike(ParsedCode code, STKPTR option) {
  const GbkView text = ExtName(option);
  // An extended name too short to hold a strike leaves the one from the name. A longer one in
  // which no digits start makes the whole parse fail.
  if (!code || text.size() < kShortestSide) return code;
  // Walks from the end, so that the last run of digits wins: 3100 in the example, not the 6 of the
  // month. Testing single bytes works because the second byte of a GBK character is never a digit.
  for (size_t at = text.size() - 1; at > 0; --at) {
    if (!DigitsStartAt(text, at)) continue;
    code->strike = text.Mid(at);
    return code;
  }
  return std::nullopt;
}

}  // namespace

ParsedCode OptionsCalculator::ParseRule1(STKPTR option) const {
  return kRule1.Confirm(SplitAfterStrike(ExtName(option)));
}

ParsedCode OptionsCalculator::ParseRule2(STKPTR option) const {
  return kRule2.Confirm(SplitAtDashes(ExtName(option), ExtraFields::kRefused));
}

ParsedCode OptionsCalculator::ParseRule3(STKPTR option) const {
  return kRule3.Confirm(SplitAtLetter(ExtName(option), IsCallPutLetter));
}

// The proof is the future of the same month, not the contract in the code, so Confirm is not used
// here.
ParsedCode OptionsCalculator::ParseRule4(STKPTR option) const {
  ParsedCode code = SplitAtDashes(ExtName(option), ExtraFields::kIgnored);
  return FindIndexContracts(code) ? std::move(code) : std::nullopt;
}

// 510050C2306M02800 splits first into 510050, C and 2306M02800.
ParsedCode OptionsCalculator::ParseRule5(STKPTR option) const {
  ParsedCode code = kRule5.Confirm(SplitAtLetter(Name(option), IsCallPutLetter));
  if (!code) return std::nullopt;
  // The rest is split again at its own letter, into the month 2306, the adjustment M and the
  // strike 02800. Without such a letter, the month and the adjustment stay empty.
  if (const ParsedCode tail = SplitAtLetter(code->strike, IsAsciiLetter)) {
    code->month = tail->contract;
    code->adjustment = tail->letter;
    code->strike = tail->strike;
  }
  return WithPresentStrike(std::move(code), option);
}

// Looks nothing up to prove the split; ParseStockOption has found the underlying before it calls
// this.
ParsedCode OptionsCalculator::ParseRule6(STKPTR option) const {
  constexpr size_t kMonthLength = 4;
  constexpr size_t kStrikeLength = 6;
  constexpr int kLowestMonth = 1000;
  const GbkView name = Name(option);
  if (name.size() < kFixedNameLength) return std::nullopt;
  // Each TakeUpTo moves past what it returns, so the fields must be taken in the order in which
  // the name has them.
  ByteView columns(name);
  OptionCode code;
  code.contract = columns.TakeUpTo(kStockCodeLength).AsText();
  code.letter = columns.TakeUpTo(1).AsText();
  code.month = columns.TakeUpTo(kMonthLength).AsText();
  code.adjustment = columns.TakeUpTo(1).AsText();
  code.strike = columns.TakeUpTo(kStrikeLength).AsText();
  // The month column must read as a full four-digit number: 0912 is 912 and is turned down.
  if (!IsCallPutLetter(code.letter.bytes()[0]) || code.month.view().ToInt() < kLowestMonth) {
    return std::nullopt;
  }
  return WithPresentStrike(std::move(code), option);
}

// Looks the contract up again, because the parse hands back the texts and not the record that
// confirmed them.
const IDS* OptionsCalculator::FindUnderlyingByRule1(STKPTR option) const {
  return kRule1.FindContractOf(ParseRule1(option));
}

const IDS* OptionsCalculator::FindUnderlyingByRule2(STKPTR option) const {
  return kRule2.FindContractOf(ParseRule2(option));
}

const IDS* OptionsCalculator::FindUnderlyingByRule3(STKPTR option) const {
  return kRule3.FindContractOf(ParseRule3(option));
}

// The future only proves the name; the underlying is the index itself, looked up by its plain code
// in its own market.
const IDS* OptionsCalculator::FindUnderlyingByRule4(STKPTR option) const {
  const std::optional<IndexContracts> contracts = FindIndexContracts(ParseRule4(option));
  if (!contracts) return nullptr;
  return FindStockByCode(contracts->index, FindMarketIndexByCode(contracts->index_market));
}

// The two exchanges share codes, so the name's length tells which to ask first.
const IDS* OptionsCalculator::FindStockOptionUnderlying(STKPTR option) const {
  const GbkView name = Name(option);
  if (name.size() < kStockCodeLength) return nullptr;
  const RuleMarkets* attempts[] = {&kRule5, &kRule6};
  // Changes which rule is asked first, not whether it is asked. 510050C2306M02800 has 17 bytes and
  // starts with rule 5; a name of 18 starts with rule 6.
  if (name.size() >= kFixedNameLength) std::ranges::reverse(attempts);
  for (const RuleMarkets* markets : attempts) {
    const IDS* record = markets->Find(name.Left(kStockCodeLength));
    // An index can have the same six digits as a security on the other exchange, so an index is
    // passed over and the next market is asked.
    if (record && !GetMarket(record->market)->IsIndexType(record->type)) return record;
  }
  return nullptr;
}

// The market in which the underlying was found chooses the rule, not the length of the name, which
// served only to order the search.
std::optional<StockOption> OptionsCalculator::ParseStockOption(STKPTR option) const {
  const IDS* underlying = FindStockOptionUnderlying(option);
  if (!underlying) return std::nullopt;
  const bool by_rule5 = kRule5.Contains(GetMarketCode(underlying->market));
  ParsedCode code = by_rule5 ? ParseRule5(option) : ParseRule6(option);
  if (!code) return std::nullopt;
  return StockOption{underlying, std::move(*code)};
}

}  // namespace vexa
