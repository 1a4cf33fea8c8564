#include "tradewindow/lists/panels/order_list_panel.h"

#include <QBoxLayout>
#include <QContextMenuEvent>

#include "platform/os/format.h"
#include "ui/window/menu_item.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr int kFilterButtonWidth = 28;
// The setting has a digit for each page, which is 1 for the working orders only.
constexpr int kOrderTagBase = 10;

void DrawUprightCaption(Canvas& canvas, const Rect& rect, const QString& caption, Color color) {
  const int step = canvas.TextHeight() + 1;
  int top = rect.Center().y() - static_cast<int>(caption.size()) * step / 2;
  for (const QChar character : caption) {
    canvas.Text({rect.left, top, rect.right, top + step}, QString(character), color,
                kTextCenter | kTextNoClip);
    top += step;
  }
}

bool IsEditableByClick(const CVexaOrderField& order) {
  return IsOrderWorking(order) && order.status != OrderStatus::kNotTouched &&
         !order.order_sys_id.empty();
}

}  // namespace

OrderListPanel::OrderListPanel(ListContext& context)
    : ListPanel("OwnerDrawPanel2", context, TradeListId::kOrders,
                new TradeListView("XPListView1", new OrderRows(context.desk.session()))) {
  QBoxLayout* filters = Column({Grow(all_), Grow(working_)});
  QBoxLayout* whole = Row({filters, Grow(BarAndList({cancel_, cancel_all_}, "XPButton53"))});
  filters->setSpacing(0);
  whole->setSpacing(2);
  SetContent(this, whole, 0);
  all_->setChecked(true);

  // They are for the orders as they stand.
  for (const TXPButton* cancel : {cancel_, cancel_all_}) {
    for (OrderCellEditor* editor : {price_editor_, volume_editor_}) {
      connect(cancel, &TXPButton::pressed, editor, &OrderCellEditor::Close);
    }
  }
  connect(&desk(), &TradeDesk::PageChanged, this, &OrderListPanel::ShowFilterOfPage);
  connect(&list(), &TradeListView::RowChosen, this, [this](int row) {
    const auto* order = OrderAt(row);
    if (order) ChooseContract(order->instrument_id, PositionKey::AffectedBy(*order));
  });
  connect(&list(), &TradeListView::CellClicked, this, &OrderListPanel::OnCellClick);
  connect(&list(), &TradeListView::RowDoubleClicked, this, &OrderListPanel::OnDoubleClick);
  connect(&list(), &TradeListView::MenuWanted, this, &OrderListPanel::ShowMenu);
}

const CVexaOrderField* OrderListPanel::OrderAt(int row) const {
  return account() ? account()->book().FindOrder(rows().KeyAt(row)) : nullptr;
}

TXPPushRadioButton* OrderListPanel::MakeFilterButton(const char* name, const QString& caption,
                                                     bool working_only) {
  auto* button = Make<TXPPushRadioButton>(name);
  button->setText(caption);
  button->setFixedWidth(kFilterButtonWidth);
  button->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Ignored);
  connect(button, &TXPPushRadioButton::OnDrawCaption, this, [=](Canvas& canvas, const Rect& rect) {
    DrawUprightCaption(canvas, rect, caption, button->isChecked() ? Color::kBlue : Color::kBlack);
  });
  connect(button, &TXPRadioButton::OnClick, this,
          [=, this] { rows().SetWorkingOnly(working_only); });
  connect(button, &TXPRadioButton::clicked, this, [=, this] { StoreFilterOfPage(working_only); });
  return button;
}

// The pages between, such as that of the order tasks, leave the filter and the selection alone.
void OrderListPanel::ShowFilterOfPage() {
  const int tag = session().settings().order_tag;
  if (desk().page() == TradePage::kOrders) {
    (tag % kOrderTagBase == 1 ? working_ : all_)->setChecked(true);
  } else if (desk().page() == TradePage::kTrade) {
    (tag / kOrderTagBase == 1 ? working_ : all_)->setChecked(true);
  }
}

void OrderListPanel::StoreFilterOfPage(bool working_only) {
  const int tag = session().settings().order_tag;
  const bool on_trade_page = desk().page() == TradePage::kTrade;
  const bool trade_page = on_trade_page ? working_only : tag / kOrderTagBase == 1;
  const bool order_page = on_trade_page ? tag % kOrderTagBase == 1 : working_only;
  ChangeTradeSetting(session(), &TradeSettings::order_tag, trade_page * kOrderTagBase + order_page);
}

