// Handing things to the user's desktop.
#pragma once

#include <optional>

#include <QUrl>

namespace vexa {

class Path;

// Addresses come from servers and settings, so anything but http and https is refused; one without
// a scheme ("www.example.com:81") is taken as http.
std::optional<QUrl> ToWebUrl(const QString& address);

// Opens the address in the browser, unless ToWebUrl refuses it.
bool OpenWebAddress(const QString& address);

// Shows a folder in the file manager. A file is refused, as opening it might run it.
bool OpenFolder(const Path& folder);

}  // namespace vexa
