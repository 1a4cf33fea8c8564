// Shows the tool tips of whatever lies in the main frame, as a tip that stays inside it.
#pragma once

#include <QObject>

namespace vexa {

class EToolTip;

class FrameHints : public QObject {
 public:
  explicit FrameHints(QWidget& frame);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  // `pointer` is the frame's.
  void ShowAppHint(const QString& hint, QPoint pointer);

  QWidget& frame_;
  EToolTip* tip_;
};

}  // namespace vexa
