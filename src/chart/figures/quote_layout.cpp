/*
 * Arranges the quote block from top to bottom as lists of fills, texts and clickable zones,
 * without painting anything. LayOutQuoteBlock runs a new QuoteLayouter for each row padding until
 * the height suits, then cuts off what still has no room. Within a run, y_ is the top of the row
 * in hand: the Add functions place things there, and move it on once a row is complete. Cells come
 * in pairs, and row_open_ tells that the left one is waiting for its partner. Texts and colours
 * come from FormatQuoteItem.
 */
#include "chart/figures/quote_layout.h"

#include "marketdata/market/shown_facts.h"

namespace vexa {
namespace {

// Zones for items placed by AddCell. They fill the numbers between the five listed bids, which end
// at 9, and kConversion at 17.
constexpr std::pair<QuoteItem, int> kItemZones[] = {
    {QuoteItem::kPrevSettlement, 10}, {QuoteItem::kLow, 11},     {QuoteItem::kOpen, 12},
    {QuoteItem::kHigh, 13},           {QuoteItem::kLimitUp, 14}, {QuoteItem::kLimitDown, 15},
    {QuoteItem::kPrevClose, 16},
};

// These labels replace those of QuoteItemLabel. The rows get no zones, so their prices cannot be
// clicked.
constexpr std::pair<const char*, QuoteItem> kStockIndexRows[] = {
    {"最新指数", QuoteItem::kLast},
    {"指数涨跌", QuoteItem::kChange},
    {"涨跌幅度", QuoteItem::kChangePercent},
    {"昨日收盘", QuoteItem::kPrevClose},
    {"今日开盘", QuoteItem::kOpen},
    {"今日最高", QuoteItem::kHigh},
    {"今日最低", QuoteItem::kLow},
    {"总成交量", QuoteItem::kVolume},
    {"总成交额", QuoteItem::kAmountOrInterest},
};

QString QuoteBlockTitle(const LoadedStock& stock) {
  return NameAndCode(stock.name, DisplayCode(stock.stock));
}

// Works its way down the block.
class QuoteLayouter {
 public:
  static constexpr int kPadding = 2;

  QuoteLayouter(const QuoteSource& source, const QuoteLook& look, int row_padding)
      : source_(source), look_(look), fonts_(look.fonts), row_padding_(row_padding) {}

  // Callable only on an rvalue, because it moves the layout out and leaves the object spent.
  QuoteLayout Run() && {
    AddTitle();
    AddVolumeBar();
    // A stock index shows its fixed rows whatever items were chosen.
    source_.IsIndex() && source_.stock.InStockMarket() ? AddIndexRows() : AddItems();
    AddLine();
    if (const auto& conversion = source_.display.conversion()) AddConversion(*conversion);
    layout_.height = y_;
    return std::move(layout_);
  }

 private:
  static constexpr int kMargin = 5;
  static constexpr int kValueDigits = 10;
  static constexpr int kBarHeight = 4;
  // The pane's own button lies over the title's line.
  static constexpr int kCornerButton = 20;
  static constexpr int kArrowOffset = 14;
  static constexpr int kArrowRows = 7;

  void AddFill(const Rect& rect, ThemeColor color) { layout_.fills.push_back({rect, color}); }

  void AddLine() {
    AddFill({0, y_, look_.width, y_ + 1}, ThemeColor::kFrame);
    ++y_;
  }

  // In the middle of a row that begins at y_. Returns its room in that row.
  Rect AddText(int x, int row_height, QString text, const Font& font, ThemeColor color) {
    const Rect rect({x, y_ + (row_height - font.Height()) / 2}, font.Extent(text));
    layout_.texts.push_back({rect, std::move(text), font, color});
    // The whole height of the row is returned, not just the text's, so that a zone made from it
    // leaves no gaps between rows.
    return {rect.left, y_, rect.right, y_ + row_height};
  }

