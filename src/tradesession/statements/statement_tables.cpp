// A statement's tables of positions, fills and closes. A row is so many words, whatever the lines.
#include <array>

#include "tradegw/codes.h"
#include "tradesession/statements/statement_layout.h"
#include "tradesession/statements/statement_parser.h"

namespace vexa {
namespace {

// CodeOf turns these into indexes of DetailRow's words, so kCount must stay last.
enum class MemberVarCodeEnum {
  kDate,
  kExchange,
  kContract,
  kContractName,
  kProduct,
  kDeliveryMonth,
  kHedge,
  kLongVolume,
  kLongAverage,
  kShortVolume,
  kShortAverage,
  kSettlement,
  kFloatingProfit,
  kMarkToMarketProfit,
  kMargin,
  kCloseNumber,
  kFillDate,
  kOpenDate,
  kSide,
  kVolume,
  kOpenPrice,
  kPrice,
  kCloseProfit,
  kPreviousSettlement,
  kFillCloseProfit,
  kTurnover,
  kOffset,
  kFee,
  kCount,
};
using Member = MemberVarCodeEnum;
using MemberKey = StatementSection::ColumnKey<Member>;

// A layout gives the contract either whole or as product and delivery month; DetailRow makes one
// contract of both forms.
constexpr MemberKey kPositionColumnKeys[] = {
    {"交易所-列", Member::kExchange},
    {"日期-列", Member::kDate},
    {"品种-列", Member::kProduct},
    {"交割期-列", Member::kDeliveryMonth},
    {"合约代码-列", Member::kContract},
    {"合约名称-列", Member::kContractName},
    {"买持-列", Member::kLongVolume},
    {"买均价-列", Member::kLongAverage},
    {"卖持-列", Member::kShortVolume},
    {"卖均价-列", Member::kShortAverage},
    {"今结算-列", Member::kSettlement},
    {"浮动盈亏-列", Member::kFloatingProfit},
    {"持仓盯市盈亏-列", Member::kMarkToMarketProfit},
    {"保证金占用-列", Member::kMargin},
    {"投保-列", Member::kHedge},
};
// Each table reads its own section, so a key may mean something else here than in the closes: the
// close profit goes to kFillCloseProfit here and to kCloseProfit there.
constexpr MemberKey kFillColumnKeys[] = {
    {"成交日期-列", Member::kFillDate},
    {"交易所-列", Member::kExchange},
    {"品种-列", Member::kProduct},
    {"交割期-列", Member::kDeliveryMonth},
    {"合约-列", Member::kContract},
    {"买卖-列", Member::kSide},
    {"成交价-列", Member::kPrice},
    {"手数-列", Member::kVolume},
    {"开平-列", Member::kOffset},
    {"成交额-列", Member::kTurnover},
    {"手续费-列", Member::kFee},
    {"投保-列", Member::kHedge},
    {"平仓盈亏-列", Member::kFillCloseProfit},
};
constexpr MemberKey kCloseColumnKeys[] = {
    {"成交日期-列", Member::kFillDate},
    {"交易所-列", Member::kExchange},
    {"品种-列", Member::kProduct},
    {"交割期-列", Member::kDeliveryMonth},
    {"合约-列", Member::kContract},
    {"平仓编号-列", Member::kCloseNumber},
    {"买卖-列", Member::kSide},
    {"成交价-列", Member::kPrice},
    {"开仓日期-列", Member::kOpenDate},
    {"开仓价-列", Member::kOpenPrice},
    {"手数-列", Member::kVolume},
    {"昨结算-列", Member::kPreviousSettlement},
    {"平仓盈亏-列", Member::kCloseProfit},
};

// These stand in where the layout gives no gap or no Column Limit.
constexpr int kDetailLineGap = 4;
constexpr int kWordsPerPositionRow = 13;
constexpr int kWordsPerFillRow = 12;

// One table row, with its words filed by meaning. The words are views into the parser's text, so a
// row must not outlive it; the contract is a string of its own, because the joined form need not
// stand anywhere in the statement.
class DetailRow {
 public:
  // Empty for a member that the layout has no column for.
  GbkView operator[](Member member) const { return words_[CodeOf(member)]; }
  GbkView contract() const { return contract_; }

  // Product and month may come in either order: rb and 2410 make rb2410 as soon as the second of
  // them arrives.
  void Store(Member member, GbkView word) {
    words_[CodeOf(member)] = word;
    if (member == Member::kContract) contract_ = word;
    const GbkView product = (*this)[Member::kProduct];
    const GbkView month = (*this)[Member::kDeliveryMonth];
    const bool names_a_part = member == Member::kProduct || member == Member::kDeliveryMonth;
    // Joined only when one of the parts has just come; otherwise a later word of another column
    // would put the joined name over a contract column read after them.
    if (names_a_part && !product.empty() && !month.empty()) contract_ = product + month;
  }

