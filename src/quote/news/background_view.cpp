/*
 * Shows an instrument's page in a browser that fills the view: a notice sets the view's
 * attributes, and InitView navigates by them alone.
 */
#include "quote/news/background_view.h"

#include <QContextMenuEvent>

#include "marketdata/market/lookups.h"
#include "platform/gui/web_view.h"
#include "quote/news/news_addresses.h"
#include "ui/window/menu_item.h"

namespace vexa {

TTextForm::TTextForm(const ViewSetup& setup) : InfoView(setup) {
  setObjectName("TextForm");
  InfoView::ApplyStyle();
}

void TTextForm::Notify(const ViewNotice& notice) {
  if (notice.code != NoticeCode::kShowStock) return;
  // Called while the attributes still hold the previous stock, which the lines below overwrite.
  RememberBeforeLook(notice);
  attr_.stock_list = notice.source ? notice.source->stock_list : StockList();
  attr_.stock = notice.stock;
  attr_.stock_chosen = !notice.by_timer;
  InitView();
}

void TTextForm::InitView() {
  const IDS* name = GetNameRecord(attr_.stock);
  // Without a name record there is no code to build an address from, so the browser is given an
  // empty one.
  browser_.Navigate(name ? BackgroundPageAddress(name->code) : QString());
}

void TTextForm::contextMenuEvent(QContextMenuEvent* event) {
  TPopupMenu menu(this);
  menu.SetName("PopupMenu1");
  AddLinkItem(menu).SetName("NTXTS1");
  AddBackItem(menu).SetName("B1");
  menu.Popup(event->globalPos());
}

}  // namespace vexa
