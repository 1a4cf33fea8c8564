#include "calc/options/options_data_center.h"

#include <utility>

#include "marketdata/codes/code_mapping.h"
#include "marketdata/market/lookups.h"

namespace vexa {
namespace {

// In the order of OptionFigure.
constexpr double OptionsData::* kFigures[] = {&OptionsData::hist_volatility,
                                              &OptionsData::implied_volatility,
                                              &OptionsData::delta,
                                              &OptionsData::gamma,
                                              &OptionsData::rho,
                                              &OptionsData::theta,
                                              &OptionsData::vega};
static_assert(std::size(kFigures) == static_cast<size_t>(OptionFigure::kVega) + 1);

template <typename Map, typename Key>
auto* FindValue(Map& map, const Key& key) {
  const auto found = map.find(key);
  return found == map.end() ? nullptr : &found->second;
}

template <typename Map, typename Key>
auto ListMembers(const Map& sets, const Key& key) {
  using List = std::vector<typename Map::mapped_type::value_type>;
  const auto* members = FindValue(sets, key);
  return members ? List(members->begin(), members->end()) : List();
}

template <typename Map>
auto ListKeys(const Map& map) {
  std::vector<typename Map::key_type> keys;
  keys.reserve(map.size());
  for (const auto& [key, value] : map) keys.push_back(key);
  return keys;
}

}  // namespace

void OptionsDataCenter::Load() {
  Clear();
  BuildOptionTables();
  LoadOptionLists();
  CompleteOptionRecords();
  loaded_ = true;
  SetOptionFeed(this);
  SetOptionTextSource([this](STKPTR stock) {
    return IsOption(stock) ? std::optional(ListTextsOf(stock)) : std::nullopt;
  });
  // It may remember a miss for a text that is known now.
  ClearCodeCache();
}

void OptionsDataCenter::Clear() {
  if (std::exchange(loaded_, false)) {
    SetOptionFeed(nullptr);
    SetOptionTextSource({});
  }
  kind_varieties_.clear();
  underlying_of_.clear();
  options_of_underlying_.clear();
  series_by_variety_.clear();
  series_options_.clear();
  records_.clear();
  code_aliases_.clear();
  parsers_.clear();
}

void OptionsDataCenter::LoadOptionLists() {
  std::set<uint8_t> markets;
  for (const STKPTR underlying : ListUnderlyings()) markets.insert(underlying.market);
  for (const uint8_t index : markets) {
    const TMarketData& market = *GetMarket(index);
    OptionsXMLParser parser;
    if (!parser.Parse(market.DataFolder() / "option.xml")) continue;
    parsers_.emplace(market.folder(), std::move(parser));
  }
}

const OptionsData* OptionsDataCenter::GetOptionsData(STKPTR option) const {
  return FindValue(records_, option);
}

OptionsData* OptionsDataCenter::FindRecord(STKPTR option) { return FindValue(records_, option); }

const IDS* OptionsDataCenter::FindUnderlyingRecord(STKPTR option) const {
  const STKPTR* underlying = FindValue(underlying_of_, option);
  return underlying ? GetNameRecord(*underlying) : nullptr;
}

std::vector<STKPTR> OptionsDataCenter::GetOptionsOfUnderlying(STKPTR underlying) const {
  return ListMembers(options_of_underlying_, underlying);
}

std::vector<STKPTR> OptionsDataCenter::ListUnderlyings() const {
  return ListKeys(options_of_underlying_);
}

std::vector<Gbk> OptionsDataCenter::ListKindVarieties(StockKind kind) const {
  return ListMembers(kind_varieties_, kind);
}

std::vector<Gbk> OptionsDataCenter::ListVarieties() const { return ListKeys(series_by_variety_); }

std::vector<Gbk> OptionsDataCenter::ListSeriesOfVariety(GbkView variety) const {
  return ListMembers(series_by_variety_, variety);
}

Gbk OptionsDataCenter::JoinSeriesKey(GbkView variety, GbkView series) {
  return variety + "|" + series;
}

std::vector<STKPTR> OptionsDataCenter::GetSeriesOptions(GbkView series_key) const {
  return ListMembers(series_options_, series_key);
}

std::vector<STKPTR> OptionsDataCenter::GetSeriesOptions(GbkView variety, GbkView series) const {
  return GetSeriesOptions(JoinSeriesKey(variety, series));
}

const IDS* OptionsDataCenter::FindSeriesUnderlyingRecord(GbkView series_key) const {
  const std::set<STKPTR>* options = FindValue(series_options_, series_key);
  return options ? FindUnderlyingRecord(*options->begin()) : nullptr;
}

const IDS* OptionsDataCenter::FindSeriesUnderlyingRecord(GbkView variety, GbkView series) const {
  return FindSeriesUnderlyingRecord(JoinSeriesKey(variety, series));
}

Gbk OptionsDataCenter::FindSeriesKeyOf(STKPTR option) const {
  for (const auto& [key, options] : series_options_) {
    if (options.contains(option)) return key;
  }
  return {};
}

std::vector<Gbk> OptionsDataCenter::ListTextsOf(STKPTR option) const {
  return ListMembers(code_aliases_, option);
}

const OptionsXMLParser* OptionsDataCenter::GetParserOfMarket(STKPTR stock) const {
  const TMarketData* market = FindMarketByIndex(stock.market);
  return market ? FindValue(parsers_, market->folder()) : nullptr;
}

void OptionsDataCenter::SetDateField(STKPTR option, PackedDateTime expiry) {
  if (OptionsData* record = FindRecord(option)) record->SetExpiry(expiry);
}

void OptionsDataCenter::SetFigure(STKPTR option, OptionFigure figure, double value) {
  SetOptionsField(option, kFigures[static_cast<size_t>(figure)], value);
}

void OptionsDataCenter::SetExerciseStyle(STKPTR option, int32_t style) {
  SetOptionsField(option, &OptionsData::exercise_style, ExerciseStyle{style});
}

void OptionsDataCenter::SetContractUnit(STKPTR option, int32_t unit) {
  SetOptionsField(option, &OptionsData::contract_unit, unit);
}

void OptionsDataCenter::SetServerExpiry(STKPTR option, PackedDateTime date) {
  SetDateField(option, date);
  SetOptionsField(option, &OptionsData::expiry_from_server, true);
}

}  // namespace vexa
