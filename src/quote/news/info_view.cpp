/*
 * Supplies the menu items that information views share, and makes one widget, such as a browser,
 * fill the view and take its focus.
 */
#include "quote/news/info_view.h"

#include "platform/gui/web_view.h"
#include "ui/layout/dialog.h"
#include "ui/window/menu_item.h"
#include "views/panes/command_box.h"

namespace vexa {

void InfoView::ApplyStyle() { command_box().UpdateColors(Color::kWhite); }

TMenuItem& InfoView::AddBackItem(TMenuItem& menu) {
  return AddPaneCommand(menu, kBackCaption, Msg::kGoBack);
}

TMenuItem& InfoView::AddLinkItem(TMenuItem& menu) {
  // The action reads the state when it is clicked, while the check mark shows the state when the
  // menu was built.
  return menu.Add("联动(&S)", [this] { set_linked(!linked()); })
      .SetChecked(linked())
      .SetVisible(false);
}

void InfoView::Fill(QWidget& content) {
  (new QVBoxLayout(this))->setContentsMargins({});
  // Keeps the content's size hints from limiting how small the view can get.
  layout()->setSizeConstraint(QLayout::SetNoConstraint);
  layout()->addWidget(&content);
  // Puts the content beneath its siblings, so that it does not cover the command box.
  content.lower();
  setFocusProxy(&content);
}

WebView& InfoView::FillWithBrowser(const char* name) {
  auto* browser = Make<WebView>(name);
  browser->SetContextMenuEnabled(false);
  connect(browser, &WebView::Pressed, this, &InfoView::Activate);
  connect(browser, &WebView::EscapePressed, this, [this] { PostToPage(Msg::kGoBack); });
  Fill(*browser);
  return *browser;
}

}  // namespace vexa
