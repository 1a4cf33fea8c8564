#include "orderentry/inputs/input_watch.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPointer>

#include "platform/os/blocking_wait.h"
#include "platform/os/clock.h"

namespace vexa {

InputWatch& InputWatch::Get() {
  static QPointer<InputWatch> watch;
  if (!watch) {
    watch = new InputWatch(qApp);
    qApp->installEventFilter(watch);
  }
  return *watch;
}

// At the window, from where it goes on to a widget.
bool InputWatch::eventFilter(QObject* watched, QEvent* event) {
  switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick: {
      const auto* press = static_cast<QMouseEvent*>(event);
      return watched->isWindowType() && !Note(*press, press);
    }
    case QEvent::MouseButtonRelease:  // Qt counts on each, even after a press that was void.
      if (watched->isWindowType()) Note(*static_cast<QInputEvent*>(event), nullptr);
      return false;
    case QEvent::KeyPress:
      return watched->isWindowType() && !Note(*static_cast<QInputEvent*>(event), nullptr);
    default:
      return false;
  }
}

bool InputWatch::WasMadeBefore(std::optional<uint32_t> end, const QInputEvent& input) const {
  constexpr uint32_t kLongestWait = 60'000;
  if (!seen_ || !end) return false;
  // Both since the last input that came in time.
  const uint32_t waited = *end - seen_->tick;
  const uint64_t passed = input.timestamp() - seen_->made_at;
  return waited < kLongestWait && passed < waited;
}

bool InputWatch::Note(const QInputEvent& input, const QMouseEvent* press) {
  if (WasMadeBefore(BlockingWait::InputVoidUntil(), input)) return false;
  if (WasMadeBefore(BlockingWait::LastEnd(), input)) return true;
  seen_ = {input.timestamp(), TickCount()};
  has_lost_ = false;
  Q_EMIT InputComes(press);
  return true;
}

}  // namespace vexa
