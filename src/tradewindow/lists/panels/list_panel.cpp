#include "tradewindow/lists/panels/list_panel.h"

#include <QBoxLayout>
#include <QPointer>

#include "orderentry/inputs/uncovered_press.h"
#include "orderentry/rules/press_plan.h"
#include "orderentry/rules/press_texts.h"
#include "platform/gui/free_place.h"
#include "platform/os/format.h"
#include "tradewindow/lists/rows/cell_texts.h"
#include "tradewindow/lists/table/list_export.h"
#include "ui/window/menu_item.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr QMargins kListBarMargins(2, 2, 2, 2);
constexpr int kListBarSpacing = 3;
constexpr int kListButtonHeight = 22;
constexpr int kListButtonPadding = 18;
constexpr int kTightListButtonPadding = 4;
constexpr int kShortListButtonWidth = 52;

// In a narrow window it gives up its padding, but none of its caption.
class ListBarButton : public TXPButton {
 public:
  ListBarButton() {
    setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    connect(this, &TXPButton::OnDrawCaption, this, [this](Canvas& canvas, const Rect& rect) {
      canvas.Text(rect, text(), CaptionColorOf(*this), kTextCenter | kTextNoClip);
    });
  }

  QSize sizeHint() const override {
    return SizeWith(kListButtonPadding).expandedTo({kShortListButtonWidth, 0});
  }
  QSize minimumSizeHint() const override { return SizeWith(kTightListButtonPadding); }

 protected:
  // The next Enter is not meant for a button that was only clicked. The list takes the keyboard.
  void mouseReleaseEvent(QMouseEvent* event) override {
    const QPointer<ListBarButton> alive(this);
    TXPButton::mouseReleaseEvent(event);
    if (alive && window()->focusWidget() == this) parentWidget()->setFocus();
  }

 private:
  QSize SizeWith(int padding) const {
    return {Font(font()).Width(text()) + padding, kListButtonHeight};
  }
};

}  // namespace

ListPanel::ListPanel(const char* name, ListContext& context, TradeListId id, TradeListView* list)
    : SessionWatcher(context.desk.session()), context_(context), list_(list) {
  setObjectName(name);
  setFocusProxy(list);
  const auto apply_layout = [this, id] { list_->SetColumns(context_.columns.ShownColumns(id)); };
  connect(&context.columns, &TradeListMgr::Applied, this, apply_layout);
  apply_layout();
}

void ListPanel::FocusList() {
  if (list_->isVisible()) list_->setFocus();
}

TXPButton* ListPanel::MakeBarButton(const char* name, QStringView caption,
                                    std::function<void()> action) {
  auto* button = Make<ListBarButton>(name);
  button->setText(caption.toString());
  HoldBackUncovered(*button);
  KeepClearOfQuestions(*button);
  if (!action) return button;
  connect(button, &TXPButton::clicked, this, [this, action = std::move(action)] {
    if (account()) action();
  });
  return button;
}

QLayout* ListPanel::BarAndList(LayoutItems controls, const char* export_name, QWidget* status) {
  QBoxLayout* left = Row(controls);
  QBoxLayout* bar = Row(
      {left, Stretch(), MakeBarButton(export_name, u"导出", [this] { ExportListToCsv(*list_); })});
  left->setSpacing(kListBarSpacing);
  bar->setSpacing(kListBarSpacing);
  bar->setContentsMargins(kListBarMargins);
  QBoxLayout* whole = Column({bar, Grow(list_)});
  if (status) whole->insertWidget(1, status);
  whole->setSpacing(0);
  return whole;
}

void ListPanel::RunMenu(std::initializer_list<MenuEntry> entries, QPoint global) {
  if (!account()) return;
  const Handle id = session().id();
  TMenuItem menu;
  for (const auto& [caption, action] : entries) menu.Add(caption, action);
  const QPointer<ListPanel> alive(this);
  TMenuItem* chosen = TrackPopupMenu(menu, global, this);
  if (alive && session().Resume(id)) InvokePopupCommand(chosen);
}

void ListPanel::ChooseContract(GbkView code, std::optional<PositionKey> position, bool is_marked) {
  if (account()) Q_EMIT requests().ChooseContract(code, position, is_marked);
}