  Rect AddLabel(int x, int row_height, QString label) {
    return AddText(x, row_height, std::move(label), fonts_.label, ThemeColor::kLabel);
  }

  // It ends at `right`, unless it would then begin before `least_left`.
  QuoteLayout::Zone AddValue(QuoteItem item, int least_left, int right, int row_height,
                             const Font& font) {
    ItemValue value = FormatQuoteItem(source_, item);
    // With `right` at 100, `least_left` at 50 and a text 60 wide, it begins at 50 and runs on to
    // 110.
    const int x = std::max(least_left, right - font.Width(value.text));
    return {AddText(x, row_height, std::move(value.text), font, value.color), value.price};
  }

  void AddTitle() {
    const Font& font = fonts_.title;
    const int room = look_.width - kCornerButton;
    const QString title = font.Elided(QuoteBlockTitle(source_.stock), room - kPadding);
    const int width = font.Width(title);
    const int height = font.Height() + 2 * kPadding;
    // Centred in the full width, but moved left where it would run under the button. In a width of
    // 200, a title of 170 would end at 185; it begins at 10 instead of 15 and ends at 180.
    AddText(std::min((look_.width - width) / 2, room - width), height, title, font,
            ThemeColor::kInstrumentTitle);
    y_ += height;
    AddLine();
  }

  void AddVolumeBar() {
    double bids = 0;
    double asks = 0;
    for (int level = 0; level < kDepthLevels; ++level) {
      bids += source_.stock.quote.bids[level].volume;
      asks += source_.stock.quote.asks[level].volume;
    }
    // An empty book gets no bar, which also keeps the division below from having a zero divisor.
    if (bids + asks == 0) return;
    // One pixel stays free at either end. In a width of 202, bids of 300 against asks of 100 give
    // 1 + 150 = 151, so the bids fill 1 to 151 and the asks 151 to 201.
    const int split = 1 + static_cast<int>((look_.width - 2) * bids / (bids + asks));
    AddFill({1, y_, split, y_ + kBarHeight}, ThemeColor::kFalling);
    AddFill({split, y_, look_.width - 1, y_ + kBarHeight}, ThemeColor::kRising);
    y_ += kBarHeight;
    AddLine();
  }

  void AddIndexRows() {
    for (const auto& [label, item] : kStockIndexRows) {
      const int left = AddLabel(kMargin, row_height_, label).right + kPadding;
      // The right edge lies further out than in the two-column rows, to make up for the longer
      // labels.
      AddValue(item, left, value_right_ + kMargin + label_width_, row_height_, fonts_.figure);
      y_ += row_height_;
    }
  }

  void AddItems() {
    std::optional<ItemGroup> group;
    for (const uint8_t code : look_.items) {
      // A 0 ends the list, even if other codes follow it.
      if (code == 0) break;
      const QuoteItem item{code};
      // Skipped before the groups are compared, so that a hidden item does not bring a line with
      // it.
      if (!Shows(item)) continue;
      if (group && group != QuoteItemGroup(item)) {
        // The half-filled row has to be closed first, as y_ is still at its top and the line would
        // run through it.
        CloseRow();
        AddLine();
      }
      group = QuoteItemGroup(item);
      if (group == ItemGroup::kBids || group == ItemGroup::kAsks) {
        AddLevels(group == ItemGroup::kBids, LevelOf(item));
      } else {
        AddCell(item);
      }
    }
    CloseRow();
  }

  // From 0; also 0 for what is no price of the book.
  static int LevelOf(QuoteItem item) {
    const auto from = [item](QuoteItem best) {
      return static_cast<int>(item) - static_cast<int>(best);
    };
    const ItemGroup group = QuoteItemGroup(item);
    // The third bid, 19, gives 2. Items from kBid6 on would give numbers that are no levels, but
    // Shows turns them away before AddLevels could get them.
    if (group == ItemGroup::kBids) return from(QuoteItem::kBid1);
    return group == ItemGroup::kAsks ? from(QuoteItem::kAsk1) : 0;
  }

