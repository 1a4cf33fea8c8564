// Keeps a table's two scroll bars and its grid in step, and the subscriptions with what shows.
//
// The bars count in pixels, because rows and columns differ in size.
#pragma once

#include <QObject>
#include <QTimer>

#include "ui/controls/scroll_code.h"

class QWidget;

namespace vexa {

class TableGrid;
class TScrollBar;

// The panel holds the bar, and is hidden while there is nothing to scroll.
struct PanelledBar {
  QWidget& panel;
  TScrollBar& bar;
};

class TableScroller : public QObject {
  Q_OBJECT

 public:
  TableScroller(TableGrid& grid, PanelledBar horizontal, PanelledBar vertical);

  // A click beside the horizontal thumb then moves by all that shows, not by one column.
  void PageSidewaysByWidth() { pages_by_width_ = true; }

  // After the rows, the columns or their sizes have changed.
  void Update();

  // A gesture, such as a held key or a dragged thumb, refreshes the subscriptions once, at its end.
  void BeginGesture() { scroll_in_progress_ = true; }
  void EndGesture();
  // A wheel has no end: its gesture lasts until it has rested for a moment.
  void ProlongWheelGesture() { wheel_rest_.start(); }
  // Without selecting any. A positive notch is away from the user.
  void ScrollByWheel(int notches);

 Q_SIGNALS:
  // By the user, who sees where the rows are.
  void Scrolled();
  // The same, and by a press on one of the bars.
  void BarUsed();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void UpdateHorzScrollBar();
  void UpdateVertScrollBar();
  int HorzPosition() const;
  int VertPosition() const;

  void OnBarScrolled(Qt::Orientation orientation, ScrollCode code, int& position);
  int LeftColAfter(ScrollCode code, int position) const;
  int LeftColOnePageOn(int step) const;
  int TopRowAfter(ScrollCode code, int position) const;
  void OnTopLeftChanged();
  void RefreshSubscriptions() const;

  TableGrid& grid_;
  PanelledBar horizontal_;
  PanelledBar vertical_;
  bool pages_by_width_ = false;
  bool scroll_in_progress_ = false;
  QTimer wheel_rest_;
};

}  // namespace vexa
