#include "chart/panel/info_panel.h"

namespace vexa {

int InfoPanel::WantedWidth() {
  const int d = TChildView::Fonts().figure.Width("0");
  const int c = TChildView::Fonts().label.Width("芝");
  return std::max(5 * d, 3 * c) + std::max(2 * c, 6 * d) + 2 * std::max(2 * c, 5 * d) + 2 * c +
         5 * d + 2;
}

}  // namespace vexa
