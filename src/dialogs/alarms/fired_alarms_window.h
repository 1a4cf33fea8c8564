// The window that lists the alarms that have gone off. Closing it only hides it. It comes up on the
// newest; from then on the selection stays with its alarm. Those of earlier days stay until the
// user closes it and has had them in sight.
#pragma once

#include <vector>

#include "dialogs/alarms/alarm_data.h"
#include "ui/layout/dialog.h"
#include "ui/window/time_to_see.h"
#include "views/places_before.h"

namespace vexa {

class TAlarm;
class TXPStringGrid;

class TAlarmWin : public Dialog {
  Q_OBJECT

 public:
  explicit TAlarmWin(TAlarm& engine);

  // With the prices of this moment.
  void RefreshGrid();
  // Before they are armed again.
  void KeepForNextDay();
  void done(int result) override;

 Q_SIGNALS:
  void TrendWanted(vexa::STKPTR stock);
  void SettingsWanted();

 protected:
  bool event(QEvent* event) override;
  void showEvent(QShowEvent* event) override;

 private:
  std::optional<int> FindRow(STKPTR stock) const;
  STKPTR StockInRow(int row) const;
  void KeepPlaces();
  // The grid has selected what lies there by now.
  void OnPress(QPoint point);
  void ShowTrend();
  void ShowSettings();

  TAlarm& engine_;
  TXPStringGrid* grid_;
  TXPButton* trend_button_ = MakeButton("XPButton1", u"查看走势", this, &TAlarmWin::ShowTrend);
  TXPButton* settings_button_ = MakeButton("XPButton2", u"设置", this, &TAlarmWin::ShowSettings);
  std::vector<AlarmData> of_earlier_days_;
  // By the user. It also hides for a chart.
  bool is_closed_ = true;
  // By row, from the first below the titles.
  std::vector<STKPTR> stocks_;
  PlacesBefore places_;
  // The selected alarm has gone, and another lies there.
  TimeToSee replaced_;
};

}  // namespace vexa
