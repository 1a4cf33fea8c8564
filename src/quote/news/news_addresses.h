// Where the web pages of the news and background servers are, by the settings.
#pragma once

#include <QString>

#include "platform/os/gbk.h"

namespace vexa {

// Whether news comes as a web page rather than as a list.
bool WebNewsEnabled();
// Empty when there is no news server.
QString NewsServerAddress();
// Different each time, so that no cache answers.
QString WebNewsAddress();

// Contracts of all months share a page. Empty for a code that does not end in a month.
QString BackgroundPageAddress(GbkView code);

}  // namespace vexa
