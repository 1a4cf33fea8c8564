// Handing things to the user's desktop.
#pragma once

#include <QString>

namespace vexa {

class Path;

// Opens the address in the browser. Addresses come from servers and settings, so anything but
// http and https is refused; one without a scheme ("www.example.com") is taken as http.
bool OpenWebAddress(const QString& address);

// Shows a folder in the file manager. A file is refused, as opening it might run it.
bool OpenFolder(const Path& folder);

}  // namespace vexa
