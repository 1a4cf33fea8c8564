#include "orderentry/kinds/panel_factory.h"

#include "orderentry/kinds/classic_order_panel.h"
#include "orderentry/kinds/long_order_panel.h"
#include "orderentry/kinds/triple_order_panel.h"
#include "orderentry/kinds/vexa_order_panel.h"
#include "orderentry/ladder/mouse_order_panel.h"

namespace vexa {

TOrderPanel* MakeOrderPanel(OrderPanelMgr& manager, PanelKind kind, QWidget* owner,
                            PanelHostMode mode) {
  switch (kind) {
    case PanelKind::kClassic:
      return new TClassicOrderPanel(manager, owner, mode);
    case PanelKind::kVexa:
      return new TVexaOrderPanel(manager, owner, mode);
    case PanelKind::kLong:
      return new TLongOrderPanel(manager, owner, mode);
    case PanelKind::kTriple:
      return new TTripleOrderPanel(manager, owner, mode);
    case PanelKind::kMouse:
      return mode == PanelHostMode::kFloating ? new TMouseOrderPanel(manager, owner) : nullptr;
    default:
      return nullptr;
  }
}

}  // namespace vexa
