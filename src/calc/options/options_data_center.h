// Which instruments are options, what each is written on, and the series that they form.
//
// A variety is "豆粕", "IO" or "上证50ETF", and one of its series "豆粕2701", "IO2612" or "2612".
// Lists of instruments are in handle order, and lists of texts in byte order.
#pragma once

#include <map>
#include <set>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "calc/common_data_center.h"
#include "calc/options/options_data.h"
#include "calc/options/options_xml_parser.h"
#include "net/realtime/option_feed.h"

namespace vexa {

struct OptionCode;

class OptionsDataCenter final : public CommonDataCenter, private OptionFeed {
 public:
  static constexpr DataCenterType kType = DataCenterType::kOptions;

  OptionsDataCenter() = default;
  ~OptionsDataCenter() override { Clear(); }

  // From then on it takes the real-time link's option fields, and tells the code mapping the texts
  // by which options are known.
  void Load() override;
  void Clear();

  // Null for an instrument that is no option. Valid until the centre is cleared.
  const OptionsData* GetOptionsData(STKPTR option) const;
  bool IsOption(STKPTR stock) const { return records_.contains(stock); }
  bool IsUnderlying(STKPTR stock) const { return options_of_underlying_.contains(stock); }
  const IDS* FindUnderlyingRecord(STKPTR option) const;
  std::vector<STKPTR> GetOptionsOfUnderlying(STKPTR underlying) const;
  std::vector<STKPTR> ListUnderlyings() const;

  std::vector<Gbk> ListKindVarieties(StockKind kind) const;
  std::vector<Gbk> ListVarieties() const;
  std::vector<Gbk> ListSeriesOfVariety(GbkView variety) const;

  // "IO|IO2612"
  static Gbk JoinSeriesKey(GbkView variety, GbkView series);
  std::vector<STKPTR> GetSeriesOptions(GbkView series_key) const;
  std::vector<STKPTR> GetSeriesOptions(GbkView variety, GbkView series) const;
  // That of the series' first option.
  const IDS* FindSeriesUnderlyingRecord(GbkView series_key) const;
  const IDS* FindSeriesUnderlyingRecord(GbkView variety, GbkView series) const;
  // Empty when the option is in no series.
  Gbk FindSeriesKeyOf(STKPTR option) const;

  // What an exchange or a broker may call the option.
  std::vector<Gbk> ListTextsOf(STKPTR option) const;
  // Null unless the instrument's market holds an underlying and has a well-formed list.
  const OptionsXMLParser* GetParserOfMarket(STKPTR stock) const;

  // Both ignore an instrument that is no option.
  //   SetOptionsField(option, &OptionsData::delta, 0.5);
  template <typename T>
  void SetOptionsField(STKPTR option, T OptionsData::* field, std::type_identity_t<T> value) {
    if (OptionsData* record = FindRecord(option)) record->*field = value;
  }
  void SetDateField(STKPTR option, PackedDateTime expiry);

 private:
  template <typename Value>
  using SetsByText = std::map<Gbk, std::set<Value>, std::less<>>;

  void SetFigure(STKPTR option, OptionFigure figure, double value) override;
  void SetExerciseStyle(STKPTR option, int32_t style) override;
  void SetContractUnit(STKPTR option, int32_t unit) override;
  void SetServerExpiry(STKPTR option, PackedDateTime date) override;

  OptionsData* FindRecord(STKPTR option);

  // The three steps of a load, each with its own helpers.
  void BuildOptionTables();
  void AddIfOption(const IDS& record, StockKind kind);
  void AddFutureOption(STKPTR option);
  void AddIndexOption(STKPTR option);
  void AddStockOption(STKPTR option);
  OptionsData& Register(STKPTR option, const IDS& underlying, OptionRule rule, StockKind kind);
  void AddFutureSeries();
  void AddToSeries(GbkView variety, GbkView series, STKPTR option);

  void LoadOptionLists();

  void CompleteOptionRecords();
  void CompleteFutureOption(STKPTR option, const IDS& underlying, OptionsData& record);
  void CompleteIndexOption(STKPTR option, const IDS& underlying, OptionsData& record);
  void CompleteStockOption(STKPTR option, const IDS& underlying, OptionsData& record);
  // What futures options and index options have in common.
  void TakeContractTerms(STKPTR option, const OptionCode& code, const IDS& underlying,
                         OptionsData& record);

  std::map<StockKind, std::set<Gbk>> kind_varieties_;
  std::unordered_map<STKPTR, STKPTR> underlying_of_;
  std::map<STKPTR, std::set<STKPTR>> options_of_underlying_;
  SetsByText<Gbk> series_by_variety_;
  SetsByText<STKPTR> series_options_;
  std::unordered_map<STKPTR, OptionsData> records_;
  std::unordered_map<STKPTR, std::set<Gbk>> code_aliases_;
  // By market folder.
  std::map<Gbk, OptionsXMLParser, std::less<>> parsers_;
  bool loaded_ = false;
};

}  // namespace vexa
