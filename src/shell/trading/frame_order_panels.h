// The order panels' manager, fed with the frame's quotes, seconds and colours, and tied to its
// views.
#pragma once

#include "orderentry/order_panel_mgr.h"
#include "shell/trading/view_follower.h"

namespace vexa {

class FrameOrderPanels {
 public:
  FrameOrderPanels(QWidget& frame, FrameHooks& hooks, FramePage& page, TradeSession& session);

  OrderPanelMgr& manager() { return manager_; }

 private:
  ViewFollower views_;
  OrderPanelMgr manager_;
};

}  // namespace vexa
