// The window that lists the alarms that have gone off. Closing it only hides it.
#pragma once

#include <vector>

#include "marketdata/market/stk_ptr.h"
#include "ui/layout/dialog.h"

namespace vexa {

class TAlarm;
class TXPStringGrid;

class TAlarmWin : public Dialog {
  Q_OBJECT

 public:
  explicit TAlarmWin(TAlarm& engine);

  // With the prices of this moment.
  void RefreshGrid();

 Q_SIGNALS:
  void TrendWanted(vexa::STKPTR stock);
  void SettingsWanted();

 protected:
  bool event(QEvent* event) override;

 private:
  void ShowTrend();
  void ShowSettings();

  TAlarm& engine_;
  TXPStringGrid* grid_;
  TXPButton* trend_button_ = MakeButton("XPButton1", u"查看走势", this, &TAlarmWin::ShowTrend);
  TXPButton* settings_button_ = MakeButton("XPButton2", u"设置", this, &TAlarmWin::ShowSettings);
  // By row, from the first below the titles.
  std::vector<STKPTR> stocks_;
};

}  // namespace vexa
