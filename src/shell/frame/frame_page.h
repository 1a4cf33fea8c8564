// The frame's page window, for those who are made before it: it is empty until the frame is shown.
#pragma once

#include <functional>
#include <memory>

namespace vexa {

struct FrameHooks;
class TMultiViewChild;
class TMultiViewMain;
struct ViewNotice;

class FramePage {
 public:
  explicit FramePage(FrameHooks& hooks);
  ~FramePage();

  void Reset(std::unique_ptr<TMultiViewMain> window);
  explicit operator bool() const { return window_ != nullptr; }
  TMultiViewMain* get() const { return window_.get(); }
  TMultiViewMain* operator->() const { return window_.get(); }
  TMultiViewMain& operator*() const { return *window_; }

  // The rest may be called at any time.
  TMultiViewChild* active_view() const;
  // Tells every view, and whatever else in the frame cares.
  void NotifyViews(const ViewNotice& notice) const;
  // Every initialised view, the last first. `visit` must not add views or remove any.
  void ForEachView(const std::function<void(TMultiViewChild&)>& visit) const;
  // Loads the current theme again and restyles everything. Other fonts show other rows, so refresh
  // the subscriptions afterwards.
  void ReloadStyle() const;

 private:
  FrameHooks& hooks_;
  std::unique_ptr<TMultiViewMain> window_;
};

}  // namespace vexa
