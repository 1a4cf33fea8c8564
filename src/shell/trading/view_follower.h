// Between order entry and the views: each follows the instrument that is chosen in the other.
#pragma once

#include "orderentry/order_entry_peers.h"

namespace vexa {

struct FrameHooks;
class FramePage;
class TMultiViewChild;
class TReport;
class TradeSession;
enum class ViewType : uint16_t;

class ViewFollower : public TradeViews {
 public:
  ViewFollower(FrameHooks& hooks, FramePage& page, const TradeSession& session);

  STKPTR ActiveInstrument() const override;
  void ShowInstrument(STKPTR stock, OptionBoard board) override;

 private:
  void Follow(TMultiViewChild& view, STKPTR stock, OptionBoard board);
  void ChooseRow(TReport& active, STKPTR stock);
  void ReplaceView(TMultiViewChild& view, ViewType type, STKPTR stock);

  FramePage& page_;
  const TradeSession& session_;
};

}  // namespace vexa
