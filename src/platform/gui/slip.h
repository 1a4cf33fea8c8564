// A hand slips when it clicks, also over the edge of a row.
#pragma once

#include <QPointF>

namespace vexa {

// Whether the way is so short that it still means the spot where it began. A longer one is a drag.
bool IsSlip(QPointF way);

}  // namespace vexa
