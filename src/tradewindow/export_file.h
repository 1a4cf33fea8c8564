// Writing what a page or a list shows into a file of the user's choice.
#pragma once

#include <QString>

#include "platform/os/gbk.h"

class QWidget;

namespace vexa {

// Where in a name its ending may stand.
enum class EndingRule { kAtEnd, kAnywhere };

// Asks for a name, gives it the `ending` (".txt") if it lacks that, and asks before it replaces a
// file. A failure is shown, and leaves the old file.
void ExportToChosenFile(QWidget& owner, const QString& filter, const QString& ending, Gbk content,
                        EndingRule rule = EndingRule::kAtEnd);

}  // namespace vexa
