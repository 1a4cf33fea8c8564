/*
 * Paints the price profile from top to bottom: header, frame, a bar for each traded price in view,
 * the figures of one price, then the volumes by tick nature for futures and the average prices. A
 * ProfilePainter lives for a single Paint(), and derives its whole geometry from the scene when it
 * is built. Below the chart's prices y_ is the running position: NextRow() moves it down, so the
 * order of the calls is the order on the page. The header rectangles are worked out here for the
 * page's hit tests too.
 */
#include "chart/panel/price_volume_painter.h"

#include <cmath>

#include "chart/panel/panel_tabs.h"
#include "core/settings/theme.h"
#include "platform/os/format.h"
#include "platform/os/numbers.h"
#include "views/child_view.h"

namespace vexa {
namespace {

constexpr char kRangeLinkText[] = "设置统计范围";
constexpr char kCompareText[] = "对比模式";
constexpr Rect kCompareBox{15, 3, 27, 15};
constexpr int kCompareTextLeft = 30;
constexpr int kSwitchesTop = 2;
constexpr int kSwitchesBottom = 17;

class ProfilePainter {
  using enum ThemeColor;

 public:
  ProfilePainter(Canvas& canvas, const ProfileScene& scene) : canvas_(canvas), scene_(scene) {}

  void Paint() {
    PaintHeader();
    PaintFrame();
    if (scene_.prices) {
      PaintProfile();
      DrawPriceVolumeCursor();
    }
    // Set outright rather than carried on, so the blocks below keep their place when there are no
    // prices and the cursor's figures are left out. With rows of 16 and gaps of 10 this is 2 * 26
    // + 9 = 61 below below_prices_, one pixel under the line that ends the cursor's figures.
    y_ = below_prices_ + kInfoRows * (row_gap_ + row_height_) + row_gap_ - 1;
    if (is_future_) DrawTickNatureTable();
    DrawAveragePriceBlock();
  }

 private:
  static constexpr int kHeaderBottom = 18;
  static constexpr int kMargin = 3;
  static constexpr int kWidestRowGap = 10;
  static constexpr int kInfoRows = 2;
  static constexpr int kNatureRows = 4;
  static constexpr int kAverageRows = 2;
  static constexpr int kProfileMargin = 4;

  // One side of a row that has a bar to either side of the middle.
  struct Share {
    QStringView label;
    // The whole bar, painted in kVolume before the inner part covers some of it.
    double volume;
    // The part next to the middle, which has `color`.
    double inner;
    ThemeColor color;
  };

  void Text(const Rect& rect, QAnyStringView text, const Font& font, ThemeColor color, int align) {
    canvas_.SetFont(font);
    canvas_.Text(rect, text, ThemeColors[color], align | kTextVCenter | kTextNoClip);
  }

  void LineAcross(int y, ThemeColor color) { canvas_.Line(0, y, width_, y, ThemeColors[color]); }

  // The gap is taken before the row, so y_ is left at the bottom of the last row and not at the
  // top of the next.
  Rect NextRow() {
    const Rect row(kMargin, y_ + row_gap_, width_ - kMargin, y_ + row_gap_ + row_height_);
    y_ = row.bottom;
    return row;
  }
  Rect LeftHalf(const Rect& row) const {
    return {row.left, row.top, middle_ - kMargin, row.bottom};
  }
  Rect RightHalf(const Rect& row) const {
    return {middle_ + kMargin, row.top, row.right, row.bottom};
  }

  // A figure that is too long for its room runs on, away from the label.
  void PaintPair(Rect room, QStringView label, const QString& figure, ThemeColor color,
                 bool label_at_right = false) {
    // A label of 40 and a figure of 60 need 101 pixels. In a room of 90 the rectangle grows by the
    // 11 that lack, on the side away from the label, which thus stays where it is.
    const int needed = fonts_.label.Width(label) + 1 + fonts_.figure.Width(figure);
    const int lacking = std::max(needed - room.Width(), 0);
    room = label_at_right ? room.Adjusted(-lacking, 0, 0, 0) : room.Adjusted(0, 0, lacking, 0);
    Text(room, label, fonts_.label, kLabel, label_at_right ? kTextRight : kTextLeft);
    Text(room, figure, fonts_.figure, color, label_at_right ? kTextLeft : kTextRight);
  }

  void PaintPrice(const Rect& room, QStringView label, double price) {
    // Prices are compared in stored units. Without a pane the middle counts as 0, so a price above
    // zero takes the rising color.
    const auto middle = static_cast<double>(scene_.prices ? scene_.prices->Middle() : 0);
    const ThemeColor color = price == middle ? kFigure : price > middle ? kRising : kFalling;
    PaintPair(room, label, scene_.display.Text(scene_.stock.name, price), color);
  }

