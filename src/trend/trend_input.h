// The keys and the mouse of the intraday chart, and the cross-hair that they move.
#pragma once

#include <optional>

#include "platform/gui/keys.h"
#include "trend/paint/trend_readout.h"

namespace vexa {

class TRendForm;

class TrendInput {
 public:
  explicit TrendInput(TRendForm& chart) : chart_(chart) {}

  // False for a key that the chart leaves to its base.
  bool OnKey(VirtualKey key, Qt::KeyboardModifiers modifiers);
  void OnMouseMove(QPoint at);
  void OnDoubleClick(QPoint at);
  void OnLeave();
  // Days have come in front of the cross-hair's, or gone.
  void KeepMinute(int slots_added);
  void HideCursor() { SetCursor(std::nullopt); }

  const std::optional<TrendCursor>& cursor() const { return cursor_; }
  TrendReadout Readout() const;
  void Paint(Canvas& canvas);

 private:
  void OnSideKey(int step, Qt::KeyboardModifiers modifiers);
  // `step` is +1 for Up.
  void OnUprightKey(int step, Qt::KeyboardModifiers modifiers);
  void OnEnter();
  bool OnEscape();
  void StepCursor(int step);
  // Repaints only what the readout covered and what it covers now.
  void SetCursor(const std::optional<TrendCursor>& cursor);

  TRendForm& chart_;
  std::optional<TrendCursor> cursor_;
  QRegion painted_;
};

}  // namespace vexa
