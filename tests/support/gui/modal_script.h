// Plays the user for dialogs and pop-up menus that block the code under test.
//
//   ModalScript script;
//   script.OnMenu({"显示风格", "白色"});
//   script.OnDialog<TCycleOrder>([](TCycleOrder& dialog) { dialog.accept(); });
//   RightClick(view);
#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <functional>

#include <QDialog>
#include <QMenu>

namespace vexa {

// Each modal dialog or menu that opens takes the next step. One that finds no step or the wrong
// one, or that its step leaves open, is closed; the first two, and unused steps, fail the test.
class ModalScript : public QObject {
 public:
  ModalScript();
  ~ModalScript() override;

  template <typename Dialog = QDialog>
  void OnDialog(std::function<void(std::type_identity_t<Dialog>&)> step) {
    Expect<Dialog>(std::move(step));
  }
  // Clicks the button whose caption begins with `caption`.
  void OnDialogPress(const QString& caption);
  // Accepts the print dialog, with a PDF file for the printer.
  void OnPrintDialog(const QString& pdf_file);

  // Chooses an item by how its caption, and those of the submenus on the way, begin.
  void OnMenu(const QStringList& path);
  void InspectMenu(std::function<void(QMenu&)> step) { Expect<QMenu>(std::move(step)); }

  bool finished() const { return steps_.empty(); }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  template <typename Window>
  void Expect(std::function<void(Window&)> step) {
    steps_.emplace_back([step = std::move(step)](QWidget& opened) {
      auto* window = dynamic_cast<Window*>(&opened);
      ASSERT_NE(window, nullptr) << "not the expected window: " << opened.metaObject()->className();
      step(*window);
    });
  }
  void Play(QWidget& window);

  std::deque<std::function<void(QWidget&)>> steps_;
};

// Works the keyboard of an open menu to choose an item, as ModalScript::OnMenu does.
void ChooseMenuItem(QMenu& menu, const QStringList& path);

// The captions of a menu; "-" stands for a separator.
QStringList CaptionsOf(const QMenu& menu);

}  // namespace vexa
