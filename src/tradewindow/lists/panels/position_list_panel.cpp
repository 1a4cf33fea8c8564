#include "tradewindow/lists/panels/position_list_panel.h"

#include "platform/os/format.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr char kNoPositions[] = "没有持仓";

}  // namespace

PositionListPanel::PositionListPanel(ListContext& context)
    : ListPanel("Panel16", context, TradeListId::kPositions,
                new TradeListView("XPListView3", new PositionRows(context.desk.session()),
                                  {.tints_first_cell = true})) {
  SetContent(
      this,
      BarAndList({MakeBarButton("XPButton60", u"全部平仓", [this] { CloseAll(); }),
                  MakeQuickButton("XPButton22", QuickAction::kClose),
                  MakeQuickButton("XPButton23", QuickAction::kReverse),
                  MakeQuickButton("XPButton24", QuickAction::kLock),
                  MakeBarButton("XPButton31", u"止损止盈", [this] { EditStopsOf(Selection()); })},
                 "XPButton28"),
      0);
  connect(&list(), &TradeListView::RowChosen, this, &PositionListPanel::OnRowChosen);
  connect(&list(), &TradeListView::SelectionChanged, this, &PositionListPanel::KeepChoice);
  connect(&rows(), &ListModel::RowsRearranged, this, &PositionListPanel::FollowTraded);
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
  new PressRule(
      *button, session(), [this, action] { return MeaningOf(action, Offered()); },
      [this, action](const PressTerms& terms) {
        return account() ? RunQuickAction(action, terms.limits) : std::nullopt;
      });
  return button;
}

// A 反手 opens what it closes, and a 锁仓 what is held.
PressMeaning PositionListPanel::MeaningOf(QuickAction action,
                                          const std::set<PositionKey>& positions) const {
  const auto opened = [action](const SeenLots::Lots& lots) {
    if (action == QuickAction::kReverse) return lots.closable;
    return action == QuickAction::kLock ? lots.held : 0;
  };
  const bool only_asks_which = positions.size() > 1 && SeenSelection().empty();
  PressMeaning meaning;
  for (const PositionKey& position : positions) {
    Opening& opening = meaning[position];
    const SeenLots::Lots now = seen_lots_.Now(position);
    opening.closable = now.held;
    opening.lots = only_asks_which ? 0 : opened(now);
    opening.shown = opened(seen_lots_.Least(position));
  }
  return meaning;
}

void PositionListPanel::ShowMenu(QPoint global) {
  const Choice selection = Selection();
  const std::set<PositionKey> offered = Offered();
  const auto run = [&](QuickAction action) {
    RunQuickAction(action, ShownIn(MeaningOf(action, offered)));
  };
  RunMenu({{"刷新(&R)", [&] { account()->refresh().StartByHand(); }},
           {"-"},
           {"快捷平仓(&C)", [&] { run(QuickAction::kClose); }},
           {"快捷反手(&O)", [&] { run(QuickAction::kReverse); }},
           {"快捷锁仓(&L)", [&] { run(QuickAction::kLock); }},
           {"-"},
           {"止损止盈(&S)", [&] { EditStopsOf(selection); }}},
          global);
}

void PositionListPanel::OnDoubleClick(int row) {
  const PositionKey key = rows().KeyAt(row);
  const auto* position = account() ? account()->book().FindPosition(key) : nullptr;
  if (!position) return;
  if (position->ClosableVolume() == 0) return TellHeldBack(list(), kAllFrozenText);
  const QuickTasks close =
      TasksForPositions(account()->book(), {&key, 1}, QuickAction::kClose, session().settings());
  if (close.scripts.empty()) return;
  if (session().settings().fast_close_position) {
    account()->tasks().StartByHand(close.scripts);
  } else {
    Q_EMIT requests().PrepareClosingOrder(ClosingOrder::Of(*position));
  }
}

std::optional<QuickSeries::Order> PositionListPanel::RunQuickAction(QuickAction action,
                                                                    const OpeningLimits& limits) {
  const std::vector<PositionKey> chosen = ChosenOf(limits);
  const QString doubt = rows().rowCount() > 0 ? CheckChoice(chosen, action) : kNoPositions;
  if (!doubt.isEmpty()) {
    TellHeldBack(*this, doubt);
    return std::nullopt;
  }
  if (chosen.size() == 1) list().SelectRow(rows().RowOf(chosen.front()));
  const QuickTasks tasks =
      TasksForPositions(account()->book(), chosen, action, session().settings(), limits);
  const int earlier_tasks = account()->tasks().started_count();
  if (!StartTasks(tasks, false)) return std::nullopt;
  using enum QuickSeries::Rest;
  return QuickSeries::Order{.session = &session(),
                            .position = chosen.front(),
                            .rest = action == QuickAction::kClose ? kSelectedPosition : kNothing,
                            .earlier_tasks = earlier_tasks};
}

void PositionListPanel::CloseAll() {
  const Handle id = session().id();
  if (rows().rowCount() == 0) return TellHeldBack(*this, kNoPositions);
  if (!Confirm("对所有持仓执行平仓操作，是否确认？  ", "提示")) return;
  if (!session().Resume(id)) return;
  const TradeBook& book = account()->book();
  const std::vector<PositionKey> all(book.positions().begin(), book.positions().end());
  StartTasks(TasksForPositions(book, all, QuickAction::kCloseAll, session().settings()), true);
}

bool PositionListPanel::StartTasks(const QuickTasks& tasks, bool resets_every_contract) {
  if (tasks.scripts.empty()) {
    if (tasks.met_frozen_lots) TellHeldBack(*this, kAllFrozenText);
    return false;
  }
  account()->tasks().StartByHand(tasks.scripts);
  if (!account() || !session().settings().reset_to_open) return true;
  const std::span<const OrderScript> scripts = tasks.scripts;
  for (const OrderScript& task : resets_every_contract ? scripts : scripts.last(1)) {
    Q_EMIT requests().ResetPanelsOnContract(task.instrument_id.view());
  }
  return true;
}

void PositionListPanel::EditStopsOf(const Choice& choice) {
  if (!choice.positions.empty()) return EditPositionStops(choice.positions.front());
  TellHeldBack(*this, choice.row_count > 0 ? "请先选中需要修改止损止盈价的合约。" : kNoPositions);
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
