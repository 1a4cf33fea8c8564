// Waiting that is part of what is measured.
#pragma once

#include <functional>

#include <QDeadlineTimer>

#include "support/platform/waiting.h"

namespace vexa {

// Like WaitUntil, but without its pauses. What never comes ends the program with `complaint`.
inline void WaitBusily(const std::function<bool()>& done, const char* complaint) {
  const QDeadlineTimer deadline(std::chrono::minutes(1));
  while (!done()) {
    if (deadline.hasExpired()) qFatal("%s", complaint);
    DrainEvents();
  }
}

}  // namespace vexa
