// Deletes history that is not true any more. It is kept by code, but belongs to one contract, to
// one run of its server's day and, under a virtual contract's code, to the one that this mirrors.
//
// Whoever hears of others calls this before anybody reads the files, and only online: offline,
// nothing could take their place.
#pragma once

#include <set>

#include "marketdata/history/loaded_stock.h"

namespace vexa {

// All of codes that are not listed any more, or name other contracts now.
void DeleteHistoryOf(const TMarketData& market, const std::set<Gbk>& codes);
// The days that have come further than the market's clock, which its server has just set.
void DeleteDaysAhead(const TMarketData& market);
// The day's ticks and minutes.
void DeleteDayOf(const LoadedStock& stock);
// The day's bars, of every period.
void DeleteBarsOfDay(const LoadedStock& stock);

}  // namespace vexa
