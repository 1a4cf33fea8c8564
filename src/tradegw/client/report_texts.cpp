/*
 * Lays out session, funds and lot data as lines of text with CRLF ends. Two constant tables drive
 * the reports on funds and lots: one pairs captions with fields of CurrencyFunds, the other gives
 * each lot column its width, alignment and cell function. The loops walk them in order, so a new
 * entry in a table is a new line or column.
 */
#include "tradegw/client/report_texts.h"

#include "platform/os/format.h"

namespace vexa::gateway {
namespace {

struct FundsLine {
  const char* caption;
  double CurrencyFunds::* amount;
};

constexpr FundsLine kFundsLines[] = {
    {"上日结存", &CurrencyFunds::previous_balance}, {"出入金", &CurrencyFunds::deposits},
    {"平仓盈亏", &CurrencyFunds::close_profit},     {"持仓盈亏", &CurrencyFunds::position_profit},
    {"权利金收支", &CurrencyFunds::premium},        {"手续费", &CurrencyFunds::fees},
    {"当前权益", &CurrencyFunds::equity},           {"占用保证金", &CurrencyFunds::margin},
    {"冻结资金", &CurrencyFunds::frozen},           {"可用资金", &CurrencyFunds::available},
};

// A GBK byte is one column wide, but printf's widths would count these as UTF-8.
Gbk Blanks(GbkView text, size_t width) {
  // min keeps the unsigned subtraction from wrapping: 14 bytes in a width of 12 give no blanks.
  // Such a text is not cut; it pushes the rest of its line to the right.
  return Gbk::FromBytes(std::string(width - std::min(width, text.size()), ' '));
}
Gbk FlushLeft(const Gbk& text, size_t width) { return text + Blanks(text, width); }
Gbk FlushRight(const Gbk& text, size_t width) { return Blanks(text, width) + text; }

Gbk MoneyText(double amount) { return FormatGbk("%.2f", amount); }

// Any flag other than hedge and arbitrage reads as speculation.
Gbk HedgeText(HedgeFlag hedge) {
  if (hedge == HedgeFlag::kHedge) return "保值";
  return hedge == HedgeFlag::kArbitrage ? "套利" : "投机";
}

struct LotColumn {
  const char* caption;
  size_t width;
  Gbk (*align)(const Gbk&, size_t);
  Gbk (*cell)(const Lot&);
};

// The widths add up to 83 and the eight gaps of two to 16, so a line takes 99 columns unless a
// cell is too long.
constexpr LotColumn kLotColumns[] = {
    {"合约", 16, FlushLeft, [](const Lot& lot) { return Gbk(lot.instrument_id); }},
    {"买卖", 4, FlushLeft,
     [](const Lot& lot) { return Gbk(lot.direction == PositionDirection::kLong ? "买" : "卖"); }},
    {"投保", 4, FlushLeft, [](const Lot& lot) { return HedgeText(lot.hedge); }},
    {"开仓日期", 8, FlushLeft, [](const Lot& lot) { return FormatGbk("%i", lot.open_date); }},
    {"成交编号", 12, FlushRight, [](const Lot& lot) { return Gbk(lot.trade_id.view().Trimmed()); }},
    {"手数", 5, FlushRight, [](const Lot& lot) { return FormatGbk("%i", lot.volume); }},
    {"开仓价", 10, FlushRight, [](const Lot& lot) { return FormatGbk("%.10g", lot.open_price); }},
    {"持仓盈亏", 12, FlushRight, [](const Lot& lot) { return MoneyText(lot.profit); }},
    {"保证金", 12, FlushRight, [](const Lot& lot) { return MoneyText(lot.margin); }},
};

// The heading when there is no lot.
Gbk LotLine(const Lot* lot) {
  Gbk line;
  for (const LotColumn& column : kLotColumns) {
    if (!line.empty()) line += "  ";
    // Heading and cells go through the same align, so each caption stands over its column.
    line += column.align(lot ? column.cell(*lot) : Gbk(column.caption), column.width);
  }
  return line += "\r\n";
}

}  // namespace

Gbk InvestorText(const Session& session) {
  return FormatGbk("客户名称：%s\r\n客 户 号：%s\r\n", session.investor_name.view(),
                   session.user_id.view());
}

// A line has 12 + 18 = 30 columns. A blank line parts the currencies, and an empty span gives an
// empty text.
Gbk FundsText(std::span<const CurrencyFunds> currencies) {
  constexpr size_t kCaptionWidth = 12;
  constexpr size_t kAmountWidth = 18;
  Gbk text;
  const auto add_line = [&](const char* caption, const Gbk& value) {
    text += FlushLeft(caption, kCaptionWidth) + FlushRight(value, kAmountWidth) + "\r\n";
  };
  for (const CurrencyFunds& funds : currencies) {
    if (!text.empty()) text += "\r\n";
    add_line("币种", funds.currency.view() == kBaseCurrency ? "基币" : Gbk(funds.currency));
    for (const FundsLine& line : kFundsLines) add_line(line.caption, MoneyText(funds.*line.amount));
  }
  return text;
}

Gbk PositionDetailText(std::span<const Lot> lots) {
  Gbk text = LotLine(nullptr);
  for (const Lot& lot : lots) text += LotLine(&lot);
  return text;
}

}  // namespace vexa::gateway
