#include "chart/chart_surface.h"

#include <QHelpEvent>

#include "chart/chart_lines.h"
#include "chart/chart_view.h"
#include "chart/panel/info_panel.h"
#include "chart/trade/trade_lines.h"
#include "core/settings/theme.h"
#include "platform/gui/paint/image.h"

namespace vexa {

ChartSurface::ChartSurface(TDrawView& view) : QWidget(&view), view_(view) {
  setObjectName("ChartSurface");
  setAttribute(Qt::WA_OpaquePaintEvent);
  setMouseTracking(true);
}

void ChartSurface::Invalidate() {
  stale_ = true;
  update();
}

void ChartSurface::SwapImage(QImage& image) {
  image_.swap(image);
  Invalidate();
}

bool ChartSurface::event(QEvent* event) {
  if (event->type() == QEvent::MouseButtonPress) view_.Activate();
  const bool taken =
      live_ && (view_.trade_lines().Take(*event) || view_.lines_->Take(*event) || PassOn(*event));
  return taken || QWidget::event(event);
}

bool ChartSurface::PassOn(QEvent& event) {
  const auto mouse = [&event]() -> QMouseEvent& { return static_cast<QMouseEvent&>(event); };
  switch (event.type()) {
    case QEvent::MouseButtonPress:
      view_.OnChartMouseDown(mouse());
      return true;
    case QEvent::MouseMove:
      view_.OnChartMouseMove(mouse());
      view_.lines_->FollowMove(mouse());
      return true;
    case QEvent::MouseButtonRelease:
      view_.OnChartMouseUp(mouse());
      return true;
    case QEvent::MouseButtonDblClick:
      view_.OnChartDoubleClick(mouse());
      return true;
    case QEvent::ToolTip:
      view_.OnChartHover(static_cast<QHelpEvent&>(event).pos());
      return true;
    case QEvent::Wheel:
      return view_.panel().TakeWheel(event);
    case QEvent::Enter: {
      // Perhaps from a menu that has closed under the pointer, which need not move again.
      const auto& enter = static_cast<QEnterEvent&>(event);
      QMouseEvent move(QEvent::MouseMove, enter.position(), enter.globalPosition(), Qt::NoButton,
                       enter.buttons(), enter.modifiers());
      return PassOn(move);
    }
    case QEvent::Leave:
      TDrawView::HideToolTip();
      view_.OnChartLeave();
      return true;
    default:
      return false;
  }
}

void ChartSurface::paintEvent(QPaintEvent* event) {
  if (live_ && (stale_ || !ImageFits(image_, *this, size()))) Render();
  Canvas canvas(this);
  if (!live_ || image_.isNull()) return canvas.Fill(rect(), ThemeColors[ThemeColor::kBackground]);
  // Under a clip of several rectangles, Qt would copy row by row and on other threads.
  for (const QRect& part : event->region()) {
    const Canvas::Clip clip(canvas, part);
    canvas.Image(part.topLeft(), image_, part);
  }
  view_.drawn_lines().PaintLines(canvas);
  view_.trade_lines().Paint(canvas);
  view_.PaintOverChart(canvas);
  view_.trade_lines().PaintDragPrices(canvas);
}

void ChartSurface::Render() {
  const Color background = ThemeColors[ThemeColor::kBackground];
  if (view_.printing() ? ImageSize(image_) == size() : ImageFits(image_, *this, size())) {
    image_.fill(ToQColor(background));
  } else {
    image_ = MakeImage(*this, size(), background);
  }
  stale_ = false;
  ++render_count_;
  if (image_.isNull()) return;
  view_.RenderChart(image_);
  view_.panel().OnChartRendered();
}

}  // namespace vexa
