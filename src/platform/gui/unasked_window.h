// Windows that come unasked: a server, a quote or a timer brings them while the user is at his
// work.
#pragma once

class QWidget;

namespace vexa {

// Shows the window, or brings it up, as soon as no menu or drop-down list is open. It takes no
// keyboard, and comes up neither under the pointer nor over what is to be kept clear or another
// small window. It can be used beside a modal box, but on most Wayland desktops only after it.
void ShowUnasked(QWidget& window);

}  // namespace vexa
