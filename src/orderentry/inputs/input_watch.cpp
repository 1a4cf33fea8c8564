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
      if (watched->isWindowType()) Note(*press, press);
      return false;
    }
    case QEvent::MouseButtonRelease:
    case QEvent::KeyPress:
      if (watched->isWindowType()) Note(*static_cast<QInputEvent*>(event), nullptr);
      return false;
    default:
      return false;
  }
}

bool InputWatch::WasMadeDuringWait(const QInputEvent& input) const {
  constexpr uint32_t kLongestWait = 60'000;
  const std::optional<uint32_t> end = BlockingWait::LastEnd();
  if (!seen_ || !end) return false;
  // Both since the last input that came in time.
  const uint32_t waited = *end - seen_->tick;
  const uint64_t passed = input.timestamp() - seen_->made_at;
  return waited < kLongestWait && passed < waited;
}

void InputWatch::Note(const QInputEvent& input, const QMouseEvent* press) {
  if (WasMadeDuringWait(input)) return;
  seen_ = {input.timestamp(), TickCount()};
  has_lost_ = false;
  Q_EMIT InputComes(press);
}

}  // namespace vexa
