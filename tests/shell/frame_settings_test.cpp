#include "shell/frame/frame_settings.h"

#include "core/settings/configure_mgr.h"
#include "shell/frame/frame_border.h"
#include "support/core/core_home.h"

namespace vexa {
namespace {

TEST(WindowPlace, OnlyAUsableNormalPlaceIsRestored) {
  const CoreHome home;
  const std::pair<const char*, std::optional<QRect>> cases[] = {
      {"0,100,100,250,275", QRect(100, 100, 250, 275)},
      {"0,-100,10,400,300", QRect(-100, 10, 400, 300)},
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
    EXPECT_EQ(frame.geometry(),
              place.value_or(QRect(frame.geometry().topLeft(), kFirstNormalFrame)))
        << stored;
  }
}

}  // namespace
}  // namespace vexa
