/*
 * Counts the day's volume at each price and paints it level with the chart, with a link and a
 * switch in the header. No event counts ticks ahead of need: a paint, a pointer move over the
 * chart's rows or an outside call of Figures() brings the counter up to the day's ticks under
 * range_. Of the pointer only the row is kept, so its price is worked out anew from the chart's
 * present scale.
 */
#include "chart/panel/price_volume_page.h"

#include <QMouseEvent>

#include "chart/panel/price_volume_dialog.h"
#include "core/settings/theme.h"
#include "marketdata/market/lookups.h"

namespace vexa {

PriceVolumePage::PriceVolumePage(TDrawView& view, QWidget* parent) : QWidget(parent), view_(view) {
  setObjectName("PriceVolume");
  setAttribute(Qt::WA_OpaquePaintEvent);
  setMouseTracking(true);
}

void PriceVolumePage::Load() {
  counter_.Reset();
  update();
}

void PriceVolumePage::FollowChart() {
  const std::optional<PricePane> pane = view_.GetPricePane();
  const ChartScale scale{view_.GetChartRect().bottom, pane ? pane->range : ScaleRange()};
  // A moved bottom means that the kept row belongs to an older layout. This has to be tested
  // before the exchange below overwrites followed_.
  if (scale.bottom_row != followed_.bottom_row) hovered_row_.reset();
  if (std::exchange(followed_, scale) != scale) update();
}

std::optional<ProfilePrices> PriceVolumePage::ChartPrices() const {
  const std::optional<PricePane> pane = view_.GetPricePane();
  const IDS* name = GetNameRecord(view_.loaded_stock());
  if (!pane || !name) return std::nullopt;
  return ProfilePrices(*pane, *name);
}

const PriceVolumeFigures& PriceVolumePage::Figures() {
  counter_.ComputePriceVolumeStats(view_.agents().day_ticks().id(), range_);
  return counter_.figures();
}

void PriceVolumePage::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.Fill(rect(), ThemeColors[ThemeColor::kBackground]);
  const auto stock = LoadedStock::Of(view_.loaded_stock());
  if (!stock) return;
  PriceVolumePaint(canvas, {Figures(), *stock, view_.price_display(), parentWidget()->size(),
                            view_.GetChartRect().bottom, ChartPrices(), compare_, CursorPrice()});
}

void PriceVolumePage::mousePressEvent(QMouseEvent* event) {
  view_.Activate();
  if (event->button() != Qt::LeftButton) return;
  if (CompareSwitchRect().Contains(event->pos())) {
    compare_ = !compare_;
    update();
  } else if (RangeLinkRect(width()).Contains(event->pos())) {
    EditRange();
  }
}

void PriceVolumePage::mouseMoveEvent(QMouseEvent* event) {
  const bool on_link = RangeLinkRect(width()).Contains(event->pos());
  setCursor(on_link ? Qt::PointingHandCursor : Qt::ArrowCursor);
  // Above the chart's top the last row stays chosen. There is no test for the bottom, since
  // PriceAt() takes a lower row to the nearer edge.
  if (event->pos().y() < view_.GetChartRect().top) return;
  const std::optional<int32_t> before = CursorPrice();
  hovered_row_ = event->pos().y();
  // Prices are compared, not rows, so a move between rows that lie nearest to the same traded
  // price costs no repaint.
  if (CursorPrice() != before) update();
}

std::optional<int32_t> PriceVolumePage::CursorPrice() {
  const std::optional<ProfilePrices> prices = ChartPrices();
  // Figures() also brings the counter up to date, which the next line relies on when it reads
  // counter_ directly.
  if (!hovered_row_ || !prices || Figures().by_price.empty()) return std::nullopt;
  return counter_.figures().NearestPrice(prices->PriceAt(*hovered_row_));
}

void PriceVolumePage::EditRange() {
  const auto range = TPriceVolumeSettingDialog::Ask(view_, view_.loaded_stock(), range_);
  if (!range) return;
  // The repaint recounts with this, as Figures() hands range_ to the counter on each call.
  range_ = *range;
  update();
}

}  // namespace vexa
