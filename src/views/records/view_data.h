// The working data of a pane, which its successive views share. It is stored as it is.
#pragma once

#include "views/records/stored_fields.h"

namespace vexa {

#pragma pack(push, 1)

struct MVCDATA_15 {
  StoredBlocks blocks;
  StoredColumns<kMaxViewColumns> columns;
  ChartData chart;
  WindowRatios window_ratios{};
  OverlayTexts overlay_texts;
  uint32_t property_flags = 0;
  // Of the quote table. Pages from before it was kept have a 0 here.
  uint32_t sorted_upwards = 0;
};
static_assert(sizeof(MVCDATA_15) == 4160);

struct MVCDATA_17 : MVCDATA_15 {
  // With the defaults of a quote table, and no formulas.
  static MVCDATA_17 ForNewPane();

  // Takes over the tabs and the columns of a quote table.
  void StoreReport(const VIEW_ATTR_15& attr);

  // Of a K-line chart. The usual ones are those of the settings.
  bool NamesFormulas() const;
  void NameUsualFormulas();
  void ForgetFormulas();

  std::array<BlockIdentity, kMaxViewBlocks> block_identities;
};
static_assert(sizeof(MVCDATA_17) == 6208);

#pragma pack(pop)

}  // namespace vexa