  void PaintHeader() {
    const Color ink = ThemeColors[kLabel];
    const Rect link = RangeLinkRect(width_);
    Text(link, kRangeLinkText, fonts_.label, kLabel, kTextLeft);
    canvas_.Line(link.left, link.bottom - 1, link.right, link.bottom - 1, ink);
    // An index has no two sides to compare, so it gets neither the box nor its label.
    if (is_index_) return;
    const Rect label(kCompareTextLeft, link.top, middle_, link.bottom);
    Text(label, kCompareText, fonts_.label, kLabel, kTextLeft);
    canvas_.Frame(kCompareBox, ink);
    // Three strokes, each a pixel lower, make one thick tick. The lowest point is 9 below the
    // corner, inside the box of 12.
    for (int dy = 0; dy < 3 && compare_; ++dy) {
      const QPoint corner = kCompareBox.TopLeft() + QPoint(0, dy);
      canvas_.Polyline({corner + QPoint(2, 5), corner + QPoint(4, 7), corner + QPoint(10, 1)}, ink);
    }
  }

  void PaintFrame() {
    LineAcross(kHeaderBottom, kFrame);
    if (compare_) canvas_.Line(middle_, kHeaderBottom, middle_, bottom_, ThemeColors[kFrame]);
    LineAcross(bottom_ + 1, kFrame);
    // Where another window of the chart follows.
    if (below_prices_ <= page_bottom_) LineAcross(bottom_, kFrame);
  }

  void PaintProfile() {
    // Each mode is scaled to its own largest volume, so that the longest bar just fills its room.
    // On a page 200 wide the middle is 100 and the room 96 when comparing; half of the largest
    // volume gives 48.
    const double largest = compare_ ? figures_.largest_side : figures_.largest_total;
    const int room = (compare_ ? middle_ : width_) - kProfileMargin;
    const auto length = [&](double volume) {
      return std::clamp(SaturateCast<int>(room * volume / largest), 0, width_);
    };
    // Several prices can fall on one row. Their bars start from the same edge in the same color,
    // so the longest of them is what shows.
    for (const auto& [price, volumes] : figures_.by_price) {
      if (!scene_.prices->Shows(price)) continue;
      const auto [bought, sold] = volumes;
      const int y = scene_.prices->RowOf(price);
      if (compare_) {
        // Sold volume grows to the right and bought volume to the left. Both leave out the middle
        // column, where PaintFrame() has drawn its line.
        canvas_.Fill({middle_ + 1, y, middle_ + 1 + length(sold), y + 1}, ThemeColors[kFalling]);
        canvas_.Fill({middle_ - length(bought), y, middle_, y + 1}, ThemeColors[kRising]);
      } else {
        canvas_.Fill({0, y, length(bought + sold), y + 1}, ThemeColors[kFigure]);
      }
    }
  }

  void DrawPriceVolumeCursor() {
    // With no price under the pointer, the figures are those of the traded price nearest to
    // INT32_MAX, which is the highest. Only a price that the pointer chose has its row inverted.
    const int32_t price = scene_.cursor.value_or(figures_.NearestPrice(INT32_MAX));
    if (scene_.cursor && scene_.prices->Shows(price)) {
      const int row = scene_.prices->RowOf(price);
      canvas_.Invert({0, row, width_, row + 1});
    }
    const auto level = figures_.by_price.find(price);
    // A price without an entry shows zero volumes, and the rows keep their layout.
    const SideVolumes volumes = level == figures_.by_price.end() ? SideVolumes() : level->second;
    const auto lots = [this](double volume) {
      // Part of a lot is dropped: 1960 at 100 to the lot is 19.6 and shows as 19, where the format
      // alone would round it to 20.
      return Format("%.0f", std::trunc(volume / scene_.stock.name.VolumeUnit()));
    };
    y_ = below_prices_;
    PaintPrice(LeftHalf(NextRow()), u"价格", price);
    const Rect sides = NextRow();
    if (is_index_) {
      PaintPair(LeftHalf(sides), u"成交", lots(volumes.bought + volumes.sold), kFigure);
    } else {
      PaintPair(LeftHalf(sides), u"多方成交", lots(volumes.bought), kRising);
      PaintPair(RightHalf(sides), u"空方成交", lots(volumes.sold), kFalling);
    }
    LineAcross(y_ + row_gap_ - 2, kFrame);
  }

  void DrawTickNatureTable() {
    using enum TickNature;
    // One maximum serves all four rows, so bar lengths can be compared between rows as well as
    // within one.
    double largest = 0;
    for (const auto& nature : figures_.natures) largest = std::max(largest, nature.volume);
    const auto share = [this](TickNature nature, ThemeColor color) {
      // The swapped part of the volume becomes the inner bar in the side's color, and the
      // remainder shows as plain volume.
      const auto [volume, swapped] = figures_.Of(nature);
      return Share{TickNatureName(nature, MarketKind::kDomesticFutures), volume, swapped, color};
    };
    for (const auto& [left, right] : {std::pair{kLongSwap, kShortSwap},
                                      {kBothOpen, kBothClose},
                                      {kLongOpen, kShortOpen},
                                      {kShortClose, kLongClose}}) {
      PaintShares(share(left, kRising), share(right, kFalling), largest);
    }
    y_ += row_gap_;
    LineAcross(y_, kSeparator);
  }

