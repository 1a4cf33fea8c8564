// Makes the panel of a kind.
#pragma once

#include "orderentry/order_panel.h"

namespace vexa {

// Null for a number that is no kind, for the embedded kind, which its chart makes, and for a docked
// ladder. The panel belongs to `owner`.
TOrderPanel* MakeOrderPanel(OrderPanelMgr& manager, PanelKind kind, QWidget* owner,
                            PanelHostMode mode);

}  // namespace vexa
