// The places inside the main frame's border.
//
//   +---------------------------------+
//   |            kCaption             |
//   |            kTopBar              |
//   |           kQuickDeal            |
//   | kLeftBar | kPage  | kQuoteBoard |
//   |          |      kTradeDock      |
//   |           kStatusBar            |
//   +---------------------------------+
#pragma once

#include <map>

class QBoxLayout;
class QWidget;

namespace vexa {

// The UI layout decides which of the tool bar and the page bar is on top and which at the left.
enum class FramePlace {
  kCaption,
  kTopBar,
  kQuickDeal,
  kLeftBar,
  kPage,
  kQuoteBoard,
  kTradeDock,
  kStatusBar
};

class FrameLayout {
 public:
  explicit FrameLayout(QWidget& frame);

  QWidget& window() const { return window_; }

  // Makes it the frame's child, and takes it from its former place. Widgets that share a place
  // stand side by side. All but the page keep to their own size, and a hidden one takes no room.
  void Place(FramePlace place, QWidget& widget);

 private:
  QWidget& window_;
  std::map<FramePlace, QBoxLayout*> places_;
};

}  // namespace vexa
