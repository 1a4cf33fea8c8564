// One-line text fields. For their colours see SetFieldColor and SetTextColor in ui/style/look.h.
#pragma once

#include <functional>
#include <optional>

#include <QLineEdit>
#include <QPointer>

#include "platform/os/messages.h"
#include "ui/controls/edits/number_text.h"

namespace vexa {

class TXPEdit : public QLineEdit {
  Q_OBJECT

 public:
  explicit TXPEdit(QWidget* parent = nullptr);

  // How many GBK bytes the user may enter; 0 is no limit. A text set from code is never cut.
  void SetMaxLength(int bytes) { max_length_ = bytes; }
  int MaxLength() const { return max_length_; }

  // Hides the text, from the clipboard too. A null character shows it again.
  void SetPasswordChar(QChar mask);

  // Makes it a field for such numbers, or for any text.
  void SetNumberKind(std::optional<NumberKind> kind);
  // For one where a letter begins a code: it leaves letters to the widgets around it. Others show
  // them, as they would be missed in what is left.
  void LeaveLetters() { leaves_letters_ = true; }
  // Never true of a field for any text.
  bool HoldsBrokenNumber() const { return number_kind_ && IsBrokenNumber(text(), *number_kind_); }

 Q_SIGNALS:
  // The text has changed, whether by the user or from code.
  void OnChange();
  void OnClick();
  void OnEnter();
  void OnExit();

 protected:
  // Turns a typed character into the one to insert, or into a null one to drop it. What an input
  // method commits counts as typed; what is pasted does not.
  using CharacterFilter = std::function<QChar(QChar)>;
  void SetCharacterFilter(CharacterFilter filter);

  void keyPressEvent(QKeyEvent* event) override;
  void inputMethodEvent(QInputMethodEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  class ChangeWatch;

  void Type(const QString& characters);
  bool TakesInNumber(QChar typed) const;
  void ReportChange();

  CharacterFilter filter_;
  std::optional<NumberKind> number_kind_;
  bool leaves_letters_ = false;
  // What OnChange has last told, or was kept from telling.
  QString reported_text_;
  int max_length_ = 0;
};

class TXPEditEx;

// What a TXPEditEx posts for an arrow key. The wheel counts as right (away) and left (towards).
template <Msg id>
struct EditArrow {
  static constexpr Msg kId = id;
  QPointer<TXPEditEx> edit;
};
using EditUp = EditArrow<Msg::kEditUp>;
using EditDown = EditArrow<Msg::kEditDown>;
using EditRight = EditArrow<Msg::kEditRight>;
using EditLeft = EditArrow<Msg::kEditLeft>;

// A volume field or an in-place editor. The arrow keys are its owner's, and leave the caret alone.
class TXPEditEx : public TXPEdit {
  Q_OBJECT

 public:
  explicit TXPEditEx(QWidget* parent = nullptr);

  // Where the arrows are posted to.
  void SetParentHandle(Handle parent) { parent_handle_ = parent; }
  void SetNumberOnly(bool number_only) {
    SetNumberKind(number_only ? std::optional(NumberKind::kCount) : std::nullopt);
  }
  void SetAlignment(Qt::Alignment horizontal) { setAlignment(horizontal | Qt::AlignVCenter); }

 Q_SIGNALS:
  // Enter was pressed, or the focus moved to another control of the window.
  void OnAccept();
  // Esc was pressed.
  void OnCancel();

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;

 private:
  Handle parent_handle_ = Handle::kNone;
  int wheel_rest_ = 0;
};

class TXPPriceEdit : public TXPEdit {
  Q_OBJECT

 public:
  explicit TXPPriceEdit(QWidget* parent = nullptr) : TXPEdit(parent) {
    SetNumberKind(NumberKind::kDecimal);
  }
};

// Takes digits, and turns each separator into '-'.
class TXPDateTimePicker : public TXPEdit {
  Q_OBJECT

 public:
  explicit TXPDateTimePicker(QWidget* parent = nullptr);
};

}  // namespace vexa
