// Plain panels that tell their owners what happens to them.
#pragma once

#include <QWidget>

#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"
#include "ui/window/window_drag.h"

namespace vexa {

class Canvas;

// A rectangle of one colour, which its children do not inherit.
class TPanel : public QWidget {
  Q_OBJECT

 public:
  explicit TPanel(QWidget* parent = nullptr);

  Color BackColor() const { return color_; }
  void SetColor(Color color);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  Color color_ = Color::kButtonFace;
};

class TOwnerDrawPanel : public TPanel {
  Q_OBJECT

 public:
  explicit TOwnerDrawPanel(QWidget* parent = nullptr);

 Q_SIGNALS:
  // The rectangle has been filled with the panel's colour.
  void OnDraw(Canvas& canvas, const Rect& rect);
  // The second press of a double click is only OnDblClick.
  void OnLButtonDown(int x, int y);
  void OnLButtonUp(int x, int y);
  void OnDblClick(QPoint point);

  // The point is global. Any zone but the client area lets a drag move or size the window.
  void OnNcHittest(int x, int y, HitZone& zone);
  // Unless the handler sets a cursor and says so, the zone's own is shown.
  void OnSetCursor(HitZone zone, bool& handled);
  void OnGetMinMaxInfo(QSize& smallest);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  bool event(QEvent* event) override;

 private:
  HitZone ZoneAt(QPoint global);
  void ShowCursorFor(HitZone zone);
  void RestoreCursor();

  WindowDrag drag_;
  bool cursor_changed_ = false;
};

// A panel whose owner places its children when it moves or changes size.
class TPanelEx : public TPanel {
  Q_OBJECT

 public:
  using TPanel::TPanel;

 Q_SIGNALS:
  void OnPosChanged(const Rect& bounds);

 protected:
  void moveEvent(QMoveEvent*) override { Q_EMIT OnPosChanged(geometry()); }
  void resizeEvent(QResizeEvent*) override { Q_EMIT OnPosChanged(geometry()); }
};

}  // namespace vexa
