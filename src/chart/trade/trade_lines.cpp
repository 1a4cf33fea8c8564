/*
 * Keeps one chart's lines of orders and positions, paints them, and lets the user move an order to
 * another price. Reload fetches the marks that painting, hit tests and dragging all read. Take
 * routes mouse events: a press and release on one order picks it up, moves shift it, and the next
 * press and release drops it, which leads to the price check and the confirmation. While one of
 * those boxes is open, asking_ freezes the held order, yet a Reload may still end the drag, so
 * drag_ has to be tested again afterwards.
 */
#include "chart/trade/trade_lines.h"

#include <QMouseEvent>
#include <QScopedValueRollback>

#include "chart/chart_lines.h"
#include "chart/chart_view.h"
#include "chart/trade/trade_line_layout.h"
#include "core/price_text.h"
#include "drawing/control/line_tools.h"
#include "drawing/trade/trade_line_dialog.h"
#include "marketdata/market/lookups.h"
#include "platform/gui/modal.h"
#include "platform/os/format.h"
#include "ui/dialogs/msg_box_ex.h"
#include "ui/window/menu_item.h"
#include "ui/window/press_note.h"
#include "views/modal_scope.h"
#include "views/view_settings.h"

namespace vexa {

TradeLines::TradeLines(TDrawView& view, ChartLines& drawn_lines)
    : QObject(&view), view_(view), drawn_lines_(drawn_lines) {
  // The tool box takes no focus. The next click is meant for the tool, not for a held order.
  connect(&LineTools::Current(), &LineTools::ToolChanged, this, &TradeLines::OnFocusLost);
}

void TradeLines::Reload() {
  const bool had_marks = !marks_.empty();
  marks_ = trading_ ? trading_->MarksOf(view_.loaded_stock()) : TradeMarks();
  styles_.reset();
  // An order that has gone from the marks can't stay held. CommitOrderLineDrag relies on this for
  // its lookup after Reload.
  if (drag_ && !std::ranges::count(marks_.orders, drag_->order().number, &OrderLineMark::number)) {
    ClearOrderLineSelection();
  }
  // Also presents when the last mark has just gone, or its line would stay on the screen.
  if (had_marks || !marks_.empty()) view_.PresentChart();
}

void TradeLines::Paint(Canvas& canvas) {
  const auto scene = Scene();
  if (!scene) return;
  painted_price_ = scene->valuation_price;
  PaintTradeLines(canvas, *scene, marks_, drag_);
}

void TradeLines::PaintDragPrices(Canvas& canvas) {
  const auto scene = drag_ ? Scene() : std::nullopt;
  if (scene) vexa::PaintDragPrices(canvas, *scene, *drag_);
}

void TradeLines::ShowChanges() {
  if (marks_.positions.empty()) return;
  const double price = GetValuationPrice(GetNameRecord(view_.loaded_stock()));
  if (std::exchange(painted_price_, price) != price) view_.PresentChart();
}

std::optional<PricePane> TradeLines::Pane() const {
  if (marks_.empty() || view_.HasProperty(kNoTradeLinesProperty)) return std::nullopt;
  return view_.GetPricePane();
}

// The scene refers to styles_ and doesn't copy it, so it mustn't be kept beyond a Reload, which
// empties styles_.
std::optional<TradeLineScene> TradeLines::Scene() {
  const std::optional<PricePane> pane = Pane();
  const IDS* name = GetNameRecord(view_.loaded_stock());
  if (!pane || !name) return std::nullopt;
  if (!styles_) styles_ = TradeLineStyles::Load();
  return TradeLineScene{*pane, *styles_, view_.surface().rect(), name->decimals,
                        GetValuationPrice(name)};
}

const OrderLineMark* TradeLines::OrderAt(const PricePane& pane, QPoint point) const {
  const IDS* name = GetNameRecord(view_.loaded_stock());
  return name ? FindOrderLineAt(marks_, pane, point, name->decimals) : nullptr;
}

std::optional<TradeLineKind> TradeLines::KindAt(QPoint point) const {
  const std::optional<PricePane> pane = Pane();
  if (!pane) return std::nullopt;
  // An order goes before a position where both lie under the point.
  if (const auto* order = OrderAt(*pane, point)) return LineKindOf(*order);
  if (const auto* held = FindPositionLineAt(marks_, *pane, point)) return LineKindOf(*held);
  return std::nullopt;
}

// Whoever is drawing means to click on the chart, and whoever has locked trading means nothing.
std::optional<OrderLineMark> TradeLines::PickableOrderAt(QPoint point) const {
  const bool drawing =
      LineTools::Current().tool() != LineTool::kNone || view_.drawn_lines().editing();
  const bool pickable = marks_.tick > 0 && !drawing && trading_ && trading_->TakesOrders();
  const std::optional<PricePane> pane = pickable ? Pane() : std::nullopt;
  const OrderLineMark* order = pane ? OrderAt(*pane, point) : nullptr;
  // A copy, since a Reload replaces the marks that the pointer leads into.
  return order ? std::optional(*order) : std::nullopt;
}

bool TradeLines::Take(QEvent& event) {
  const auto mouse = [&event]() -> QMouseEvent& { return static_cast<QMouseEvent&>(event); };
  switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
      return TakePress(mouse());
    case QEvent::MouseButtonRelease:
      return TakeRelease(mouse());
    case QEvent::MouseMove:
      return TakeMove(mouse().pos());
    case QEvent::ToolTip:
    case QEvent::Leave:
      return drag_.has_value();
    default:
      return false;
  }
}

