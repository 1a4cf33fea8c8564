#include "chart/panel/info_page.h"

#include "core/settings/theme.h"

namespace vexa {
namespace {

constexpr int kInfoRowMargin = 3;
constexpr int kInfoRowGap = 4;

void DrawInfoRow(Canvas& canvas, const Rect& line, const InfoRow& row) {
  const ViewFonts& fonts = TChildView::Fonts();
  const Color ink = ThemeColors[ThemeColor::kLabel];
  canvas.SetFont(fonts.label);
  canvas.Text(line, row.label, ink, kTextVCenter | kTextNoClip);
  const Rect room = line.Adjusted(canvas.TextWidth(row.label) + kInfoRowMargin, 0, 0, 0);
  canvas.SetFont(row.is_figure ? fonts.figure : fonts.label);
  canvas.Text(room, row.value, ink, kTextRight | kTextVCenter | kTextEllipsis | kTextNoClip);
}

}  // namespace

InfoPage::InfoPage(const TDrawView& view, QWidget* parent) : QWidget(parent), view_(view) {
  setObjectName("PaintBox1");
  setAttribute(Qt::WA_OpaquePaintEvent);
}

void InfoPage::Refresh() {
  std::vector<InfoRow> rows = InfoRowsOf(view_.attr().stock, view_.price_display());
  if (rows == rows_) return;
  rows_ = std::move(rows);
  update();
}

void InfoPage::paintEvent(QPaintEvent*) {
  const ViewFonts& fonts = TChildView::Fonts();
  const int text_height = std::max(fonts.label.Height(), fonts.figure.Height());
  Canvas canvas(this);
  canvas.Fill(rect(), ThemeColors[ThemeColor::kBackground]);
  Rect line(kInfoRowMargin, kInfoRowGap, width() - kInfoRowMargin, kInfoRowGap + text_height);
  for (const InfoRow& row : rows_) {
    DrawInfoRow(canvas, line, row);
    line = line.Moved(0, text_height + kInfoRowGap);
  }
}

}  // namespace vexa
