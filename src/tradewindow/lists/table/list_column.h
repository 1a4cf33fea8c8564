// The columns of the trade lists. Each list is one table of them, in which a column's place is its
// id. Files store the ids, so a table only grows at its end.
#pragma once

#include <vector>

#include <QStringView>

#include "platform/os/color.h"

namespace vexa {

struct ListColumn {
  using Tint = Color (*)(QStringView text);

  const char* caption = "";
  int width = 0;
  Tint tint = nullptr;
  bool shown = true;
};

using ListCatalog = std::vector<ListColumn>;

struct ShownColumn : ListColumn {
  int id = 0;
};

}  // namespace vexa
