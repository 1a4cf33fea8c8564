// Controls made in one line each, with their object names, ready for the builders of layout.h.
// Whatever is made here belongs to the window once it is laid out there, so lay all of it out.
//
//   TXPEdit* host_ = MakeEdit("XPEdit1");
//   SpinEdit* port_ = MakeSpinEdit("XPEdit2", "XPUpDown1", 1, 32767);
//   TXPButton* test_ = MakeButton("Button3", u"测试(&T)", this, &ProxyDialog::Test);
#pragma once

#include <QLabel>

#include "ui/controls/buttons/xp_button.h"
#include "ui/controls/buttons/xp_check_box.h"
#include "ui/controls/buttons/xp_radio_button.h"
#include "ui/controls/buttons/xp_up_down.h"
#include "ui/controls/edits/xp_edit.h"
#include "ui/controls/lists/xp_combo_box.h"

namespace vexa {

template <typename Widget>
Widget* Named(const char* name, Widget* widget) {
  widget->setObjectName(QString::fromLatin1(name));
  return widget;
}

// For controls that need nothing but a name: Make<TXPListBox>("ListBox1").
template <typename Widget>
Widget* Make(const char* name) {
  return Named(name, new Widget);
}

// Fixes a widget's measures; 0 leaves one to the layout.
template <typename Widget>
Widget* Sized(Widget* widget, int width, int height = 0) {
  if (width > 0) widget->setFixedWidth(width);
  if (height > 0) widget->setFixedHeight(height);
  return widget;
}

// Always plain text, so that it is safe for what a server sends.
QLabel* MakeLabel(QStringView text);
QLabel* MakeLabel(QStringView text, Color color);
// A label that wraps its lines.
QLabel* MakeNote(QStringView text);

TXPButton* MakeButton(const char* name, QStringView caption);

template <typename Owner, typename Action>
TXPButton* MakeButton(const char* name, QStringView caption, Owner* owner, Action action) {
  TXPButton* button = MakeButton(name, caption);
  QObject::connect(button, &TXPButton::clicked, owner, std::move(action));
  return button;
}

TXPCheckBox* MakeCheckBox(const char* name, QStringView caption, bool checked = false);
TXPRadioButton* MakeRadioButton(const char* name, QStringView caption, bool checked = false);
// `max_length` is in GBK bytes; 0 is no limit.
TXPEdit* MakeEdit(const char* name, int max_length = 0);
// For a number or a code, which no input method takes part in.
TXPEdit* MakeCodeEdit(const char* name, int max_length);
TXPComboBox* MakeComboBox(const char* name, const QStringList& items = {}, int index = 0);

// An edit with its spin arrows.
class SpinEdit : public QWidget {
  Q_OBJECT

 public:
  SpinEdit(TXPEdit* edit, TXPUpDown* up_down);

  TXPEdit* edit() const { return edit_; }
  TXPUpDown* up_down() const { return up_down_; }

  // Within the range, whatever has been typed.
  int Value() const { return up_down_->Position(); }
  void SetValue(int value) { up_down_->SetPosition(value); }

 Q_SIGNALS:
  // The text has changed, and Value() with it.
  void OnChange();

 private:
  TXPEdit* edit_;
  TXPUpDown* up_down_;
};

// For whole numbers, which are negative only if the range has a use for that, and wide enough for
// any of it. It starts at 0, or as near as the range allows.
SpinEdit* MakeSpinEdit(const char* edit_name, const char* up_down_name, int min, int max);

// Keeps `dependents` enabled while `button` is checked. A click on a grey one clicks the button.
void EnableWith(QAbstractButton* button, std::initializer_list<QWidget*> dependents);

}  // namespace vexa
