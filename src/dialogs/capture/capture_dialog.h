// Covers the screen with a picture of itself, from which the user cuts a rectangle to save.
#pragma once

#include <QDialog>
#include <QImage>

#include "dialogs/capture/capture_selection.h"

class QLabel;

namespace vexa {

class TCaptureDlg : public QDialog {
 public:
  // The primary screen as it is now. Where the desktop forbids that, `window` alone on black.
  static QImage CaptureScreen(QWidget& window);

  TCaptureDlg(QWidget* owner, QImage screen);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void moveEvent(QMoveEvent*) override { update(); }
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

 private:
  // Where the window lies on the screen: some desktops keep it below a bar of theirs.
  QPoint Corner() const;
  void MakeStatusPanel();
  void FollowPointer(QPoint point);
  void ChangeSelection(void (CaptureSelection::*change)(QPoint), QPoint point);
  void SaveSelection();

  QImage screen_;
  CaptureSelection selection_;
  QWidget* status_panel_;
  QLabel* pointer_x_;
  QLabel* pointer_y_;
};

}  // namespace vexa
