// What the main frame keeps in Setting.ini from one run to the next.
#pragma once

class QWidget;

namespace vexa {

struct FrameOptions;

// Into FrameOptions.
void LoadFrameOptions();
// For one of those that are loaded. A failure is shown to the user.
void SaveFrameOption(bool FrameOptions::* field);
// Those that their commands do not save themselves, the theme, and the place of a frame that was
// shown. A failure is shown to the user.
void SaveFrameSettings(const QWidget* shown_frame);

// Maximised, unless the frame was last closed as a normal window at a place that is still usable.
void RestoreWindowPlace(QWidget& frame);

}  // namespace vexa
