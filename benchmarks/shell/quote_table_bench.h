// The yardstick that other benchmarks share with the quote table's.
#pragma once

namespace vexa {

// One full repaint of Qt's table view, in the unit of Timed.
double TimeReferenceRepaint();

}  // namespace vexa
