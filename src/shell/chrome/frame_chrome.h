// The bars around the page, as the layout places them and the skin dresses them.
#pragma once

#include <memory>

namespace vexa {

class EMenuBar;
class FrameHints;
struct FrameHooks;
class FrameLayout;
class FramePage;
class PageBar;
struct SkinChoice;
class ToolBar;

class FrameChrome {
 public:
  FrameChrome(FrameHooks& hooks, FrameLayout& layout, FramePage& page, EMenuBar& menu_bar);
  ~FrameChrome();

  ToolBar& tool_bar() const { return *tool_bar_; }
  PageBar& page_bar() const { return *page_bar_; }

  bool ToolBarShown() const;
  // The choice is saved.
  void ShowToolBar(bool shown);

  // Restyles the whole frame. The choice is not saved.
  void LoadSkin(SkinChoice choice);

 private:
  // Loads the skin that the settings name, unless it is in use.
  void FollowConfiguredSkin();
  void ApplyToolbarLayout();

  FrameHooks& hooks_;
  FrameLayout& layout_;
  FramePage& page_;
  EMenuBar& menu_bar_;
  std::unique_ptr<ToolBar> tool_bar_;
  std::unique_ptr<PageBar> page_bar_;
  std::unique_ptr<FrameHints> hints_;
};

}  // namespace vexa
