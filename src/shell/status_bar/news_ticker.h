// Headlines that run through the status bar from right to left. The last one keeps coming round.
#pragma once

#include <deque>

#include <QTimer>
#include <QWidget>

namespace vexa {

class NewsTicker : public QWidget {
  Q_OBJECT

 public:
  explicit NewsTicker(QWidget* parent);

  void AddLine(const QString& title);
  // Moves the lines by one pixel, as its timer does.
  void Advance();
  // A line reaches halfway into the gaps beside it. Empty where there is none.
  QString LineAt(int x) const;

 Q_SIGNALS:
  // With an empty title when no line was hit.
  void DoubleClicked(const QString& title);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

 private:
  struct Line {
    QString title;
    int width;
  };

  std::deque<Line> lines_;
  // How far the first line has come in from the right edge.
  int offset_ = 0;
  QTimer timer_;
};

}  // namespace vexa
