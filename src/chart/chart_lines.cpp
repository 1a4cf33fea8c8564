#include "chart/chart_lines.h"

#include <QHelpEvent>

#include "chart/chart_view.h"
#include "chart/trade/trade_lines.h"
#include "marketdata/market/lookups.h"
#include "ui/dialogs/msg_box_ex.h"

namespace vexa {
namespace {

constexpr int kLineTipSlack = 3;

}  // namespace

ChartLines::ChartLines(TDrawView& view) : QObject(&view), view_(view) {
  connect(&lines_, &DrawnLines::LineDrawn, this, [this] {
    // Once for each start.
    static Handle told_frame = Handle::kNone;
    if (view_.type() != ViewType::kTrend || told_frame == FrameHandle()) return;
    told_frame = FrameHandle();
    VXMsgBoxEx_MessageBox("分时图画线确认", "提示", "分时图画线仅当日有效",
                          PromptIcon::kInformation);
  });
}

bool ChartLines::Take(QEvent& event) {
  const auto mouse = [&event]() -> QMouseEvent& { return static_cast<QMouseEvent&>(event); };
  switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
      return TakePress(mouse());
    case QEvent::MouseMove:
      HideTipAwayFrom(mouse().pos());
      return false;
    case QEvent::MouseButtonRelease:
      if (mouse().button() != Qt::LeftButton || !std::exchange(owns_press_, false)) return false;
      lines_.LineMouseUp(mouse().pos());
      return true;
    case QEvent::ToolTip:
      return lines_.ShowLineHoverTip(static_cast<QHelpEvent&>(event).pos());
    case QEvent::Leave:
      lines_.LineMouseLeave();
      return false;
    default:
      return false;
  }
}

void ChartLines::FollowMove(const QMouseEvent& event) {
  const bool is_held = event.buttons() & Qt::LeftButton;
  if (!is_held && std::exchange(owns_press_, false)) {
    // A box has taken the release.
    lines_.LineMouseUp(pointer_);
  } else if (owns_press_ || !is_held) {
    // Or else the chart is in a drag of its own.
    PointAt(event.pos());
  }
}

void ChartLines::SetChartCursor(const QCursor& cursor) {
  chart_cursor_ = cursor;
  if (line_cursor_ == LineCursor::kNone) view_.surface().setCursor(cursor);
}

bool ChartLines::TakePress(const QMouseEvent& event) {
  if (event.button() != Qt::LeftButton) return false;
  TDrawView::HideToolTip();
  const QPointer alive(this);
  const bool taken = event.type() == QEvent::MouseButtonPress ? lines_.LineMouseDown(event.pos())
                                                              : lines_.LineDoubleClick(event.pos());
  if (!alive) return true;
  owns_press_ = taken;
  if (taken) PointAt(event.pos());
  return taken;
}

void ChartLines::HideTipAwayFrom(QPoint point) {
  const QPoint away = point - tip_point_.value_or(point);
  if (std::max(std::abs(away.x()), std::abs(away.y())) <= kLineTipSlack) return;
  tip_point_.reset();
  TDrawView::HideToolTip();
}

void ChartLines::PointAt(QPoint point) {
  pointer_ = point;
  const LineCursor cursor = lines_.LineMouseMove(point);
  ShowCursor(view_.trade_lines().OffersOrderAt(point) ? LineCursor::kHand : cursor);
}

void ChartLines::ShowCursor(LineCursor cursor) {
  if (std::exchange(line_cursor_, cursor) == cursor) return;
  QWidget& surface = view_.surface();
  surface.setCursor(cursor == LineCursor::kNone ? chart_cursor_
                                                : ToQCursor(cursor, surface.devicePixelRatio()));
}

QWidget& ChartLines::LineSurface() const { return view_.surface(); }

LineOwner ChartLines::ShownLineOwner() const {
  const bool bars = view_.type() == ViewType::kKLine;
  return LineOwner::Of(view_.loaded_stock(), bars ? view_.attr().period : kIntradayLinePeriod);
}

bool ChartLines::BuildLineContext(CLineContext& context, int pane) const {
  const IDS* record = GetNameRecord(view_.loaded_stock());
  if (!record) return false;
  const PriceDisplay prices = pane == 0 ? view_.price_display() : PriceDisplay();
  context.decimals = prices.Decimals(*record);
  context.price_factor = prices.factor();
  context.divisor = std::max<uint32_t>(record->divisor, 1);
  return view_.BuildLineContext(context, pane);
}

bool ChartLines::AllowsRegression() const { return view_.AllowsRegression(); }

void ChartLines::HideDataWindow() { view_.HideDataWindow(); }

void ChartLines::ShowToolTipAt(QPoint point, const QString& text) {
  tip_point_ = point;
  view_.ShowToolTipAt(point, text);
}

}  // namespace vexa
