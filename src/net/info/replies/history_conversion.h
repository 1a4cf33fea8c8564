// The records of a history reply in the form in which they are stored. A last one that is cut short
// is left out.
#pragma once

#include <vector>

#include "marketdata/history/files/history_records.h"
#include "marketdata/history/kline_bar.h"
#include "platform/os/bytes.h"

namespace vexa {

std::vector<TrendRecord> ReadTrendMinutes(ByteView records, TrendForm form);
std::vector<HisTrendRecord> ReadPastMinutes(ByteView records, TrendForm form);
// Strictly rising in time. None at all if one of them has no year.
std::vector<KLineBar> ReadWireBars(ByteView records, bool dates_only);

}  // namespace vexa
