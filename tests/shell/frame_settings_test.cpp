/*
 * Checks which stored window places are restored to the main frame and that it opens maximized for
 * the rest, going through the setting that RestoreWindowPlace reads.
 */
#include "shell/frame/frame_settings.h"

#include <QGuiApplication>
#include <QScreen>

#include "core/settings/configure_mgr.h"
#include "shell/frame/frame_border.h"
#include "support/core/core_home.h"

namespace vexa {
namespace {

TEST(WindowPlace, OnlyAUsableNormalPlaceIsRestored) {
  const CoreHome home;
  const QRect room = QGuiApplication::primaryScreen()->availableGeometry();
  // The first number must be 0, and the others are left, top, width and height. Sizes below 250 by
  // 275 are refused, while a width of 9000 is cut to the screen's and moved to its left edge.
  const std::pair<const char*, std::optional<QRect>> cases[] = {
      {"0,100,100,250,275", QRect(100, 100, 250, 275)},
      {"0,-100,10,400,300", QRect(-100, 10, 400, 300)},
      {"0,20,30,9000,300", QRect(room.left(), 30, room.width(), 300)},
      {"", {}},
      {"1,100,100,400,300", {}},
      {"2,100,100,400,300", {}},
      {"0,100,100,249,300", {}},
      {"0,100,100,400,274", {}},
      {"0,9000,100,400,300", {}},
      {"0,100,100,2147483647,300", {}},
      {"0,100,100", {}},
  };
  for (const auto& [stored, place] : cases) {
    ConfigureMgr::GetInstance().SetString(ConfigFile::kSetting, "Parameter", "WndPos", Gbk(stored));
    QWidget frame;
    RestoreWindowPlace(frame);
    EXPECT_EQ(frame.isMaximized(), !place) << stored;
    if (place) {
      EXPECT_EQ(frame.geometry(), *place) << stored;
    } else {
      // A refused place still leaves a sensible size for leaving the maximized state: three
      // quarters of the screen, but not below the minimum.
      EXPECT_EQ(frame.width(), std::max(room.width() * 3 / 4, kFirstNormalFrame.width())) << stored;
    }
  }
}

}  // namespace
}  // namespace vexa