bool TradeLines::TakePress(const QMouseEvent& event) {
  if (event.button() != Qt::LeftButton) return drag_.has_value();
  // With an order in hand, a press anywhere counts as a press on it, so that the release drops it.
  const std::optional<OrderLineMark> order = drag_ ? drag_->order() : PickableOrderAt(event.pos());
  pressed_order_ = order ? std::optional(order->number) : std::nullopt;
  return pressed_order_.has_value();
}

bool TradeLines::TakeRelease(const QMouseEvent& event) {
  if (event.button() != Qt::LeftButton) return drag_.has_value();
  const std::optional<int> pressed = std::exchange(pressed_order_, std::nullopt);
  if (!pressed) return drag_.has_value();
  if (drag_) {
    Drop(event.pos());
  } else if (const auto order = PickableOrderAt(event.pos()); order && order->number == pressed) {
    // The release must be on the order that was pressed. Pressed on number 7 and released on
    // number 8, nothing is picked up, though the release is still taken.
    PickUp(*order, event.pos());
  }
  return true;
}

bool TradeLines::TakeMove(QPoint point) {
  // With a box open the move is swallowed and the order stays put; with no drag and no box it is
  // left to the chart.
  if (!drag_ || asking_) return asking_;
  const std::optional<PricePane> pane = Pane();
  // Without a price pane there is no price to drag to. The call returns true here, since a drag
  // exists, so the move counts as taken.
  if (!pane) return ClearOrderLineSelection();
  drag_->MoveTo(point, *pane);
  view_.PresentChart();
  return true;
}

bool TradeLines::ToggleWheel(QPoint point) {
  if (!drag_ || asking_) return asking_;
  const std::optional<PricePane> pane = Pane();
  if (!pane) return ClearOrderLineSelection();
  drag_->ToggleWheel(point, *pane, view_.surface().rect());
  view_.PresentChart();
  return true;
}

void TradeLines::PickUp(const OrderLineMark& order, QPoint point) {
  view_.ForgetPointer();
  drag_.emplace(order, marks_.tick, point);
  drawn_lines_.ShowCursor(LineCursor::kHolding);
  view_.PresentChart();
}

void TradeLines::Drop(QPoint point) {
  if (asking_) return;
  // Brings the order to the point of release. This may end the drag when the pane is gone, hence
  // the test after it.
  TakeMove(point);
  if (!drag_) return;
  drag_->PickDragPrice(point.y());
  view_.PresentChart();
  if (CommitOrderLineDrag()) ClearOrderLineSelection();
}

bool TradeLines::CommitOrderLineDrag() {
  if (!drag_->ChangesPrice()) return true;
  // A copy, because the Reload below and the boxes can empty drag_.
  const OrderLineMark wanted = drag_->order();
  Reload();  // A fill may only just have come.
  if (!drag_) return true;
  // The drag outlived Reload, so its number is among the marks and the result of find can be
  // dereferenced.
  const OrderLineMark now =
      *std::ranges::find(marks_.orders, wanted.number, &OrderLineMark::number);
  const QScopedValueRollback asking(asking_, true);
  if (!trading_->CheckNewPrice(wanted.number, wanted.price)) return false;

  const QString question =
      Format("将委托单（%s）的挂单价由%s改为%s，将撤销原委托重新挂单。\r\n\r\n请确认？",
             TradeTermsOf(now), PriceText(now.price), PriceText(wanted.price));
  if (VXMsgBoxEx_MessageBox("拖线改单确认", "改单提示", question) != kBoxOk) return false;
  // A full fill may have come in while the question was open; OnOrderFilled then reloaded and the
  // drag ended.
  if (drag_) {
    trading_->ModifyOrder(wanted.number, wanted.price);
  } else {
    TellHeldBack(view_.surface(), "委托已成交或已撤，未改单");
  }
  // The line must not spring back for the moment until the next reload.
  Reload();
  return true;
}

bool TradeLines::ClearOrderLineSelection() {
  if (!std::exchange(drag_, std::nullopt)) return false;
  drawn_lines_.ShowCursor(LineCursor::kNone);
  view_.PresentChart();
  return true;
}

// A part leaves the rest in the user's hand, also under the question: he moves less than it named.
void TradeLines::OnOrderFilled(int order_number) {
  if (drag_ && drag_->order().number == order_number) Reload();
}

void TradeLines::OnFocusLost() {
  // The box itself takes the focus from the chart, which mustn't end the drag it asks about.
  if (!asking_) ClearOrderLineSelection();
}

bool TradeLines::ShowLineMenu(QPoint point) {
  const std::optional<TradeLineKind> kind = KindAt(point);
  if (!kind) return false;
  const bool position = IsPositionLine(*kind);
  TMenuItem menu;
  menu.SetName(position ? "PopupMenu4" : "PopupMenu3");
  menu.Add("属性(&P)", [&] { EditStyle(*kind); }).SetName(position ? "PLProperty" : "CLProperty");
  InvokePopupCommand(TrackPopupMenu(menu, view_.surface().mapToGlobal(point), &view_.surface()));
  return true;
}

// The dialog is given a local style, which is saved only when the user accepts. This chart's
// styles_ stays as it is until a Reload.
void TradeLines::EditStyle(TradeLineKind kind) {
  const ModalScope modal;
  TradeLineStyle style = LoadTradeLineStyle(kind);
  if (RunModal(new TComLinePropertyDlg(&view_, kind, style)) != QDialog::Accepted) return;
  TradeLineStyleChanges(kind, style).SaveOrTell();
  // It holds for every chart.
  Post(FrameHandle(), Msg::kOrderLinesChanged);
}

}  // namespace vexa
