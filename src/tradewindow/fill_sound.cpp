#include "tradewindow/fill_sound.h"

namespace vexa {

FillSound::FillSound(TradeSession& session, Player player)
    : SessionWatcher(session), session_(session), player_(std::move(player)) {}

void FillSound::OnFillAdded(const Trade_Lite&) {
  const TradeSettings& settings = session_.settings();
  if (!settings.play_deal_sound || settings.deal_sound.empty()) return;
  // The new thread waits for the old one to stop, so that the fill's handling does not.
  playing_.request_stop();
  playing_ = std::jthread([this, sound = Path(settings.deal_sound),
                           earlier = std::move(playing_)](std::stop_token stop) mutable {
    if (earlier.joinable()) earlier.join();
    if (!stop.stop_requested()) player_(sound, stop);
  });
}

}  // namespace vexa
