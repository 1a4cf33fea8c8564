// What a run of daily statements adds up to. Dates are texts, YYYYMMDD, and compare as such.
#pragma once

#include <optional>
#include <vector>

#include "core/time/date_time_fields.h"
#include "platform/os/gbk.h"
#include "platform/os/messages.h"

namespace vexa {

using StatementDate = FixedGbk<12>;

struct DatedBalance {
  FixedGbk<16> date;
  double balance = 0;
};

// A fill.
struct ChengJiaoJiLu {
  StatementDate statement_date;
  StatementDate fill_date;
  FixedGbk<8> exchange;
  FixedGbk<32> contract;
  FixedGbk<4> side;
  FixedGbk<28> hedge;
  double price = 0;
  double close_profit = 0;
  int32_t volume = 0;
  double turnover = 0;
  FixedGbk<8> offset;
  double fee = 0;
};

// A close, with the lots that it closed.
struct PingCangMingXi {
  StatementDate statement_date;
  FixedGbk<21> close_number;
  StatementDate fill_date;
  FixedGbk<8> exchange;
  FixedGbk<32> contract;
  StatementDate open_date;
  FixedGbk<11> side;
  int32_t volume = 0;
  double open_price = 0;
  double price = 0;
  double close_profit = 0;
  double previous_settlement = 0;
};

// A position at the day's end.
struct ChiCangMingXiJsd {
  StatementDate statement_date;
  FixedGbk<8> exchange;
  FixedGbk<44> contract;
  FixedGbk<20> hedge;
  int32_t long_volume = 0;
  double long_average = 0;
  int32_t short_volume = 0;
  double short_average = 0;
  double settlement = 0;
  double floating_profit = 0;
  double margin = 0;
};

using TongJiRiQi = StatementDate;
using PriceBegin = DatedBalance;
using PriceEnd = DatedBalance;
using ChuRuJin = double;
using ShouXuFei = double;
using PingCangYingKui = double;
using KeYongZiJin = double;
using BaoZhengJin = double;
using ChiCangYingKui = double;

struct StatisticsSeries {
  // These grow with every statement.
  std::vector<TongJiRiQi> dates;
  // The starting balance, and then each day's closing one.
  std::vector<PriceBegin> equity_curve;
  std::vector<ChengJiaoJiLu> fills;
  std::vector<PingCangMingXi> closes;
  // In is positive.
  std::vector<ChuRuJin> transfers;
  std::vector<ShouXuFei> fees;
  std::vector<PingCangYingKui> close_profits;

  // These are the latest statement's.
  std::optional<PriceEnd> closing_balance;
  std::optional<KeYongZiJin> available;
  std::optional<BaoZhengJin> margin;
  std::optional<ChiCangYingKui> floating_profit;
  std::vector<ChiCangMingXiJsd> positions;
};

// The range of days that a window has asked for, and what the statements say beside the series.
struct StatementQueryContext {
  // It is sent StatementWalkDone or StatementWalkFailed. The walk ends with it.
  Handle window = Handle::kNone;
  FixedGbk<16> start_date;
  FixedGbk<16> end_date;
  // Calendar days: the walk's step k lands `day_count` - k days before the end.
  int day_count = 0;
  // Nothing is asked for from this day on.
  DateTimeFields limit_date;

  FixedGbk<32> customer_name;
  FixedGbk<16> account_number;
  bool fills_have_dates = false;
  bool positions_have_floating_profit = false;
  int statement_count = 0;
};

}  // namespace vexa
