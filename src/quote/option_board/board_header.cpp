/*
 * Draws the strip and keeps its two selectors, whose choices together name a series in the tables
 * of OptionsCalculator. A new variety refills the months, and a change of either selector runs
 * FollowSelectors, which looks up the underlying, before SeriesChosen goes out. ChooseSeriesOf
 * sets both selectors from an option and ends in FollowSelectors too. The figures are fetched anew
 * at each paint, which also notes the expiry date for ShowsOtherExpiryThan to compare with.
 */
#include "quote/option_board/board_header.h"

#include <QMouseEvent>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"
#include "ui/layout/make.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr QStringView kSelectorsLabel = u"标的名称: ";
constexpr QStringView kLabelEnding = u": ";
// In units of half a character.
constexpr int kHeaderIndent = 5;
constexpr int kHeaderItemGap = 2;

constexpr QSize kSmallestSelector(84, 22);
// Beside the text, for the borders and the button.
constexpr int kSelectorTrim = 30;

const OptionsCalculator& SeriesTables() { return CalcCenter::Get<OptionsCalculator>(); }

void FillSelector(TXPComboBox& selector, const std::vector<Gbk>& texts, GbkView chosen) {
  selector.clear();
  for (const Gbk& text : texts) {
    // The item carries the original bytes beside the shown text, so that ChosenText gives back the
    // exact key that the tables listed.
    selector.addItem(text.ToQString(), QByteArray::fromStdString(text.bytes()));
  }
  // A text that isn't listed gives -1 and so the first entry. In an empty list nothing becomes
  // current, and ChosenText is then empty.
  selector.setCurrentIndex(std::max(selector.findText(chosen.ToQString()), 0));
}

Gbk ChosenText(const TXPComboBox& selector) {
  return Gbk::FromBytes(selector.currentData().toByteArray().toStdString());
}

QSize SizeOfSelector(const TXPComboBox& selector) {
  const Font font(selector.font());
  int widest = 0;
  for (int i = 0; i < selector.count(); ++i) {
    widest = std::max(widest, font.Width(selector.itemText(i)));
  }
  // The height comes from kSmallestSelector: a widest text of 70 gives 100 by 22, and one of 40
  // gives 84 by 22.
  return QSize(widest + kSelectorTrim, 0).expandedTo(kSmallestSelector);
}

BoardHeader::Item HeaderFigure(const ColumnSource& underlying, ColumnId id) {
  using enum ColumnId;
  const bool is_count = id == kVolume || id == kOpenInterest;
  // What counts as a price is shown with the underlying's own decimals, and that includes the
  // change. Counts have no decimals, the amount and the percentage two.
  const bool is_price = !is_count && id != kAmount && id != kChangePercent;
  Cell cell;
  cell.color = is_count || id == kAmount
                   ? ThemeColor::kAmount
                   : PriceColorIndex(underlying.quote.last, underlying.reference);
  if (const std::optional<double> value = GetColumnValue(underlying, id)) {
    const int decimals = is_price ? underlying.record.decimals : is_count ? 0 : 2;
    id == kAmount ? cell.text.AppendLargeNumber(*value, decimals)
                  : cell.text.AppendNumber(*value, decimals);
  } else {
    cell.text.Append(kNoValueText);
  }
  return {ColumnTitle(id), cell};
}

ColumnId PriceColumnOf(const ColumnSource& underlying) {
  // Without a last price the strip falls back to the previous settlement or close, whichever the
  // underlying goes by.
  if (underlying.quote.last) return ColumnId::kLast;
  return UsesSettlementRef(&underlying.record) ? ColumnId::kPrevSettlement : ColumnId::kPrevClose;
}

}  // namespace

BoardHeader::BoardHeader(QWidget& board)
    : QWidget(&board),
      variety_selector_(Named("XPComboBox2", new TXPComboBox(this))),
      month_selector_(Named("XPComboBox1", new TXPComboBox(this))) {
  // Qt no longer clears the background, so paintEvent must fill the whole rectangle.
  setAttribute(Qt::WA_OpaquePaintEvent);
  // Connected before the loop below, because Qt calls slots in the order of their connection. The
  // months are thus those of the new variety when FollowSelectors reads the series.
  connect(variety_selector_, &TXPComboBox::OnChange, this, [this] { FillMonthList({}); });
  for (TXPComboBox* selector : {variety_selector_, month_selector_}) {
    connect(selector, &TXPComboBox::OnChange, this, [this] {
      FollowSelectors();
      Q_EMIT SeriesChosen();
    });
    connect(selector, &TXPComboBox::OnDropDown, this, [this, selector] {
      Q_EMIT SelectorOpened();
      // This follows the signal, so the selector ends up with the focus even if a receiver has
      // moved it.
      selector->setFocus();
    });
  }
}

