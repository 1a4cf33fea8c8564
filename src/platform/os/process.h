// Starting other programs: always by argument vector, never through a shell.
#pragma once

#include <chrono>
#include <functional>
#include <optional>

#include <QStringList>

#include "platform/os/files/path.h"

namespace vexa {

// A name without a separator is looked up among the system's programs. The program outlives us.
// It works in our own folder unless it is given one.
[[nodiscard]] bool StartProgram(const Path& program, const QStringList& arguments = {},
                                const Path& working_folder = {});
// Calls `on_end` from the event loop once the program has ended. It ends with us at the latest.
[[nodiscard]] bool WatchProgram(const Path& program, const QStringList& arguments,
                                std::function<void()> on_end);

// Turns this process into that program, so that whoever waits for us goes on waiting. No destructor
// runs. It returns only on failure.
void BecomeProgram(const Path& program);
// Waits for the program. Its exit code, or nothing if it did not start, crashed or took too long.
[[nodiscard]] std::optional<int> RunProgram(const Path& program, const QStringList& arguments,
                                            std::chrono::milliseconds limit);

}  // namespace vexa
