// Shows the tool tips of whatever lies in the main frame, as a tip that stays inside it.
#pragma once

#include <QObject>
#include <QPoint>
#include <QPointer>

namespace vexa {

class EToolTip;

class FrameHints : public QObject {
 public:
  explicit FrameHints(QWidget& frame);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void ShowAppHint();

  QWidget& frame_;
  EToolTip* tip_;
  // What the pointer last rested on, and where in the frame.
  QPointer<QWidget> hinted_;
  QPoint pointer_;
};

}  // namespace vexa
