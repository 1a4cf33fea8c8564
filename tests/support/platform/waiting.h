// Running the event loop from a test.
#pragma once

#include <chrono>
#include <functional>

namespace vexa {

// Delivers what has been posted, and what that posts in turn, and deletes what waits for deletion.
void DrainEvents();

// Runs the event loop until `done` holds. The limit is for a busy machine, not for the usual case.
[[nodiscard]] bool WaitUntil(const std::function<bool()>& done,
                             std::chrono::milliseconds limit = std::chrono::seconds(60));

}  // namespace vexa
