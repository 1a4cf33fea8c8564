// The system's requests that the program end: SIGTERM, SIGINT and SIGHUP.
#pragma once

#include <functional>
#include <memory>

class QSocketNotifier;

namespace vexa {

// While one lives, such a signal has the event loop call `stop`. A second Ctrl+C ends the
// process as usual. One at a time, on the UI thread.
class StopSignals {
 public:
  explicit StopSignals(std::function<void()> stop);
  ~StopSignals();

 private:
  std::unique_ptr<QSocketNotifier> notifier_;
};

}  // namespace vexa
