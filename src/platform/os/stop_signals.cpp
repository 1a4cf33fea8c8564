#include "platform/os/stop_signals.h"

#include <sys/eventfd.h>

#include <csignal>

#include <QSocketNotifier>

namespace vexa {
namespace {

// Never closed: a handler may be running on another thread at any time.
int stop_event = -1;

void NoteStopSignal(int) { eventfd_write(stop_event, 1); }

void HandleStopSignals(void (*handler)(int)) {
  for (const int number : {SIGTERM, SIGINT, SIGHUP}) {
    struct sigaction action = {};
    sigaction(number, nullptr, &action);
    if (action.sa_handler == SIG_IGN) continue;  // As under nohup.
    action.sa_handler = handler;
    // The others may come twice for one cause: a closed terminal window sends two hang-ups.
    action.sa_flags = SA_RESTART | (number == SIGINT ? SA_RESETHAND : 0);
    sigaction(number, &action, nullptr);
  }
}

}  // namespace

StopSignals::StopSignals(std::function<void()> stop) {
  if (stop_event < 0) stop_event = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
  if (stop_event < 0) return;
  notifier_ = std::make_unique<QSocketNotifier>(stop_event, QSocketNotifier::Read);
  QObject::connect(notifier_.get(), &QSocketNotifier::activated, [stop = std::move(stop)] {
    eventfd_t count = 0;
    if (eventfd_read(stop_event, &count) == 0) stop();
  });
  HandleStopSignals(NoteStopSignal);
}

StopSignals::~StopSignals() { HandleStopSignals(SIG_DFL); }

}  // namespace vexa
