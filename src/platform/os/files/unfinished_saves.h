// The temporary files through which files are replaced. A process that is killed leaves one behind.
#pragma once

#include <QString>

namespace vexa {

// To be appended to the name of the file that is replaced. Each call gives another.
QString NewUnfinishedSuffix();

// Whether this names such a file, and the process that wrote it has ended.
bool IsAbandonedSave(const QString& file_name);

}  // namespace vexa
