// What the news view and the background view have in common.
#pragma once

#include "views/child_view.h"

namespace vexa {

class WebView;

class InfoView : public TChildView {
 public:
  static constexpr char kBackCaption[] = "后退        ESC";

  using TChildView::TChildView;

  void ApplyStyle() override;

  // 后退, and the hidden 联动.
  TMenuItem& AddBackItem(TMenuItem& menu);
  TMenuItem& AddLinkItem(TMenuItem& menu);

 protected:
  // Lets `content` fill the view, below the command box, and take its keys.
  void Fill(QWidget& content);
  // A click in it activates the view, Esc goes back, and its context menu is the view's.
  WebView& FillWithBrowser(const char* name);
};

}  // namespace vexa
