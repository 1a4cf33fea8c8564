#include "tradewindow/lists/panels/order_cell_editor.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QTimer>

#include "core/price_text.h"
#include "orderentry/rules/order_numbers.h"
#include "orderentry/rules/order_road.h"
#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"
#include "tradewindow/entry/entry_keys.h"
#include "ui/dialogs/msg_box_ex.h"
#include "ui/layout/layout.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kCellEditorFontHeight = -16;
constexpr int kNarrowestCellEditor = 56;
constexpr int kCellArrowsWidth = 16;
constexpr int kCellVolumeDigits = 8;

StepInput* MakeCellInput(bool for_price) {
  if (for_price) {
    return new StepInput(new TXPPriceEdit, "XPEditPrice", "XPUpDownPrice",
                         StepInput::SteppedBy::kNothing);
  }
  auto* edit = new TXPEditEx;
  edit->SetNumberOnly(true);
  edit->SetMaxLength(kCellVolumeDigits);
  return new StepInput(edit, "XPEditVol", "XPUpDownVol", StepInput::SteppedBy::kNothing);
}

// As ModifyOrder takes them.
void ChangeOrder(TradeSession& session, const CVexaOrderField& order, std::optional<double> price,
                 int total, const QString& change) {
  const int number = order.order_number;
  const OrderError refusal = session.account()->orders().CheckChange(number, price, total);
  if (refusal != OrderError::kNone) return ShowOrderError(refusal);

  const Handle id = session.id();
  const QString question = Format("将委托单（%s）的%s，将撤销原委托重新挂单。\r\n\r\n请确认？",
                                  OrderTermsText(order), change);
  if (!session.settings().express_order &&
      VXMsgBoxEx_MessageBox("普通改单确认", "改单提示", question) != kBoxOk) {
    return;
  }
  if (TradeAccount* account = session.Resume(id)) {
    ShowOrderError(account->orders().ModifyOrder(number, price, total));
  }
}

}  // namespace

OrderCellEditor::OrderCellEditor(TradeSession& session, TradeListView& list,
                                 OrderRows::ColumnId column)
    : QWidget(list.viewport()),
      SessionWatcher(session),
      session_(session),
      list_(list),
      column_(column),
      input_(MakeCellInput(edits_price())),
      edit_(&input_->edit()) {
  edit_->setFont(Font(u"宋体", kCellEditorFontHeight, kFontBold).ToQFont());
  edit_->LeaveLetters();
  edit_->installEventFilter(this);
  SetContent(this, Row({Sized(input_, 0, TradeListView::kRowHeight)}), 0);
  setAttribute(Qt::WA_NoMousePropagation);
  hide();

  connect(input_, &StepInput::Stepped, this, &OrderCellEditor::Step);
  connect(&list, &TradeListView::ScrolledByUser, this, &OrderCellEditor::Close);
  // Rows and scroll may take several steps to settle.
  connect(&list, &TradeListView::CellsMoved, this, [this] {
    if (order_number_) QTimer::singleShot(0, this, &OrderCellEditor::FollowRow);
  });
}

void OrderCellEditor::Open(int order_number) {
  // The click that has left it is on another order.
  if (!edit_->hasFocus()) Accept();
  const int row = static_cast<OrderRows&>(list_.rows()).RowOf(order_number);
  if (row < 0 || list_.CellRect(row, column_).IsEmpty() || !list_.isVisible()) return;
  list_.RevealRow(row);
  list_.RevealColumn(column_);
  order_number_ = order_number;
  first_traded_ = Order()->traded_volume;
  was_cancelled_ = session_.account()->orders().IsCancelledByHand(order_number);
  first_text_ =
      edits_price() ? FieldText(Order()->limit_price) : QString::number(PendingVolume(*Order()));
  edit_->setText(first_text_);
  show();
  edit_->setFocus();
  FollowRow();
}

const CVexaOrderField* OrderCellEditor::Order() const {
  const TradeAccount* account = session_.AccountForOrders();
  return account && order_number_ ? account->book().FindOrder(*order_number_) : nullptr;
}

const CContractInfo* OrderCellEditor::Contract() const {
  if (!Order()) return nullptr;
  return session_.account()->contracts().FindTradableContract(Order()->instrument_id);
}

Rect OrderCellEditor::CellRect() const {
  const int row = static_cast<OrderRows&>(list_.rows()).RowOf(*order_number_);
  return row < 0 ? Rect() : list_.CellRect(row, column_);
}

