/*
 * Takes one statement apart in a fixed order and adds it to a series that grows from call to call.
 * The base section comes first, because its date decides whether the day is new and whether it
 * lies before the range; then come the balances, and last the tables of positions, fills and
 * closes. The layout says whether the first two are labelled figures or table rows.
 */
#include "tradesession/statements/statement_parser.h"

#include "tradesession/statements/statement_layout.h"

namespace vexa {
namespace {

enum class AssetVarCodeEnum {
  kMoneyIn,
  kMoneyOut,
  kFee,
  kMargin,
  kAvailable,
  kOpeningBalance,
  kClosingBalance,
};

constexpr StatementSection::ColumnKey<AssetVarCodeEnum> kAssetColumnKeys[] = {
    {"入金-列", AssetVarCodeEnum::kMoneyIn},
    {"出金-列", AssetVarCodeEnum::kMoneyOut},
    {"手续费-列", AssetVarCodeEnum::kFee},
    {"保证金-列", AssetVarCodeEnum::kMargin},
    {"可用资金-列", AssetVarCodeEnum::kAvailable},
    {"起初结存-列", AssetVarCodeEnum::kOpeningBalance},
    {"期末结存-列", AssetVarCodeEnum::kClosingBalance},
};
constexpr int kWordsPerAssetRow = 16;

// Counting from 1.
std::optional<GbkView> WordOfRow(StatementCursor row, int number) {
  // The row is a copy, so each call counts from its first word. A number of 0, for a column that
  // the layout lacks, reads nothing; 2 reads two words and returns the second.
  std::optional<GbkView> word;
  while (number-- > 0 && (word = row.NextWord())) {
  }
  return word;
}

// A missing word leaves the field alone, so an account number or name from an earlier statement
// survives.
void ReadField(auto& field, std::optional<GbkView> word) {
  if (word) field = *word;
}

}  // namespace

void StatementParser::ParseStatement(GbkView text, const Profile& layout,
                                     StatementQueryContext& context, StatisticsSeries& series) {
  if (text.empty()) return;
  StatementParser parser(CollapseRuns('|', ' ', text), layout, context, series);
  if (!parser.ParseBaseSection() || !parser.ParseAssetSection()) return;
  // Positions are those of the latest statement, while fills, closes and fees add up over the
  // days. The 0 must be there before ParsePositionTable adds to it.
  series.positions.clear();
  series.floating_profit = 0;
  if (parser.date_.empty() || !parser.IsBeforeStart()) {
    parser.ParsePositionTable();
    parser.ParseFillsTable();
    parser.ParseCloseTable();
  }
  ++context.statement_count;
}

bool StatementParser::RecordDate(GbkView date) {
  if (std::ranges::count(series_.dates, date, &StatementDate::view) > 0) return false;
  series_.dates.emplace_back(date);
  return true;
}

bool StatementParser::ParseBaseSection() {
  const StatementSection base(layout_, "Base", text_);
  if (!base.IsKeywordForm()) return ParseBaseTable();
  ReadField(context_.account_number, base.ReadLabelValue("客户号显示", "客户号:"));
  ReadField(context_.customer_name, base.ReadLabelValue("客户名称显示", "客户名称:"));
  ReadField(date_, base.ReadLabelValue("日期显示", "日  期:"));
  // The last statement before the range stands for its first day, and gives the starting balance.
  if (IsBeforeStart()) return series_.dates.empty() && RecordDate(context_.start_date);
  return RecordDate(date_);
}

bool StatementParser::ParseBaseTable() {
  const StatementSection base(layout_, "Base", text_);
  const auto row = base.FindTable("客户基本信息显示", "客户帐单_交易编码", base.LineGap(1));
  if (!row) return false;
  ReadField(context_.account_number, WordOfRow(*row, base.Number("资产帐号-列")));
  ReadField(context_.customer_name, WordOfRow(*row, base.Number("客户姓名-列")));
  ReadField(date_, WordOfRow(*row, base.Number("时间-列")));
  return date_.empty() || RecordDate(date_);
}

void StatementParser::CloseDay(GbkView date, double balance) {
  series_.closing_balance = series_.equity_curve.emplace_back(DatedBalance{date, balance});
}

bool StatementParser::ParseAssetSection() {
  const StatementSection asset(layout_, "Asset", text_);
  if (!asset.IsKeywordForm()) return ParseAssetTable();
  const auto figure = [&](const char* key, const char* label) {
    return asset.ReadLabelValue(key, label).value_or(GbkView()).ToDouble();
  };
  const double closing = figure("当日结存显示", "当日结存:");
  // The curve starts with a balance from before the first day. With 100 brought forward and 120 at
  // the close it gets 100 and 120; a statement from before the range that closes at 100 gives 100
  // twice, the second dated on the first day.
  if (series_.equity_curve.empty()) {
    series_.equity_curve.push_back(
        {{}, IsBeforeStart() ? closing : figure("上日结存显示", "上日结存:")});
  }
  CloseDay(IsBeforeStart() ? context_.start_date.view() : date_.view(), closing);
  series_.available = figure("可用资金显示", "可用资金:");
  series_.margin = figure("保证金占用显示", "保证金占用:");
  // What was paid and earned before the range does not count in it.
  if (IsBeforeStart()) return true;

  // Withdrawals go in negated: 500 in and 200 out add 500 and -200. These two labels have no
  // fallback, so they are read only if the layout names them.
  series_.transfers.insert(
      series_.transfers.end(),
      {figure("出入金显示", "出入金:"), figure("入金显示", ""), -figure("出金显示", "")});
  series_.fees.push_back(figure("手续费显示", "手续费:"));
  series_.close_profits.push_back(figure("平仓盈亏显示", "平仓盈亏:"));
  return true;
}

bool StatementParser::ParseAssetTable() {
  const StatementSection asset(layout_, "Asset", text_);
  const auto row = asset.FindTable("客户帐单_资金清单显示", "客户帐单_资金清单", asset.LineGap(1));
  if (!row) return false;
  const auto columns = asset.Columns<AssetVarCodeEnum>(kAssetColumnKeys);
  for (const auto& [column, meaning] : columns) {
    // Columns come in ascending order, so the later ones lie beyond the row too.
    if (column > asset.WordsPerRow(kWordsPerAssetRow)) break;
    const GbkView word = WordOfRow(*row, column).value_or(GbkView());
    // Such as a line of totals, where the figures should be.
    if (column == columns.begin()->first && !IsNumberText(word)) return false;
    if (word.empty()) break;

    const double value = word.ToDouble();
    switch (meaning) {
      case AssetVarCodeEnum::kMoneyIn:
      case AssetVarCodeEnum::kMoneyOut:
        if (value <= 0) break;
        series_.transfers.push_back(meaning == AssetVarCodeEnum::kMoneyIn ? value : -value);
        break;
      case AssetVarCodeEnum::kFee:
        series_.fees.push_back(value);
        break;
      case AssetVarCodeEnum::kMargin:
        series_.margin = value;
        break;
      case AssetVarCodeEnum::kAvailable:
        series_.available = value;
        break;
      case AssetVarCodeEnum::kOpeningBalance:
        // Only an empty curve takes it, so this column must stand left of the closing balance's,
        // which adds to the curve.
        if (series_.equity_curve.empty()) series_.equity_curve.push_back({date_.view(), value});
        break;
      case AssetVarCodeEnum::kClosingBalance:
        CloseDay(date_, value);
        break;
    }
  }
  return true;
}

}  // namespace vexa
