// Moving and sizing a window that draws its own caption and border.
#pragma once

#include <QPoint>
#include <QPointer>
#include <QRect>

class QWidget;

namespace vexa {

// The part of a window under the pointer.
enum class HitZone {
  kClient,
  kCaption,
  kLeft,
  kRight,
  kTop,
  kTopLeft,
  kTopRight,
  kBottom,
  kBottomLeft,
  kBottomRight,
};

Qt::CursorShape CursorFor(HitZone zone);

class WindowDrag {
 public:
  // Nothing begins in the client area or on a window that fills the screen. Points are global.
  void Begin(QWidget& window, HitZone zone, QPoint pointer, QSize smallest = {});
  void MoveTo(QPoint pointer);
  void End() { window_.clear(); }

  bool active() const { return !window_.isNull(); }

 private:
  bool HandToWindowManager() const;

  QPointer<QWidget> window_;
  HitZone zone_ = HitZone::kClient;
  QPoint start_pointer_;
  QRect start_geometry_;
  QSize smallest_;
};

}  // namespace vexa
