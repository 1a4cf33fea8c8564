// The keys that the trade window takes ahead of the hot keys.
#include <QApplication>
#include <QKeyEvent>
#include <QPushButton>
#include <QStackedWidget>

#include "platform/gui/keys.h"
#include "tradewindow/entry/entry_keys.h"
#include "tradewindow/frame/page_navigator.h"
#include "tradewindow/login/login_page.h"
#include "tradewindow/pages/work_page.h"
#include "tradewindow/trade_window.h"

namespace vexa {
namespace {

// Enter must neither give up the order tasks nor put a failure out of sight.
constexpr bool HasDefaultButton(TradePage page) {
  return !IsListPage(page) && page != TradePage::kTasks;
}

}  // namespace

bool TradeWindow::TakeKey(QWidget& focus, const QKeyEvent& key) {
  const bool inside = isAncestorOf(&focus);
  if (session().AccountForOrders()) {
    if (inside && TakeFunctionKey(key)) return true;
    if (work_->entry() && work_->entry()->TakeKey(focus, key)) return true;
    // The list of pages would look for it among their names.
    const bool begins_code = &focus == &navigator_->shown() && BeginsCode(key);
    if (begins_code && work_->entry() && work_->entry()->BeginCode(key)) return true;
  }
  if (!inside || !HasDefaultButton(page_)) return false;
  return TakeReturn(focus, key) || (page_ == TradePage::kLogin && login_->TakeKey(focus, key));
}

bool TradeWindow::TakeFunctionKey(const QKeyEvent& key) {
  const auto* function = std::ranges::find(kTradeFunctions, key.key(), &TradeFunction::key);
  if (function == std::end(kTradeFunctions) || key.key() == Qt::Key_unknown) return false;
  if (key.modifiers() & Qt::AltModifier) return false;
  Choose(function->page);
  return true;
}

// Only a dialog would press its default button by itself.
bool TradeWindow::TakeReturn(const QWidget& focus, const QKeyEvent& key) {
  if (ToVirtualKey(key) != VirtualKey::kReturn) return false;
  // A key that is still held from the login must not confirm the pages that follow it.
  if (key.isAutoRepeat()) return true;
  if (page_ == TradePage::kLogin || qobject_cast<const QPushButton*>(&focus)) return false;
  if (!pages_->isAncestorOf(&focus)) return false;
  for (QPushButton* button : pages_->currentWidget()->findChildren<QPushButton*>()) {
    if (!button->isDefault()) continue;
    // The key itself, as a button may refuse one that comes too soon.
    QApplication::sendEvent(button, std::unique_ptr<QEvent>(key.clone()).get());
    return true;
  }
  return false;
}

}  // namespace vexa
