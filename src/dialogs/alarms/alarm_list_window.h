// The window in which the user keeps the list of alarms. Closing it only hides it.
#pragma once

#include "ui/layout/dialog.h"

class QToolBar;

namespace vexa {

class TAlarm;
class TXPStringGrid;

class TAlartfm : public Dialog {
  Q_OBJECT

 public:
  TAlartfm(QWidget* owner, TAlarm& engine);

 Q_SIGNALS:
  void FiredAlarmsWanted();

 private:
  void SetUpGrid();
  void MakeMenusAndToolBar();
  void RefreshGrid();
  // Its place in the engine's list.
  std::optional<size_t> SelectedAlarm() const;

  void Add();
  void Modify();
  void Delete();
  void Clear();

  TAlarm& engine_;
  TXPStringGrid* grid_;
  QToolBar* tool_bar_;
};

}  // namespace vexa
