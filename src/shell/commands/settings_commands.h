// The three ways into the settings dialog, each with what has to follow an OK.
#pragma once

class QWidget;

namespace vexa {

struct FrameHooks;
class FramePage;
struct OptionsSetup;
class TMultiViewChild;

class SettingsCommands {
 public:
  SettingsCommands(QWidget& window, FrameHooks& hooks, FramePage& page)
      : window_(window), hooks_(hooks), page_(page) {}

  void EditAllOptions();
  void EditStatusBarOptions();
  // For a chart, a quote table or an option board.
  void EditViewOptions(const TMultiViewChild& view);

 private:
  void EditOptions(const OptionsSetup& setup);
  void RestyleQuoteViews();

  QWidget& window_;
  FrameHooks& hooks_;
  FramePage& page_;
};

}  // namespace vexa