void BoardHeader::ChooseSeriesOf(STKPTR option) {
  const Gbk entry = SeriesTables().FindSeriesEntry(option);
  // "AB|2409" has its bar at 2 and splits into "AB" and "2409". If there is no bar, the minimum is
  // the full length, and the whole entry is taken as the variety.
  const size_t bar = std::min(entry.view().Find('|'), entry.size());
  FillSelector(*variety_selector_, SeriesTables().ListVarieties(), entry.view().Left(bar));
  // The variety must be chosen by now, since the months listed are those of the current one.
  FillMonthList(entry.view().Mid(bar + 1));
  FollowSelectors();
}

std::vector<STKPTR> BoardHeader::SeriesOptions() const {
  return SeriesTables().GetSeriesOptions(variety(), series());
}

std::vector<BoardHeader::Item> BoardHeader::Items() const {
  using enum ColumnId;
  const auto source = ColumnSource::Of(underlying_);
  // Without an underlying nothing follows the selectors, not even the expiry date.
  if (!source) return {};
  Item expiry{u"到期日", {.color = ThemeColor::kAmount}};
  if (const PackedDateTime date = SeriesExpiry(); date.empty()) {
    expiry.value.text.Append(kNoValueText);
  } else {
    expiry.value.text.AppendDate(date);
  }
  Item code{ColumnTitle(kCode), {.color = ThemeColor::kAmount}};
  code.value.text.Append(DisplayCode(underlying_));

  std::vector<Item> items = {expiry, code};
  const auto add = [&](std::initializer_list<ColumnId> ids) {
    for (const ColumnId id : ids) items.push_back(HeaderFigure(*source, id));
  };
  add({PriceColumnOf(*source), kChange, kChangePercent});
  source->market.IsStockExchange() ? add({kAmount}) : add({kVolume, kOpenInterest});
  return items;
}

bool BoardHeader::ShowsOtherExpiryThan(STKPTR option) const {
  const PackedDateTime date = SeriesTables().GetExpiryDate(option).value_or(PackedDateTime());
  // Only the days are compared, and with the date last painted. An option without a known date is
  // no news.
  return !date.empty() && date.Date() != shown_expiry_.Date();
}

void BoardHeader::ApplyStyle(const Font& font) {
  // unit() and PlaceSelectors measure with font_, so it is set before they run.
  font_ = font;
  for (TXPComboBox* selector : {variety_selector_, month_selector_}) {
    SetFieldColor(*selector, ThemeColors[ThemeColor::kTableBackground]);
    SetTextColor(*selector, ThemeColors[ThemeColor::kLevel]);
  }
  PlaceSelectors();
  update();
}

void BoardHeader::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.Fill(rect(), ThemeColors[ThemeColor::kOptionHeaderBackground]);
  canvas.SetFont(font_);
  const int y = (kHeight - font_.Height()) / 2;
  const Color label_color = ThemeColors[ThemeColor::kHeaderText];
  canvas.Text(kHeaderIndent * unit(), y, kSelectorsLabel, label_color);

  int x = Rect(month_selector_->geometry()).right;
  for (const Item& item : Items()) {
    const CellText label = CellText().Append(item.label).Append(kLabelEnding);
    const int label_x = x + kHeaderItemGap * unit();
    const int value_x = label_x + font_.Width(label.view());
    x = value_x + font_.Width(item.value.text.view());
    // An item is drawn whole or not at all, and the first that doesn't fit ends the row, even if a
    // later one is shorter.
    if (x > width()) break;
    canvas.Text(label_x, y, label.view(), label_color);
    canvas.Text(value_x, y, item.value.text.view(), ThemeColors[item.value.color]);
  }
  shown_expiry_ = SeriesExpiry();
}

void BoardHeader::mouseDoubleClickEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) Q_EMIT DoubleClicked();
}

void BoardHeader::FillMonthList(GbkView chosen) {
  FillSelector(*month_selector_, SeriesTables().ListSeriesOfVariety(variety()), chosen);
}

void BoardHeader::FollowSelectors() {
  underlying_ = STKPTR::FromNameRecord(SeriesTables().GetSeriesUnderlying(variety(), series()));
  // Newly filled lists can change the selectors' widths, and the month's place depends on the
  // variety's width.
  PlaceSelectors();
  update();
}

void BoardHeader::PlaceSelectors() {
  // The label that paintEvent draws ends here, so the indent and the font must be the same in
  // both.
  int x = kHeaderIndent * unit() + font_.Width(kSelectorsLabel);
  for (TXPComboBox* selector : {variety_selector_, month_selector_}) {
    const QSize size = SizeOfSelector(*selector);
    selector->setGeometry({QPoint(x, (kHeight - size.height()) / 2), size});
    x += size.width() + unit();
  }
}

Gbk BoardHeader::variety() const { return ChosenText(*variety_selector_); }

Gbk BoardHeader::series() const { return ChosenText(*month_selector_); }

PackedDateTime BoardHeader::SeriesExpiry() const {
  return SeriesTables().GetSeriesExpiryDate(variety(), series()).value_or(PackedDateTime());
}

}  // namespace vexa
