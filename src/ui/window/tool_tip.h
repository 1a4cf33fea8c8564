// A tip that lies inside a window: values near a chart's cursor, hints of the tool bar.
#pragma once

#include <QStringList>

#include "ui/window/ewnd.h"

namespace vexa {

// It belongs to its parent of the moment, so hold it in a QPointer if it moves between windows.
class EToolTip : public EWnd {
  Q_OBJECT

 public:
  explicit EToolTip(QWidget* parent);

  // The size of the tip for `text`, whose lines are parted by "\r\n".
  static QSize MeasureText(const QString& text);

  // `point` is the parent's; a `parent` given here replaces it. An empty text hides the tip.
  void ShowAt(QPoint point, const QString& text, QWidget* parent = nullptr);
  void Hide() { hide(); }

  const QStringList& lines() const { return lines_; }

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mouseMoveEvent(QMouseEvent*) override { Hide(); }

 private:
  QStringList lines_;
};

}  // namespace vexa
