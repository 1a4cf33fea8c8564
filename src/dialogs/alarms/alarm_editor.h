// The editor of one alarm's limits and sound.
#pragma once

#include <optional>

#include "dialogs/alarms/alarm_data.h"
#include "ui/dialogs/sound_field.h"
#include "ui/layout/dialog.h"

namespace vexa {

class TAlarm;

// Tells the user if there is none.
bool HasRoomForAlarm(const TAlarm& engine);

class TModifyAlert : public Dialog {
 public:
  // On OK, `alarm` takes the new limits and is armed again. The name tables may be loaded again
  // meanwhile, so afterwards it is known by its market and code.
  static bool Edit(QWidget& owner, AlarmData& alarm);

 protected:
  // What is typed on a box is its limit. The tick itself leaves the keyboard on the box, from where
  // the Tab key leads into the field.
  bool eventFilter(QObject* box, QEvent* event) override;

 private:
  TModifyAlert(QWidget& owner, AlarmData& alarm);

  QGridLayout* MakeConditionRows();
  bool Commit() override;

  AlarmData& alarm_;
  std::array<TXPEdit*, std::size(kAlarmConditions)> limit_edits_;
  SoundField* sound_;
};

}  // namespace vexa
