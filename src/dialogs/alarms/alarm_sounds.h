// Plays the sounds of fired alarms on a thread of its own, each three times.
#pragma once

#include <array>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

#include "platform/os/files/path.h"

namespace vexa {

inline constexpr char kDefaultAlarmSound[] = ".\\alarm.wav";
// In place of a file.
inline constexpr char kAlarmBeep[] = "BEP";

class AlarmSounds {
 public:
  // Plays one sound to its end, or until it is asked to stop.
  using Player = std::function<void(const Path&, std::stop_token)>;
  static void PlayAloud(const Path& sound, std::stop_token stop);

  explicit AlarmSounds(Player player = PlayAloud);

  // Sounds that are queued together take turns. One that finds twenty waiting is dropped.
  void Queue(const std::vector<Path>& sounds);
  // The one that is playing plays to its end.
  void Clear();

 private:
  void AlarmSoundThread(std::stop_token stop);

  Player player_;
  std::mutex mutex_;
  std::condition_variable_any queued_;
  // Nothing of a pass is played while an earlier one has sounds left.
  std::array<std::deque<Path>, 3> passes_;
  std::jthread thread_;
};

}  // namespace vexa