  bool Shows(QuoteItem item) const {
    if (item == QuoteItem::kLimitUp || item == QuoteItem::kLimitDown) {
      return source_.stock.market.kind() != MarketKind::kSpot;
    }
    // With fewer than five levels only the best one shows, even where the market has two or three.
    return item < QuoteItem::kBid6 && (LevelOf(item) == 0 || depth_ >= kListedLevels);
  }

  // The fifth level brings the deeper ones with it, on its outer side.
  void AddLevels(bool bid, int level) {
    const bool deep = level == kListedLevels - 1 && depth_ == kDepthLevels && look_.deep_book;
    const int count = deep ? 1 + kDepthLevels - kListedLevels : 1;
    // With ten levels, the fifth ask draws levels 9 down to 4 and the fifth bid draws 4 up to 9,
    // counted from 0. Asks thus run down towards the best, and bids away from it.
    for (int i = 0; i < count; ++i) AddLevel(bid, level + (bid ? i : count - 1 - i));
  }

  void AddLevel(bool bid, int level) {
    const bool deep = level >= kListedLevels;
    // Level 7 is step 2 of the deeper five: as a bid it is item 55 and zone 25, as an ask item 65
    // and zone 20. Ask zones count backwards, so the step is subtracted.
    const int step = level % kListedLevels;
    const QuoteItem item = (bid ? (deep ? QuoteItem::kBid6 : QuoteItem::kBid1)
                                : (deep ? QuoteItem::kAsk6 : QuoteItem::kAsk1)) +
                           step;
    const int zone = bid ? (deep ? quote_zone::kBid6 : quote_zone::kBid1) + step
                         : (deep ? quote_zone::kAsk6 : quote_zone::kAsk1) - step;
    const Font& font = level == 0 ? fonts_.enlarged_figure : fonts_.figure;
    const int height = RowHeight(font);

    // A book of a single level needs no number in its label.
    AddLabel(kMargin, height, depth_ > 1 ? QuoteItemLabel(source_, item) : bid ? "买入" : "卖出");
    layout_.zones[zone] = AddValue(item, 2 * kMargin + label_width_, value_right_, height, font);
    // The volume begins where the right column does, or further right when a long price reaches
    // into that column.
    const int left = std::max(look_.width - value_right_, layout_.zones[zone].rect.right + kMargin);
    // Equal bounds make AddValue begin exactly at `left`, so the volume is aligned to the left.
    AddValue(item + kListedLevels, left, left, height, font);
    y_ += height;
  }

  // A long label and its value spread into the gap between the columns.
  void AddCell(QuoteItem item) {
    QString label = QuoteItemLabel(source_, item);
    const int needed = fonts_.label.Width(label) + kPadding;
    // The value is placed before its label, because in the right column the label's place depends
    // on where the value begins.
    const QuoteLayout::Zone value =
        row_open_ ? AddValue(item, 0, look_.width - kMargin, row_height_, fonts_.figure)
                  : AddValue(item, kMargin + needed, value_right_, row_height_, fonts_.figure);
    // On the right, a long value pushes its label to the left. On the left, the label stays put
    // and `needed` has already pushed the value to the right.
    const int x =
        row_open_ ? std::min(look_.width - value_right_, value.rect.left - needed) : kMargin;
    AddLabel(x, row_height_, std::move(label));
    for (const auto& [clickable, zone] : kItemZones) {
      if (clickable == item) layout_.zones[zone] = value;
    }
    // A left cell leaves y_ alone, so that the next cell lands in the same row.
    if (row_open_) y_ += row_height_;
    row_open_ = !row_open_;
  }

  void CloseRow() {
    // Does nothing when no cell is waiting, so it can be called before any change of row.
    if (std::exchange(row_open_, false)) y_ += row_height_;
  }

