// Printing a plain text, line by line.
#pragma once

#include <QStringList>

namespace vexa {

class PrintJob;

// False when the printer failed.
[[nodiscard]] bool PrintTextLines(PrintJob& job, const QStringList& lines);

}  // namespace vexa
