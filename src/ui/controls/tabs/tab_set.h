// A strip of tabs whose look is its owner's, with scroll buttons when they do not all fit.
#pragma once

#include <vector>

#include <QStringList>
#include <QWidget>

#include "platform/gui/paint/rect.h"

namespace vexa {

class Canvas;

class TVexaTabSet : public QWidget {
  Q_OBJECT

 public:
  // What ItemAtPosI finds where there is no tab.
  static constexpr int kNoItem = -1;
  static constexpr int kScrollLeft = -2;
  static constexpr int kScrollRight = -3;

  explicit TVexaTabSet(QWidget* parent = nullptr);

  const QStringList& Tabs() const { return tabs_; }
  // The index stays, unless it is beyond the last tab; OnChange is not raised.
  void SetTabs(const QStringList& captions);

  // kNoItem when none is selected. Setting another asks OnChange, as a click does; hold a
  // QSignalBlocker to set it silently.
  int TabIndex() const { return tab_index_; }
  void SetTabIndex(int index);

  // Empty for a tab that does not show.
  Rect GetItemRect(int index) const;
  int ItemAtPosI(QPoint point) const;

  QSize sizeHint() const override;

 Q_SIGNALS:
  // Before the index changes.
  void OnChange(int new_index, bool& allowed);
  // Without a handler for the background, the strip has a plain look of its own.
  void OnDrawBackGround(Canvas& canvas, const Rect& rect);
  // Also for the scroll buttons, as "<" and ">".
  void OnDrawItem(Canvas& canvas, const Rect& rect, const QString& caption, bool selected,
                  bool hot);
  // `offset` is the distance to the tab's right edge. With a handler, selecting is up to it.
  void OnLButtonDown(int index, int offset);
  // Any press that OnLButtonDown does not take.
  void OnMouseDown(Qt::MouseButton button, QPoint point);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent*) override { ShowSelected(); }
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void leaveEvent(QEvent*) override { SetHotItem(kNoItem); }

 private:
  struct Item {
    int index;
    Rect rect;
  };

  void Arrange();
  // From there on, the scroll buttons may move it out of sight.
  void ShowSelected();
  int WidthFrom(int first) const;
  int UsableWidth() const;
  QString CaptionOf(int item) const;
  void Scroll(int item);
  void SetHotItem(int item);

  QStringList tabs_;
  std::vector<Item> shown_;  // The tabs that fit, then the scroll buttons.
  int tab_index_ = kNoItem;
  int first_visible_ = 0;
  int hot_item_ = kNoItem;
  bool scrolling_ = false;
};

}  // namespace vexa
