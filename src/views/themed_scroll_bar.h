// A scroll bar in the colours of the theme, for the edge of a table: one in the look of the dialogs
// would glare beside a dark one. It has no track; what lies behind it shows through.
#pragma once

#include "ui/controls/scroll_bar.h"

namespace vexa {

class ThemedScrollBar : public TScrollBar {
 public:
  explicit ThemedScrollBar(Qt::Orientation orientation, QWidget* parent = nullptr);

 protected:
  void paintEvent(QPaintEvent* event) override;
};

}  // namespace vexa
