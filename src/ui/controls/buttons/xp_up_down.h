// The pair of spin arrows beside an edit. Held down, an arrow repeats.
#pragma once

#include <QBasicTimer>
#include <QLineEdit>
#include <QPointer>

#include "ui/style/look.h"

namespace vexa {

enum class SpinDirection { kNone = 0, kUp = 1, kDown = 2 };

class TXPUpDown : public QWidget {
  Q_OBJECT

 public:
  explicit TXPUpDown(QWidget* parent = nullptr);

  // From now on the edit shows the position and sets it, and its Up and Down keys step it.
  void SetAssociate(QLineEdit* edit);

  // At first 0 to 100, in steps of 1.
  void SetRange(int min, int max);
  int Min() const { return min_; }
  int Max() const { return max_; }

  // Always within the range. While the edit holds no number, it is the last one that it held.
  int Position() const { return position_; }
  // Raises neither signal.
  void SetPosition(int position);

  // What a click on an arrow does.
  void Step(SpinDirection direction);

  QSize sizeHint() const override;

 Q_SIGNALS:
  // Raised at the ends of the range too. Clearing `allow` keeps the position, for owners that act
  // on the direction alone.
  void OnChangingEx(bool& allow, int new_position, SpinDirection direction);
  // The step was allowed and taken.
  void OnClick(SpinDirection direction);

 protected:
  bool event(QEvent* event) override;
  bool eventFilter(QObject* edit, QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void timerEvent(QTimerEvent* event) override;

 private:
  int Clamped(qint64 position) const;
  void ReadEdit(const QString& text);
  SpinDirection HalfAt(QPoint point) const;
  Look LookOfHalf(SpinDirection half) const;
  void PointAt(SpinDirection half);
  void Release();

  QPointer<QLineEdit> edit_;
  int min_ = 0;
  int max_ = 100;
  int position_ = 0;
  SpinDirection pointed_ = SpinDirection::kNone;
  SpinDirection held_ = SpinDirection::kNone;
  QBasicTimer repeat_;
};

}  // namespace vexa
