// The desktop's screen saver.
#pragma once

#include <QString>

namespace vexa {

// Until this process ends, on a desktop that lets programs ask for that. The desktop may show the
// reason.
void SuspendScreenSaver(const QString& reason);

}  // namespace vexa
