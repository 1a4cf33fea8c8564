/*
 * Shows the instrument's quote as a prepared layout of fills, texts and clickable zones, and
 * passes a clicked price on to the order panels. PaintQuoteBlock() builds a new layout and
 * repaints only if it differs from shown_. Painting, hovering and clicking all work from shown_,
 * so a click means what the user sees. In single click mode the first click hands over the price
 * and a double click on top of it presses the order button; in other modes the double click hands
 * over the price.
 */
#include "chart/panel/quote_block.h"

#include <QMouseEvent>

#include "chart/panel/info_panel.h"
#include "chart/panel/order_panel_box.h"
#include "core/process_values.h"
#include "core/settings/theme.h"
#include "marketdata/market/lookups.h"
#include "views/panes/multi_view_main.h"
#include "views/view_settings.h"

namespace vexa {

QuoteBlock::QuoteBlock(TDrawView& view, PriceDisplay& display, QWidget* parent)
    : QWidget(parent), view_(view), display_(display) {
  setObjectName("MsgPage");
  setAttribute(Qt::WA_OpaquePaintEvent);
  setMouseTracking(true);
}

void QuoteBlock::FitInto(QSize room, int wanted_height) {
  if (room == room_ && wanted_height == wanted_height_) return;
  room_ = room;
  wanted_height_ = wanted_height;
  // The layout is built for width(), so the new width has to be in place first. The height follows
  // from the layout.
  resize(room.width(), height());
  PaintQuoteBlock();
}

void QuoteBlock::PaintQuoteBlock() {
  QuoteLayout layout;
  if (const auto stock = LoadedStock::Of(view_.attr().stock)) {
    // While a paging key is down, the agents are still another instrument's.
    const bool loaded = view_.loaded_stock() == stock->stock;
    const CDataAgent& trend = CDataAgent::At(loaded ? view_.agents().trend().id() : AgentId::kNone);
    layout = LayOutQuoteBlock(
        {*stock, display_, trend},
        {TChildView::Fonts(), width(), view_.attr().detail_items,
         !view_.HasProperty(kNoTenLevelsProperty), wanted_height_, room_.height()});
  }
  // With no instrument the layout is still the empty one, which differs from an earlier quote and
  // so clears it.
  if (layout == shown_) return;
  shown_ = std::move(layout);
  resize(width(), shown_.height);
  update();
}

void QuoteBlock::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.Fill(rect(), ThemeColors[ThemeColor::kBackground]);
  for (const QuoteLayout::Fill& fill : shown_.fills)
    canvas.Fill(fill.rect, ThemeColors[fill.color]);
  for (const QuoteLayout::Text& text : shown_.texts) {
    canvas.SetFont(text.font);
    canvas.Text(text.rect.TopLeft(), text.text, ThemeColors[text.color]);
  }
  // The conversion zone gets the hand cursor but no underline, since it holds no price to hand
  // over.
  if (hovered_zone_ && hovered_zone_ != quote_zone::kConversion) {
    const Rect zone = shown_.zones[*hovered_zone_].rect;
    canvas.Fill({zone.left, zone.bottom - 1, zone.right, zone.bottom},
                ThemeColors[ThemeColor::kFigure]);
  }
}

void QuoteBlock::mousePressEvent(QMouseEvent* event) {
  view_.Activate();
  // Any press, of whichever button, forgets the earlier price, so a double click can only build on
  // the click just before it.
  priced_stock_.reset();
  if (event->button() != Qt::LeftButton) return;
  if (shown_.ZoneAt(event->pos()) == quote_zone::kConversion) return ToggleConversion();
  if (GrapPriceMode() == PriceGrab::kSingleClick && FillOrderPriceFromQuote(event->pos())) {
    priced_stock_ = view_.attr().stock;
  }
}

void QuoteBlock::mouseDoubleClickEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  // Qt reports the second press of a quick pair here instead of as a press. Without this line two
  // fast clicks would toggle only once.
  if (shown_.ZoneAt(event->pos()) == quote_zone::kConversion) return ToggleConversion();
  if (GrapPriceMode() != PriceGrab::kSingleClick) {
    std::ignore = FillOrderPriceFromQuote(event->pos());
  } else if (std::exchange(priced_stock_, std::nullopt) == view_.attr().stock) {
    Q_EMIT view_.page().OrderButtonPressed();
  }
}

void QuoteBlock::mouseMoveEvent(QMouseEvent* event) {
  TDrawView::HideToolTip();
  Hover(shown_.ZoneAt(event->pos()));
}

void QuoteBlock::Hover(std::optional<int> zone) {
  if (std::exchange(hovered_zone_, zone) == zone) return;
  setCursor(zone ? Qt::PointingHandCursor : Qt::ArrowCursor);
  update();
}

void QuoteBlock::ToggleConversion() {
  display_.Toggle();
  PaintQuoteBlock();
  // Posted rather than called, so the chart is set up again after this click has been handled.
  Post(FrameHandle(), Msg::kReinitActiveChart);
}

// It is the price that shows, whatever quote has come since.
bool QuoteBlock::FillOrderPriceFromQuote(QPoint at) {
  const std::optional<int> zone = shown_.ZoneAt(at);
  const int32_t price = zone ? shown_.zones[*zone].price : 0;
  const IDS* name = GetNameRecord(view_.attr().stock);
  // A stored price of 0 stands for none, as does a click outside the zones. The result tells
  // mousePressEvent() whether a double click may go on to the order button.
  if (price == 0 || !name || !view_.active()) return false;
  const double chosen = name->ToPrice(price);
  view_.panel().order_panel_box().FillPrice(chosen);
  Q_EMIT view_.page().PriceChosen(view_.attr().stock, chosen);
  return true;
}

}  // namespace vexa
