/*
 * Runs Qt's events from a test, for a fixed number of turns or until a condition holds.
 */
#include "support/platform/waiting.h"

#include <thread>

#include <QCoreApplication>
#include <QDeadlineTimer>

namespace vexa {

void DrainEvents() {
  constexpr int kLongestChainOfPosts = 8;
  for (int turn = 0; turn < kLongestChainOfPosts; ++turn) {
    QCoreApplication::processEvents();
    // processEvents() does not carry out deferred deletions, so they are sent by hand.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  }
}

bool WaitUntil(const std::function<bool()>& done, std::chrono::milliseconds limit) {
  const QDeadlineTimer deadline(limit);
  // Asks before it looks at the deadline, so a condition that already holds succeeds even with no
  // time left.
  while (!done()) {
    if (deadline.hasExpired()) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    QCoreApplication::processEvents();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  }
  return true;
}

}  // namespace vexa
