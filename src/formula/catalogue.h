// The catalogue of the indicator formula library.
#pragma once

#include "platform/os/gbk.h"

namespace vexa {

enum class FormulaType : uint16_t { kIndicator = 1 };

// Where a formula is drawn.
enum class FormulaPane : uint16_t { kMainChart = 0, kSubChart = 1, kOverlay = 2 };

using FormulaName = FixedGbk<16>;

struct FormulaDescriptor {
  // Counts from 1.
  int number;
  FormulaName name;
  // The initials of the display name, for the keyboard search.
  Gbk initials;
  Gbk display_name;
  FormulaPane pane;
  FormulaType type = FormulaType::kIndicator;
  // Kept out of menus and searches.
  bool hidden = false;
};

// Loads the catalogue. Until then no formula is known.
void ZqCalc_Init();

int ZqCalc_GetIndexCount();
// Null for an unknown formula. Names match without regard to case.
const FormulaDescriptor* ZqCalc_GetIndexByNo(int number);
const FormulaDescriptor* ZqCalc_GetIndexByName(GbkView name);

}  // namespace vexa
