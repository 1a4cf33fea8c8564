// What window managers do to the windows that a trader has to see.
#pragma once

#include <QAbstractNativeEventFilter>
#include <QObject>
#include <QPointer>
#include <QTimer>
#include <QWidget>

namespace vexa {

bool IsOnSway();
bool IsOnGnome();

// Not a dialog, nor what has come unasked.
bool IsMainWindow(const QWidget& window);

// Before the window is shown. It has no entry in the task bar.
void BecomeNotice(QWidget& window);

// Before the dialog is shown. The program hears of clicks on the windows that it blocks.
void HearClicksBeside(QWidget& dialog);

// Before the dialog is shown. It takes no keyboard back from a program that the user has gone to.
void LeaveKeyboardToOthers(QWidget& dialog);

// While it lives, the window can be neither minimised alone nor buried by one that it blocks.
class KeepInSight : public QObject, private QAbstractNativeEventFilter {
 public:
  explicit KeepInSight(QWidget& window);

 private:
  bool eventFilter(QObject* watched, QEvent* event) override;
  bool nativeEventFilter(const QByteArray& type, void* message, qintptr* result) override;
  void ReturnToPanel() const;
  void ComeBack();
  bool IsBuriedBy(WId front) const;

  const QPointer<QWidget> window_;
  const QPointer<QWidget> opener_;
  QTimer minimised_;
  // Before it was minimised.
  QPointer<QWidget> in_use_;
};

// For a small window beside the main one. KDE hides mere tool windows while another program is in
// front.
void KeepBesideOthers(QWidget& tool_window);

}  // namespace vexa
