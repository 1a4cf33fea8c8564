#include "ui/controls/lists/xp_combo_box.h"

#include <QAbstractItemView>
#include <QMetaMethod>
#include <QStylePainter>
#include <QWheelEvent>

#include "ui/controls/edits/field_keyboard.h"
#include "ui/controls/focus_events.h"

namespace vexa {
namespace {

bool ClosesList(const QKeyEvent& key) {
  return key.key() == Qt::Key_F4 ||
         (key.key() == Qt::Key_Down && (key.modifiers() & Qt::AltModifier));
}

}  // namespace

TXPComboBox::TXPComboBox(QWidget* parent)
    : QComboBox(parent),
      delegate_(new ItemDelegate(this, std::bind_front(&TXPComboBox::OwnerDraws, this),
                                 std::bind_front(&TXPComboBox::OnDrawItem, this))) {
  setItemDelegate(delegate_);
  setFocusPolicy(Qt::StrongFocus);
  FocusEvents::Forward(this);
  view()->installEventFilter(this);
  connect(this, &QComboBox::activated, this, &TXPComboBox::OnChange);
}

void TXPComboBox::SetEditable() {
  if (isEditable()) return;
  setEditable(true);
  setInsertPolicy(NoInsert);
  setCompleter(nullptr);
  // Or Enter, and leaving the field, would pick the item of that text and report a change.
  disconnect(lineEdit(), &QLineEdit::returnPressed, this, nullptr);
  disconnect(lineEdit(), &QLineEdit::editingFinished, this, nullptr);
  connect(lineEdit(), &QLineEdit::textEdited, this, &TXPComboBox::OnChange);
  new FieldKeyboard(lineEdit(), this);
}

void TXPComboBox::showPopup() {
  Q_EMIT OnDropDown();
  // Qt 6.8 would open it on the row that was lit when it last closed.
  view()->setCurrentIndex(model()->index(currentIndex(), modelColumn()));
  QComboBox::showPopup();
  installEventFilter(this);
}

// Qt announces each key to who is to have it. On Wayland the Enter that has picked from the list
// comes to the field all the same, and would go on to answer the dialog.
bool TXPComboBox::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::ShortcutOverride) {
    key_is_for_list_ = watched == view();
    // Qt 6.8 would also pick the row under the pointer.
    if (key_is_for_list_ && ClosesList(*static_cast<QKeyEvent*>(event))) {
      hidePopup();
      return true;
    }
  }
  return event->type() == QEvent::KeyPress && watched == this && key_is_for_list_;
}

bool TXPComboBox::OwnerDraws() const {
  return isSignalConnected(QMetaMethod::fromSignal(&TXPComboBox::OnDrawItem));
}

void TXPComboBox::paintEvent(QPaintEvent* event) {
  if (!OwnerDraws() || isEditable() || currentIndex() < 0) return QComboBox::paintEvent(event);
  QStyleOptionComboBox option;
  initStyleOption(&option);
  QStylePainter painter(this);
  painter.drawComplexControl(QStyle::CC_ComboBox, option);
  const Rect field =
      style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
  const ItemState state{.selected = hasFocus(),
                        .focused = hasFocus(),
                        .disabled = !isEnabled(),
                        .combo_box_edit = true};
  Canvas canvas(painter);
  PrepareItem(canvas, field, state, *this);
  Q_EMIT OnDrawItem(canvas, currentIndex(), field, state);
}

// Scrolling past an order's account or price kind must not change it.
void TXPComboBox::wheelEvent(QWheelEvent* event) {
  if (hasFocus()) return QComboBox::wheelEvent(event);
  event->ignore();
}

}  // namespace vexa
