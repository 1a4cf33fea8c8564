// What the manager passes on from the quotes and the session.
#include <algorithm>

#include "orderentry/order_panel_mgr.h"

namespace vexa {

void OrderPanelMgr::DispatchQuote(STKPTR stock) {
  for (TOrderPanel* panel : panels_) any_quoted_ |= panel->MarkQuote(stock);
}

void OrderPanelMgr::ShowMarkedQuotes() {
  if (!std::exchange(any_quoted_, false)) return;
  // No panel comes or goes on a quote.
  for (TOrderPanel* panel : panels_) panel->ShowMarkedQuote();
}

// The ladder's rows must not move under the pointer, and so wait for the next quote.
void OrderPanelMgr::OnQuotesCleared() {
  ForEachPanel([](TOrderPanel& panel) {
    if (panel.GetKind() != PanelKind::kMouse) panel.UpdateLabels();
  });
}

void OrderPanelMgr::ClearAllPanels() {
  ForEachPanel([](TOrderPanel& panel) {
    if (panel.IsShown()) panel.ResetToDefaults();
  });
}

void OrderPanelMgr::OnStageChanged(TradeStage stage, const QString&) {
  if (stage == TradeStage::kTrading) ClearAllPanels();
}

void OrderPanelMgr::OnSessionClosed(const QString&) {
  max_volume_.DropAll();
  ForEachPanel(&TOrderPanel::OnSessionClosed);
}

// Meanwhile nothing could be asked, and there may have been fills.
void OrderPanelMgr::OnLinkChanged(bool up) {
  if (!up) return max_volume_.OnLinkLost();
  any_filled_ = true;
}

void OrderPanelMgr::OnLockChanged(bool locked) {
  ForEachPanel([locked](TOrderPanel& panel) { panel.ShowLockScreen(locked); });
}

// The adjustment is part of the prices on the buttons.
void OrderPanelMgr::OnSettingsChanged() {
  ForEachPanel([](TOrderPanel& panel) {
    panel.TakeNewDefaults();
    panel.UpdateLabels();
  });
}

void OrderPanelMgr::OnContractsChanged() { ForEachPanel(&TOrderPanel::RebindContract); }

void OrderPanelMgr::OnListReplaced(TradeList) { ForEachPanel(&TOrderPanel::ShowBook); }

void OrderPanelMgr::OnOrderChanged(const CVexaOrderField& order, RowChange) {
  ForEachPanel([&](TOrderPanel& panel) {
    if (!panel.Holds(order.instrument_id)) return;
    panel.OnOrderChanged();
    panel.ShowBook();
  });
}

void OrderPanelMgr::OnPositionChanged(const PositionKey& key, RowChange) {
  ForEachPanel([&](TOrderPanel& panel) {
    if (panel.Holds(key.instrument_id)) panel.ShowBook();
  });
}

// Fills come in bursts, and the broker allows few queries.
void OrderPanelMgr::OnQueryFinished() {
  max_volume_.SendWaiting();
  // One panel at a time, as only the newest query waits.
  const auto next_asks = [this] { return std::ranges::any_of(panels_, &TOrderPanel::AskAnew); };
  if (!max_volume_.asked().empty() || next_asks()) return;
  if (!std::exchange(any_filled_, false)) return;
  ForEachPanel(&TOrderPanel::OnFills);
  next_asks();
}

void OrderPanelMgr::OnQueryReply(const TradeReply& reply) {
  if (reply.code != ReplyCode::kMaxVolume) return;
  const ContractCode asked = max_volume_.asked();
  max_volume_.OnReply(reply);
  if (reply.failed) ForEachPanel([&](TOrderPanel& panel) { panel.OnMaxVolumeFailed(asked); });
  if (const auto* volume = reply.As<MaxVolumeReply>()) OnMaxVolumeReply(*volume);
}

void OrderPanelMgr::OnMaxVolumeReply(const MaxVolumeReply& reply) {
  bool wants_sell_side = false;
  ForEachPanel([&](TOrderPanel& panel) {
    const bool in_use = &panel == active_ || panel.isVisible();
    if (panel.OnMaxVolumeReply(reply) && in_use) wants_sell_side = true;
  });
  if (reply.direction == TradeDirection::kBuy) {
    if (!wants_sell_side) return;
    max_volume_.QueryMaxVolume(reply.instrument_id, TradeDirection::kSell, reply.hedge);
  } else if (session_.settings().keyboard_order) {
    // The classic entry shows the funds beside the volumes.
    session_.account()->refresh().RequestAccountQuery();
  }
}

}  // namespace vexa
