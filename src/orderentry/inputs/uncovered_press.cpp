#include "orderentry/inputs/uncovered_press.h"

#include <QAbstractButton>
#include <QMouseEvent>

#include "platform/gui/leftover_clicks.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

class UncoveredPresses : public QObject {
 public:
  explicit UncoveredPresses(QAbstractButton& button) : QObject(&button), button_(button) {
    button.installEventFilter(this);
  }

 private:
  bool eventFilter(QObject*, QEvent* event) override {
    const bool is_press =
        event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
    return is_press && IsHeldBackAsUncovered(button_, *static_cast<QMouseEvent*>(event));
  }

  QAbstractButton& button_;
};

}  // namespace

bool IsHeldBackAsUncovered(QWidget& place, const QMouseEvent& press) {
  if (!LeftoverClicks::HaveUncovered(press)) return false;
  TellHeldBack(place, "此处刚才被遮住，稍停再按");
  return true;
}

void HoldBackUncovered(QAbstractButton& button) { new UncoveredPresses(button); }

}  // namespace vexa
