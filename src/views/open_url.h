// Opening a web address outside the terminal.
#pragma once

#include <QString>

namespace vexa {

// In the browser; http and https only. A failure is shown to the user.
bool OpenUrl(const QString& address);

}  // namespace vexa