QString OrderCellEditor::FieldText(double price) const {
  return Contract() ? FormatOrderPrice(price, Contract()->GetPriceDecimals())
                    : TrimTrailingZeros(PriceText(price));
}

bool OrderCellEditor::eventFilter(QObject* watched, QEvent* event) {
  if (watched != edit_) {
    if (event->type() != QEvent::MouseButtonRelease) return false;
    qApp->removeEventFilter(this);
    QTimer::singleShot(0, this, &OrderCellEditor::AcceptAfterClick);
    return false;
  }
  // Who scrolls the list wants no other price.
  if (event->type() == QEvent::Wheel) return QCoreApplication::sendEvent(parentWidget(), event);
  if (event->type() == QEvent::FocusOut) OnFocusLost(static_cast<QFocusEvent*>(event)->reason());
  return event->type() == QEvent::KeyPress && TakeKey(static_cast<QKeyEvent*>(event)->key());
}

void OrderCellEditor::hideEvent(QHideEvent* event) {
  if (!event->spontaneous()) Close();
}

void OrderCellEditor::keyPressEvent(QKeyEvent* event) {
  if (!BeginsCode(*event)) return;
  Close();
  event->ignore();
}

bool OrderCellEditor::TakeKey(int key) {
  if (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Tab ||
      key == Qt::Key_Backtab) {
    Accept();
  } else if (key == Qt::Key_Escape) {
    Close();
  } else {
    return false;
  }
  return true;
}

void OrderCellEditor::OnFocusLost(Qt::FocusReason reason) {
  if (reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason) return;
  if (reason == Qt::OtherFocusReason) return Close();  // By the program, for no user's action.
  // The click must first reach its control. If that is 撤单 or a scroll bar, the edit is over then.
  QTimer::singleShot(0, this, &OrderCellEditor::AcceptAfterClick);
}

// A question would take the release from what is pressed.
void OrderCellEditor::AcceptAfterClick() {
  if (edit_->hasFocus()) return;
  if (QGuiApplication::mouseButtons() == Qt::NoButton) return Accept();
  qApp->installEventFilter(this);
}

void OrderCellEditor::Step(SpinDirection way) {
  const Gbk text(edit_->text());
  if (!edits_price()) {
    edit_->setText(QString::number(StepVolume(text.view().ToInt(), way)));
  } else if (const CContractInfo* contract = Contract()) {
    const double tick = way == SpinDirection::kUp ? contract->price_tick : -contract->price_tick;
    edit_->setText(FieldText(text.view().ToDouble() + tick));
  }
}

void OrderCellEditor::FollowRow() {
  if (!order_number_) return;
  const Rect cell = CellRect();
  if (cell.IsEmpty() || !cell.Intersects(parentWidget()->rect())) return Close();
  const int width = std::max(cell.Width(), kNarrowestCellEditor) + kCellArrowsWidth;
  setGeometry(std::min(cell.left, parentWidget()->width() - width), cell.top, width, cell.Height());
}

void OrderCellEditor::Close() {
  if (!std::exchange(order_number_, std::nullopt)) return;
  if (window()->focusWidget() == edit_ && list_.isVisible()) list_.setFocus();
  hide();
}

void OrderCellEditor::Accept() {
  const CVexaOrderField* order = Order();
  Close();
  if (!order) return;
  // The click may have been on 全部撤单. An earlier cancel was refused, or it would be gone.
  const OrderService& orders = session_.account()->orders();
  if (!was_cancelled_ && orders.IsCancelledByHand(order->order_number)) return;
  // A fill meanwhile has made the first volume too large, but the user has not asked for it.
  if (edit_->text() == first_text_) return;
  if (edit_->HoldsBrokenNumber()) return ShowWarning(kBrokenNumberText, "提示");
  if (edits_price()) {
    const double price = ParseOrderPrice(edit_->text()).value_or(0);
    if (price <= 0 || SamePrice(price, order->limit_price)) return;
    ChangeOrder(session_, *order, price, 0,
                Format("挂单价由%s改为%s", PriceText(order->limit_price), PriceText(price)));
  } else if (const int volume = ParseOrderVolume(edit_->text()); volume > 0) {
    // What has filled since the edit opened comes off.
    const int total = AddLots(first_traded_, volume);
    const int left = std::max(total - order->traded_volume, 0);
    ChangeOrder(session_, *order, std::nullopt, total,
                Format("挂单量改为%d手，价格仍为%s", left, PriceText(order->limit_price)));
  }
}

}  // namespace vexa
