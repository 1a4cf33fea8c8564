// What both charts paint beside the cross-hair: its tags on the axes, and the data window.
#pragma once

#include <vector>

#include <QString>

#include "platform/gui/paint/canvas.h"

namespace vexa {

QSize AxisTagSize(const QString& text);
void PaintAxisTag(Canvas& canvas, const Rect& box, const QString& text);

// The figures at the cross-hair, each under its caption.
struct DataWindow {
  static constexpr int kLeastWidth = 60;

  struct Row {
    QString caption;
    QString value;
    Color color{};
  };

  // It grows with its widest text.
  QSize Size() const;
  void Paint(Canvas& canvas, QPoint top_left) const;

  // An empty one takes no room.
  QString heading;
  std::vector<Row> rows;
  // For a low pane: each caption beside its value.
  bool low = false;
};

}  // namespace vexa
