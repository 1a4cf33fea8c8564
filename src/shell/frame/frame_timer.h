// The one-second timer behind all that is periodic. It runs from the frame's creation to its close.
#pragma once

#include <cstdint>

#include <QTimer>

namespace vexa {

struct FrameHooks;

class FrameTimer {
 public:
  explicit FrameTimer(FrameHooks& hooks);

  // Counts a second, and runs the per-second tasks.
  void Tick();
  void Stop() { timer_.stop(); }

 private:
  FrameHooks& hooks_;
  QTimer timer_;
  uint32_t seconds_ = 0;
};

}  // namespace vexa
