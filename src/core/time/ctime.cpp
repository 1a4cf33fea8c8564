#include "core/time/ctime.h"

namespace vexa {
namespace {

constexpr int kFirstYear = 2000;
constexpr BitField kSecond{0, 6}, kMinute{6, 6}, kHour{12, 5};
constexpr BitField kDay{17, 5}, kMonth{22, 4}, kYear{26, 6};

}  // namespace

CTime32::CTime32(const DateTimeFields& time)
    : value_(kYear.Put(time.year - kFirstYear) | kMonth.Put(time.month) | kDay.Put(time.day) |
             kHour.Put(time.hour) | kMinute.Put(time.minute) | kSecond.Put(time.second)) {}

CTime32 CTime32::FromDate(int year, int month, int day) {
  return CTime32(DateTimeFields(year, month, day));
}

CTime32 CTime32::FromDateTime(int year, int month, int day, int hour, int minute, int second) {
  return CTime32(DateTimeFields(year, month, day, hour, minute, second));
}

CTime32 CTime32::FromSystemTime(const CalendarTime& time) {
  return CTime32(DateTimeFields::FromCalendarTime(time));
}

DateTimeFields CTime32::ToFields() const {
  return {kFirstYear + kYear.Get(value_),
          kMonth.Get(value_),
          kDay.Get(value_),
          kHour.Get(value_),
          kMinute.Get(value_),
          kSecond.Get(value_)};
}

void CTime32::Step(void (DateTimeFields::*step)()) {
  DateTimeFields time = ToFields();
  (time.*step)();
  *this = CTime32(time);
}

void CTime64::NextDay() { *this = CTime64(PackedDateNextDay(ToPacked())); }

void CTime64::PrevDay() {
  DateTimeFields time = DateTimeFields::FromPacked(ToPacked());
  time.PrevDay();
  *this = CTime64(time.ToPacked());
}

}  // namespace vexa
