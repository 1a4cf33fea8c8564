/*
 * Turns settled days into the text of a statement for one day or one month. FindSettledPeriod
 * picks the days that match the request and folds them into one period with ExtendBy.
 * WriteStatement sets that period out as a heading, a funds section for each currency, and tables
 * of fills, closes and holdings. The style decides how profit is counted in the funds, fills and
 * closes, while the holdings show both ways side by side. Widths are counted in bytes of GBK text.
 */
#include "sim/broker/statement.h"

#include "platform/os/format.h"

namespace vexa {
namespace {

// Dividing a date such as 20240315 by this leaves 202403, its month.
constexpr int32_t kDaysInDate = 100;
constexpr size_t kStatementWidth = 76;

using StatementRow = std::vector<Gbk>;

// Days must be added in order. The new day's funds are the start, so equity, margin and available
// money are the latest; then the earlier sums are added and the earliest opening balance is put
// back. A day that opens with 1000 and has deposits of 200, followed by one with 1300 and 50,
// gives 1000 and 250.
void ExtendBy(SettledPeriod& month, const SettledPeriod& day) {
  const std::vector<CurrencyFunds> before = std::exchange(month.funds, day.funds);
  for (const CurrencyFunds& earlier : before) {
    CurrencyFunds& funds = FundsInCurrency(month.funds, earlier.currency);
    funds.previous_balance = earlier.previous_balance;
    for (const auto sum :
         {&CurrencyFunds::deposits, &CurrencyFunds::close_profit, &CurrencyFunds::position_profit,
          &CurrencyFunds::premium, &CurrencyFunds::fees}) {
      funds.*sum += earlier.*sum;
    }
  }
  month.fills.insert(month.fills.end(), day.fills.begin(), day.fills.end());
  // Positions are a state and not a sum, so the last day's replace the earlier ones.
  month.held = day.held;
}

Gbk Repeated(char character, size_t count) { return Gbk::FromBytes(std::string(count, character)); }

// Pads on the left only: a title of 16 bytes in 76 columns gets 30 spaces. The title must not be
// wider than the width, as the subtraction is unsigned.
Gbk Centred(GbkView title, size_t width) {
  return Repeated(' ', (width - title.size()) / 2) + title + "\r\n";
}

Gbk MoneyWord(double money) { return FormatGbk("%.2f", RoundedToCents(money)); }
Gbk PriceWord(double price) { return FormatGbk("%.4f", price); }
Gbk CountWord(int32_t number) { return FormatGbk("%d", number); }
Gbk DirectionWord(TradeDirection direction) {
  return direction == TradeDirection::kBuy ? "买" : "卖";
}

Gbk HedgeWord(HedgeFlag hedge) {
  if (hedge == HedgeFlag::kSpeculation) return "投机";
  // Whatever is neither speculation nor arbitrage reads as hedging.
  return hedge == HedgeFlag::kArbitrage ? "套利" : "保值";
}

// A GBK character takes as many columns as it has bytes.
Gbk PaddedLeft(GbkView word, size_t width) {
  // A word wider than its column stays whole. Without the minimum, the unsigned difference would
  // wrap to a huge count.
  return Repeated(' ', width - std::min(width, word.size())) + word;
}

// The first row is the head. The rows begin four lines below the title, and a rule ends them.
Gbk RuledTable(GbkView title, const std::vector<StatementRow>& rows) {
  // A head with no rows under it leaves the table out altogether, title included.
  if (rows.size() == 1) return {};
  // There is one width for each cell of the head, so no row may have more cells than the head.
  std::vector<size_t> widths(rows.front().size());
  for (const StatementRow& row : rows) {
    for (size_t i = 0; i < row.size(); ++i) widths[i] = std::max(widths[i], row[i].size());
  }
  std::vector<Gbk> lines;
  for (const StatementRow& row : rows) {
    Gbk& line = lines.emplace_back("|");
    for (size_t i = 0; i < row.size(); ++i) line += PaddedLeft(row[i], widths[i]) + "|";
  }
  const Gbk rule = Repeated('-', lines.front().size()) + "\r\n";
  Gbk table = "\r\n" + Centred(title, lines.front().size()) + rule + lines.front() + "\r\n" + rule;
  for (size_t i = 1; i < lines.size(); ++i) table += lines[i] + "\r\n";
  return table + rule;
}

Gbk LabelledMoney(const Gbk& label, double money) {
  // Each figure takes 36 columns: with a label of 8 bytes, 2 go to the colon and space and 26 to
  // the amount. Two figures and the gap of 4 between them fill the 76.
  return label + ": " + PaddedLeft(MoneyWord(money), kStatementWidth / 2 - label.size() - 4);
}

// Trade by trade, the balance leaves out what the open positions have gained or lost so far.
Gbk FundsSummary(const SettledPeriod& period, CurrencyFunds funds, StatementStyle style) {
  const bool marked = style == StatementStyle::kMarkToMarket;
  double balance = funds.equity;
  if (!marked) {
    // The stored profits serve the marked style, so both are counted anew from the fills and held
    // lots in this currency. The funds came by value, which leaves the period itself unchanged.
    funds.close_profit = funds.position_profit = 0;
    for (const BookedFill& booked : period.fills) {
      if (booked.contract->currency == funds.currency)
        funds.close_profit += booked.CloseProfit(style);
    }
    for (const PricedLots& priced : period.held) {
      if (priced.lots.key.contract->currency != funds.currency) continue;
      funds.position_profit += priced.Profit(style);
    }
    balance -= funds.position_profit;
    // Worked back so that the printed figures still add up. With an equity of 10500 and 300 of
    // open profit the balance is 10200; a close profit of 250 and fees of 50 then give 10000 for
    // the previous balance.
    funds.previous_balance =
        balance - funds.deposits - funds.close_profit - funds.premium + funds.fees;
  }
  const Gbk figures[][2] = {
      {LabelledMoney("上日结存", funds.previous_balance), LabelledMoney("当日结存", balance)},
      {LabelledMoney("出入金", funds.deposits), LabelledMoney("客户权益", funds.equity)},
      {LabelledMoney("平仓盈亏", funds.close_profit), LabelledMoney("保证金占用", funds.margin)},
      {LabelledMoney(marked ? "持仓盯市盈亏" : "浮动盈亏", funds.position_profit),
       LabelledMoney("可用资金", funds.available)},
      {LabelledMoney("权利金收支", funds.premium), LabelledMoney("手续费", funds.fees)},
  };
  Gbk text = FormatGbk("\r\n资金状况  币种: %s\r\n%s\r\n",
                       funds.currency == kBaseCurrency ? "人民币" : "美元",
                       Repeated('-', kStatementWidth));
  for (const auto& [left, right] : figures) text += left + "    " + right + "\r\n";
  return text;
}

Gbk FillsTable(const SettledPeriod& period, StatementStyle style) {
  std::vector<StatementRow> rows = {{"成交日期", "交易所", "合约", "买卖", "投保", "成交价", "手数",
                                     "成交额", "开平", "手续费", "平仓盈亏", "成交编号"}};
  for (const BookedFill& booked : period.fills) {
    const Trade_Lite& fill = booked.fill;
    // An offset other than open, of whatever kind, reads as a close.
    rows.push_back({CountWord(fill.trading_day), booked.contract->terms.exchange_id.view(),
                    fill.instrument_id.view(), DirectionWord(fill.direction), HedgeWord(fill.hedge),
                    PriceWord(fill.price), CountWord(fill.volume),
                    MoneyWord(booked.contract->ValueOf(fill.price, fill.volume)),
                    fill.offset == OffsetFlag::kOpen ? "开" : "平", MoneyWord(booked.fee),
                    MoneyWord(booked.CloseProfit(style)), fill.trade_id.view()});
  }
  return RuledTable("成交记录"_gbk, rows);
}

Gbk ClosesTable(const SettledPeriod& period, StatementStyle style) {
  std::vector<StatementRow> rows = {{"平仓日期", "交易所", "合约", "平仓编号", "开仓日期", "买卖",
                                     "手数", "开仓价", "昨结算", "成交价", "平仓盈亏"}};
  // The names bind to the members of BookedFill by position, so they must follow the order in
  // which it declares them.
  for (const auto& [fill, contract, fee, closed] : period.fills) {
    // One row for each group of lots that the fill closed. If these were opened on two days, two
    // rows share one trade id. The direction shown is that of the closing fill.
    for (const PricedLots& priced : closed) {
      const HeldLots& lots = priced.lots;
      rows.push_back({CountWord(fill.trading_day), contract->terms.exchange_id.view(),
                      fill.instrument_id.view(), fill.trade_id.view(), CountWord(lots.open_date),
                      DirectionWord(fill.direction), CountWord(lots.volume),
                      PriceWord(lots.open_price), PriceWord(lots.hold_price), PriceWord(fill.price),
                      MoneyWord(priced.Profit(style))});
    }
  }
  return RuledTable("平仓明细"_gbk, rows);
}

// Both sides of one contract and hedge flag.
struct HoldingSummary {
  struct Side {
    // 2 lots at 3500 and 1 at 3530 sum to 10530, an average of 3510. A side without lots gives 0,
    // which avoids a division by zero.
    double Average() const { return volume > 0 ? price_sum / volume : 0; }

