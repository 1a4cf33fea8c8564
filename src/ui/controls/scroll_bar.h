// Scroll bars whose range is that of the content, and whose owner has the last word on each move.
#pragma once

#include <QScrollBar>

#include "platform/gui/paint/rect.h"
#include "ui/controls/scroll_code.h"

namespace vexa {

class Canvas;

// Min to Max spans the whole content, of which PageSize shows: the position ends at
// Max - PageSize + 1.
class TScrollBar : public QScrollBar {
  Q_OBJECT

 public:
  explicit TScrollBar(Qt::Orientation orientation, QWidget* parent = nullptr);

  int Min() const { return minimum(); }
  int Max() const { return max_; }
  int PageSize() const { return page_size_; }
  int Position() const { return value(); }

  // Neither raises OnScroll.
  void SetRange(int min, int max, int page_size);
  void SetPosition(int position) { setValue(position); }

  // The steps of an arrow and of a click beside the thumb; the latter is a page unless set.
  void SetSmallChange(int step) { setSingleStep(step); }
  void SetLargeChange(int step) { large_change_ = step; }

 Q_SIGNALS:
  // The bar goes to whatever `position` holds afterwards.
  void OnScroll(ScrollCode code, int& position);

 protected:
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  void ReportAction(int action);
  int Report(ScrollCode code, int position);

  int max_ = 0;
  int page_size_ = 0;
  int large_change_ = 0;
};

// A scroll bar that its owner may paint.
class TVexaScrollBar : public TScrollBar {
  Q_OBJECT

 public:
  using TScrollBar::TScrollBar;

 Q_SIGNALS:
  void OnDraw(Canvas& canvas, const Rect& rect);

 protected:
  void paintEvent(QPaintEvent* event) override;
};

}  // namespace vexa
