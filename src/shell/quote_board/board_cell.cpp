#include "shell/quote_board/board_cell.h"

#include "core/no_value.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr double kLineSpacing = 1.4;

int Spaced(int text_height) { return static_cast<int>(std::lround(text_height * kLineSpacing)); }

int PriceHeight() {
  return std::max(FontOf(ThemeFont::kBoardPriceHead).Height(),
                  FontOf(ThemeFont::kBoardPriceTail).Height());
}

QString PriceText(double price, int decimals) { return QString::number(price, 'f', decimals); }

// Draws from the top down.
class CellPainter {
 public:
  CellPainter(Canvas& canvas, const Rect& cell, const IDS& name, const QuoteRecord& quote)
      : canvas_(canvas), rest_(cell), name_(name), quote_(quote) {}

  void Name() {
    const Rect band = TextBand(ThemeFont::kBoardName, ThemeColor::kBoardBackground);
    canvas_.Text(band, name_.name.ToQString(), ThemeColors[ThemeColor::kInstrumentTitle],
                 kTextCenter);
  }

  void Time() {
    const PackedTickTime time =
        CReferMgr::GetInstance().TickTimeToDisplay(name_.market, quote_.time);
    DimText(TextBand(ThemeFont::kBoardTime, ThemeColor::kBoardDimBackground),
            Format("%02d:%02d:%02d", time.hour(), time.minute(), time.second()));
  }

  void LastPrice() {
    const auto [head, tail] = SplitPrice::Of(Price(quote_.last), name_.decimals);
    const Font head_font = FontOf(ThemeFont::kBoardPriceHead);
    const Font tail_font = FontOf(ThemeFont::kBoardPriceTail);
    const Rect band = Band(PriceHeight(), ThemeColor::kBoardBackground);
    const int left = band.left + (band.Width() - head_font.Width(head) - tail_font.Width(tail)) / 2;
    const int bottom = band.bottom - (band.Height() - tail_font.Height()) / 2;

    canvas_.SetFont(head_font);
    canvas_.Text(left, bottom - head_font.Height(), head, ThemeColors[ThemeColor::kVolume]);
    canvas_.SetFont(tail_font);
    canvas_.Text(left + head_font.Width(head), bottom - tail_font.Height(), tail,
                 UpDownColor(quote_.last, quote_.prev_settlement));
  }

  void Range() {
    const Rect band = TextBand(ThemeFont::kBoardRange, ThemeColor::kBoardDimBackground);
    const int half = band.Width() / 2;
    DimText(band.Adjusted(0, 0, -half, 0), "L:" + PriceText(Price(quote_.low), name_.decimals));
    DimText(band.Adjusted(half, 0, 0, 0), "H:" + PriceText(Price(quote_.high), name_.decimals));
  }

 private:
  double Price(int32_t stored) const { return name_.ToPrice(ValueOrZero(stored)); }

  Rect Band(int text_height, ThemeColor fill) {
    const Rect band(rest_.TopLeft(), {rest_.Width(), Spaced(text_height)});
    rest_.top = band.bottom;
    canvas_.Fill(band, ThemeColors[fill]);
    return band;
  }

  Rect TextBand(ThemeFont font, ThemeColor fill) {
    canvas_.SetFont(FontOf(font));
    return Band(canvas_.TextHeight(), fill);
  }

  void DimText(const Rect& rect, const QString& text) {
    canvas_.Text(rect, text, ThemeColors[ThemeColor::kTableDimText], kTextCenter);
  }

  Canvas& canvas_;
  Rect rest_;
  const IDS& name_;
  const QuoteRecord& quote_;
};

}  // namespace

SplitPrice SplitPrice::Of(double price, int decimals) {
  constexpr int kTailDigits = 2;
  const QString text = PriceText(price, decimals);
  // With one decimal, the point lies between the two digits.
  const int tail_length = decimals == 1 ? kTailDigits + 1 : kTailDigits;
  const qsizetype split = std::max<qsizetype>(text.size() - tail_length, 0);
  return {text.left(split), text.mid(split)};
}

QSize BoardCellSize() {
  const QSize name = FontOf(ThemeFont::kBoardName).Extent(u"欧元美元");
  const QSize time = FontOf(ThemeFont::kBoardTime).Extent("00:00:00");
  const QSize range = FontOf(ThemeFont::kBoardRange).Extent("L:00.0000 ");
  const int price_width = FontOf(ThemeFont::kBoardPriceHead).Width("0000") +
                          FontOf(ThemeFont::kBoardPriceTail).Width("0.0");
  const int height = Spaced(PriceHeight() + name.height() + time.height() + range.height());
  return {std::max({height, price_width, name.width(), time.width(), 2 * range.width()}), height};
}

void DrawBoardCell(Canvas& canvas, const Rect& cell, STKPTR stock) {
  const IDS* name = GetNameRecord(stock);
  if (!name) return;
  const Canvas::Clip clip(canvas, cell);
  CellPainter painter(canvas, cell, *name, *GetQuoteRecord(stock));
  painter.Name();
  painter.Time();
  painter.LastPrice();
  painter.Range();
}

}  // namespace vexa