    int32_t volume = 0;
    double price_sum = 0;
  };

  const BrokerContract* contract = nullptr;
  Side bought;
  Side sold;
  double settlement = 0;
  double floating_profit = 0;
  double marked_profit = 0;
  double margin = 0;
};

Gbk HoldingsTable(const SettledPeriod& period) {
  std::map<std::pair<Gbk, HedgeFlag>, HoldingSummary> holdings;
  for (const PricedLots& priced : period.held) {
    const auto& [contract, side, hedge] = priced.lots.key;
    // Lots with the same contract and flag share one row, whatever the days and prices they were
    // opened at. The map also puts the rows in order of contract.
    HoldingSummary& sum = holdings[{contract->terms.instrument_id.view(), hedge}];
    HoldingSummary::Side& lots = side == PositionDirection::kLong ? sum.bought : sum.sold;
    lots.volume += priced.lots.volume;
    lots.price_sum += priced.lots.open_price * priced.lots.volume;
    sum.contract = contract;
    sum.settlement = priced.price;
    sum.floating_profit += priced.Profit(StatementStyle::kTradeByTrade);
    sum.marked_profit += priced.Profit(StatementStyle::kMarkToMarket);
    // Added up over both sides, with no netting of long against short.
    sum.margin += contract->MarginOf(side, priced.price, priced.lots.volume);
  }
  std::vector<StatementRow> rows = {{"交易所", "合约", "买持", "买均价", "卖持", "卖均价", "今结算",
                                     "浮动盈亏", "持仓盯市盈亏", "保证金占用", "投保"}};
  for (const auto& [key, sum] : holdings) {
    rows.push_back({sum.contract->terms.exchange_id.view(), key.first, CountWord(sum.bought.volume),
                    PriceWord(sum.bought.Average()), CountWord(sum.sold.volume),
                    PriceWord(sum.sold.Average()), PriceWord(sum.settlement),
                    MoneyWord(sum.floating_profit), MoneyWord(sum.marked_profit),
                    MoneyWord(sum.margin), HedgeWord(key.second)});
  }
  return RuledTable("持仓汇总"_gbk, rows);
}

}  // namespace

std::optional<SettledPeriod> FindSettledPeriod(const std::vector<SettledPeriod>& days,
                                               const StatementRequest& request) {
  if (days.empty()) return std::nullopt;
  const int32_t unit = request.kind == StatementKind::kMonth ? kDaysInDate : 1;
  // An empty date asks for the newest day, or for the month in which it lies. The comparison below
  // is of text, so a month must come as 202403 and not as a full date.
  const Gbk wanted = request.date.empty() ? CountWord(days.back().date / unit) : request.date;
  std::optional<SettledPeriod> period;
  for (const SettledPeriod& day : days) {
    if (CountWord(day.date / unit) != wanted) continue;
    // Begins without funds, so the first day added supplies its own unchanged. If no day matches,
    // the period stays unset.
    if (!period) period = {.date = day.date / unit};
    ExtendBy(*period, day);
  }
  return period;
}

Gbk WriteStatement(const SettledPeriod& period, StatementStyle style, GbkView account,
                   GbkView investor_name) {
  const bool marked = style == StatementStyle::kMarkToMarket;
  Gbk text = Centred("韦萨模拟期货"_gbk, kStatementWidth) +
             Centred(Gbk(marked ? "交易结算单(盯市)" : "交易结算单(逐笔)"), kStatementWidth) +
             FormatGbk("客户号: %s    客户名称: %s    日  期: %d\r\n", account, investor_name,
                       period.date);
  // Each currency has a section of its own, while the tables list the contracts of all currencies
  // together.
  for (const CurrencyFunds& funds : period.funds) text += FundsSummary(period, funds, style);
  return text + FillsTable(period, style) + ClosesTable(period, style) + HoldingsTable(period);
}

}  // namespace vexa
