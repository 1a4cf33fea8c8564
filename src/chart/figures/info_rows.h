// The terms and figures of a bond, a treasury future or an option, row by row.
#pragma once

#include <vector>

#include "chart/price_display.h"

namespace vexa {

struct InfoRow {
  bool operator==(const InfoRow&) const = default;

  QString label;
  QString value;
  // Rather than words, which have the labels' font.
  bool is_figure = true;
};

bool HasInfoPage(STKPTR stock);
// None for another instrument, or while its terms are not known.
std::vector<InfoRow> InfoRowsOf(STKPTR stock, const PriceDisplay& display);

}  // namespace vexa
