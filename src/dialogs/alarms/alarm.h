// The alarm engine: the user's alarms, tested against every quote. It has no widgets.
#pragma once

#include <QObject>

#include "dialogs/alarms/alarm_file.h"
#include "dialogs/alarms/alarm_sounds.h"

namespace vexa {

struct QuoteRecord;

class TAlarm : public QObject {
  Q_OBJECT

 public:
  // Loads the user's file.
  explicit TAlarm(AlarmSounds::Player player = AlarmSounds::PlayAloud);

  const std::vector<AlarmData>& alarms() const { return settings_.alarms; }
  bool IsFull() const { return alarms().size() >= kMaxAlarms; }
  bool sound_on() const { return settings_.sound_on; }
  void set_sound_on(bool on);
  bool popup_on() const { return settings_.popup_on; }

  // Each change of the list has the frame refresh its subscriptions.
  // Appends the alarm as it is, unless the list is full or its instrument gone.
  bool AddAlarm(const AlarmData& alarm);
  // Out of the list, but not out of the file: that changes with PutBack, in one step.
  AlarmData TakeForEdit(size_t index);
  // At the list's end, as the user has left it.
  bool PutBack(const AlarmData& edited);
  bool DeleteAlarm(size_t index);
  void Clear();
  // For a new day.
  void RearmAll();

  // An alarm fires once, and then not until it is armed again, and only while its instrument is
  // traded. Allocates nothing unless one does.
  void CheckQuote(STKPTR stock, const QuoteRecord& quote);
  void StopSounds() { sounds_.Clear(); }

  // After a market's name table has changed. An alarm whose instrument is gone waits in the file.
  void FindStocksAgain();

  void LoadAlarms();
  [[nodiscard]] bool SaveAlarms() const;

 Q_SIGNALS:
  // Of any kind, a hit included.
  void Changed();
  void Fired();

 private:
  void Announce(const std::vector<const AlarmData*>& hits);
  void ReportChange();
  // False for one that is not listed.
  bool Append(const AlarmData& alarm);
  void PlaceWaitingAlarms();

  AlarmSettings settings_;
  AlarmSounds sounds_;
};

}  // namespace vexa
