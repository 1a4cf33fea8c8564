// The keyboard of a K-line chart.
#pragma once

#include <Qt>

#include "chart/kline/model/kline_cursor.h"
#include "platform/gui/keys.h"

namespace vexa {

class TTechForm;

class KLineKeys {
 public:
  explicit KLineKeys(TTechForm& view);

  // False leaves the key to the chart base, which pages and goes back.
  bool Press(VirtualKey key, Qt::KeyboardModifiers modifiers);

 private:
  bool CanMove() const;
  void Enter();
  bool Escape();
  void Zoom(int step);
  void Scroll(int direction, bool by_page);
  void StepCursor(int direction);
  void JumpToEnd(bool right, bool of_history);
  void PlaceCursor(int position);
  int CursorY(int position) const;

  TTechForm& view_;
  KLineModel& model_;
  KLineViewport& viewport_;
  KLineCursor& cursor_;
};

}  // namespace vexa
