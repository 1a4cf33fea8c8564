// What the trade window lists and what the broker holds, in the same words.
#pragma once

#include <QStringList>

#include "support/shell/terminal.h"

namespace vexa {

struct BookLines {
  QStringList listed;
  QStringList at_broker;
};

// A line for each order and position, and one for the number of fills; sorted.
BookLines ReadBookLines(Terminal& terminal);

}  // namespace vexa
