/*
 * Moves the frame's switches, theme and window place between memory and the settings file. One
 * table of switches drives loading, saving a single option and saving at the close, so a new
 * switch needs only a row there. The window place is one list of five numbers, written by
 * PlaceText and read back by StoredNormalPlace, which rejects whatever could not be shown.
 * RestoreWindowPlace then either uses that place or falls back to a maximised window.
 */
#include "shell/frame/frame_settings.h"

#include <QGuiApplication>
#include <QScreen>
#include <QWidget>

#include "core/settings/configure_mgr.h"
#include "core/settings/frame_options.h"
#include "core/settings/setting_changes.h"
#include "core/settings/shared_settings.h"
#include "core/settings/theme.h"
#include "platform/os/format.h"
#include "shell/frame/frame_border.h"

namespace vexa {
namespace {

constexpr GbkView kSection = "Parameter";
constexpr GbkView kPlaceKey = "WndPos";

struct Switch {
  GbkView key;
  bool FrameOptions::* field;
  // True for those written by SaveFrameSettings; the others reach the file only through
  // SaveFrameOption.
  bool saved_at_close;
};

constexpr Switch kSavedSwitches[] = {
    {setting::kAntiBlocked.key, &FrameOptions::anti_blocked, false},
    {"TickFirst", &FrameOptions::tick_chart_first, true},
    {"TrendFirst", &FrameOptions::trend_chart_first, true},
    {"ReportGridding", &FrameOptions::quote_grid_lines, false},
    {"AutoSavePage", &FrameOptions::auto_save_page, false},
};

// These numbers are written to the file as the first field of the place, so they must not be
// renumbered.
enum class StoredState { kNormal = 0, kFullScreen = 1, kMaximized = 2 };

ConfigureMgr& Config() { return ConfigureMgr::GetInstance(); }

// The first screen that the place touches, be it by a single pixel, or null when it lies off all
// of them, as after a monitor was unplugged.
const QScreen* ScreenUnder(const QRect& place) {
  const QList<QScreen*> screens = QGuiApplication::screens();
  const auto found = std::ranges::find_if(
      screens, [&](const QScreen* screen) { return screen->geometry().intersects(place); });
  return found == screens.end() ? nullptr : *found;
}

// At another scale the same screen has room for fewer logical pixels.
QRect FittedTo(const QRect& room, QRect place) {
  // Only a side that is too long is changed, and it then starts at the room's edge. With a room
  // 1280 wide from 0, a place at 100 and 1500 wide becomes 0 and 1280. One that fits is not moved,
  // even if it sticks out.
  if (place.width() > room.width())
    place = {room.left(), place.top(), room.width(), place.height()};
  if (place.height() > room.height()) {
    place = {place.left(), room.top(), place.width(), room.height()};
  }
  return place;
}

// Room for the captions of all buttons, where the screen has it.
QRect FirstNormalPlace(const QRect& room) {
  // Three quarters of the room, but no less than kFirstNormalFrame either way: 1920 by 1040 gives
  // 1440 by 780, while 800 by 600 would give 600 by 450 and so becomes 640 by 460.
  QRect place({}, kFirstNormalFrame.expandedTo(room.size() * 3 / 4));
  place.moveCenter(room.center());
  return place;
}

std::optional<QRect> StoredNormalPlace() {
  // The order must match the one in PlaceText.
  enum Field { kState, kLeft, kTop, kWidth, kHeight, kFieldCount };
  constexpr int kLargestCoordinate = INT16_MAX;
  const std::vector<int> fields = Config().GetIntList(ConfigFile::kSetting, kSection, kPlaceKey);
  // The bound keeps sums such as left plus width well inside an int, whatever the file holds.
  const auto is_wild = [](int n) { return n < -kLargestCoordinate || n > kLargestCoordinate; };
  if (fields.size() < kFieldCount || std::ranges::any_of(fields, is_wild)) return std::nullopt;
  // A place saved in another state is no normal place, and the caller then maximises the frame.
  if (StoredState{fields[kState]} != StoredState::kNormal) return std::nullopt;

  const QRect place(fields[kLeft], fields[kTop], fields[kWidth], fields[kHeight]);
  // Growing to the smallest size changes nothing only if both sides are long enough: 240 by 300
  // would become 250 by 300, and is refused.
  const bool large_enough = place.size().expandedTo(kSmallestFrame) == place.size();
  const QScreen* screen = ScreenUnder(place);
  if (!large_enough || !screen) return std::nullopt;
  return FittedTo(screen->availableGeometry(), place);
}

StoredState StateOf(const QWidget& frame) {
  if (frame.isFullScreen()) return StoredState::kFullScreen;
  // A minimised frame is stored as maximised, so that the next run does not start with a hidden
  // window.
  return frame.isMaximized() || frame.isMinimized() ? StoredState::kMaximized
                                                    : StoredState::kNormal;
}

Gbk PlaceText(const QWidget& frame) {
  const QRect place = frame.geometry();
  return FormatGbk("%d,%d,%d,%d,%d", static_cast<int>(StateOf(frame)), place.x(), place.y(),
                   place.width(), place.height());
}

}  // namespace

void LoadFrameOptions() {
  // Resetting first gives each switch its default, which the loop then hands to GetBool.
  FrameOptions& options = FrameOptions::Current() = {};
  for (const Switch& entry : kSavedSwitches) {
    bool& value = options.*entry.field;
    value = Config().GetBool(ConfigFile::kSetting, kSection, entry.key, value);
  }
}

void SaveFrameOption(bool FrameOptions::* field) {
  // The member pointer is the search key, so a field may stand in one row only.
  const Switch& entry = *std::ranges::find(kSavedSwitches, field, &Switch::field);
  ParameterChanges().SetInt(entry.key, FrameOptions::Current().*field).SaveOrTell();
}

void SaveFrameSettings(const QWidget* shown_frame) {
  SettingChanges changes = ParameterChanges();
  for (const Switch& entry : kSavedSwitches) {
    if (entry.saved_at_close) changes.SetInt(entry.key, FrameOptions::Current().*entry.field);
  }
  // Without a shown frame the key is left out, and the place stored earlier stays.
  if (shown_frame) changes.SetString(kPlaceKey, PlaceText(*shown_frame));
  changes.SetInt(setting::kLastTheme.key, CurrentTheme()).SaveOrTell();
}

void RestoreWindowPlace(QWidget& frame) {
  if (const std::optional<QRect> place = StoredNormalPlace()) {
    // The border has set a larger minimum, and Qt would stretch a smaller stored place, say 400 by
    // 300, to it.
    frame.setMinimumSize(kSmallestFrame);
    frame.setGeometry(*place);
    return;
  }
  // Set before maximising, so that the window has a normal place to return to when the user
  // restores it.
  frame.setGeometry(FirstNormalPlace(frame.screen()->availableGeometry()));
  frame.setWindowState(Qt::WindowMaximized);
}

}  // namespace vexa
