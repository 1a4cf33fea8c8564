#include "tradewindow/lists/panels/position_list_panel.h"

#include "ui/window/press_note.h"

namespace vexa {

PositionListPanel::PositionListPanel(ListContext& context)
    : ListPanel("Panel16", context, TradeListId::kPositions,
                new TradeListView("XPListView3", new PositionRows(context.desk.session()),
                                  {.tints_first_cell = true})) {
  SetContent(this,
             BarAndList({MakeBarButton("XPButton60", u"全部平仓", [this] { CloseAll(); }),
                         MakeQuickButton("XPButton22", QuickAction::kClose),
                         MakeQuickButton("XPButton23", QuickAction::kReverse),
                         MakeQuickButton("XPButton24", QuickAction::kLock),
                         MakeBarButton("XPButton31", u"止损止盈",
                                       [this] { EditStopsOf(choice_.selected()); })},
                        "XPButton28"),
             0);
  connect(&list(), &TradeListView::RowChosen, this, &PositionListPanel::OnRowChosen);
  connect(&list(), &TradeListView::SelectionChanged, this,
          [this] { choice_.Select(rows().KeysAt(list().SelectedRows())); });
  // A fill scrolls nothing: the hand may be on its way to a row.
  connect(&rows(), &ListModel::RowsRearranged, this, [this] {
    if (choice_.OnPositionsChanged(rows().keys(), ClosesRow())) SelectChosen();
  });
  connect(&list(), &TradeListView::CellPressed, this, [this](int row, int id) {
    if (id == PositionRows::kStopLoss || id == PositionRows::kTakeProfit) {
      EditPositionStops(rows().KeyAt(row));
    }
  });
  connect(&list(), &TradeListView::RowDoubleClicked, this, &PositionListPanel::OnDoubleClick);
  connect(&list(), &TradeListView::MenuWanted, this, &PositionListPanel::ShowMenu);
}

TXPButton* PositionListPanel::MakeQuickButton(const char* name, QuickAction action) {
  TXPButton* button = MakeBarButton(name, QString("快捷" + QuickActionName(action)), {});
  // A click leaves the keyboard where it was: the Enter behind a code that is typed next must not
  // press it again.
  button->setFocusPolicy(Qt::TabFocus);
  new OrderPress(
      *button, session(), [this] { return Offered(); },
      [this, action](const LotCounts& met) {
        if (account()) RunQuickAction(action, met, met);
      });
  return button;
}

void PositionListPanel::OnRowChosen(int row) {
  const PositionKey position = rows().KeyAt(row);
  choice_.OnRowChosen(position);
  ChooseContract(position.instrument_id, position, true);
}

bool PositionListPanel::ClosesRow() const {
  const TradeAccount* account = session().account();
  return account && account->orders().IsJustSent(account->book().LatestCloseOf(choice_.row()));
}

void PositionListPanel::RevealPositionRows(GbkView code) {
  if (choice_.OnContractShown(code)) ShowTraded();
}

// Not scrolled under the pointer: a click would hit another row than the one it was aimed at.
void PositionListPanel::ShowTraded() {
  SelectChosen();
  if (list().underMouse()) return;
  for (const int row : rows().RowsOf(choice_.Traded())) list().RevealRow(row);
}

void PositionListPanel::ShowMenu(QPoint global) {
  const auto run = [this, met = Offered()](QuickAction action) { RunQuickAction(action, met, {}); };
  RunMenu({{"刷新(&R)", [&] { account()->refresh().StartByHand(); }},
           {"-"},
           {"快捷平仓(&C)", [&] { run(QuickAction::kClose); }},
           {"快捷反手(&O)", [&] { run(QuickAction::kReverse); }},
           {"快捷锁仓(&L)", [&] { run(QuickAction::kLock); }},
           {"-"},
           {"止损止盈(&S)", [this, selected = choice_.selected()] { EditStopsOf(selected); }}},
          global);
}

void PositionListPanel::OnDoubleClick(int row) {
  const PositionKey key = rows().KeyAt(row);
  const auto* position = account() ? account()->book().FindPosition(key) : nullptr;
  if (!position) return;
  const QuickTasks close =
      TasksForPositions(account()->book(), {&key, 1}, QuickAction::kClose, session().settings());
  if (session().settings().fast_close_position) return void(StartByHand(close));
  if (position->ClosableVolume() == 0) {
    ClosingOrder order = ClosingOrder::Of(*position);
    order.volume = position->volume;
    TellHeldBack(list(), AllFrozenText(position->closing_volume > 0));
    Q_EMIT requests().PointAtFrozenLots(order);
  } else if (!close.scripts.empty()) {
    Q_EMIT requests().PrepareClosingOrder(ClosingOrder::Of(*position));
  }
}

LotCounts PositionListPanel::Offered() const {
  const TradeAccount* account = session().account();
  return account ? choice_.Offered(account->book()) : LotCounts();
}

void PositionListPanel::RunQuickAction(QuickAction action, const LotCounts& met,
                                       const LotCounts& most) {
  if (rows().rowCount() == 0) {
    return OnlyCloses(action) ? CloseAll() : TellHeldBack(*this, kNoPositionsText);
  }
  std::vector<PositionKey> chosen;
  for (const auto& [position, lots] : met) {
    if (lots > 0 && account()->book().FindPosition(position)) chosen.push_back(position);
  }
  // StartByHand holds these back, and with them what he has not marked himself.
  const auto waits = [&](const PositionKey& one) {
    return !OnlyCloses(action) && account()->tasks().QuickOrderIn(one.instrument_id);
  };
  const bool any_waits = std::ranges::any_of(chosen, waits);
  if (any_waits && choice_.AreNew(chosen)) std::erase_if(chosen, std::not_fn(waits));
  const bool may_act = !any_waits || !std::ranges::all_of(chosen, waits);
  if (!may_act) choice_.OnHeldBack();
  const QString doubt = may_act ? CheckChoice(chosen, action) : QString();
  if (!doubt.isEmpty()) {
    if (OnlyCloses(action)) account()->orders().EndOpenings(choice_.Meant());
    return TellHeldBack(*this, doubt);
  }
  const std::set<ContractCode> started =
      StartByHand(TasksForPositions(account()->book(), chosen, action, session().settings(), most));
  if (started.empty()) return;
  if (chosen.size() == 1) list().SelectOnly(rows().RowsOf(chosen));
  choice_.OnActed(chosen, action);
  for (const ContractCode& code : started) Q_EMIT requests().ActedIn(code);
}

// The order entry and its chart show the contract that is traded, wherever the list is.
QString PositionListPanel::CheckChoice(const std::vector<PositionKey>& chosen, QuickAction action) {
  const QString doubt = choice_.OnPressed(chosen, action);
  if (!choice_.TradedOf(chosen).empty() && !choice_.IsTakenOver()) return doubt;
  unseen_.Show(chosen);
  return doubt.isEmpty() ? unseen_.Doubt() : doubt;
}

void PositionListPanel::CloseAll() {
  const Handle id = session().id();
  const bool asks = !account()->book().positions().empty();
  if (asks && !Confirm("对所有持仓执行平仓操作，是否确认？  ", "提示")) return;
  if (!session().Resume(id)) return;
  const TradeBook& book = account()->book();
  const std::vector<PositionKey> all(book.positions().begin(), book.positions().end());
  const std::set<ContractCode> started =
      StartByHand(TasksForPositions(book, all, QuickAction::kCloseAll, session().settings()));
  // Also without positions: a reverse may have closed them and not have opened any yet.
  account()->orders().EndAllOpenings();
  for (const ContractCode& code : started) Q_EMIT requests().ActedIn(code);
}

void PositionListPanel::EditStopsOf(const std::vector<PositionKey>& positions) {
  if (!positions.empty()) return EditPositionStops(positions.front());
  const bool has_some = rows().rowCount() > 0;
  TellHeldBack(*this, has_some ? "请先选中需要修改止损止盈价的合约。" : kNoPositionsText);
}

void PositionListPanel::EditPositionStops(PositionKey key) {
  if (!account() || !account()->book().FindPosition(key)) return;
  if (!account()->contracts().FindTradableContract(key.instrument_id)) {
    return ShowInformation("该合约不存在或不可交易。  ");
  }
  Q_EMIT requests().EditPositionStops(key);
  FocusTradeWindow();
}

}  // namespace vexa
