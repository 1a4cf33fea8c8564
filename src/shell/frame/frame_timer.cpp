/*
 * Starts a one-second timer at the frame's creation, stops it at the close, and passes each tick
 * to the per-second steps.
 */
#include "shell/frame/frame_timer.h"

#include "shell/frame/frame_hooks.h"

namespace vexa {

FrameTimer::FrameTimer(FrameHooks& hooks) : hooks_(hooks) {
  timer_.setInterval(std::chrono::seconds(1));
  timer_.callOnTimeout([this] { Tick(); });
  hooks.creation.Add(CreationStage::kMenus, [this] { timer_.start(); });
  hooks.closing.Add(CloseStage::kTimers, [this] { Stop(); });
}

// Counted before the steps run, so the first tick passes 1.
void FrameTimer::Tick() { hooks_.each_second.Run(++seconds_); }

}  // namespace vexa
