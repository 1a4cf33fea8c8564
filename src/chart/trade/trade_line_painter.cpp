/*
 * Draws the lines and labels of orders and positions, and the price scale and wheel of an order
 * being dragged. PaintTradeLines draws all the lines, then places and paints the labels;
 * PaintDragPrices is a separate call with a painter of its own. Within one painter, labels_
 * gathers the boxes already given out, so the sequence of the PlaceLabel calls decides which label
 * keeps its natural place. Rows and boxes come from the layout functions that the hit tests use
 * too, which keeps what is drawn and what is found together.
 */
#include "chart/trade/trade_line_painter.h"

#include <cmath>
#include <ranges>

#include "chart/cursor_marks.h"
#include "chart/trade/trade_line_layout.h"
#include "core/settings/theme.h"
#include "drawing/paint/line_pen.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr int kTradeLabelIndent = 4;
// From the end of the hint to the end of its line.
constexpr int kDragHintMargin = 56;

constexpr int kDragPriceFontHeight = 14;
constexpr int kDragPriceGap = 2;
constexpr int kDragScaleHeight = 110;
constexpr int kDragScaleMarksEachWay = 2;
// Of the scale's width.
constexpr double kDragScaleMarkShare = 0.3;

constexpr int kWheelOuterRadius = 73;
constexpr int kWheelInnerRadius = 70;
constexpr int kWheelRingWidth = 3;

Color MixColours(Color a, Color b) { return GradientStep(a, b, 1, 2); }

// Of the wheel, at that distance from its middle.
int HalfChordAt(int distance) {
  // The distance must not exceed kReach, or the root would be of a negative number. The marks go
  // out to 3 * 17 = 51, where the half chord is 46, and OrderDrag clamps the pointer's row to
  // kReach.
  return static_cast<int>(std::sqrt(DragWheel::kReach * DragWheel::kReach - distance * distance));
}

// Lives for one painting call, as it keeps references to the canvas and the scene. Labels are
// painted in the font set by the constructor; PaintPrices changes it, so no label should be
// painted by the same painter afterwards.
class TradeLinePainter {
 public:
  TradeLinePainter(Canvas& canvas, const TradeLineScene& scene)
      : canvas_(canvas), scene_(scene), pane_(scene.pane) {
    // PlaceTradeLabel measures with this same font, so the text fits the boxes that it returns.
    canvas_.SetFont(TradeLabelFont());
  }

  // All the lines come first, so that none strikes out another's label.
  template <typename Mark>
  void PaintLine(const Mark& mark) {
    if (const auto line = TradeLineAt(pane_, mark.price)) DrawLevel(StyleOf(mark), line->y);
  }
  void PaintLine(const OrderDrag& drag) { DrawLevel(StyleOf(drag.order()), RowOf(drag)); }

  void PaintLabel(const OrderLineMark& order) {
    if (const auto line = TradeLineAt(pane_, order.price)) {
      DrawOrderLabel(order, PlaceLabel(line->y, TradeLabelOf(order, scene_.decimals)));
    }
  }

  void PaintLabel(const PositionLineMark& position) {
    const std::optional<TSimpleLine> line = TradeLineAt(pane_, position.price);
    if (!line) return;
    const double profit = ShownProfitOf(position, scene_.valuation_price);
    const QString label = TradeLabelOf(position, scene_.decimals) + ' ';
    const QString profit_text = Format("%+.0f", profit);
    const int label_width = canvas_.TextWidth(label);
    // The box is sized for both parts as one text, and the profit then starts where the label's
    // width ends. The space at the end of the label keeps them apart.
    const Rect box = PlaceLabel(line->y, label + profit_text);
    canvas_.Box(box, background_, StyleOf(position).color);
    WriteIn(box, 0, label, ThemeColors[ThemeColor::kPositionLine]);
    // A profit of 0 takes the rising colour and reads "+0", as it does while there is no price to
    // value the position at.
    WriteIn(box, label_width, profit_text,
            ThemeColors[profit >= 0 ? ThemeColor::kCandleUp : ThemeColor::kCandleDown]);
  }

  // Beside the scale.
  Rect PlaceLabel(const OrderDrag& drag) {
    const int y = RowOf(drag);
    // How far the scale reaches into the pane when the axis is at the left. With the pane at 60,
    // the room at 0 and a scale 80 wide, the scale spans 1 to 81 and the label is indented by 21.
    // Where the scale fits beside the pane this is 0.
    const int covered = GetDragScaleRect(drag, y).right - pane_.area.left;
    return PlaceLabel(y, TradeLabelOf(drag.order(), scene_.decimals),
                      pane_.axis_at_right ? 0 : std::max(covered, 0));
  }

