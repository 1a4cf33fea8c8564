/*
 * Works out a table of dates counted from a base date, and draws it. PlanetCycleDate scales a
 * period by the square root of a factor and leaves the calendar arithmetic to FormatCycleDate.
 * DrawPlanetCycleTable measures its cells in the legend font and gets each date from
 * PlanetCycleDate, so both give the same text for one row and column.
 */
#include "chart/planet_table.h"

#include <cmath>

#include <QDate>

#include "platform/os/format.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr int kPlanetFactors[] = {1, 2, 3, 5, 8, 13, 21, 34, 55};
constexpr struct PlanetCycle {
  const char* name;
  double days;
} kPlanetCycles[] = {{"Sun", 25.2}, {"Moon", 29.53}, {"Mer2", 87.97}, {"Mer1", 58.6}};

// Below the base date and the names of the periods.
constexpr int kPlanetHeadRows = 2;

QString FormatCycleDate(PackedDateTime base, double days_later) {
  const QDate date = QDate(base.year(), base.month(), base.day()).addDays(int(days_later));
  return Format("%02d-%02d-%02d", date.year() % 100, date.month(), date.day());
}

}  // namespace

// Neither index is checked: the row must be below 9 and the column below 4. The product is cut to
// whole days, so row 1 under "Sun" is 1.414 * 25.2 = 35.6, which gives 35.
QString PlanetCycleDate(PackedDateTime base, size_t row, size_t column) {
  return FormatCycleDate(base, std::sqrt(kPlanetFactors[row]) * kPlanetCycles[column].days);
}

Rect DrawPlanetCycleTable(Canvas& canvas, QPoint top_left, PackedDateTime base) {
  constexpr int kRows = std::size(kPlanetFactors), kColumns = std::size(kPlanetCycles);
  // Set before anything is measured, since the cell sizes below come from this font.
  canvas.SetFont(FontOf(ThemeFont::kLegend));
  const int size = canvas.font().CharHeight();
  // A face with wide figures needs more than four characters' room.
  const int width = std::max(4 * size, canvas.TextWidth("00-00-00")) + 5;
  const int height = std::max(size + 1, canvas.TextHeight());
  const Rect area(top_left, QSize(kColumns * width, (kPlanetHeadRows + kRows) * height + 2));
  canvas.Box(area, ThemeColors[ThemeColor::kBackground], ThemeColors[ThemeColor::kAxisText]);
  const auto write = [&](int x, int row, const QString& text) {
    canvas.Text(top_left + QPoint(x, 1 + row * height), text, ThemeColors[ThemeColor::kChartText]);
  };
  write(width * 3 / 2, 0, FormatCycleDate(base, 0));
  for (int column = 0; column < kColumns; ++column) {
    write(size + column * width, 1, kPlanetCycles[column].name);
    for (int row = 0; row < kRows; ++row) {
      write(2 + column * width, kPlanetHeadRows + row, PlanetCycleDate(base, row, column));
    }
  }
  return area;
}

}  // namespace vexa
