/*
 * Keeps the offered tabs in the same order as the captions handed to the base class, so that an
 * index there finds its PanelTab here. The base class asks for the drawing through two signals,
 * which the free functions answer: one for the strip, one for a tab.
 */
#include "chart/panel/panel_tabs.h"

#include "core/settings/theme.h"

namespace vexa {
namespace {

// By PanelTab.
constexpr const char* kPanelTabCaptions[] = {"笔", "价", "资", "权"};

void PaintTabStrip(Canvas& canvas, const Rect& strip) {
  canvas.Fill(strip, ThemeColors[ThemeColor::kBackground]);
  canvas.Line(strip.left, strip.top, strip.right, strip.top, ThemeColors[ThemeColor::kFrame]);
}

// The selected tab is open towards its page, and has rounded corners.
void PaintPanelTab(Canvas& canvas, const Rect& tab, const QString& caption, bool selected,
                   bool hot) {
  const auto [left, top, right, bottom] = tab;
  const Color ink = ThemeColors[ThemeColor::kFrame];
  canvas.Line(right, top + 2, right, bottom - 2, ink);
  if (selected) {
    // The first tab starts at the edge of the strip, with no neighbour's line to step over; a tab
    // with its left at 40 has its corner at 41.
    const int corner = left == 0 ? 0 : left + 1;
    // This wipes out the strip's top line above the selected tab, so the strip must be painted
    // first.
    canvas.Line(left - 1, top, right + 2, top, ThemeColors[ThemeColor::kBackground]);
    canvas.Line(corner + 1, bottom - 1, right - 1, bottom - 1, ink);
    for (const QPoint pixel : {QPoint(right + 1, top + 1), QPoint(right - 1, bottom - 2),
                               QPoint(corner, bottom - 2), QPoint(left - 1, top + 1)}) {
      canvas.Pixel(pixel, ink);
    }
  }
  canvas.Text(tab.Moved(0, selected || hot ? 2 : 3), caption, ThemeColors[ThemeColor::kChartText],
              kTextHCenter | kTextEllipsis);
}

}  // namespace

PanelTabs::PanelTabs(QWidget* parent) : TVexaTabSet(parent) {
  setObjectName("TabChooser");
  setFixedHeight(kHeight);
  connect(this, &TVexaTabSet::OnDrawBackGround, this, PaintTabStrip);
  connect(this, &TVexaTabSet::OnDrawItem, this, PaintPanelTab);
}

void PanelTabs::Offer(std::vector<PanelTab> tabs) {
  offered_ = std::move(tabs);
  QStringList captions;
  // The enumerator's value is an unchecked index, so a new one needs its caption in the table.
  for (const PanelTab tab : offered_) captions << kPanelTabCaptions[static_cast<size_t>(tab)];
  SetTabs(captions);
}

int PanelTabs::IndexOf(PanelTab tab) const {
  const auto found = std::ranges::find(offered_, tab);
  return found == offered_.end() ? kNoItem : static_cast<int>(found - offered_.begin());
}

}  // namespace vexa