  void PaintDrag(const OrderDrag& drag, const Rect& label) {
    DrawOrderLabel(drag.order(), label);
    DrawDragHint(drag, label);
  }

  void PaintPrices(const OrderDrag& drag) {
    canvas_.SetFont(price_font_);
    // The scale is centred on the clamped row, so it stays beside the dragged line even at the
    // pane's edge.
    PaintDragPriceScale(drag, GetDragScaleRect(drag, RowOf(drag)));
    if (drag.wheel()) PaintDragWheel(drag, *drag.wheel());
  }

 private:
  // It stays in sight at the pane's edge, though its price may lie a little beyond.
  int RowOf(const OrderDrag& drag) const { return pane_.ClampRow(pane_.y_of(drag.order().price)); }

  Rect PlaceLabel(int y, const QString& text, int indent = 0) {
    return PlaceTradeLabel(pane_, y, text, labels_, indent);
  }

  template <typename Mark>
  const TradeLineStyle& StyleOf(const Mark& mark) const {
    return scene_.styles[LineKindOf(mark)];
  }

  void DrawLevel(const TradeLineStyle& style, int y) {
    CreateLinePen(style.style, style.width, style.color)
        .Draw(canvas_, {pane_.area.left, y}, {pane_.area.right, y});
  }

  void WriteIn(const Rect& box, int offset, const QString& text, Color color) {
    // Centred by the height of the canvas's current font, which must be the label font by now.
    const int top = box.top + (box.Height() - canvas_.TextHeight()) / 2;
    canvas_.Text(box.left + kTradeLabelIndent + offset, top, text, color);
  }

  void DrawOrderLabel(const OrderLineMark& order, const Rect& box) {
    canvas_.Box(box, background_, StyleOf(order).color);
    WriteIn(box, 0, TradeLabelOf(order, scene_.decimals), StyleOf(order).color);
  }

  // In a narrow chart it gives way to the label.
  void DrawDragHint(const OrderDrag& drag, const Rect& label) {
    const QString hint =
        drag.wheel() ? "鼠标右键关放大镜，ESC键取消" : "鼠标右键开放大镜，ESC键取消";
    // Laid out from the right edge leftwards, in the rows of the dragged label. That is why the
    // label must be placed before the hint can be drawn.
    const int right = pane_.area.right - kDragHintMargin;
    const Rect box(right - canvas_.TextWidth(hint) - kTradeLabelIndent, label.top + 1, right,
                   label.bottom - 1);
    if (box.left < label.right) return;
    canvas_.Fill(box, background_);
    WriteIn(box, 0, hint, StyleOf(drag.order()).color);
  }

  // On the price axis, and wider than that only for long prices.
  Rect GetDragScaleRect(const OrderDrag& drag, int y) const {
    // The topmost mark has the longest text when a digit is added: at 9999 with a tick of 1 it
    // reads 10001.
    const double highest = drag.order().price + kDragScaleMarksEachWay * drag.tick();
    const int text = price_font_.Width(DragPriceText(highest, drag.tick())) + 2 * kDragPriceGap;
    // The marks take 0.3 of the width and the text the rest, so a text of 42 with its gaps needs
    // 42 / 0.7 = 60.
    const int width = std::max(qRound(text / (1 - kDragScaleMarkShare)), DataWindow::kLeastWidth);
    // The scale lies outside the pane on the axis side, but is pushed back over the pane when the
    // room ends first.
    const int left = pane_.axis_at_right ? std::min(pane_.area.right + 1, scene_.room.right - width)
                                         : std::max(pane_.area.left - width, scene_.room.left + 1);
    return {{left, y - kDragScaleHeight / 2}, QSize(width, kDragScaleHeight)};
  }

  void PaintDragPriceScale(const OrderDrag& drag, const Rect& box) {
    canvas_.Box(box, background_, ThemeColors[ThemeColor::kFrame]);
    const int mark_end = box.left + static_cast<int>(box.Width() * kDragScaleMarkShare);
    for (int mark = -kDragScaleMarksEachWay; mark <= kDragScaleMarksEachWay; ++mark) {
      // Marks count downwards as rows do, so mark -2 is 34 rows above the middle and stands for
      // the price two ticks higher.
      const int y = box.Center().y() + mark * kDragMarkSpacing;
      canvas_.Line(box.left + 1, y, mark_end, y, ink_);
      canvas_.Text(mark_end + kDragPriceGap, y - canvas_.TextHeight() / 2,
                   MarkText(drag, drag.order().price, mark), ink_);
    }
  }

