// The alarm engine with its two windows, which are made when they are first wanted.
#pragma once

#include <memory>

#include "dialogs/alarms/alarm.h"
#include "platform/os/messages.h"

namespace vexa {

class TAlarmWin;
class TAlartfm;
class TMultiViewMain;

// Asks only while the alarms are switched off.
void OfferToSwitchAlarmsOn();

class AlarmDesk {
 public:
  // `page` is where a fired alarm's chart is shown; its window owns the settings window.
  explicit AlarmDesk(TMultiViewMain& page);
  ~AlarmDesk();

  TAlarm& engine() { return engine_; }

  // It first offers to switch the alarms on.
  void ShowSettings();
  void ShowFiredAlarms();
  void HideWindows();
  // Arms them all again.
  void BeginDay();
  // Asks for the limits of a new alarm on that instrument.
  void AddAlarmFor(QWidget& owner, STKPTR stock);

 private:
  void OnFired();
  // With the prices of this moment.
  TAlarmWin& FiredAlarms();
  void ShowTrend(STKPTR stock);

  TMultiViewMain& page_;
  TAlarm engine_;
  std::unique_ptr<TAlartfm> settings_;
  std::unique_ptr<TAlarmWin> fired_;
  Mailbox mailbox_;
};

}  // namespace vexa
