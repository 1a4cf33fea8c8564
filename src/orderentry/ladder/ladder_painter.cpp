/*
 * Draws the ladder one cell at a time from the LadderModel that it refers to, which must outlive
 * it. PaintCell fills the ground, then picks by row and column between a header caption, plain
 * text, the balance bar and a price with its level mark. Texts and colours are worked out from the
 * model at each call, so a change in the model shows only once its cells are painted again.
 */
#include "orderentry/ladder/ladder_painter.h"

#include <fmt/format.h>

#include "orderentry/panel_look.h"

namespace vexa {
namespace {

constexpr Color kLadderHeaderFace = ToColor(0xD6D6D6);
constexpr Color kLadderPlainFace = ToColor(0xF3F3F3);
constexpr Color kLadderBuyFace = ToColor(0xD8D8FF);
constexpr Color kLadderSellFace = ToColor(0xCFF3CF);
constexpr Color kLadderLastFace = ToColor(0x80EEF2);

// Indexed by LadderColumn, so the captions must keep the order of that enum.
constexpr QStringView kLadderHeaders[kLadderColumnCount] = {
    u"持仓量", u"未成交", u"买入栏", u"价格", u"卖出栏", u"未成交", u"持仓量"};
// The best level is marked with its side instead.
constexpr QStringView kLevelNumerals = u"一二三四五六七八九十";

constexpr int kLadderTextInsetX = 3;
constexpr int kLadderTextInsetY = 1;
constexpr int kBalanceInset = 5;
constexpr int kMarkIndent = 6;
constexpr int kMarkPadding = 3;
constexpr int kMarkCorner = 5;

Rect LadderTextRect(const Rect& cell) { return cell.Inset(kLadderTextInsetX, kLadderTextInsetY); }

}  // namespace

void LadderPainter::PaintCell(Canvas& canvas, GridCell cell, const Rect& rect,
                              bool dragging) const {
  // The fill comes first, as text, bar and marks are drawn over it.
  canvas.Fill(rect, CellBackground(cell));
  if (cell.row == kLadderHeaderRow) {
    const bool gives_up = dragging && cell.col == kLadderPrices;
    canvas.SetFont(header_font_);
    canvas.Text(LadderTextRect(rect), gives_up ? u"取消" : kLadderHeaders[cell.col], Color::kBlack,
                kTextCenter);
  } else if (cell.col == kLadderPrices) {
    cell.row == kLadderSummaryRow ? PaintBalance(canvas, rect) : PaintPrice(canvas, cell.row, rect);
  } else if (const std::string text = CellText(cell); !text.empty()) {
    const bool of_book = cell.col == kLadderBids || cell.col == kLadderAsks;
    canvas.SetFont(volume_font_);
    canvas.Text(LadderTextRect(rect), text,
                of_book && cell.row != kLadderSummaryRow ? kPanelInk : Color::kBlack, kTextCenter);
  }
}

Color LadderPainter::CellBackground(GridCell cell) const {
  const LadderScale& scale = model_.scale();
  if (cell.row == kLadderHeaderRow) return kLadderHeaderFace;
  if (cell.row == kLadderSummaryRow) return kLadderPlainFace;
  if (cell.col != kLadderPrices) return cell.col < kLadderPrices ? kLadderBuyFace : kLadderSellFace;
  // Without a current price this compares with 0 ticks, which no row stands for, so no row is lit.
  const bool is_last = scale.IsPriceRow(cell.row) &&
                       scale.TicksOfRow(cell.row) == scale.TicksOf(model_.current_price());
  return is_last ? kLadderLastFace : kLadderPlainFace;
}

std::string LadderPainter::CellText(GridCell cell) const {
  const TradeDirection side = SideOfLadderColumn(cell.col);
  switch (cell.col) {
    case kLadderLongs:
    case kLadderShorts:
      if (!model_.HoldsInRow(side, cell.row)) return {};
      // 3/5 reads as five lots held, three of which can be closed.
      return fmt::format("{}/{}", model_.side(side).closable, model_.side(side).held);
    case kLadderBuyOrders:
    case kLadderSellOrders: {
      const int pending = model_.PendingInRow(side, cell.row);
      return pending > 0 ? std::to_string(pending) : std::string();
    }
    case kLadderPrices:
      if (!model_.scale().IsPriceRow(cell.row)) return {};
      return fmt::format("{:.{}f}", model_.scale().PriceOfRow(cell.row), model_.decimals());
    default:
      return BookText(side, cell.row);
  }
}

std::string LadderPainter::BookText(TradeDirection side, int row) const {
  const LadderScale& scale = model_.scale();
  const LadderSide& book = model_.side(side);
  // A ladder without rows shows no total, rather than a 0.
  if (row == kLadderSummaryRow && scale.price_rows > 0) return std::to_string(book.book_volume);
  if (!scale.IsPriceRow(row)) return {};
  const std::optional<int> level = book.BookLevelOfPrice(scale.TicksOfRow(row));
  return level ? std::to_string(book.levels[*level].volume) : std::string();
}

void LadderPainter::PaintBalance(Canvas& canvas, const Rect& rect) const {
  const int64_t bids = model_.side(TradeDirection::kBuy).book_volume;
  const int64_t total = bids + model_.side(TradeDirection::kSell).book_volume;
  // Leaves the plain ground, and keeps the division below from a total of 0.
  if (total == 0) return;
  const Rect bar = rect.Inset(0, kBalanceInset);
  // Multiplied before dividing, as whole numbers would lose the share: 300 bid and 100 asked on a
  // width of 80 put the border 60 from the left.
  const int border = bar.left + static_cast<int>(bids * bar.Width() / total);
  canvas.Fill({bar.left, bar.top, border, bar.bottom}, kPanelRise);
  canvas.Fill({border, bar.top, bar.right, bar.bottom}, kPanelFall);
}

Color LadderPainter::PriceColor(Ticks price) const {
  const double change = price * model_.scale().tick - model_.reference_price();
  // Comes before the test of the sign, because ticks times a fractional tick can miss the
  // reference price by a rounding error.
  if (SamePrice(change, 0)) return Color::kBlack;
  return change > 0 ? kPanelRise : kPanelFall;
}

void LadderPainter::PaintPrice(Canvas& canvas, int row, const Rect& rect) const {
  if (!model_.scale().IsPriceRow(row)) return;
  const Ticks price = model_.scale().TicksOfRow(row);
  const std::optional<int> bid = model_.side(TradeDirection::kBuy).BookLevelOfPrice(price);
  const std::optional<int> ask = model_.side(TradeDirection::kSell).BookLevelOfPrice(price);
  const Color color = PriceColor(price);

  // An empty optional is unequal to 0, so only a price at the best level of a side gets the larger
  // font.
  canvas.SetFont(bid == 0 || ask == 0 ? best_price_font_ : price_font_);
  canvas.Text(rect, CellText({kLadderPrices, row}), color, kTextCenter);
  const Color ground = CellBackground({kLadderPrices, row});
  // A price found on both sides gets one mark, for the better level: bid level 2 and ask level 0
  // mark the ask. A tie goes to the bid.
  if (bid && (!ask || *bid <= *ask)) {
    PaintLevelMark(canvas, rect, TradeDirection::kBuy, *bid, color, ground);
  } else if (ask) {
    PaintLevelMark(canvas, rect, TradeDirection::kSell, *ask, color, ground);
  }
}

void LadderPainter::PaintLevelMark(Canvas& canvas, const Rect& rect, TradeDirection side, int level,
                                   Color color, Color ground) const {
  const bool of_bid = side == TradeDirection::kBuy;
  const QStringView best = of_bid ? u"买" : u"卖";
  // Levels count from 0 and the numerals from one, so level 1 shows 二. The level must stay below
  // 10, the number of numerals.
  const QStringView text = level == 0 ? best : kLevelNumerals.sliced(level, 1);
  const QSize size = mark_font_.Extent(text);
  const QPoint corner(of_bid ? rect.left + kMarkIndent : rect.right - kMarkIndent - size.width(),
                      rect.top + (rect.Height() - size.height()) / 2);
  // The negative inset grows the box by 3 pixels around the text. The box is filled, so it must be
  // drawn before the text.
  canvas.RoundBox(Rect(corner, size).Inset(-kMarkPadding), kMarkCorner, ground, color);
  canvas.SetFont(mark_font_);
  canvas.Text(corner, text, color);
}

}  // namespace vexa
