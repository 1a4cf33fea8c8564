/*
 * Owns the tool bar, the page bar and the hints, and wires them to the frame's hooks. A skin
 * change runs through LoadSkin, which selects the skin before anything restyles itself, because
 * the bars read their layout, sizes and colors from the current skin. The two bars share the top
 * and left places and swap them with the layout.
 */
#include "shell/chrome/frame_chrome.h"

#include "core/settings/configure_mgr.h"
#include "core/settings/int_setting.h"
#include "shell/chrome/frame_hints.h"
#include "shell/chrome/page_bar.h"
#include "shell/chrome/tool_bar.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_layout.h"
#include "shell/frame/frame_page.h"
#include "ui/skin/skin.h"
#include "ui/window/menu_bar.h"
#include "ui/window/repaint.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

constexpr IntSetting kToolBarShown{ConfigFile::kSetting, "Parameter", "ToolBar", 1};

}  // namespace

FrameChrome::FrameChrome(FrameHooks& hooks, FrameLayout& layout, FramePage& page,
                         EMenuBar& menu_bar)
    : hooks_(hooks),
      layout_(layout),
      page_(page),
      menu_bar_(menu_bar),
      tool_bar_(std::make_unique<ToolBar>()),
      page_bar_(std::make_unique<PageBar>()),
      hints_(std::make_unique<FrameHints>(layout.window())) {
  ApplyToolbarLayout();
  tool_bar_->setVisible(kToolBarShown.IsOn());

  hooks.settings_changed.Add([this] { FollowConfiguredSkin(); });
  hooks.show_view_commands.Add([this](ViewType type) { tool_bar_->ShowViewCommands(type); });
  hooks.release_period_buttons.Add(
      [this](bool report) { tool_bar_->ReleasePeriodButtons(report); });
  hooks.press_period_button.Add(
      [this](std::optional<ChartCycle> period) { tool_bar_->PressPeriodButton(period); });
}

FrameChrome::~FrameChrome() = default;

// Tests isHidden() rather than isVisible(), so that a bar counts as shown even while the frame
// itself is not on screen.
bool FrameChrome::ToolBarShown() const { return !tool_bar_->isHidden(); }

void FrameChrome::ShowToolBar(bool shown) {
  tool_bar_->setVisible(shown);
  kToolBarShown.SetOrTell(shown);
}

void FrameChrome::LoadSkin(SkinChoice choice) {
  SelectSkin(choice);
  ApplyToolbarLayout();
  menu_bar_.ApplySkin();
  if (page_) page_->ApplyStyle();
  // Runs after the bars, the menu and the page have taken the skin, so that listeners find them
  // restyled.
  hooks_.skin_changed.Run();
  UpdateWithChildren(layout_.window());
}

void FrameChrome::FollowConfiguredSkin() {
  // Settings can change without touching the skin; the comparison spares the frame a full restyle
  // then.
  if (ConfiguredSkin() != CurrentSkin().choice) LoadSkin(ConfiguredSkin());
}

void FrameChrome::ApplyToolbarLayout() {
  const bool tools_at_left = CurrentSkin().choice.layout == UiLayout::kToolBarLeft;
  layout_.Place(tools_at_left ? FramePlace::kLeftBar : FramePlace::kTopBar, *tool_bar_);
  layout_.Place(tools_at_left ? FramePlace::kTopBar : FramePlace::kLeftBar, *page_bar_);
  tool_bar_->ApplySkin();
  // The tool bar must take its skin first: at the left its fixed width is also its minimum width,
  // which the page bar uses as its corner.
  page_bar_->ApplySkin(tool_bar_->minimumWidth());
}

}  // namespace vexa
