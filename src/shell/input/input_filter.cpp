#include "shell/input/input_filter.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWindow>

#include "chart/chart_view.h"
#include "core/keys/hot_keys.h"
#include "dialogs/search/smart_keyboard.h"
#include "formula/catalogue.h"
#include "marketdata/market/lookups.h"
#include "orderentry/order_panel.h"
#include "quote/table/quote_table.h"
#include "quote/tabs/report_tabs.h"
#include "shell/commands/command_executor.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "shell/pages/page_commands.h"
#include "shell/trading/frame_trade_window.h"
#include "tradewindow/entry/order_entry_area.h"
#include "tradewindow/entry/quick_deal_bar.h"
#include "ui/controls/wheel.h"
#include "ui/window/keyboard.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/view_switching.h"

namespace vexa {
namespace {

bool InputIsTaken() { return ModalDialogRunning() || QApplication::activePopupWidget(); }

// A key is offered to this widget first, and then to each of its parents.
QWidget* KeyboardOwner() {
  return QApplication::focusWidget() ? QApplication::focusWidget() : QApplication::activeWindow();
}

bool WorksInTextFields(const QKeyEvent& key) {
  const bool function_key = key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F12;
  return function_key ||
         (key.modifiers() & (Qt::AltModifier | Qt::ControlModifier)) == Qt::AltModifier;
}

bool LiesInOrderEntry(const QWidget* widget) {
  while (widget && !qobject_cast<const TOrderPanel*>(widget) &&
         !qobject_cast<const QuickDealBar*>(widget)) {
    widget = widget->parentWidget();
  }
  return widget != nullptr;
}

bool OpensIndex(const QKeyEvent& key) {
  const Command command = FindHotKeyCommand(ToVirtualKey(key), key.modifiers());
  return command == Command::kShanghaiIndex || command == Command::kShenzhenIndex;
}

}  // namespace

InputFilter::InputFilter(QWidget& window, FrameHooks& hooks, FramePage& page,
                         CommandExecutor& commands, PageCommands& pages,
                         FrameTradeWindow& trade_window)
    : window_(window),
      page_(page),
      commands_(commands),
      pages_(pages),
      trade_window_(trade_window) {
  hooks.page_window_made.Add([this] { qApp->installEventFilter(this); });
  hooks.closing.Add(CloseStage::kTimers, [this] { qApp->removeEventFilter(this); });
}

bool InputFilter::eventFilter(QObject* watched, QEvent* event) {
  switch (event->type()) {
    case QEvent::KeyPress:
      return watched == KeyboardOwner() && OnKey(*KeyboardOwner(), *static_cast<QKeyEvent*>(event));
    case QEvent::Wheel:
      return watched == window_.windowHandle() && OnWheel(*static_cast<QWheelEvent*>(event));
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
      return watched == window_.windowHandle() && OnPress(*static_cast<QMouseEvent*>(event));
    case QEvent::WindowStateChange:
      if (watched == &window_) OnStateChange(*static_cast<QWindowStateChangeEvent*>(event));
      return false;
    default:
      return false;
  }
}

bool InputFilter::OnKey(QWidget& focus, const QKeyEvent& key) {
  if (InputIsTaken()) return false;
  const bool in_frame = focus.window() == &window_;
  if (in_frame) page_->InitialiseBeforeKey();
  const bool in_trade_window = trade_window_.Contains(&focus);
  if (in_frame && !in_trade_window && LeaveBackgroundView(key)) return true;
  if (trade_window_.TakeKey(focus, key)) return true;
  if (ModalDialogOpen() && !in_trade_window) return false;
  // That would empty the panel that the user works with.
  if (!in_frame && LiesInOrderEntry(&focus) && OpensIndex(key)) return true;

  const bool in_text_field = in_trade_window || IsTextField(focus);
  if (RunHotKey(key, in_text_field)) return true;
  if (!in_frame || in_text_field || !TSmartKB::StartsSearch(key)) return false;
  EndTabPreview();
  StartSearch(key.text());
  return true;
}

// Its web page would keep the key.
bool InputFilter::LeaveBackgroundView(const QKeyEvent& key) {
  TMultiViewChild* view = page_.active_view();
  if (key.key() != Qt::Key_Escape || !view || view->type() != ViewType::kBackground) return false;
  view->PostToPage(Msg::kGoBack);
  return true;
}

bool InputFilter::RunHotKey(const QKeyEvent& key, bool in_text_field) {
  if (in_text_field && !WorksInTextFields(key)) return false;
  const TMultiViewChild* view = page_.active_view();
  if (view && view->KeepsKey(key)) return false;
  const Command command = FindHotKeyCommand(ToVirtualKey(key), key.modifiers());
  if (command == Command::kNone) return false;
  EndTabPreview();
  commands_.ExecuteCommand(command);
  return true;
}

// The table would end it at any other key, but never sees this one.
void InputFilter::EndTabPreview() {
  if (auto* table = qobject_cast<TReport*>(page_.active_view())) table->tabs().EndPreview();
}

void InputFilter::StartSearch(const QString& typed) {
  connect(&TSmartKB::Open(window_, typed), &TSmartKB::Chosen, this, &InputFilter::Show);
}

void InputFilter::Show(const SmartHit& hit) {
  TMultiViewChild* view = page_.active_view();
  if (const auto* command = std::get_if<CommandHit>(&hit)) {
    commands_.ExecuteCommand(command->command);
  } else if (const auto* record = std::get_if<IDS>(&hit)) {
    // The name table may have been replaced since the search.
    const IDS* current = FindStockByCode(record->code, record->market);
    if (current) ShowFoundStock(*page_, STKPTR::FromNameRecord(current));
  } else if (const auto* page = std::get_if<PageHit>(&hit)) {
    pages_.OpenPageAt(page->position);
  } else if (const auto* formula = std::get_if<FormulaHit>(&hit); formula && view) {
    view->SetPaneIndicator(ZqCalc_GetIndexByNo(formula->number)->name);
  }
}

bool InputFilter::OnWheel(const QWheelEvent& wheel) {
  if (InputIsTaken()) return false;
  const QWidget* target = window_.childAt(wheel.position().toPoint());
  auto* chart = qobject_cast<TDrawView*>(ViewWith(target));
  if (!chart || !chart->WheelTurnsPage() || LiesInOrderEntry(target)) return false;
  if (!KeyboardOwner() || trade_window_.Contains(KeyboardOwner())) return false;

  const int notches = TakeNotches(wheel, wheel_rest_);
  // An order panel in a chart would lose what is typed there.
  if (notches == 0 || KeyboardIsInUse()) return true;
  if (!chart->active()) chart->Activate();
  PostKey(*chart, notches > 0 ? VirtualKey::kPageUp : VirtualKey::kPageDown);
  return true;
}

// A web page keeps its clicks, and so does a chart's order panel. The keyboard may be in that, and
// stays there if its chart is active already.
bool InputFilter::OnPress(const QMouseEvent& press) {
  if (InputIsTaken()) return false;
  QWidget* target = window_.childAt(press.position().toPoint());
  if (trade_window_.HoldsBackClick(target)) return true;
  // A double click comes as a press first.
  if (press.type() == QEvent::MouseButtonDblClick) return false;
  trade_window_.OnPress(target);
  TMultiViewChild* view = ViewWith(target);
  if (!view) return false;
  const bool in_page = view->type() == ViewType::kBackground && press.button() == Qt::LeftButton;
  if (in_page || (LiesInOrderEntry(target) && !view->active())) view->Activate();
  return false;
}

TMultiViewChild* InputFilter::ViewWith(const QWidget* part) const {
  const auto& views = page_->views();
  const auto found = std::ranges::find_if(
      views, [part](const TMultiViewChild* view) { return view->isAncestorOf(part); });
  return found == views.end() ? nullptr : *found;
}

// Minimising, maximising or restoring ends the full screen.
void InputFilter::OnStateChange(const QWindowStateChangeEvent& change) {
  if (!window_.isFullScreen() || !(change.oldState() & Qt::WindowFullScreen)) return;
  // A window manager may report a full-screen window as no longer maximised; nobody has asked.
  if (change.spontaneous() && !window_.isMinimized()) return;
  if (change.oldState() == window_.windowState()) return;
  window_.setWindowState(window_.windowState() & ~Qt::WindowFullScreen);
}

}  // namespace vexa
