#include "views/panes/unavailable_view.h"

#include <QKeyEvent>

#include "marketdata/market/lookups.h"
#include "platform/os/format.h"
#include "views/view_factory.h"

namespace vexa {

void UnavailableView::Notify(const ViewNotice& notice) {
  if (notice.code != NoticeCode::kShowStock) return;
  attr_.stock = notice.stock;
  attr_.current_block = notice.block;
  update();
}

void UnavailableView::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape) return PostToPage(Msg::kGoBack);
  event->ignore();
}

void UnavailableView::paintEvent(QPaintEvent*) {
  const char* title = attr_.InTickMode() ? "闪电图" : ViewTitle(type());
  const IDS* record = FollowsStockList(type()) ? GetNameRecord(attr_.stock) : nullptr;
  const QString heading = record ? record->name.ToQString() + '\n' : QString();
  PaintHint(heading + Format("本版本尚无%s。\n按 Esc 返回。", title));
}

}  // namespace vexa
