// An instrument as it is dragged: the plain text "folder,code", which other programs can take too.
#pragma once

#include <optional>

#include "marketdata/market/stk_ptr.h"

class QMimeData;
class QWidget;

namespace vexa {

// Returns when the user has dropped it or given up.
void DragStock(QWidget& source, STKPTR stock);

// Nothing unless the data name a loaded instrument.
std::optional<STKPTR> DraggedStock(const QMimeData& data);

}  // namespace vexa
