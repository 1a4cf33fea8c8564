/*
 * Answers modal dialogs and pop-up menus from a queue of steps while the code under test waits
 * inside them. An event filter on the application notices such a window being shown and leaves the
 * answer to a zero timer. Play then takes the front step, runs it on the window and closes
 * whatever is left open. Steps have to be queued before the window opens, in the order of opening.
 */
#include "support/gui/modal_script.h"

#include <QAbstractButton>
#include <QApplication>
#include <QPointer>
#include <QPrintDialog>
#include <QPrinter>
#include <QTest>
#include <QTimer>

namespace vexa {
namespace {

bool Blocks(QObject* object) {
  if (const auto* dialog = qobject_cast<QDialog*>(object)) return dialog->isModal();
  // A menu whose parent is a menu is opened on the way through that parent, so it must not use up
  // a step of its own.
  return qobject_cast<QMenu*>(object) != nullptr &&
         qobject_cast<QMenu*>(object->parent()) == nullptr;
}

QAction* FindAction(const QMenu& menu, const QString& caption) {
  QAction* found = nullptr;
  for (QAction* action : menu.actions()) {
    if (action->text() == caption) return action;
    // An exact caption wins wherever it stands: "5" picks "5" even after "50". Failing that, the
    // first item that begins so is taken.
    if (found == nullptr && action->text().startsWith(caption)) found = action;
  }
  return found;
}

}  // namespace

ModalScript::ModalScript() { qApp->installEventFilter(this); }

ModalScript::~ModalScript() { EXPECT_EQ(steps_.size(), 0U) << "expected windows never opened"; }

void ModalScript::OnDialogPress(const QString& caption) {
  OnDialog([caption](QDialog& dialog) {
    for (auto* button : dialog.findChildren<QAbstractButton*>()) {
      if (!button->isVisible() || !button->text().startsWith(caption)) continue;
      return QTest::mouseClick(button, Qt::LeftButton);
    }
    ADD_FAILURE() << "no button " << caption.toStdString();
  });
}

void ModalScript::OnPrintDialog(const QString& pdf_file) {
  OnDialog<QPrintDialog>([pdf_file](QPrintDialog& dialog) {
    dialog.printer()->setOutputFileName(pdf_file);
    dialog.done(QDialog::Accepted);
  });
}

void ModalScript::OnMenu(const QStringList& path) {
  InspectMenu([path](QMenu& menu) { ChooseMenuItem(menu, path); });
}

bool ModalScript::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::Show && !event->spontaneous() && Blocks(watched)) {
    const QPointer<QWidget> window = static_cast<QWidget*>(watched);
    // The filter runs before the window has handled its Show event, and a blocking call has yet to
    // start its loop. The timer fires inside that loop. The window may be gone by then, hence the
    // QPointer.
    QTimer::singleShot(0, this, [this, window] {
      if (window) Play(*window);
    });
  }
  return false;
}

void ModalScript::Play(QWidget& window) {
  const QPointer<QWidget> alive(&window);
  if (steps_.empty()) {
    ADD_FAILURE() << "unexpected " << window.metaObject()->className() << " "
                  << window.windowTitle().toStdString();
  } else {
    // Taken off the queue before it runs, so that a window opened by the step itself finds the
    // following step in front.
    const auto step = std::move(steps_.front());
    steps_.pop_front();
    step(window);
  }
  if (!alive || !window.isVisible()) return;
  auto* dialog = qobject_cast<QDialog*>(&window);
  // The qualified call bypasses an override of done() that could refuse to close and leave the
  // code under test blocked.
  dialog != nullptr ? dialog->QDialog::done(QDialog::Rejected) : window.hide();
}

void ChooseMenuItem(QMenu& menu, const QStringList& path) {
  QAction* action = FindAction(menu, path.front());
  ASSERT_TRUE(action != nullptr && action->isEnabled())
      << path.front().toStdString() << " is not on offer among "
      << CaptionsOf(menu).join(u'|').toStdString();
  menu.setActiveAction(action);
  if (path.size() == 1) return QTest::keyClick(&menu, Qt::Key_Return);
  ASSERT_NE(action->menu(), nullptr) << path.front().toStdString() << " has no submenu";
  // Each level uses up the front of the path, which therefore must not be empty: {"A", "B"}
  // activates A here and looks for B in its submenu.
  ChooseMenuItem(*action->menu(), path.sliced(1));
}

QStringList CaptionsOf(const QMenu& menu) {
  QStringList captions;
  for (const QAction* action : menu.actions()) {
    captions.append(action->isSeparator() ? QStringLiteral("-") : action->text());
  }
  return captions;
}

}  // namespace vexa
