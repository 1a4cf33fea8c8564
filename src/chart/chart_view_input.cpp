// The keys, drops, tips and printing of the chart base.
#include <QApplication>
#include <QDropEvent>
#include <QPointer>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "chart/chart_menu.h"
#include "chart/chart_surface.h"
#include "chart/chart_view.h"
#include "chart/panel/info_panel.h"
#include "chart/panel/order_panel_box.h"
#include "chart/trade/trade_lines.h"
#include "core/keys/hot_keys.h"
#include "core/settings/theme.h"
#include "drawing/control/drawn_lines.h"
#include "drawing/control/line_tools.h"
#include "marketdata/block/block_group.h"
#include "platform/gui/paint/image.h"
#include "platform/gui/print_job.h"
#include "platform/os/prompt.h"
#include "ui/window/keyboard.h"
#include "ui/window/tool_tip.h"
#include "views/modal_scope.h"
#include "views/picture_printing.h"
#include "views/stock_drag.h"

namespace vexa {
namespace {

constexpr int kTipDrop = 21;
constexpr int kTipRise = 22;

// A QPointer turns null when the window that owns the tip destroys it, so ShowToolTipAt then makes
// a new tip and HideToolTip does nothing.
QPointer<EToolTip>& SharedChartTip() {
  static QPointer<EToolTip> tip;
  return tip;
}

bool IsPagingKey(VirtualKey key) {
  return key == VirtualKey::kPageUp || key == VirtualKey::kPageDown;
}

// A null picture is reported only after EndDoc, so a job that was begun is ended in either case.
// The frame lies one unit outside `place`, where the picture drawn after it does not cover it.
void PrintPicture(PrintJob& job, const QImage& picture, const Rect& place) {
  if (!job.BeginDoc()) return ShowError("准备打印时出现错误。  ");
  job.canvas().Frame(place.Inset(-1), Color::kBlack);
  job.canvas().StretchImage(place, picture);
  if (job.EndDoc() && !picture.isNull()) return;
  ShowError("系统资源不足，打印失败。  ");
}

}  // namespace

PaperPicture PictureOfChart(TDrawView& view, QImage sheet, bool rotated) {
  using enum ThemeColor;
  // The order panel is mapped to the view, not to the surface, because the sheet has the size of
  // the whole view. A hidden panel gives an empty rectangle.
  const QWidget& orders = view.panel().order_panel_box();
  const QRect place_of_orders(orders.mapTo(&view, QPoint()), orders.size());
  return {view,
          std::move(sheet),
          {ThemeColors[kBackground], Color::kButtonFace, ThemeColors[kTableBackground],
           ThemeColors[kHeaderBackground], ThemeColors[kEvenRowBackground],
           ThemeColors[kSelectedRowBackground]},
          rotated,
          orders.isVisibleTo(&view) ? place_of_orders : QRect()};
}

void TDrawView::Print() {
  const ModalScope modal;
  std::unique_ptr<PrintJob> job = PrintJob::Ask(this);
  // The view can be closed while the user is asked or an image is awaited, so closed() is checked
  // after both waits, before the surface is touched.
  if (!job || closed()) return;
  const PicturePlace place = PlacePicture(job->PageSize(), size());
  QImage chart = AwaitImage(surface_->size(), Color::kWhite, place.density);
  QImage sheet = AwaitImage(size(), Color::kWhite, place.density);
  if (closed()) return;
  // The labels that follow the pointer would come out as black boxes.
  OnChartLeave();
  printing_ = true;
  // The white image goes into the surface while the sheet is drawn; the second swap, through the
  // same variable, puts the screen's image back. printing_ must hold just as long, or the screen
  // would be rendered in the colours for paper.
  surface_->SwapImage(chart);
  const PaperPicture picture = PictureOfChart(*this, std::move(sheet), place.rotated);
  printing_ = false;
  surface_->SwapImage(chart);
  PrintJob::Start(std::move(job), [place, picture](PrintJob& job) {
    PrintPicture(job, picture.InBlackAndWhite(), place.rect);
  });
}

void TDrawView::ShowToolTipAt(QPoint at, const QString& text) {
  QWidget* frame = window();
  QPointer<EToolTip>& tip = SharedChartTip();
  if (!tip) tip = new EToolTip(frame);
  const QSize size = EToolTip::MeasureText(text);
  const QPoint pointer = surface_->mapTo(frame, at);
  QPoint corner = pointer + QPoint(0, kTipDrop);
  // A tip that would run out at the bottom goes above the pointer: in a frame 600 high, with the
  // pointer at 590 and a tip 20 high, 590 + 21 + 20 is too much, so the top becomes 590 - 20 - 22
  // = 548. The bound of 0 keeps the start of a large tip in view.
  if (corner.y() + size.height() > frame->height()) {
    corner.setY(std::max(pointer.y() - size.height() - kTipRise, 0));
  }
  if (corner.x() + size.width() > frame->width()) {
    corner.setX(std::max(pointer.x() - size.width(), 0));
  }
  tip->ShowAt(corner, text, frame);
}

void TDrawView::HideToolTip() {
  if (SharedChartTip()) SharedChartTip()->Hide();
}

void TDrawView::ForgetPointer() {
  HideToolTip();
  HideDataWindow();
  drawn_lines().LineMouseLeave();
  OnChartLeave();
}

bool TDrawView::WheelTurnsPage() const {
  // With flags at 0x02 a K-line chart tests against 0x06 and keeps the wheel, while an intraday
  // chart tests against 0x04 and lets it page.
  const uint32_t blocking = kKeepsWheelFlag | (type() == ViewType::kKLine ? kBarListFlag : 0);
  return !panel_->frozen() && !(attr_.flags & blocking);
}

void TDrawView::ReturnToQuoteList() {
  const bool to_board = !HasProperty(kOpenedFromReportProperty) &&
                        CalcCenter::Get<OptionsCalculator>().IsOption(attr_.stock);
  PostToPage(to_board ? Msg::kShowOptionBoard : Msg::kShowQuoteTable);
}

void TDrawView::ShowContextMenu(QPoint global) {
  ChartMenu menu(*this);
  ExtendMenu(menu);
  // A chart that takes no lines still shows this entry, but disabled.
  LineTools& tools = LineTools::Current();
  menu.InsertBefore("Nanaly", CaptionWithHotKey("画线工具", Command::kDrawingTools),
                    [&tools] { Q_EMIT tools.BoxToggleRequested(); })
      .SetName("NLine")
      .SetChecked(tools.box_shown)
      .SetEnabled(TakesLines());
  menu.Popup(global);
}

void TDrawView::keyPressEvent(QKeyEvent* event) {
  // The order of the tests below decides who gets a key: the order panel, a held line and a
  // selected order come before the tick list and the chart, and paging comes last. A return leaves
  // the event accepted, so the parent does not see the key; just the final branch hands it on.
  if (!surface_->live()) return;
  const VirtualKey key = ToVirtualKey(*event);
  if (key == VirtualKey::kReturn && panel_->order_panel_box().TakesEnter()) return;
  if (key == VirtualKey::kDelete && drawn_lines().DeleteHeldLine()) return;
  // Ahead of the cross-hair and the overlays, as an order in the hand comes first.
  if (key == VirtualKey::kEscape && trade_lines_->ClearOrderLineSelection()) return;
  if (TakeKey(key, event->modifiers())) return TakeKeyboardBack();
  if (IsPagingKey(key)) {
    TakeKeyboardBack();
    StepStock(key == VirtualKey::kPageDown ? +1 : -1);
    SyncOrderPanel();
  } else if (key == VirtualKey::kEscape) {
    PostToPage(Msg::kGoBack);
  } else {
    event->ignore();
  }
}

// From a button of the order panel, where the next Enter would order.
void TDrawView::TakeKeyboardBack() {
  const QWidget* focus = QApplication::focusWidget();
  // Without a focus widget isAncestorOf gives false, so the pointer is not followed. A text field
  // keeps the focus, so that typing in it can go on.
  if (isAncestorOf(focus) && !IsTextField(*focus)) setFocus();
}

bool TDrawView::TakeKey(VirtualKey key, Qt::KeyboardModifiers modifiers) {
  // The panel is asked first, and a key that moves its tick selection does not reach the chart.
  return panel_->MoveTickSelection(key) || OnChartKey(key, modifiers);
}

void TDrawView::keyReleaseEvent(QKeyEvent* event) {
  // A held key sends releases of its own with each repeat. They are passed over, so that paging
  // ends when the key is really let go.
  if (IsPagingKey(ToVirtualKey(*event)) && !event->isAutoRepeat()) FinishPaging();
}

void TDrawView::focusOutEvent(QFocusEvent*) {
  trade_lines_->OnFocusLost();
  // The key's release will go elsewhere.
  if (paging_) PostTask(handle(), [this] { FinishPaging(); });
}

void TDrawView::contextMenuEvent(QContextMenuEvent* event) {
  Activate();
  HideToolTip();
  const QPoint at = surface_->mapFromGlobal(event->globalPos());
  // The point is the surface's own for the lines, while ShowContextMenu gets the global one.
  // Whichever takes the click first ends the search, and the view's menu is the last resort.
  if (!surface_->live() || trade_lines_->ToggleWheel(at)) return;
  if (drawn_lines().ShowLineMenu(at) || trade_lines_->ShowLineMenu(at)) return;
  ShowContextMenu(event->globalPos());
}

void TDrawView::dragEnterEvent(QDragEnterEvent* event) {
  // Qt delivers no drop to a widget that has not accepted the drag, so dropEvent depends on this.
  if (DraggedStock(*event->mimeData())) event->acceptProposedAction();
}

void TDrawView::dropEvent(QDropEvent* event) {
  const std::optional<STKPTR> stock = DraggedStock(*event->mimeData());
  if (!stock) return;
  event->acceptProposedAction();
  Activate();
  // A dropped instrument goes through Notify, the same way as any other kShowStock, so an override
  // in a derived chart sees it too.
  Notify({.code = NoticeCode::kShowStock,
          .stock = *stock,
          .block = Blocks().FindBlockOfStock(*stock)});
  SyncOrderPanel();
}

}  // namespace vexa
