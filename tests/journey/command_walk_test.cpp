// Everything that can be clicked or commanded is, and every box that comes of it is dismissed.
#include <QApplication>
#include <QPointer>
#include <QTimer>

#include "shell/chrome/frame_chrome.h"
#include "shell/chrome/tool_bar.h"
#include "shell/commands/command_executor.h"
#include "support/gui/desktop_browser.h"
#include "support/platform/waiting.h"
#include "support/shell/menu_user.h"
#include "support/shell/terminal.h"
#include "support/ui/user.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

// While it lives, this closes the top-level windows that appear, apart from the main frame. As it
// filters the whole application, it also catches a box that opens from another box. Try() keeps
// one just for the length of an action, and Qt drops the filter when the object is destroyed.
class Dismisser : public QObject {
 public:
  Dismisser() { qApp->installEventFilter(this); }

  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() != QEvent::Show || !watched->isWidgetType()) return false;
    auto* window = static_cast<QWidget*>(watched);
    if (!window->isWindow() || qobject_cast<TMFrame*>(window)) return false;
    // Closing waits for the next turn of the event loop, so the window can finish showing and a
    // modal dialog can enter its own loop, which then runs the timer. With the window as context,
    // the timer lapses if the window is destroyed first.
    QTimer::singleShot(0, window, [window] { window->close(); });
    return false;
  }
};

// The name becomes part of the gtest name, so it must be unique and made of letters and digits.
struct Situation {
  const char* name;
  bool online;
  ViewType pane;
};

class CommandWalk : public testing::TestWithParam<Situation> {
 protected:
  void SetUp() override {
    ASSERT_TRUE(terminal_.Start());
    if (!GetParam().online) {
      ASSERT_TRUE(terminal_.Restart(Terminal::BrowseOffline));
    }
    // F9 normally leads to this command. The counter takes its place, so Try() can tell whether a
    // key press still arrives.
    frame().commands().Bind(Command::kNews, [this] { ++presses_of_f9_; });
  }

  TMFrame& frame() { return terminal_.frame(); }

  void Try(const QString& what, const std::function<void()>& act) {
    SCOPED_TRACE(what.toStdString());
    const TMultiViewChild& view = terminal_.active_view();
    // An earlier action may have split the page or changed the view, so the starting page is
    // restored, but only when it differs.
    if (terminal_.page().views().size() > 1 || view.type() != GetParam().pane) ResetPage();
    const Dismisser dismisser;
    act();
    DrainEvents();
    ++tried_;

    ASSERT_TRUE(frame().isVisible());
    ShowActive(frame());
    // The action may have run this very command, as the walk over the ids does, so counting starts
    // afresh just before the key is pressed.
    presses_of_f9_ = 0;
    PressKey(Qt::Key_F9);
    EXPECT_EQ(presses_of_f9_, 1) << "the hot keys are dead";
  }

  void ResetPage() {
    const PaneRecords pane{DefaultViewAttr(GetParam().pane), MVCDATA_17::ForNewPane()};
    terminal_.page().ShowPage({.pane = pane}, {});
    DrainEvents();
  }

  // The hidden items too. By index, as an item may rebuild its menu.
  void Walk(TMenuItem& menu) {
    // The click comes before the items are counted, since a menu may fill itself when it opens.
    menu.Click();
    for (int index = 0; index < menu.Count(); ++index) {
      const QPointer<TMenuItem> item = &menu.Item(index);
      if (item->Count() > 0) {
        Walk(*item);
      } else if (item->Enabled() && !item->IsSeparator()) {
        // Resetting the page inside Try() may delete the item before its turn. The QPointer is
        // then null and the click is left out.
        Try(item->Caption(), [&item] { item ? item->Click() : void(); });
      }
    }
  }

  DesktopBrowser browser_;
  Terminal terminal_;
  int presses_of_f9_ = 0;
  size_t tried_ = 0;
};

TEST_P(CommandWalk, TheTerminalAndItsHotKeysOutliveEveryItemButtonAndCommand) {
  Walk(frame().main_menu());
  // Guards against a walk that passes because it found hardly any items.
  EXPECT_GT(tried_, 50u);
  for (QAbstractButton* button : frame().chrome().tool_bar().findChildren<QAbstractButton*>()) {
    if (button->isEnabled()) Try(button->toolTip(), [button] { button->click(); });
  }
  // The loop runs on to kCommandCount + 1, so numbers at and past the count are tried too; they
  // must leave the frame and its keys working.
  for (size_t id = 0; id <= kCommandCount + 1; ++id) {
    Try(QString::number(id), [&] { frame().commands().ExecuteCommand(static_cast<Command>(id)); });
  }
  EXPECT_FALSE(ModalDialogOpen());
}

INSTANTIATE_TEST_SUITE_P(, CommandWalk,
                         testing::Values(Situation{"OnlineOnATable", true, ViewType::kReport},
                                         Situation{"OnlineOnAnEmptyPane", true, ViewType::kEmpty},
                                         Situation{"OfflineOnATable", false, ViewType::kReport},
                                         Situation{"OfflineOnAnEmptyPane", false,
                                                   ViewType::kEmpty}),
                         [](const auto& situation) { return situation.param.name; });

}  // namespace
}  // namespace vexa
