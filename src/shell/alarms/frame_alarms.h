// Puts the price alarms on the road of every quote, and keeps them through the frame's life.
#pragma once

#include <optional>

#include "dialogs/alarms/alarm_desk.h"

namespace vexa {

struct FrameHooks;
class FramePage;

class FrameAlarms {
 public:
  FrameAlarms(FrameHooks& hooks, FramePage& page);

  // Once the frame is shown.
  AlarmDesk& desk() { return desk_.value(); }

 private:
  void SaveSoon();
  void SaveAtClose();

  std::optional<AlarmDesk> desk_;
  bool last_save_failed_ = false;
};

}  // namespace vexa
