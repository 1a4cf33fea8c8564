// Puts the order entry into the trade window and its quick-deal bar into the frame, and feeds them
// with the frame's quotes and the charts' clicks.
#pragma once

#include "platform/os/messages.h"

namespace vexa {

struct FrameHooks;
class FrameLayout;
class FramePage;
class OrderEntryArea;
class OrderPanelMgr;
class TradeDock;

// The entry belongs to the window.
OrderEntryArea& InstallOrderEntry(FrameHooks& hooks, Mailbox& mailbox, FrameLayout& layout,
                                  FramePage& page, OrderPanelMgr& panels, TradeDock& dock);

}  // namespace vexa
