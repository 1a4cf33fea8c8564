#include "shell/chrome/frame_chrome.h"

#include "core/settings/configure_mgr.h"
#include "core/settings/int_setting.h"
#include "shell/chrome/frame_hints.h"
#include "shell/chrome/page_bar.h"
#include "shell/chrome/tool_bar.h"
#include "shell/frame/main_frame.h"
#include "ui/skin/skin.h"
#include "ui/window/menu_bar.h"
#include "ui/window/repaint.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

constexpr IntSetting kToolBarShown{ConfigFile::kSetting, "Parameter", "ToolBar", 1};

}  // namespace

FrameChrome::FrameChrome(TMFrame& frame)
    : frame_(frame),
      tool_bar_(std::make_unique<ToolBar>()),
      page_bar_(std::make_unique<PageBar>()),
      hints_(std::make_unique<FrameHints>(frame)) {
  ApplyToolbarLayout();
  tool_bar_->setVisible(kToolBarShown.IsOn());

  FrameHooks& hooks = frame.hooks();
  hooks.show_view_commands.Add([this](ViewType type) { tool_bar_->ShowViewCommands(type); });
  hooks.release_period_buttons.Add(
      [this](bool report) { tool_bar_->ReleasePeriodButtons(report); });
}

FrameChrome::~FrameChrome() = default;

bool FrameChrome::ToolBarShown() const { return !tool_bar_->isHidden(); }

void FrameChrome::ShowToolBar(bool shown) {
  tool_bar_->setVisible(shown);
  kToolBarShown.SetOrTell(shown);
}

void FrameChrome::LoadSkin(SkinChoice choice) {
  SelectSkin(choice);
  ApplyToolbarLayout();
  frame_.menu_bar().ApplySkin();
  if (TMultiViewMain* page = frame_.page()) page->ApplyStyle();
  Q_EMIT SkinChanged();
  UpdateWithChildren(frame_);
}

void FrameChrome::FollowConfiguredSkin() {
  if (ConfiguredSkin() != CurrentSkin().choice) LoadSkin(ConfiguredSkin());
}

void FrameChrome::ApplyToolbarLayout() {
  const bool tools_at_left = CurrentSkin().choice.layout == UiLayout::kToolBarLeft;
  frame_.Place(tools_at_left ? FramePlace::kLeftBar : FramePlace::kTopBar, *tool_bar_);
  frame_.Place(tools_at_left ? FramePlace::kTopBar : FramePlace::kLeftBar, *page_bar_);
  tool_bar_->ApplySkin();
  page_bar_->ApplySkin(tool_bar_->minimumWidth());
}

}  // namespace vexa
