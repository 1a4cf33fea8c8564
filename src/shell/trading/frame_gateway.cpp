#include "shell/trading/frame_gateway.h"

#include "shell/frame/frame_hooks.h"
#include "tradegw/trader_seat_mgr.h"
#include "ui/dialogs/msg_box_ex.h"

namespace vexa {

FrameGateway::FrameGateway(FrameHooks& hooks) {
  VXMsgBoxEx_Initialize();
  TraderSeatMgr::GetInstance().Reload();
  // With the other links: the trading steps before them still need to know the account.
  hooks.closing.Add(CloseStage::kLinks, [this] { client_.TradeLogout(); });
}

FrameGateway::~FrameGateway() { TraderSeatMgr::ReleaseInstance(); }

}  // namespace vexa
