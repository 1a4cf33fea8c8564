#include "journey/faults/monkey.h"

#include <QApplication>
#include <QMenu>
#include <QTest>
#include <QWindow>

#include "chart/chart_view.h"
#include "drawing/control/line_tools.h"
#include "drawing/model/line_context.h"
#include "shell/commands/command_executor.h"
#include "shell/main_frame/main_frame.h"
#include "shell/pages/page_commands.h"
#include "support/ui/user.h"
#include "ui/window/menu_item.h"
#include "views/pages/page_list.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/view_switching.h"

namespace vexa {
namespace {

constexpr QKeyCombination Control(Qt::Key key) { return QKeyCombination(Qt::CTRL, key); }

constexpr QKeyCombination kKeys[] = {
    Qt::Key_Up,           Qt::Key_Down,
    Qt::Key_Down,         Qt::Key_Left,
    Qt::Key_Right,        Qt::Key_PageUp,
    Qt::Key_PageDown,     Qt::Key_Home,
    Qt::Key_End,          Qt::Key_Return,
    Qt::Key_Return,       Qt::Key_Escape,
    Qt::Key_Tab,          Qt::Key_Space,
    Qt::Key_Delete,       Qt::Key_Insert,
    Qt::Key_Backspace,    Qt::Key_Minus,
    Qt::Key_Menu,         Qt::Key_F1,
    Qt::Key_F2,           Qt::Key_F3,
    Qt::Key_F4,           Qt::Key_F5,
    Qt::Key_F6,           Qt::Key_F7,
    Qt::Key_F8,           Qt::Key_F9,
    Qt::Key_F10,          Qt::Key_F11,
    Qt::Key_F12,          Control(Qt::Key_A),
    Control(Qt::Key_C),   Control(Qt::Key_M),
    Control(Qt::Key_P),   Control(Qt::Key_S),
    Control(Qt::Key_Z),   Control(Qt::Key_F4),
    Control(Qt::Key_Tab), QKeyCombination(Qt::SHIFT, Qt::Key_Down)};
constexpr const char* kWords[] = {"1",     "3",  "06",          "61",   "64",   "81",
                                  "810",   "cu", "au26",        "IF",   "m26",  "000001",
                                  "70000", "-1", "99999999999", "沪铜", "a]=|&"};
constexpr ViewType kViews[] = {ViewType::kTrend,      ViewType::kKLine, ViewType::kRanking,
                               ViewType::kReport,     ViewType::kNews,  ViewType::kBackground,
                               ViewType::kOptionBoard};
constexpr QSize kFrameSizes[] = {{1, 1}, {800, 600}, {1024, 700}};

constexpr int kWithinDoubleClickMs = 10;
constexpr int kAfterDoubleClickMs = 1000;
constexpr int kMostNotches = 3;
constexpr int kLineToolCount = 39;

enum class Habit {
  kKey,
  kTyping,
  kClick,
  kDoubleClick,
  kRightClick,
  kDrag,
  kWheel,
  kLeave,
  kVisit,
  kMenuItem,
  kCommand,
  kView,
  kLine,
  kPage,
  kResize
};
using enum Habit;
constexpr Habit kInFrame[] = {kKey,        kKey,   kKey,    kKey,         kTyping,     kTyping,
                              kClick,      kClick, kClick,  kDoubleClick, kRightClick, kRightClick,
                              kRightClick, kDrag,  kWheel,  kMenuItem,    kMenuItem,   kMenuItem,
                              kMenuItem,   kPage,  kResize, kCommand,     kCommand,    kView,
                              kLine,       kLine};
constexpr Habit kInDialog[] = {kKey,         kKey,        kTyping, kClick, kClick,
                               kClick,       kClick,      kVisit,  kVisit, kVisit,
                               kDoubleClick, kRightClick, kDrag,   kWheel, kLeave};

// These lead out of the test's home: to printers, to files, to a proxy.
bool IsOutOfBounds(const QWidget& window) {
  return window.inherits("QPrintDialog") || window.inherits("QFileDialog") ||
         window.objectName() == "SvrMgrDlg";
}

// Those of that window itself that can be used.
QWidgetList ControlsIn(const QWidget& area, std::initializer_list<const char*> kinds) {
  QWidgetList found = area.findChildren<QWidget*>();
  found.removeIf([&](const QWidget* child) {
    const auto is_one = [&](const char* kind) { return child->inherits(kind); };
    return std::ranges::none_of(kinds, is_one) || !child->isVisible() || !child->isEnabled() ||
           child->window() != area.window();
  });
  return found;
}

void CollectChoices(TMenuItem& menu, std::vector<TMenuItem*>& choices) {
  for (TMenuItem* item : menu.Items()) {
    if (!item->Visible() || !item->Enabled() || item->IsSeparator()) continue;
    item->Count() > 0 ? CollectChoices(*item, choices) : choices.push_back(item);
  }
}

void SendMouse(QTest::MouseAction action, QWidget* window, Qt::MouseButton button, QPoint at,
               int delay_ms = kWithinDoubleClickMs) {
  // A button is released even if its window has gone meanwhile.
  if (!window || !window->isVisible()) {
    if (action != QTest::MouseRelease || !(QApplication::mouseButtons() & button)) return;
    window = QApplication::activeWindow();
  }
  if (!window) return;
  const QPoint inside(std::min(at.x(), window->width() - 1),
                      std::min(at.y(), window->height() - 1));
  QTest::mouseEvent(action, window->windowHandle(), button, {}, inside, delay_ms);
  // QTest keeps clicks apart, and so would make no double click of two.
  if (action == QTest::MouseRelease) QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
}

}  // namespace

QWidget& FrontWindow(TMFrame& frame) {
  if (QWidget* popup = QApplication::activePopupWidget()) return *popup;
  QWidget* window = QApplication::activeModalWidget();
  if (!window) window = QApplication::activeWindow();
  if (!window || !window->isVisible()) window = &frame;
  if (window->isMinimized()) window->showNormal();
  if (!window->isActiveWindow()) window->activateWindow();
  return *window;
}

void Monkey::Move() {
  if (moves_.empty()) return Plan();
  const std::function<void()> move = std::move(moves_.front());
  moves_.pop_front();
  move();
}

void Monkey::Visit(QWidget& area) {
  if (!area.isVisible()) return;
  QWidget& window = *area.window();
  window.activateWindow();
  // Among many buttons, the tabs would hardly ever be found.
  QWidgetList targets = dice_.OneIn(4) ? ControlsIn(area, {"QTabBar"}) : QWidgetList();
  if (targets.isEmpty()) targets = ControlsIn(area, {"QAbstractButton", "QAbstractItemView"});
  QWidget& target = targets.isEmpty() || dice_.OneIn(3) ? area : *dice_.Pick(targets);
  const QPoint at = target.mapTo(&window, SomeControl(target));
  if (dice_.OneIn(4)) return PlanClick(window, at, Qt::RightButton);
  PlanClick(window, at, Qt::LeftButton, dice_.OneIn(4) ? 2 : 1);
  if (dice_.OneIn(4)) dice_.OneIn(2) ? PlanTyping() : PlanKey(dice_.Pick(kKeys));
}

void Monkey::Rest() {
  moves_.clear();
  for (const Qt::MouseButton button : {Qt::LeftButton, Qt::RightButton}) {
    SendMouse(QTest::MouseRelease, nullptr, button, {1, 1});
  }
}

void Monkey::Plan() {
  QWidget& window = FrontWindow(frame_);
  if (IsOutOfBounds(window)) return void(window.close());
  if (auto* menu = qobject_cast<QMenu*>(&window)) return PlanInMenu(*menu);
  switch (&window == &frame_ ? dice_.Pick(kInFrame) : dice_.Pick(kInDialog)) {
    case kKey:
      return PlanKey(dice_.Pick(kKeys));
    case kTyping:
      return PlanTyping();
    case kClick:
      return PlanClick(window, SomeControl(window), Qt::LeftButton);
    case kDoubleClick:
      return PlanClick(window, SomeControl(window), Qt::LeftButton, 2);
    case kRightClick:
      return PlanClick(window, SomePoint(window.rect()), Qt::RightButton);
    case kDrag:
      return PlanDrag(window);
    case kWheel:
      return TurnWheel(window);
    case kLeave:
      return dice_.OneIn(2) ? PlanKey(Qt::Key_Return) : void(window.close());
    case kVisit:
      return Visit(window);
    case kMenuItem:
      return ChooseMenuItem();
    case kCommand:
      return frame_.commands().ExecuteCommand(static_cast<Command>(1 + dice_.Below(kCommandCount)));
    case kView:
      return ShowView();
    case kLine:
      return PlanLine();
    case kPage:
      return frame_.pages().OpenPageAt(dice_.Below(PageTable().size()));
    case kResize:
      frame_.showNormal();
      return frame_.resize(dice_.Pick(kFrameSizes));
  }
}

void Monkey::PlanInMenu(QMenu& menu) {
  constexpr int kChoicesForEachEscape = 8;
  if (menu.isEmpty() || dice_.OneIn(kChoicesForEachEscape)) return PlanKey(Qt::Key_Escape);
  menu.setActiveAction(dice_.Pick(menu.actions()));
  PlanKey(Qt::Key_Return);
}

void Monkey::PlanKey(QKeyCombination key) {
  for (const QTest::KeyAction action : {QTest::Press, QTest::Release}) {
    moves_.push_back([=, this] {
      QTest::keyEvent(action, FrontWindow(frame_).windowHandle(), key.key(),
                      key.keyboardModifiers());
    });
  }
}

void Monkey::PlanTyping() {
  for (const QChar letter : QString(dice_.Pick(kWords))) {
    moves_.push_back([letter, this] {
      QWidget& window = FrontWindow(frame_);
      if (letter.unicode() <= SCHAR_MAX)
        return QTest::keyPress(window.windowHandle(), letter.toLatin1());
      if (QApplication::focusObject()) TypeText(letter);
    });
  }
  if (dice_.OneIn(2)) PlanKey(Qt::Key_Return);
}

void Monkey::PlanClick(QWidget& window, QPoint at, Qt::MouseButton button, int clicks) {
  const QPointer<QWidget> alive(&window);
  moves_.push_back([=] { SendMouse(QTest::MouseMove, alive, {}, at, kAfterDoubleClickMs); });
  for (int click = 0; click < clicks; ++click) {
    moves_.push_back([=] { SendMouse(QTest::MousePress, alive, button, at); });
    moves_.push_back([=] { SendMouse(QTest::MouseRelease, alive, button, at); });
  }
}

void Monkey::PlanDrag(QWidget& window) {
  const QPointer<QWidget> alive(&window);
  const QPoint from = SomeControl(window);
  const QPoint to = SomePoint(window.rect());
  moves_.push_back([=] { SendMouse(QTest::MousePress, alive, Qt::LeftButton, from); });
  for (const QPoint at : {(from + to) / 2, to}) {
    moves_.push_back([=] { SendMouse(QTest::MouseMove, alive, {}, at); });
  }
  moves_.push_back([=] { SendMouse(QTest::MouseRelease, alive, Qt::LeftButton, to); });
}

// Instruments are kept, as a chart without one shows nothing.
void Monkey::ShowView() {
  if (!frame_.page() || !frame_.page()->active_view()) return;
  VIEW_ATTR_15 attr = DefaultViewAttr(dice_.Pick(kViews));
  attr.stock = frame_.page()->active_view()->attr().stock;
  OpenView(*frame_.page(), attr);
}

void Monkey::PlanLine() {
  TMultiViewMain* page = frame_.page();
  auto* chart = page ? qobject_cast<TDrawView*>(page->active_view()) : nullptr;
  CLineContext context;
  if (!chart || !chart->BuildLineContext(context, 0) || context.empty()) return;
  LineTools::Current().SetTool(LineTool{1 + dice_.Below(kLineToolCount)});
  QPoint end;
  for (int anchor = 0; anchor < 2; ++anchor) {
    end = chart->surface().mapTo(&frame_, SomePoint(context.rect));
    PlanClick(frame_, end, Qt::LeftButton);
  }
  moves_.push_back([] { LineTools::Current().ReleaseToolButton(); });
  PlanClick(frame_, end, Qt::RightButton);
}

void Monkey::TurnWheel(QWidget& window) {
  const QPoint at = SomePoint(window.rect());
  const int notches = dice_.Below(2 * kMostNotches + 1) - kMostNotches;
  QWheelEvent turn(at, window.mapToGlobal(at), {}, {0, notches * QWheelEvent::DefaultDeltasPerStep},
                   Qt::NoButton, {}, Qt::NoScrollPhase, false);
  QApplication::sendEvent(window.windowHandle(), &turn);
}

// Clicks on the menu bar would seldom get as far as an item.
void Monkey::ChooseMenuItem() {
  std::vector<TMenuItem*> menus;
  for (TMenuItem* menu : frame_.main_menu().Items()) {
    if (menu->Visible()) menus.push_back(menu);
  }
  TMenuItem* menu = dice_.Pick(menus);
  menu->Click();
  std::vector<TMenuItem*> choices;
  CollectChoices(*menu, choices);
  if (!choices.empty()) dice_.Pick(choices)->Click();
}

QPoint Monkey::SomeControl(QWidget& window) {
  std::vector<QWidget*> controls = {&window};
  for (QWidget* child : window.findChildren<QWidget*>()) {
    if (child->isVisible() && child->isEnabled() && child->window() == window.window())
      controls.push_back(child);
  }
  const QWidget* control = dice_.Pick(controls);
  return control->mapTo(&window, SomePoint(control->rect()));
}

QPoint Monkey::SomePoint(const QRect& area) {
  return {dice_.Below(area.width()), dice_.Below(area.height())};
}

}  // namespace vexa