std::set<ContractCode> ListPanel::StartByHand(QuickTasks tasks) {
  TradeAccount& trader = *account();
  QStringList notes;
  std::erase_if(tasks.contracts, [&](const ContractCode& code) {
    const auto order = OnlyCloses(tasks.action) ? std::nullopt : trader.tasks().QuickOrderIn(code);
    if (!order) return false;
    notes += WhyHeldBack(tasks, code, *order);
    trader.orders().ProlongPauseAfter(*order);
    return true;
  });
  std::erase_if(tasks.scripts, [&tasks](const OrderScript& script) {
    return !tasks.contracts.contains(script.instrument_id);
  });
  const bool is_turning = std::ranges::any_of(tasks.contracts, [&](const ContractCode& code) {
    return trader.orders().Turns(trader.tasks().QuickOrderIn(code).value_or(0));
  });
  if (!notes.isEmpty()) {
    notes += trader.tasks().task_count() > 0 ? "也可按快捷平仓。" : "";
  } else if (tasks.contracts.empty()) {
    notes += kNoPositionsText;
  } else if (tasks.action == QuickAction::kLock) {
    if (tasks.scripts.empty()) notes += "持仓已锁，没有更多手数可锁";
  } else if (tasks.frozen_lots > 0) {
    notes += !tasks.scripts.empty() ? Format(kLotsAreKeptText, tasks.frozen_lots)
             : is_turning           ? "反手的平仓委托继续有效，不再反向开仓。"
                                    : AllFrozenText(tasks.awaits_answer);
  }
  trader.tasks().StartByHand(tasks.scripts);
  for (const ContractCode& code : tasks.contracts) {
    if (OnlyCloses(tasks.action)) trader.orders().EndOpenings(code);
  }
  if (const int lots = tasks.action == QuickAction::kLock ? LotsToCloseUnder(tasks.scripts) : 0) {
    notes += Format("其中 %d 手另有平仓委托或止损止盈，成交后锁仓会多出这些手数。", lots);
  }
  notes += MayOpenText(trader, [&tasks](const ContractCode& code) {
    return tasks.action == QuickAction::kCloseAll || tasks.contracts.contains(code);
  });
  const QString note = notes.join("\r\n").trimmed();
  if (!note.isEmpty()) TellHeldBack(*this, note);
  return tasks.scripts.empty() ? std::set<ContractCode>() : tasks.contracts;
}

QString ListPanel::WhyHeldBack(const QuickTasks& tasks, const ContractCode& code,
                               int order_number) const {
  const TradeAccount& trader = *account();
  const CVexaOrderField* order = trader.book().FindOrder(order_number);
  if (!order) {
    return Format("未执行：%s 的上次操作%s。", code,
                  session().link_up() ? "还在等待应答，或稍后继续下单" : "等待重新连接");
  }
  if (!IsOrderWorking(*order)) {
    const auto next = std::ranges::find(tasks.scripts, code, &OrderScript::instrument_id);
    if (next == tasks.scripts.end()) return Format("未执行：%s 刚成交。", code);
    return Format("未执行：刚成交，请稍后再%s %s。", QuickActionName(tasks.action),
                  PositionName({code, SideClosedBy(next->direction), next->hedge}));
  }
  return Format("未执行：上次快捷操作的委托（%s，%s）还未成交，可撤单。", OrderTermsText(*order),
                OrderPriceCell(*order, trader.contracts().FindTradableContract(code)));
}

int ListPanel::LotsToCloseUnder(std::span<const OrderScript> locks) const {
  LotCounts locked;
  for (const OrderScript& lock : locks) {
    AddLots(locked, {lock.instrument_id, SideClosedBy(lock.direction), lock.hedge}, lock.volume);
  }
  LotCounts closing = account()->tasks().WaitingLotsOfStops();
  int lots = 0;
  for (const auto& [key, volume] : locked) {
    const InvestorPosition_Lite* position = account()->book().FindPosition(key);
    if (!position) continue;
    AddLots(closing, key, position->volume - position->ClosableVolume());
    AddLots(closing, key, position->stops.ArmedVolume());
    const int not_held = AddLots(closing[key], volume) - position->volume;
    lots = AddLots(lots, std::clamp(not_held, 0, volume));
  }
  return lots;
}

void ListPanel::FocusTradeWindow() {
  if (account()) desk().FocusTradeWindow();
}

const char* AllFrozenText(bool awaits_answer) {
  return awaits_answer ? kCloseUnansweredText : "现有的平仓委托还未成交，持仓被冻结，不可平仓。";
}

QString QuickActionName(QuickAction action) {
  if (action == QuickAction::kReverse) return "反手";
  return action == QuickAction::kLock ? "锁仓" : "平仓";
}

QString PositionName(const PositionKey& position) {
  const bool is_long = position.direction == PositionDirection::kLong;
  const bool is_usual = position.hedge == HedgeFlag::kSpeculation;
  return Format("%s %s%s", position.instrument_id,
                is_usual ? QString() : HedgeFlagName(position.hedge), is_long ? "多仓" : "空仓");
}

}  // namespace vexa
