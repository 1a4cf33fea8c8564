/*
 * Draws the index slots of the status bar and opens an index on a double click. Figures are worked
 * out from the quote records at each paint, so nothing drawn has to be kept up to date. A quote
 * for a shown index only marks the panel as changed, and the end of the batch turns the mark into
 * one repaint. When the settings or the name tables change, the slots are loaded again before the
 * repaint. The panel also names its indices to the subscription planner.
 */
#include "shell/status_bar/index_panel.h"

#include <QMouseEvent>

#include "calc/data_center.h"
#include "calc/status_bar/status_bar_indices.h"
#include "core/large_units.h"
#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "platform/gui/paint/canvas.h"
#include "platform/os/format.h"
#include "shell/commands/settings_commands.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/frame_hooks.h"
#include "shell/quotes/subscription_planner.h"
#include "ui/skin/skin.h"
#include "ui/window/menu_item.h"

namespace vexa {
namespace {

constexpr int kSlotCount = SBStockDataCenter::kShownSlots;
constexpr int kSlotWidth = 228;
// Within a slot. The figures end at theirs.
constexpr int kLabelLeft = 9;
constexpr int kLastRight = 86;
constexpr int kChangeRight = 149;
constexpr int kQuantityRight = 219;
constexpr int kGapAfterName = 4;
constexpr int kFontHeight = -12;
constexpr double kUsualDivisor = 1000;

SBStockDataCenter& Indices() { return DataCenter::Get<SBStockDataCenter>(); }

STKPTR StockOfSlot(int slot) { return STKPTR::FromNameRecord(Indices().GetIndexRecord(slot)); }

bool IsShownIndex(STKPTR stock) {
  for (int slot = 0; slot < kSlotCount; ++slot) {
    if (StockOfSlot(slot).SameInstrument(stock)) return true;
  }
  return false;
}

// Volume is divided by the instrument's own unit, while open interest and amount are taken as they
// are. A mode other than the two named here shows the amount.
double QuantityOf(const IDS& record, const QuoteRecord& quote, ColumnId mode) {
  if (mode == ColumnId::kVolume) return quote.volume / record.VolumeUnit();
  return mode == ColumnId::kOpenInterest ? quote.open_interest : quote.amount;
}

// Red stands for a rise and green for a fall, as is usual on Chinese markets.
Color ColorOfChange(int32_t last, int32_t reference) {
  const SkinColors& colors = CurrentSkin().colors;
  if (last == reference) return colors.status_text;
  return last > reference ? colors.status_text_red : colors.status_text_green;
}

}  // namespace

QString AbbreviatedQuantity(double value) { return LargeFigureText(value, 0); }

std::optional<IndexFigures> IndexFigures::OfSlot(int slot) {
  const IDS* record = Indices().GetIndexRecord(slot);
  if (!record) return std::nullopt;
  const QuoteRecord& quote = *GetQuoteRecord(STKPTR::FromNameRecord(record));
  // Prices are whole numbers scaled by the divisor: with 1000, a last of 3256780 shows as 3256.78.
  // A record with a divisor of 0 gets the usual one, which also avoids a division by zero.
  const double divisor = record->divisor != 0 ? record->divisor : kUsualDivisor;
  const int32_t last = ValueOrZero(quote.last);
  const int32_t reference = ValueOrZero(GetRefPrice(record));
  // If either price is missing the change is 0, since otherwise an index without a trade would
  // seem to have lost its whole value. The cast makes the subtraction run in double, where it
  // cannot overflow. For 3256780 against 3250000 the text is +6.78.
  const double change = last != 0 && reference != 0 ? static_cast<double>(last) - reference : 0;
  return IndexFigures{
      .last = Format("%.2f", last / divisor),
      .change = Format("%+.2f", change / divisor),
      .color = ColorOfChange(last, reference),
      .quantity = AbbreviatedQuantity(QuantityOf(*record, quote, Indices().GetSlotMode(slot)))};
}

IndexPanel::IndexPanel(FrameHooks& hooks, ViewNavigator& navigator, SettingsCommands& settings,
                       QWidget* parent)
    : QWidget(parent), navigator_(navigator) {
  setObjectName("Panel2");
  // The slots are read at each gathering, so indices chosen later are included without adding the
  // source again.
  hooks.subscription_sources.Add([](WantedStocks& wanted) {
    for (int slot = 0; slot < Indices().slot_count(); ++slot) {
      wanted.AddSubscription(StockOfSlot(slot));
    }
  });
  hooks.quote.Add(QuoteStage::kStatusBar, [this](const QuoteUpdate& quote) {
    // Once the mark is set, further quotes in the batch skip the search through the slots.
    changed_ = changed_ || IsShownIndex(quote.stock);
  });
  hooks.batch_end.Add([this] {
    if (std::exchange(changed_, false)) update();
  });
  hooks.quotes_cleared.Add([this](uint8_t) { update(); });
  // The slots hold positions in the name tables.
  hooks.after_blocks_rebuilt.Add([this](uint8_t) { Reload(); });
  hooks.settings_changed.Add([this] { Reload(); });

  auto* menu = new TPopupMenu(this);
  menu->Add("自定义(&C)", [&settings] { settings.EditStatusBarOptions(); }).SetName("C3");
  menu->AttachTo(*this);
}

void IndexPanel::Reload() {
  // The load must come first, or the repaint would still use the old slots.
  Indices().Load();
  update();
}

void IndexPanel::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.SetFont({u"宋体", kFontHeight, kFontBold});
  for (int slot = 0; slot < kSlotCount; ++slot) DrawIndexSlot(canvas, slot);
}

