// Plays the account's sound for each fill, if it wants one. A new fill cuts the last sound short.
#pragma once

#include <thread>

#include "platform/gui/sound.h"
#include "tradewindow/trade_desk.h"

namespace vexa {

class FillSound : private SessionWatcher {
 public:
  using Player = std::function<void(const Path&, std::stop_token)>;

  explicit FillSound(TradeSession& session, Player player = PlayWaveFile);

 private:
  void OnFillAdded(const Trade_Lite& fill) override;

  const TradeSession& session_;
  Player player_;
  std::jthread playing_;
};

}  // namespace vexa