  void PaintDragWheel(const OrderDrag& drag, const DragWheel& wheel) {
    const int x = wheel.centre.x();
    const int middle = wheel.centre.y();
    const Color rim = ThemeColors[ThemeColor::kSeparator];
    const auto ring = [&](int radius, Color color, std::optional<Color> fill) {
      // An empty rectangle at the centre, grown by the radius on each side, bounds the circle.
      canvas_.Ellipse(Rect(wheel.centre, QSize(0, 0)).Inset(-radius),
                      Pen(color, kWheelRingWidth, LineStyle::kSolid, Ink::kSmooth), fill);
    };
    // The outer ring goes first, because its fill covers the chart beneath and would wipe out
    // anything of the wheel drawn earlier.
    ring(kWheelOuterRadius, rim, background_);
    ring(kWheelInnerRadius, MixColours(background_, rim), std::nullopt);

    canvas_.Line(x, middle - DragWheel::kReach, x, middle + DragWheel::kReach, rim);
    for (int mark = -DragWheel::kMarksEachWay; mark <= DragWheel::kMarksEachWay; ++mark) {
      const int y = wheel.RowOf(mark);
      const QString text = MarkText(drag, wheel.price, mark);
      // Each mark runs from the upright line to the rim on the right, which leaves the left half
      // for the prices.
      canvas_.Line(x, y, x + HalfChordAt(y - middle), y, rim);
      canvas_.Text(x - canvas_.TextWidth(text) - kDragPriceGap, y - canvas_.TextHeight() / 2, text,
                   ink_);
    }

    const TradeLineStyle& style = StyleOf(drag.order());
    // The pointer's line spans the whole chord. At 40 rows from the middle it reaches 56 to either
    // side.
    const int half = HalfChordAt(wheel.pointer_y - middle);
    CreateLinePen(style.style, style.width, style.color)
        .Draw(canvas_, {x - half, wheel.pointer_y}, {x + half, wheel.pointer_y});
  }

  static QString MarkText(const OrderDrag& drag, double middle_price, int mark) {
    // Around 3520 with a tick of 0.2, mark -3 gives 3520.6. The difference is rounded again
    // because DragPriceText truncates when the tick is 1 or more, and a price a hair too low would
    // read one less.
    return DragPriceText(RoundToTick(middle_price - mark * drag.tick(), drag.tick()), drag.tick());
  }

  Canvas& canvas_;
  const TradeLineScene& scene_;
  const PricePane& pane_;
  // Those that have their place.
  std::vector<Rect> labels_;
  const Color background_ = ThemeColors[ThemeColor::kBackground];
  // The inverse of the background, so that it follows the theme. It is initialised from
  // background_, which must stay declared before it.
  const Color ink_ = background_ ^ Color::kWhite;
  const Font price_font_{u"Arial", kDragPriceFontHeight};
};

}  // namespace

TradeLineStyles TradeLineStyles::Load() {
  TradeLineStyles styles;
  // The index is cast to a kind, so by_kind has to follow the order of the TradeLineKind values,
  // counted from 0.
  for (size_t kind = 0; kind < styles.by_kind.size(); ++kind) {
    styles.by_kind[kind] = LoadTradeLineStyle(static_cast<TradeLineKind>(kind));
  }
  return styles;
}

void PaintTradeLines(Canvas& canvas, const TradeLineScene& scene, const TradeMarks& marks,
                     const std::optional<OrderDrag>& drag) {
  // The dragged order is drawn from the drag, at the price on offer, so its copy in the marks is
  // left out by number. The view can't be const, since a filter view has no const begin().
  auto orders_at_rest = marks.orders | std::views::filter([&drag](const OrderLineMark& order) {
                          return !drag || drag->order().number != order.number;
                        });
  TradeLinePainter painter(canvas, scene);
  // What is left of an order shows over the position that its fills have opened.
  for (const PositionLineMark& position : marks.positions) painter.PaintLine(position);
  for (const OrderLineMark& order : orders_at_rest) painter.PaintLine(order);
  if (drag) painter.PaintLine(*drag);
  // The positions' labels give way, as their width changes with the profit.
  const Rect dragged_label = drag ? painter.PlaceLabel(*drag) : Rect();
  // The dragged label has taken its place already, so these move aside for it. It is painted last
  // all the same, to lie on top where they still overlap.
  for (const OrderLineMark& order : orders_at_rest) painter.PaintLabel(order);
  for (const PositionLineMark& position : marks.positions) painter.PaintLabel(position);
  if (drag) painter.PaintDrag(*drag, dragged_label);
}

// The new painter starts with no labels placed, and its change of font can't affect those of
// PaintTradeLines.
void PaintDragPrices(Canvas& canvas, const TradeLineScene& scene, const OrderDrag& drag) {
  TradeLinePainter(canvas, scene).PaintPrices(drag);
}

}  // namespace vexa