void IndexPanel::DrawIndexSlot(Canvas& canvas, int slot) const {
  const std::optional<IndexFigures> figures = IndexFigures::OfSlot(slot);
  // A slot without a listed instrument stays blank, without even its dividing line.
  if (!figures) return;
  const SkinColors& colors = CurrentSkin().colors;
  const int left = slot * kSlotWidth;
  const int top = (height() - canvas.TextHeight()) / 2;
  // Draws a text so that it ends at the given place within the slot, which keeps the figures
  // aligned on the right.
  const auto end_at = [&](int right, const QString& text, Color color) {
    // A narrow frame drops a figure whole: cut short, it would read as another number.
    if (left + right > width()) return;
    canvas.Text(left + right - canvas.TextWidth(text), top, text, color);
  };
  // The name of the user's own index may need more than its place, and gets what the change leaves.
  const QString name = Indices().GetSlotName(slot).ToQString();
  const int name_end = kLabelLeft + canvas.TextWidth(name) + kGapAfterName;
  // With a last of 42 pixels and a change of 36, a name of 24 leaves the last ending at its usual
  // 86. A name of 60 would push it to 9 + 60 + 4 + 42 = 115, but the change allows only 149 - 36 -
  // 4 = 109. The name then gets the 54 pixels from 9 to 63.
  const int last_right = std::max(
      kLastRight, std::min(name_end + canvas.TextWidth(figures->last),
                           kChangeRight - canvas.TextWidth(figures->change) - kGapAfterName));
  const int name_right = last_right - canvas.TextWidth(figures->last) - kGapAfterName;
  canvas.Text({left + kLabelLeft, top, left + name_right, top + canvas.TextHeight()}, name,
              colors.status_text, kTextLeft);
  end_at(last_right, figures->last, figures->color);
  end_at(kChangeRight, figures->change, figures->color);
  end_at(kQuantityRight, figures->quantity, colors.status_text_yellow);
  // The dividing line takes the last pixel column of the slot.
  const int edge = left + kSlotWidth - 1;
  canvas.Line(edge, top + 1, edge, top + canvas.TextHeight() - 1, colors.status_col);
}

void IndexPanel::mouseDoubleClickEvent(QMouseEvent* event) {
  // A slot answers up to the end of its figures.
  const int slot = (event->pos().x() + kSlotWidth - 1 - kQuantityRight) / kSlotWidth;
  // From x = 676 on the division gives 3, which is brought back to the last slot.
  const STKPTR stock = StockOfSlot(std::min(slot, kSlotCount - 1));
  if (event->button() == Qt::LeftButton && stock.IsValid()) navigator_.ShowTrendOf(stock);
}

}  // namespace vexa
