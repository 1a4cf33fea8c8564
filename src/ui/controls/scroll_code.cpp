/*
 * Translates a Qt slider action into a scroll code, with the same up and down codes for horizontal
 * bars.
 */
#include "ui/controls/scroll_code.h"

#include <QAbstractSlider>

namespace vexa {

ScrollCode ScrollCodeOf(const QAbstractSlider& bar, int action) {
  switch (action) {
    case QAbstractSlider::SliderSingleStepSub:
      return ScrollCode::kLineUp;
    case QAbstractSlider::SliderSingleStepAdd:
      return ScrollCode::kLineDown;
    case QAbstractSlider::SliderPageStepSub:
      return ScrollCode::kPageUp;
    case QAbstractSlider::SliderPageStepAdd:
      return ScrollCode::kPageDown;
    case QAbstractSlider::SliderToMinimum:
      return ScrollCode::kTop;
    case QAbstractSlider::SliderToMaximum:
      return ScrollCode::kBottom;
    default:
      // SliderMove ends up here, and it comes from the wheel as well as from dragging; only a held
      // thumb counts as tracking.
      return bar.isSliderDown() ? ScrollCode::kTrack : ScrollCode::kPosition;
  }
}

}  // namespace vexa
