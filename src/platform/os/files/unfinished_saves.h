// The temporary files through which files are replaced. A process that is killed leaves one behind.
#pragma once

#include "platform/os/files/path.h"

namespace vexa {

// To be appended to the name of the file that is replaced. Each call gives another.
QString NewUnfinishedSuffix();

// Removes those whose process has ended.
void RemoveAbandonedSaves(const Path& folder, bool with_subfolders);

}  // namespace vexa