  void AddConversion(const PriceConversion& conversion) {
    const Rect row(0, y_, look_.width, y_ + row_height_);
    AddFill(row, ThemeColor::kSelectedRowBackground);
    AddLabel(kMargin, row_height_, "单位");
    const auto add_unit = [this](const QString& unit, int right) {
      return AddLabel(right - fonts_.label.Width(unit), row_height_, unit).left;
    };
    const int converted = add_unit(conversion.converted_unit, value_right_);
    const int plain = add_unit(conversion.plain_unit, look_.width - kMargin);
    // The arrow stands before the unit now in use.
    AddArrow({(source_.display.converted() ? converted : plain) - kArrowOffset, row.Center().y()});
    // The whole row is one zone, whichever unit is hit. Its price stays 0, as it stands for none.
    layout_.zones[quote_zone::kConversion].rect = row.Inset(kMargin, 0);
    y_ = row.bottom;
    AddLine();
  }

  void AddArrow(QPoint middle_left) {
    // The division rounds towards zero, so dy runs from -3 to 3 and the strips are 1, 3, 5, 7, 5,
    // 3 and 1 wide: a triangle that points right.
    for (int dy = -kArrowRows / 2; dy <= kArrowRows / 2; ++dy) {
      AddFill(Rect(middle_left + QPoint(kPadding, dy), QSize(kArrowRows - 2 * std::abs(dy), 1)),
              ThemeColor::kInstrumentTitle);
    }
  }

  int RowHeight(const Font& figure) const {
    return std::max(fonts_.label.Height(), figure.Height()) + 2 * row_padding_;
  }

  const QuoteSource& source_;
  const QuoteLook& look_;
  const ViewFonts& fonts_;
  const int row_padding_;
  // Members are initialised in the order of their declaration. This one and those after it read
  // the ones above them, so they must stay below.
  const int depth_ = source_.stock.type().depth_levels;
  const int label_width_ = fonts_.label.Width("卖一");
  // Where the values of the left column end.
  const int value_right_ = kMargin + label_width_ + kValueDigits * fonts_.figure.Width("0");
  const int row_height_ = RowHeight(fonts_.figure);

  QuoteLayout layout_;
  int y_ = 0;
  bool row_open_ = false;
};

// Without the rows that have no room in full.
void CutToHeight(QuoteLayout& layout, int height) {
  layout.height = std::min(layout.height, height);
  const auto cut = std::ranges::find_if(
      layout.texts, [height](const auto& text) { return text.rect.bottom > height; });
  if (cut == layout.texts.end()) return;
  // With a height of 100 and a first overlong text from 95 to 109, all that ends below 95 goes, so
  // the rest of that row goes with it. `top` is copied because the first erase invalidates `cut`.
  const auto is_left_out = [top = cut->rect.top](const auto& item) {
    return item.rect.bottom > top;
  };
  std::erase_if(layout.texts, is_left_out);
  std::erase_if(layout.fills, is_left_out);
  // Zones are emptied and not erased, since their index says what they are.
  std::ranges::replace_if(layout.zones, is_left_out, QuoteLayout::Zone());
}

}  // namespace

std::optional<int> QuoteLayout::ZoneAt(QPoint point) const {
  for (int zone = 0; zone < quote_zone::kCount; ++zone) {
    if (zones[zone].rect.Contains(point)) return zone;
  }
  return std::nullopt;
}

QuoteLayout LayOutQuoteBlock(const QuoteSource& source, const QuoteLook& look) {
  QuoteLayout layout;
  // Each step takes two pixels off each row except the title's, whose padding is fixed. If not
  // even 0 suits, that tightest layout is kept and only most_height cuts it.
  for (int padding = QuoteLayouter::kPadding; padding >= 0; --padding) {
    layout = QuoteLayouter(source, look, padding).Run();
    if (layout.height <= look.wanted_height) break;
  }
  CutToHeight(layout, look.most_height);
  return layout;
}

}  // namespace vexa
