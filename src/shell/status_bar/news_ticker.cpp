/*
 * Moves a queue of headlines leftwards, one pixel at each step of a timer. One offset places the
 * first line, and the others follow from the stored widths, so painting and hit testing agree on
 * where each line is.
 */
#include "shell/status_bar/news_ticker.h"

#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"
#include "ui/skin/skin.h"

namespace vexa {
namespace {

constexpr std::chrono::milliseconds kStepInterval{30};
constexpr int kGap = 30;

}  // namespace

NewsTicker::NewsTicker(QWidget* parent) : QWidget(parent) {
  setObjectName("Panel1");
  connect(&timer_, &QTimer::timeout, this, &NewsTicker::Advance);
}

void NewsTicker::AddLine(const QString& title) {
  lines_.push_back({title, Font().Width(title)});
  // The timer starts with the first line, and later ones do not disturb its pace.
  if (!timer_.isActive()) timer_.start(kStepInterval);
}

void NewsTicker::Advance() {
  if (lines_.empty()) return;
  if (++offset_ >= lines_.front().width + width()) {
    // The next line stays where it is on the screen.
    offset_ = lines_.size() > 1 ? width() - kGap : 0;
    if (lines_.size() > 1) lines_.pop_front();
  }
  update();
}

QString NewsTicker::LineAt(int x) const {
  // A line of 50 that starts at x = 100 answers from 85 to 164.
  int past_start = x - (width() - offset_) + kGap / 2;
  if (past_start < 0) return {};
  for (const Line& line : lines_) {
    past_start -= line.width + kGap;
    if (past_start < 0) return line.title;
  }
  return {};
}

void NewsTicker::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  QPoint at(width() - offset_, (height() - canvas.TextHeight()) / 2);
  for (const Line& line : lines_) {
    // Lines further on lie still more to the right, so drawing can stop here.
    if (at.x() >= width()) break;
    canvas.Text(at, line.title, CurrentSkin().colors.status_text);
    at.rx() += line.width + kGap;
  }
}

void NewsTicker::mouseDoubleClickEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) Q_EMIT DoubleClicked(LineAt(event->pos().x()));
}

}  // namespace vexa
