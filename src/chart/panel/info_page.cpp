#include "chart/panel/info_page.h"

#include "core/settings/theme.h"

namespace vexa {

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
  constexpr int kMargin = 3;
  constexpr int kRowGap = 4;
  const ViewFonts& fonts = TChildView::Fonts();
  const Color ink = ThemeColors[ThemeColor::kLabel];
  const int text_height = std::max(fonts.label.Height(), fonts.figure.Height());

  Canvas canvas(this);
  canvas.Fill(rect(), ThemeColors[ThemeColor::kBackground]);
  Rect line(kMargin, kRowGap, width() - kMargin, kRowGap + text_height);
  for (const InfoRow& row : rows_) {
    canvas.SetFont(fonts.label);
    canvas.Text(line, row.label, ink, kTextVCenter | kTextNoClip);
    const Rect room = line.Adjusted(canvas.TextWidth(row.label) + kMargin, 0, 0, 0);
    canvas.SetFont(row.is_figure ? fonts.figure : fonts.label);
    canvas.Text(room, row.value, ink, kTextRight | kTextVCenter | kTextEllipsis | kTextNoClip);
    line = line.Moved(0, text_height + kRowGap);
  }
}

}  // namespace vexa
