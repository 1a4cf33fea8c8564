/*
 * Places the upright lines of the minute chart and writes the time that belongs to a slot.
 * MinuteMarks goes through the days in order and shifts each by the points of those before it. A
 * single day is labelled with clock times at its edges, several with a date at each start.
 * MinuteText takes the same way back from a slot to a day, so it needs the same days in the same
 * order.
 */
#include "trend/model/time_marks.h"

#include <algorithm>

#include "platform/os/format.h"

namespace vexa {
namespace {

// Minutes between dotted lines. The first that leaves them room is taken.
constexpr int kGridMinutes[] = {15, 30, 60, 120};
constexpr int kLeastGridPixels = 56;
constexpr const char* kWeekdayNames[kDaysPerWeek] = {"日", "一", "二", "三", "四", "五", "六"};

QString ClockText(const TrendAxis& axis, int minute) {
  const DateTimeFields time = axis.ShownTimeOf(minute);
  return Format("%02d:%02d", time.hour, time.minute);
}

QString DayText(const DateTimeFields& date) {
  return Format("%02d-%02d(%s)", date.month, date.day, kWeekdayNames[date.DayOfWeek()]);
}

// The close of one session and the open of the next share a point, so one mark carries both times,
// as in 11:30/13:00.
void AddSessionMarks(std::vector<TimeMark>& marks, const TrendAxis& axis, int first_slot) {
  const auto sessions = axis.sessions();
  for (size_t i = 1; i < sessions.size(); ++i) {
    const int close = sessions[i - 1].close;
    marks.push_back({first_slot + axis.PointAt(close), TimeMark::Kind::kJoin,
                     ClockText(axis, close) + u'/' + ClockText(axis, sessions[i].open)});
  }
}

void AddGridMarks(std::vector<TimeMark>& marks, const TrendAxis& axis, int first_slot, int step) {
  for (const auto [open, close] : axis.sessions()) {
    // Starts at the first multiple after the open, even if the open is one itself: with a step of
    // 60, both 540 and 570 lead to 600. The close is left out, as it has a join or edge mark, or
    // the next day's beginning.
    for (int minute = (open / step + 1) * step; minute < close; minute += step) {
      marks.push_back(
          {first_slot + axis.PointAt(minute), TimeMark::Kind::kGrid, ClockText(axis, minute)});
    }
  }
}

void AddEdgeMarks(std::vector<TimeMark>& marks, const TrendAxis& axis) {
  // An axis without sessions still counts one point, which would get two marks with a meaningless
  // time.
  if (axis.sessions().empty()) return;
  for (const int point : {0, axis.point_count() - 1}) {
    marks.push_back({point, TimeMark::Kind::kEdge, ClockText(axis, axis.MinuteAt(point))});
  }
}

}  // namespace

std::vector<TimeMark> MinuteMarks(std::span<const TrendAxis> days, double pitch) {
  // At 1.5 pixels a minute, 15 and 30 minutes take 22.5 and 45 pixels, so 60 with its 90 is
  // chosen. If even 120 minutes are too narrow, the end is returned and no grid is drawn.
  const int* step = std::ranges::find_if(
      kGridMinutes, [pitch](int minutes) { return minutes * pitch >= kLeastGridPixels; });
  std::vector<TimeMark> marks;
  int first_slot = 0;
  for (const TrendAxis& axis : days) {
    if (days.size() == 1) {
      AddEdgeMarks(marks, axis);
    } else {
      marks.push_back({first_slot, TimeMark::Kind::kDay, DayText(axis.trading_date())});
    }
    AddSessionMarks(marks, axis, first_slot);
    if (step != std::end(kGridMinutes)) AddGridMarks(marks, axis, first_slot, *step);
    first_slot += axis.point_count();
  }
  return marks;
}

QString MinuteText(std::span<const TrendAxis> days, int slot) {
  for (const TrendAxis& axis : days) {
    // Days share no slot: the one after a day's last point is the first of the next day. A slot
    // beyond all days gives an empty text.
    if (slot < axis.point_count()) {
      const QString clock = ClockText(axis, axis.MinuteAt(slot));
      // An evening has its own date, as on the K-line chart.
      const DateTimeFields time = axis.ShownTimeOf(axis.MinuteAt(slot));
      return days.size() == 1 ? clock : Format("%02d-%02d %s", time.month, time.day, clock);
    }
    slot -= axis.point_count();
  }
  return {};
}

}  // namespace vexa
