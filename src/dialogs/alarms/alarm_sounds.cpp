/*
 * Queued sounds go into three deques, one for each pass, and a worker thread takes them one at a
 * time from the first deque that has any left. A and B queued together on an idle player are thus
 * heard as A B A B A B. The mutex guards the deques but is not held while a sound plays, so
 * queueing and clearing need not wait for it.
 */
#include "dialogs/alarms/alarm_sounds.h"

#include <algorithm>

#include "platform/gui/sound.h"

namespace vexa {
namespace {

constexpr size_t kMaxWaitingSounds = 20;
constexpr int kBeepHertz = 597;
// Also the shortest time from the start of one sound to that of the next.
constexpr std::chrono::milliseconds kBeepLength{500};

void SleepUntil(std::chrono::steady_clock::time_point time, std::stop_token stop) {
  std::mutex mutex;
  std::unique_lock lock(mutex);
  std::condition_variable_any().wait_until(lock, stop, time, [] { return false; });
}

}  // namespace

void AlarmSounds::PlayAloud(const Path& sound, std::stop_token stop) {
  const auto start = std::chrono::steady_clock::now();
  if (sound == kAlarmBeep) {
    PlaySound(MakeTone(kBeepHertz, kBeepLength), stop);
  } else {
    PlayWaveFile(sound, stop);
  }
  SleepUntil(start + kBeepLength, stop);
}

AlarmSounds::AlarmSounds(Player player)
    : player_(std::move(player)),
      thread_([this](std::stop_token stop) { AlarmSoundThread(stop); }) {}

void AlarmSounds::Queue(const std::vector<Path>& sounds) {
  const std::scoped_lock lock(mutex_);
  for (const Path& sound : sounds) {
    // The last pass is drained last, so its length counts the sounds that still have a play to
    // come.
    if (passes_.back().size() >= kMaxWaitingSounds) break;
    for (auto& pass : passes_) pass.push_back(sound);
  }
  queued_.notify_one();
}

void AlarmSounds::Clear() {
  const std::scoped_lock lock(mutex_);
  passes_ = {};
}

void AlarmSounds::AlarmSoundThread(std::stop_token stop) {
  std::unique_lock lock(mutex_);
  const auto any_waiting = [this] { return !passes_.back().empty(); };
  // With sounds left the wait returns true even on a stop request, so the stop is checked as well.
  while (queued_.wait(lock, stop, any_waiting) && !stop.stop_requested()) {
    auto& pass = *std::ranges::find_if(passes_, [](const auto& sounds) { return !sounds.empty(); });
    // Copied, because Clear may empty the deque while the lock is released.
    const Path sound = pass.front();
    pass.pop_front();
    lock.unlock();
    player_(sound, stop);
    lock.lock();
  }
}

}  // namespace vexa