 private:
  std::array<GbkView, CodeOf(Member::kCount)> words_;
  Gbk contract_;
};

// Up to the word that ends the table, or the end of the text. An unfinished row is dropped.
std::vector<DetailRow> ReadDetailRows(StatementCursor cursor, const StatementSection& section,
                                      std::span<const MemberKey> keys, int usual_words) {
  const Gbk end_mark = section.Text("终止信号", "--");
  const int words = section.WordsPerRow(usual_words);
  const std::map<int, Member> columns = section.Columns(keys);
  std::vector<DetailRow> rows;
  // With no words to a row the loop would add empty rows without end.
  while (words > 0) {
    DetailRow row;
    for (int column = 1; column <= words; ++column) {
      const std::optional<GbkView> word = cursor.NextWord();
      // The mark counts anywhere in a word, so under the default a rule of two or more dashes ends
      // the table.
      if (!word || word->bytes().find(end_mark.bytes()) != GbkView::npos) return rows;
      auto meaning = columns.find(column);
      // A contract without a name leaves that column empty.
      if (meaning != columns.end() && meaning->second == Member::kContractName &&
          IsNumberText(*word)) {
        // With the name in column 3, a number found there is taken as the word of column 4, and
        // counting goes on at 5. The row then uses one word less, and the next one still begins in
        // the right place.
        meaning = columns.find(++column);
      }
      // Words in columns without a meaning are read too, to keep the count.
      if (meaning != columns.end()) row.Store(meaning->second, *word);
    }
    rows.push_back(std::move(row));
  }
  return rows;
}

}  // namespace

// Needs floating_profit to hold a value, which ParseStatement has set to 0; profits of 300 and
// -120 then make 180. Without the heading there are no positions and the 0 stays.
void StatementParser::ParsePositionTable() {
  const StatementSection section(layout_, "Position", text_);
  const auto table = section.FindTable("持仓汇总显示", "持仓汇总", section.LineGap(kDetailLineGap));
  if (!table) return;
  // Tells a profit that is 0 from one that the layout has no column for.
  context_.positions_have_floating_profit = section.Number("浮动盈亏-列") != 0;
  for (const auto& row :
       ReadDetailRows(*table, section, kPositionColumnKeys, kWordsPerPositionRow)) {
    // A row's own date goes before the statement's.
    series_.positions.push_back({
        .statement_date = row[Member::kDate].empty() ? date_.view() : row[Member::kDate],
        .exchange = row[Member::kExchange],
        .contract = row.contract(),
        .hedge = row[Member::kHedge],
        .long_volume = row[Member::kLongVolume].ToInt(),
        .long_average = row[Member::kLongAverage].ToDouble(),
        .short_volume = row[Member::kShortVolume].ToInt(),
        .short_average = row[Member::kShortAverage].ToDouble(),
        .settlement = row[Member::kSettlement].ToDouble(),
        .floating_profit = row[Member::kFloatingProfit].ToDouble(),
        .margin = row[Member::kMargin].ToDouble(),
    });
    *series_.floating_profit += series_.positions.back().floating_profit;
  }
}

void StatementParser::ParseFillsTable() {
  const StatementSection section(layout_, "Record", text_);
  const auto table = section.FindTable("成交记录显示", "成交记录", section.LineGap(kDetailLineGap));
  if (!table) return;
  // When this is false, the fill dates below are empty.
  context_.fills_have_dates = section.Number("成交日期-列") != 0;
  for (const auto& row : ReadDetailRows(*table, section, kFillColumnKeys, kWordsPerFillRow)) {
    // Added to the fills of earlier days; the statement date tells them apart.
    series_.fills.push_back({
        .statement_date = date_,
        .fill_date = row[Member::kFillDate],
        .exchange = row[Member::kExchange],
        .contract = row.contract(),
        .side = row[Member::kSide],
        .hedge = row[Member::kHedge],
        .price = row[Member::kPrice].ToDouble(),
        .close_profit = row[Member::kFillCloseProfit].ToDouble(),
        .volume = row[Member::kVolume].ToInt(),
        .turnover = row[Member::kTurnover].ToDouble(),
        .offset = row[Member::kOffset],
        .fee = row[Member::kFee].ToDouble(),
    });
  }
}

void StatementParser::ParseCloseTable() {
  const StatementSection section(layout_, "Cover and Liquidation", text_);
  // The seats' files give this table no gap of its own.
  const int gap = StatementSection(layout_, "Record", text_).LineGap(kDetailLineGap);
  const auto table = section.FindTable("平仓明细显示", "平仓明细", gap);
  if (!table) return;
  // A row has as many words as a fill's if the section sets no Column Limit.
  for (const auto& row : ReadDetailRows(*table, section, kCloseColumnKeys, kWordsPerFillRow)) {
    series_.closes.push_back({
        .statement_date = date_,
        .close_number = row[Member::kCloseNumber],
        .fill_date = row[Member::kFillDate],
        .exchange = row[Member::kExchange],
        .contract = row.contract(),
        .open_date = row[Member::kOpenDate],
        .side = row[Member::kSide],
        .volume = row[Member::kVolume].ToInt(),
        .open_price = row[Member::kOpenPrice].ToDouble(),
        .price = row[Member::kPrice].ToDouble(),
        .close_profit = row[Member::kCloseProfit].ToDouble(),
        .previous_settlement = row[Member::kPreviousSettlement].ToDouble(),
    });
  }
}

}  // namespace vexa
