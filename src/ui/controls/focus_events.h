// "Enter" and "exit" of a control: the focus has moved within its window.
//
// Switching to another window, a message box or a pop-up is neither. An edit that commits its value
// on exit must not do so because the user pressed Alt-Tab halfway through a number.
#pragma once

#include <QObject>

class QWidget;

namespace vexa {

class FocusEvents : public QObject {
  Q_OBJECT

 public:
  // Qt tells of a move within a window that is not active only once it is; whoever types into it
  // before says so here.
  static void FocusMovedTo(QWidget* widget);

  // Made on first use, and owned by the widget.
  static FocusEvents* Of(QWidget* widget);

  // Has a control raise its own OnEnter and OnExit.
  template <typename Control>
  static void Forward(Control* control) {
    connect(Of(control), &FocusEvents::OnEnter, control, &Control::OnEnter);
    connect(Of(control), &FocusEvents::OnExit, control, &Control::OnExit);
  }

 Q_SIGNALS:
  // The old control's exit comes before the new one's enter.
  void OnEnter();
  void OnExit();

 private:
  using QObject::QObject;

  static void SetEntered(QWidget* widget, bool entered);

  bool entered_ = false;
};

}  // namespace vexa
