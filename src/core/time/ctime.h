// The one-word times of the trading side. Both order by time; zero means "not set".
#pragma once

#include <compare>
#include <cstdint>

#include "core/time/date_time_fields.h"

namespace vexa {

// The time of an order or a trade, to the second. Years wrap outside 2000 to 2063.
class CTime32 {
 public:
  constexpr CTime32() = default;
  constexpr explicit CTime32(uint32_t value) : value_(value) {}

  [[nodiscard]] static CTime32 FromDate(int year, int month, int day);
  [[nodiscard]] static CTime32 FromDateTime(int year, int month, int day, int hour, int minute,
                                            int second);
  [[nodiscard]] static CTime32 FromSystemTime(const CalendarTime& time);
  void AssignSystemTime(const CalendarTime& time) { *this = FromSystemTime(time); }

  constexpr uint32_t value() const { return value_; }
  DateTimeFields ToFields() const;

  void PrevDay() { Step(&DateTimeFields::PrevDay); }
  void PrevHour() { Step(&DateTimeFields::PrevHour); }
  void PrevMinute() { Step(&DateTimeFields::PrevMinute); }

  constexpr auto operator<=>(const CTime32&) const = default;

 private:
  explicit CTime32(const DateTimeFields& time);
  void Step(void (DateTimeFields::*step)());

  uint32_t value_ = 0;
};

// A trading day: a PackedDateTime in the upper half of 64 bits.
class CTime64 {
 public:
  constexpr CTime64() = default;
  constexpr explicit CTime64(PackedDateTime time) : value_(uint64_t{time.value()} << kUpperHalf) {}

  [[nodiscard]] static constexpr CTime64 FromDate(int year, int month, int day) {
    return CTime64(PackedDateTime(year, month, day));
  }

  constexpr uint64_t value() const { return value_; }
  constexpr PackedDateTime ToPacked() const {
    return PackedDateTime(static_cast<uint32_t>(value_ >> kUpperHalf));
  }

  void NextDay();
  void PrevDay();

  constexpr auto operator<=>(const CTime64&) const = default;

 private:
  static constexpr int kUpperHalf = 32;

  uint64_t value_ = 0;
};

static_assert(sizeof(CTime32) == 4 && sizeof(CTime64) == 8);

}  // namespace vexa
