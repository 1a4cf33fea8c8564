// What the main frame keeps in Setting.ini from one run to the next.
#pragma once

class QWidget;

namespace vexa {

// Into FrameOptions.
void LoadFrameOptions();
// Those that their commands do not save themselves, and the theme.
void SaveFrameOptions();

// Maximised, unless the frame was last closed as a normal window at a place that is still usable.
void RestoreWindowPlace(QWidget& frame);
void SaveWindowPlace(const QWidget& frame);

}  // namespace vexa
