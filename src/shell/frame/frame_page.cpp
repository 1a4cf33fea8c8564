/*
 * Owns the page window and gives the rest of the frame calls that also work while there is none.
 * Notices and style changes go both to the window and to the listeners in FrameHooks, which are
 * run even without a window.
 */
#include "shell/frame/frame_page.h"

#include "core/settings/theme.h"
#include "shell/frame/frame_hooks.h"
#include "views/panes/multi_view_main.h"

namespace vexa {

FramePage::FramePage(FrameHooks& hooks) : hooks_(hooks) {}

// Defined here, where TMultiViewMain is a complete type, as the unique_ptr needs to delete it.
FramePage::~FramePage() = default;

void FramePage::Reset(std::unique_ptr<TMultiViewMain> window) { window_ = std::move(window); }

TMultiViewChild* FramePage::active_view() const {
  return window_ ? window_->active_view() : nullptr;
}

void FramePage::NotifyViews(const ViewNotice& notice) const {
  // The listeners come first, so whatever they update is ready when the views react.
  hooks_.before_views_notified.Run(notice);
  if (window_) window_->NotifyViews(notice);
}

void FramePage::ForEachView(const std::function<void(TMultiViewChild&)>& visit) const {
  if (!window_) return;
  // Testing before the decrement keeps the unsigned index from wrapping: three views are visited
  // as 2, 1, 0, and none gives no pass at all.
  for (size_t i = window_->views().size(); i-- > 0;) {
    TMultiViewChild& view = *window_->views()[i];
    if (view.initialised()) visit(view);
  }
}

void FramePage::ReloadStyle() const {
  // The theme must be selected before the window restyles itself from it; the listeners follow
  // once the views are done.
  SelectTheme(CurrentTheme());
  if (window_) window_->ApplyStyle();
  hooks_.style_changed.Run();
}

}  // namespace vexa