void OrderListPanel::contextMenuEvent(QContextMenuEvent* event) {
  TMenuItem menu;
  for (const auto& [caption, button] :
       {std::pair("当日委托(&O)", all_), {"可撤单(&C)", working_}}) {
    TMenuItem& item = menu.Add(caption, [button] {
      if (button->isVisible()) button->click();
    });
    item.SetRadioItem().SetChecked(button->isChecked());
  }
  InvokePopupCommand(TrackPopupMenu(menu, event->globalPos(), this));
}

void OrderListPanel::ShowMenu(QPoint global) {
  const std::vector<int> numbers = Selection();
  unseen_.Show(numbers);
  const auto edit = [&](OrderCellEditor* editor) {
    if (!numbers.empty()) editor->Open(numbers.front());
  };
  RunMenu({{"刷新(&R)", [&] { account()->refresh().StartByHand(); }},
           {"-"},
           {"撤单(&Q)", [&] { CancelOnceSeen(numbers); }},
           {"全部撤单(&A)", [&] { OnOrderCancelAllClick(); }},
           {"修改价格(&P)", [&] { edit(price_editor_); }},
           {"修改数量(&V)", [&] { edit(volume_editor_); }},
           {"-"},
           {"快捷平仓(&C)", [&] { RunQuickAction(numbers, QuickAction::kClose); }},
           {"快捷反手(&O)", [&] { RunQuickAction(numbers, QuickAction::kReverse); }},
           {"快捷锁仓(&L)", [&] { RunQuickAction(numbers, QuickAction::kLock); }}},
          global);
}

void OrderListPanel::OnCellClick(int row, int id) {
  const CVexaOrderField* order = OrderAt(row);
  if (!order || !IsEditableByClick(*order)) return;
  if (id == OrderRows::kPrice) price_editor_->Open(order->order_number);
  if (id == OrderRows::kVolume) volume_editor_->Open(order->order_number);
}

void OrderListPanel::OnDoubleClick(int row) {
  const CVexaOrderField* order = OrderAt(row);
  if (!order) return;
  switch (DoubleClickOn(*order, session().settings())) {
    case OrderDoubleClick::kLacksNumber:
      return TellHeldBack(list(), "由于委托号为空，撤单失败。");
    case OrderDoubleClick::kPreparesClose:
      return Q_EMIT requests().PrepareClosingOrder(ClosingOrder::Of(*order, account()->book()));
    case OrderDoubleClick::kCancels:
      return CancelAfterDoubleClick(order->order_number);
    case OrderDoubleClick::kCannotCancel:
      return TellHeldBack(list(), "撤单失败，委托处于不可撤状态。");
  }
}

void OrderListPanel::CancelAfterDoubleClick(int number) {
  const Handle id = session().id();
  const bool wanted = session().settings().direct_cancel_order || Confirm("撤销选中的委托吗？  ");
  if (wanted && session().Resume(id)) CancelOrders({number});
  FocusTradeWindow();
}

void OrderListPanel::CancelOnceSeen(const std::vector<int>& numbers) {
  const QString doubt = unseen_.Doubt();
  if (doubt.isEmpty()) return CancelOrders(numbers);
  TellHeldBack(*cancel_, doubt);
}

void OrderListPanel::CancelOrders(const std::vector<int>& numbers) {
  if (numbers.empty()) return TellHeldBack(*this, "请先选择需要撤单的委托。");
  const CancelReport report = account()->orders().CancelOrders(numbers);
  if (ReportFailure(report) || report.skipped == 0) return;
  TellHeldBack(
      *this, Format("%s撤单失败，委托号为空或处于不可撤状态。", report.sent > 0 ? "部分委托" : ""));
}

void OrderListPanel::OnOrderCancelAllClick() {
  if (!account()) return;
  const CancelReport report = account()->orders().CancelAllOrders();
  if (!ReportFailure(report) && !report.found_any()) TellHeldBack(*this, "没有可撤的委托");
}

bool OrderListPanel::ReportFailure(const CancelReport& report) {
  if (report.failure == TradeResult::kOk) return false;
  if (desk().page() == TradePage::kTrade) {
    ShowError(Format("撤单出错 (%i) ", CodeOf(report.failure)), "提示");
    FocusTradeWindow();
  }
  return true;
}

void OrderListPanel::RunQuickAction(const std::vector<int>& numbers, QuickAction action) {
  const QuickTasks tasks = TasksForOrders(account()->book(), numbers, action, session().settings());
  StartByHand(tasks);
  if (!tasks.scripts.empty() || tasks.frozen_lots > 0) return;
  if (tasks.met_closed_lots) return TellHeldBack(*this, "所选委托的持仓已经平仓。");
  TellHeldBack(*this, Format("请先选中需要%s的“已成交开仓委托”。按住 Ctrl 键可进行多选。",
                             QuickActionName(action)));
}

}  // namespace vexa
