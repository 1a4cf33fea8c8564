// An option is only bought and sold again, so a panel hands it to the long panel, which hands the
// next future back.
#include "orderentry/order_panel.h"
#include "orderentry/order_panel_mgr.h"

namespace vexa {

bool TOrderPanel::AcceptContract(const CContractInfo* contract) {
  if (!contract || kind_ == PanelKind::kMouse || !session().settings().auto_long_order_panel) {
    return true;
  }
  if (kind_ == PanelKind::kLong) {
    return contract->is_option || !HandBackToCompanion(contract->instrument_id);
  }
  if (contract->is_option) HandOverToLongPanel(contract->instrument_id);
  return true;
}

void TOrderPanel::HandOverToLongPanel(GbkView option) {
  if (IsDocked() && shown_) {
    TOrderPanel* long_panel = manager_.ShowPanelOfKind(PanelKind::kLong);
    if (long_panel) long_panel->companion_ = this;
  } else if (IsFloating() && !long_panel_) {
    long_panel_ = manager_.MakeFloatingPanel(PanelKind::kLong);
    long_panel_->SetContract(option, true);
    long_panel_->companion_ = this;
    long_panel_->TakeOverFrom(*this);
  }
}

// True when this panel closes for it.
bool TOrderPanel::HandBackToCompanion(GbkView future) {
  TOrderPanel* companion = std::exchange(companion_, nullptr);
  if (!companion) return false;
  if (!IsFloating()) {
    if (shown_) Send(FrameHandle(), ShowPanelTab{companion});
    return false;
  }
  companion->long_panel_ = nullptr;
  companion->SetContract(future, true);
  companion->TakeOverFrom(*this);
  close();
  return true;
}

}  // namespace vexa
