// Starting other programs: always by argument vector, never through a shell.
#pragma once

#include <chrono>
#include <optional>

#include <QStringList>

#include "platform/os/path.h"

namespace vexa {

// A name without a separator is looked up among the system's programs. The program outlives us.
[[nodiscard]] bool StartProgram(const Path& program, const QStringList& arguments = {});

// Turns this process into that program, so that whoever waits for us goes on waiting. No destructor
// runs. It returns only on failure.
void BecomeProgram(const Path& program);
// Waits for the program. Its exit code, or nothing if it did not start, crashed or took too long.
[[nodiscard]] std::optional<int> RunProgram(const Path& program, const QStringList& arguments,
                                            std::chrono::milliseconds limit);

}  // namespace vexa
