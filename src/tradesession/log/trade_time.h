// The dates and times of trading records.
#pragma once

#include "core/time/ctime.h"
#include "platform/os/gbk.h"

namespace vexa {

CTime32 TradeTimeNow();
// The start of the calendar day that lies so many before `day`, which is YYYYMMDD.
DateTimeFields DaysBefore(int32_t day, int days);
// Of a date YYYYMMDD and a text that begins with HH:MM:SS. Zero when the text does not.
CTime32 ParseTradeTime(int32_t date, GbkView time);

}  // namespace vexa
