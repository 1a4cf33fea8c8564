/*
 * Paints the rows of the view's instrument, each with a label at the left and a value at the
 * right, and scrolls them by whole rows. Refresh keeps the last rows to compare with, and fits the
 * scroll bar to their number. Painting starts at the bar's position, so moving the bar needs no
 * more than a repaint.
 */
#include "chart/panel/info_page.h"

#include "core/settings/theme.h"
#include "views/themed_scroll_bar.h"

namespace vexa {
namespace {

constexpr int kInfoRowMargin = 3;
constexpr int kInfoRowGap = 4;
constexpr int kInfoBarWidth = 15;

int InfoRowHeight() {
  const ViewFonts& fonts = TChildView::Fonts();
  // The taller font decides, as a label and its value may use different ones: heights of 14 and 16
  // give rows of 20.
  return std::max(fonts.label.Height(), fonts.figure.Height()) + kInfoRowGap;
}

void DrawInfoRow(Canvas& canvas, const Rect& line, const InfoRow& row) {
  const ViewFonts& fonts = TChildView::Fonts();
  const Color ink = ThemeColors[ThemeColor::kLabel];
  canvas.SetFont(fonts.label);
  canvas.Text(line, row.label, ink, kTextVCenter | kTextNoClip);
  // The value's room starts behind the label, so a long value ends in an ellipsis instead of
  // running over the label.
  const Rect room = line.Adjusted(canvas.TextWidth(row.label) + kInfoRowMargin, 0, 0, 0);
  canvas.SetFont(row.is_figure ? fonts.figure : fonts.label);
  canvas.Text(room, row.value, ink, kTextRight | kTextVCenter | kTextEllipsis | kTextNoClip);
}

}  // namespace

InfoPage::InfoPage(const TDrawView& view, QWidget* parent)
    : QWidget(parent), view_(view), scroll_bar_(new ThemedScrollBar(Qt::Vertical, this)) {
  setObjectName("PaintBox1");
  setAttribute(Qt::WA_OpaquePaintEvent);
  connect(scroll_bar_, &TScrollBar::valueChanged, this, [this] { update(); });
}

void InfoPage::Refresh() {
  std::vector<InfoRow> rows = InfoRowsOf(view_.attr().stock, view_.price_display());
  if (rows != rows_) {
    rows_ = std::move(rows);
    // This only queues the painting, so FitScrollBar has run for the new rows before paintEvent
    // reads the position.
    update();
  }
  // The fonts may have changed.
  FitScrollBar();
}

std::span<const InfoRow> InfoPage::ShownRows() const {
  // The position must not exceed the number of rows, as subspan does not check it.
  const std::span<const InfoRow> below = std::span(rows_).subspan(scroll_bar_->Position());
  return below.first(std::min<size_t>(below.size(), PageRows()));
}

void InfoPage::paintEvent(QPaintEvent*) {
  const int right = scroll_bar_->isHidden() ? width() - kInfoRowMargin : scroll_bar_->x();
  Canvas canvas(this);
  canvas.Fill(rect(), ThemeColors[ThemeColor::kBackground]);
  Rect line(kInfoRowMargin, kInfoRowGap, right, InfoRowHeight());
  for (const InfoRow& row : ShownRows()) {
    DrawInfoRow(canvas, line, row);
    line = line.Moved(0, InfoRowHeight());
  }
}

int InfoPage::PageRows() const { return height() / InfoRowHeight(); }

void InfoPage::FitScrollBar() {
  const int rows = static_cast<int>(rows_.size());
  scroll_bar_->setGeometry(width() - kInfoBarWidth, 0, kInfoBarWidth, height());
  scroll_bar_->setVisible(rows > PageRows());
  scroll_bar_->SetRange(0, rows - 1, PageRows());
}

}  // namespace vexa
