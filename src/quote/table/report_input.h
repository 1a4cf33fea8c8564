// What the keys, the mouse and the wheel do in a quote table.
#pragma once

#include <QObject>
#include <QPoint>

#include "platform/gui/keys.h"

namespace vexa {

class TableGrid;
class TReport;

class ReportInput : public QObject {
  Q_OBJECT

 public:
  explicit ReportInput(TReport& table);

  // The next page, or the first row after the last.
  void TurnPage();
  // The last press met a row that has only just come there, and did nothing.
  bool has_missed() const { return has_missed_; }

 private:
  // `step` is +1 for down and -1 for up. All of them wrap around.
  void StepRow(int step);
  void StepPage(int step);
  void StepVariety(int step);
  bool PagesByVariety() const;
  bool IsAtEnd(int step, bool by_page) const;

  void TurnWheel(int notches);
  void OnMoveKeyDown(VirtualKey key, bool& handled);
  void OnMoveKeyUp(VirtualKey key, bool& handled);
  void OnKeyDown(VirtualKey& key, Qt::KeyboardModifiers modifiers);
  bool RunTabKey(VirtualKey key);
  bool RunCommandKey(VirtualKey key, Qt::KeyboardModifiers modifiers);

  void OnLeftPress(int x, int y, bool& handled);
  void OnRightPress(int x, int y, bool& handled);
  void PressRow(QPoint point);
  void OnDoubleClick(QPoint point);

  TReport& table_;
  TableGrid& grid_;
  bool has_missed_ = false;
};

}  // namespace vexa
