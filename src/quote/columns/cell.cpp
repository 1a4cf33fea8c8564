/*
 * Turns one column of one instrument into a cell's text, text colour and fill. WriteFigure takes
 * the value from the column's description, formats it by the column's format and colours it by its
 * tint, and Highlight then adds limit fills and flashes. MakeCell afterwards writes what is not a
 * figure, such as row number, name and code, and builds the bid and ask pairs from two halves made
 * by WriteFigure. In the remaining formats, a text that is still empty becomes kNoValueText.
 */
#include "quote/columns/cell.h"

#include <cmath>

#include "calc/options/options_data.h"
#include "core/no_value.h"
#include "core/settings/theme.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/codes/configured_instruments.h"
#include "marketdata/market/shown_facts.h"
#include "platform/os/numbers.h"

namespace vexa {
namespace {

using Value = std::optional<double>;

constexpr int kHundred = 100;

void WriteLots(CellText& text, const ColumnSource& source, double volume) {
  text.AppendNumber(volume / source.record.VolumeUnit(), 0);
}

void WriteAmount(CellText& text, const ColumnSource& source, double value) {
  // In markets that keep open interest the value is written as lots, so it is divided by the
  // volume unit and gets no large-number unit.
  if (KeepsOpenInterest(source.market.kind())) return WriteLots(text, source, value);
  text.AppendLargeNumber(value, 2);
}

int SettlementDecimals(const ColumnSource& source) {
  // A settlement at an index average has two decimals, whatever the instrument's own prices have.
  const bool as_index = SettlesAtIndexAverage(source.stock, source.quote.settlement);
  return as_index ? 2 : source.record.decimals;
}

void WriteTime(CellText& text, const ColumnSource& source, PackedTickTime exchange_time) {
  const PackedTickTime time =
      CReferMgr::GetInstance().TickTimeToDisplay(source.stock.market, exchange_time);
  text.AppendInteger(time.hour(), 2).Append(u":").AppendInteger(time.minute(), 2);
  text.Append(u":").AppendInteger(time.second(), 2);
}

void WriteDate(CellText& text, PackedDateTime date) {
  if (!date.empty()) text.AppendDate(date);
}

// Writes nothing for a value that the format does not show.
void WriteValue(CellText& text, const ColumnSource& source, CellFormat format, double value) {
  const auto number = [&](int decimals, PlusSign plus = PlusSign::kHidden) {
    text.AppendNumber(value, decimals, plus);
  };
  switch (format) {
    case CellFormat::kPrice:
      return number(source.record.decimals);
    case CellFormat::kPositivePrice:
      // Zero or less leaves the text empty, so that the caller puts its placeholder there. The
      // void() gives both branches the same type.
      return value > 0 ? number(source.record.decimals) : void();
    case CellFormat::kSettlement:
      return number(SettlementDecimals(source));
    case CellFormat::kLots:
      return WriteLots(text, source, value);
    case CellFormat::kAmount:
      return WriteAmount(text, source, value);
    case CellFormat::kInteger:
      return number(0);
    case CellFormat::kTwoPlaces:
      return number(2);
    case CellFormat::kFourPlaces:
      return number(4);
    case CellFormat::kSignedTwoPlaces:
      return number(2, PlusSign::kShown);
    case CellFormat::kSignedThreePlaces:
      // AppendNumber puts a plus before zero when asked for one. This format shows 0.000, while
      // the two-place format above shows +0.00.
      return number(3, value == 0 ? PlusSign::kHidden : PlusSign::kShown);
    case CellFormat::kTime:
      // A plain cast of a NaN, a negative or a too large double to uint32_t would be undefined
      // behaviour.
      return WriteTime(text, source, PackedTickTime(SaturateCast<uint32_t>(value)));
    case CellFormat::kDate:
      return WriteDate(text, PackedDateTime(SaturateCast<uint32_t>(value)));
    case CellFormat::kExerciseStyle:
      text.Append(ExerciseStyleName(ExerciseStyle{SaturateCast<int32_t>(value)}));
      return;
    default:
      return;
  }
}

ThemeColor ColorOfSign(double value) {
  return value > 0 ? ThemeColor::kRising : value < 0 ? ThemeColor::kFalling : ThemeColor::kLevel;
}

int32_t Stored(const ColumnSource& source, double price) {
  // Goes back to the integer form of the quote's prices, for comparison with the reference.
  // Rounding matters: 1.15 * 100 is just below 115 in binary, and truncation would make it 114.
  return SaturateCast<int32_t>(std::round(price * source.record.divisor));
}

ThemeColor TextColor(const ColumnSource& source, Tint tint, Value value) {
  const double figure = value.value_or(0);
  switch (tint) {
    case Tint::kPlain:
      break;
    case Tint::kDim:
      return ThemeColor::kTableDimText;
    case Tint::kName:
      return ThemeColor::kInstrumentName;
    case Tint::kVolume:
      return ThemeColor::kVolume;
    case Tint::kLastVolume:
      return ThemeColor::kLastVolume;
    case Tint::kAmount:
      return ThemeColor::kAmount;
    case Tint::kAgainstReference:
      return PriceColorIndex(Stored(source, figure), source.reference);
    case Tint::kLastAgainstReference:
      // Goes by the quote's last price, not by the figure in the column. A column without a value
      // passes 0 instead.
      return PriceColorIndex(value ? source.quote.last : 0, source.reference);
    case Tint::kAgainstPrevSettlement:
      return PriceColorIndex(source.quote.settlement, source.quote.prev_settlement);
    case Tint::kSign:
      return ColorOfSign(figure);
    case Tint::kSignOfHundredths:
      // Floors to whole hundredths, which treats the two signs differently: 0.004 becomes 0 and is
      // level, while -0.004 becomes -1 and is falling.
      return ColorOfSign(std::floor(figure * kHundred));
    case Tint::kRisingFromZero:
      // Zero counts as rising here. A missing value leaves the switch and is level.
      if (value) return figure >= 0 ? ThemeColor::kRising : ThemeColor::kFalling;
  }
  return ThemeColor::kLevel;
}

ThemeColor Brightened(ThemeColor color) {
  switch (color) {
    case ThemeColor::kRising:
      return ThemeColor::kRisingFlash;
    case ThemeColor::kFalling:
      return ThemeColor::kFallingFlash;
    case ThemeColor::kVolume:
      return ThemeColor::kVolumeFlash;
    default:
      return ThemeColor::kLevelFlash;
  }
}

std::optional<ThemeColor> LimitFill(const QuoteRecord& quote, ColumnId id) {
  int32_t price = 0;
  if (id == ColumnId::kLast) price = quote.last;
  // A high counts only at the upper limit and a low only at the lower one, while the last price is
  // checked against both. For other columns `price` stays 0.
  if (id == ColumnId::kHigh && quote.high == quote.limit_up) price = quote.high;
  if (id == ColumnId::kLow && quote.low == quote.limit_down) price = quote.low;
  if (!ValueOrZero(price)) return std::nullopt;
  if (price == quote.limit_up) return ThemeColor::kRising;
  if (price == quote.limit_down) return ThemeColor::kFalling;
  return std::nullopt;
}

void Highlight(Cell& cell, const ColumnSource& source, const QuoteColumn& column,
               const CellContext& context) {
  if (context.mark_limits) cell.fill = LimitFill(source.quote, column.id);
  // A limit fill takes precedence over a flash. The column flashes only if one of the row's fresh
  // changes is among those that its `flash` names.
  if (!cell.fill && (context.fresh & column.flash)) {
    const bool of_trade = column.id == ColumnId::kLast || column.id == ColumnId::kLastVolume;
    // Columns other than these two get a fill only with `invert_display`. Without a fill, the
    // brighter text colour below is the whole flash; with one, kFlashText replaces it.
    if (of_trade || context.invert_display) cell.fill = ThemeColor::kFlashBackground;
    cell.color = Brightened(cell.color);
  }
  if (cell.fill) cell.color = ThemeColor::kFlashText;
}

// The text stays empty where there is no value.
void WriteFigure(Cell& cell, const ColumnSource& source, const QuoteColumn& column,
                 const CellContext& context) {
  // Without a value the formatting is skipped, but tint and highlight still apply, so an empty
  // figure has a colour too.
  const Value value = column.value ? column.value(source) : std::nullopt;
  if (value) WriteValue(cell.text, source, column.format, *value);
  cell.color = TextColor(source, column.tint, value);
  Highlight(cell, source, column, context);
}

Cell MakePair(const ColumnSource& source, ColumnId left, ColumnId right, QuoteChanges fresh) {
  const auto half = [&](ColumnId id) {
    Cell cell;
    // Only `fresh` is passed on, so a half flashes by its text colour and gets no fill. A Cell has
    // a single fill, which would cover both halves.
    WriteFigure(cell, source, ColumnOf(id), {.fresh = fresh});
    // Each half needs its own placeholder, because MakeCell does not add one to a pair.
    if (cell.text.empty()) cell.text.Append(u"-");
    return cell;
  };
  Cell pair = half(left);
  const Cell second = half(right);
  pair.second_text = second.text;
  pair.second_color = second.color;
  return pair;
}

}  // namespace

Cell MakeCell(const ColumnSource& source, ColumnId id, const CellContext& context) {
  const QuoteColumn& column = ColumnOf(id);
  Cell cell;
  WriteFigure(cell, source, column, context);
  switch (column.format) {
    case CellFormat::kRowNumber:
      cell.text.AppendInteger(context.row_number);
      break;
    case CellFormat::kName:
      cell.text.Append(source.record.name.view());
      break;
    case CellFormat::kCode:
      cell.text.Append(DisplayCode(source.stock));
      break;
    case CellFormat::kBidAndAsk:
      // Replaces the whole cell, with any colour and fill that WriteFigure gave it above.
      cell = MakePair(source, ColumnId::kBid, ColumnId::kAsk, context.fresh);
      break;
    case CellFormat::kBidAndAskVolume:
      cell = MakePair(source, ColumnId::kBidVolume, ColumnId::kAskVolume, context.fresh);
      break;
    default:
      if (cell.text.empty()) cell.text.Append(kNoValueText);
  }
  return cell;
}

}  // namespace vexa
