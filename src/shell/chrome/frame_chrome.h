// The bars around the page, as the layout places them and the skin dresses them.
#pragma once

#include <memory>

#include <QObject>

namespace vexa {

class FrameHints;
class PageBar;
class TMFrame;
class ToolBar;
struct SkinChoice;

class FrameChrome : public QObject {
  Q_OBJECT

 public:
  explicit FrameChrome(TMFrame& frame);
  ~FrameChrome() override;

  ToolBar& tool_bar() const { return *tool_bar_; }
  PageBar& page_bar() const { return *page_bar_; }

  bool ToolBarShown() const;
  // The choice is saved.
  void ShowToolBar(bool shown);

  // Restyles the whole frame. The choice is not saved.
  void LoadSkin(SkinChoice choice);
  // After the settings have changed: loads the skin that they name, unless it is in use.
  void FollowConfiguredSkin();

 Q_SIGNALS:
  void SkinChanged();

 private:
  void ApplyToolbarLayout();

  TMFrame& frame_;
  std::unique_ptr<ToolBar> tool_bar_;
  std::unique_ptr<PageBar> page_bar_;
  std::unique_ptr<FrameHints> hints_;
};

}  // namespace vexa