  void DrawAveragePriceBlock() {
    const Rect row = NextRow();
    const double sold_at = figures_.AveragePrice(&SideVolumes::sold);
    // For an index the sold side alone supplies the one average that shows.
    if (is_index_) return PaintPrice(LeftHalf(row), u"均价", sold_at);
    PaintPrice(LeftHalf(row), u"多方均价", figures_.AveragePrice(&SideVolumes::bought));
    PaintPrice(RightHalf(row), u"空方均价", sold_at);
    const auto [bought, sold] = figures_.volumes;
    // Inner and whole volume are equal here, so the colored bar covers the plain one entirely.
    PaintShares({u"多", bought, bought, kRising}, {u"空", sold, sold, kFalling},
                std::max(bought, sold));
  }

  void PaintShares(const Share& left, const Share& right, double largest) {
    const Rect row = NextRow();
    const int third = width_ / 3;
    const auto length = [&](double volume) {
      // Each bar stays within its half of the middle third, as the outer thirds hold the texts. At
      // a width of 240 a third is 80 and the longest length 39, so 100 out of 300 gives 13. The
      // least length, 1, ends where the bar begins and paints nothing.
      return std::clamp(SaturateCast<int>((third / 2 - 1) * volume / largest), 1, width_);
    };
    for (const auto& [share, way] : {std::pair{left, -1}, {right, +1}}) {
      for (const auto& [volume, color] :
           {std::pair{share.volume, kVolume}, {share.inner, share.color}}) {
        // The left bar runs backwards: from a middle of 120 a length of 13 gives 119 and 107,
        // which have to be swapped for a rectangle. The braces matter, because minmax of a list
        // returns values, while its form with two arguments would return references to
        // temporaries.
        const auto [from, to] = std::minmax({middle_ + way, middle_ + way * length(volume)});
        canvas_.Fill({from, row.top, to, row.bottom}, ThemeColors[color]);
      }
    }
    const auto percent = [this](const Share& s) {
      return Format("%.1f%%", figures_.Percent(s.volume));
    };
    PaintPair({row.left, row.top, third, row.bottom}, left.label, percent(left), kFigure);
    PaintPair({2 * third, row.top, row.right, row.bottom}, right.label, percent(right), kFigure,
              true);
  }

  // The rows move closer together before the last ones have no room. A line parts their groups.
  int RowGap() const {
    const int rows = kInfoRows + (is_future_ ? kNatureRows : 0) + kAverageRows;
    const int room = page_bottom_ - below_prices_;
    // The two gaps beyond the rows are for the lines between the groups. Futures have 8 rows; at a
    // height of 16 they take 128, so a room of 200 leaves 72 / 10 = 7 for each gap. Below a gap of
    // 2 nothing shrinks further, and the last rows run past the room.
    return std::clamp((room - rows * row_height_) / (rows + 2), 2, kWidestRowGap);
  }

  Canvas& canvas_;
  const ProfileScene& scene_;
  const PriceVolumeFigures& figures_ = scene_.figures;
  const ViewFonts& fonts_ = TChildView::Fonts();
  const int width_ = scene_.size.width();
  const int middle_ = width_ / 2;
  const int page_bottom_ = scene_.size.height() - PanelTabs::kHeight;
  const int bottom_ = scene_.bottom_row;
  const bool is_index_ = scene_.stock.market.IsIndexType(scene_.stock.name.type);
  const bool is_future_ = scene_.stock.InFuturesMarket();
  // An index is painted as totals, whatever the switch says.
  const bool compare_ = scene_.compare && !is_index_;
  const int below_prices_ = bottom_ + 2;
  const int row_height_ = fonts_.label.Height();
  // RowGap() reads is_future_, page_bottom_, below_prices_ and row_height_. Members are
  // initialized in the order of their declaration, so this one has to stay below those.
  const int row_gap_ = RowGap();
  int y_ = 0;
};

}  // namespace

int32_t ProfilePrices::Stored(double price) const {
  // Rounding makes up for binary fractions: 2.3 * 100 comes out just under 230, and cutting it off
  // would store 229.
  return SaturateCast<int32_t>(std::round(price * name_.divisor));
}

Rect CompareSwitchRect() {
  const int right = kCompareTextLeft + TChildView::Fonts().label.Width(kCompareText);
  return {kCompareBox.left, kSwitchesTop, right, kSwitchesBottom};
}

// PaintHeader() and the page's hit tests both use this, so the link is clickable exactly where it
// is drawn. The width has to be the page's own in both.
Rect RangeLinkRect(int width) {
  const int right = width / 2 + TChildView::Fonts().label.Width(kRangeLinkText);
  return {width / 2, kSwitchesTop, right, kSwitchesBottom};
}

void PriceVolumePaint(Canvas& canvas, const ProfileScene& scene) {
  ProfilePainter(canvas, scene).Paint();
}

}  // namespace vexa
