/*
 * The owner can change each move of the user before the bar takes it. Report clamps the position,
 * passes it to OnScroll by reference and returns what the handler left there, which the caller
 * then applies. Letting go of the thumb reports kPosition and then kEndScroll.
 */
#include "ui/controls/scroll_bar.h"

#include <algorithm>

#include <QMetaMethod>
#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"

namespace vexa {

TScrollBar::TScrollBar(Qt::Orientation orientation, QWidget* parent)
    : QScrollBar(orientation, parent), max_(maximum()) {
  setContextMenuPolicy(Qt::PreventContextMenu);
  connect(this, &QScrollBar::actionTriggered, this, &TScrollBar::ReportAction);
  connect(this, &QScrollBar::sliderReleased, this,
          [this] { setValue(Report(ScrollCode::kPosition, sliderPosition())); });
}

void TScrollBar::SetRange(int min, int max, int page_size) {
  max_ = std::max(min, max);
  page_size_ = std::clamp(page_size, 0, max_ - min + 1);
  setPageStep(std::max(page_size_, 1));
  // For 0 to 99 with a page of 10 the last position is 90. A page size of 0 counts as 1 here, so
  // the position can reach the maximum itself.
  setRange(min, max_ - pageStep() + 1);
}

void TScrollBar::ReportAction(int action) {
  const int page = large_change_ > 0 ? large_change_ : pageStep();
  const ScrollCode code = ScrollCodeOf(*this, action);
  int position = sliderPosition();
  // Counted from the value, as Qt has already moved the slider by its own page step: from 20 with
  // a large change of 5 this gives 15. Report clamps what goes past an end.
  if (code == ScrollCode::kPageUp) position = value() - page;
  if (code == ScrollCode::kPageDown) position = value() + page;
  setSliderPosition(Report(code, position));
}

int TScrollBar::Report(ScrollCode code, int position) {
  position = std::clamp(position, minimum(), maximum());
  Q_EMIT OnScroll(code, position);
  return position;
}

void TScrollBar::mouseReleaseEvent(QMouseEvent* event) {
  QScrollBar::mouseReleaseEvent(event);
  if (event->button() == Qt::LeftButton) setValue(Report(ScrollCode::kEndScroll, value()));
}

void TVexaScrollBar::paintEvent(QPaintEvent* event) {
  if (!isSignalConnected(QMetaMethod::fromSignal(&TVexaScrollBar::OnDraw))) {
    return TScrollBar::paintEvent(event);
  }
  Canvas canvas(this);
  Q_EMIT OnDraw(canvas, rect());
}

}  // namespace vexa
