// A user walks at random through pages, views and lists. Whatever opens, comes back, sorts or turns
// its page, the order entry holds the contract that he has pointed at last.
//
//   VEXA_SEEDS=1-500 build/asan/bin/journey_test --gtest_filter='*RandomJourneyOfContracts*'
#include <gtest/gtest.h>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "chart/chart_view.h"
#include "journey/faults/dice.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/market_data.h"
#include "marketdata/market/market_table.h"
#include "marketdata/market/shown_facts.h"
#include "platform/gui/web_view.h"
#include "platform/os/clock.h"
#include "quote/option_board/board_grids.h"
#include "quote/option_board/option_board.h"
#include "quote/ranking/ranking_view.h"
#include "quote/table/quote_table.h"
#include "shell/commands/command_executor.h"
#include "shell/pages/page_commands.h"
#include "shell/quote_board/quote_board.h"
#include "shell/trading/frame_order_panels.h"
#include "support/gui/desktop_browser.h"
#include "support/gui/modal_script.h"
#include "support/orderentry/panel_user.h"
#include "support/platform/waiting.h"
#include "support/quote/board_page.h"
#include "support/quote/table_page.h"
#include "support/quote/table_user.h"
#include "support/shell/ranking_waits.h"
#include "support/shell/trade_user.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"
#include "ui/controls/lists/xp_combo_box.h"
#include "ui/controls/scroll_bar.h"
#include "views/pages/page_file.h"
#include "views/pages/page_list.h"
#include "views/pages/page_store.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

constexpr char kUsualContractSeeds[] = "1-2";
constexpr int kContractSteps = 60;
constexpr std::chrono::milliseconds kTimeBetweenSteps{400};
constexpr const char* kCodes[] = {"cu2604", "au2604", "rb2605", "SR605", "IF2603"};

class Pointer {
 public:
  explicit Pointer(uint32_t seed) : dice_(seed), terminal_({.seed = seed}) {}

  void Walk() {
    ASSERT_TRUE(terminal_.Start());
    ASSERT_TRUE(LogInToTrade(terminal_));
    terminal_.frame().showNormal();
    terminal_.frame().resize(1600, 1000);
    BLOCK& own = *Blocks().AddUserBlock("我的板块"_gbk);
    own_block_ = own.id;
    for (const char* code : kCodes) own.Append(StockOfCode(code));
    DrainEvents();
    TypeCode();
    before_look_ = pointed_at_;
    FakeClock clock(UtcNow(), TickCount());
    for (int step = 0; step < kContractSteps && !testing::Test::HasFailure(); ++step) {
      clock.Advance(kTimeBetweenSteps);
      TakeStep();
      DrainEvents();
      Compare();
    }
  }

 private:
  TMultiViewChild& view() { return terminal_.active_view(); }
  template <typename View>
  View* As() {
    return dynamic_cast<View*>(&view());
  }
  OrderPanelMgr& manager() { return terminal_.frame().order_panels().manager(); }
  bool CanBeTraded(STKPTR stock) { return !manager().FindContractCode(stock).empty(); }
  // Unlike a main contract.
  bool IsOnlyWatched(STKPTR stock) {
    return !CanBeTraded(stock) &&
           (IsIndex(stock) || !IsFuturesKind(FindMarketByIndex(stock.market)->kind()));
  }
  STKPTR StockOfCode(const char* code) {
    return AccountOf(terminal_).contracts().StockOf(Gbk(code));
  }

  void TakeKeyboard() {
    if (!terminal_.frame().isActiveWindow()) ShowActive(terminal_.frame());
    view().setFocus();
  }

  void TakeStep() {
    const std::pair<const char*, void (Pointer::*)()> kSteps[] = {
        {"a click on a row", &Pointer::ClickRow},
        {"a click on a row", &Pointer::ClickRow},
        {"a key that moves", &Pointer::PressMoveKey},
        {"a key that moves", &Pointer::PressMoveKey},
        {"Enter", &Pointer::PressEnter},
        {"Enter", &Pointer::PressEnter},
        {"Esc", &Pointer::GoBack},
        {"Esc", &Pointer::GoBack},
        {"Esc", &Pointer::GoBack},
        {"F3", &Pointer::ShowIndex},
        {"a typed code", &Pointer::TypeCode},
        {"another content", &Pointer::ChangeContent},
        {"another content", &Pointer::ChangeContent},
        {"another page", &Pointer::OpenPage},
        {"a new pane", &Pointer::Split},
        {"a closed pane", &Pointer::ClosePane},
        {"a click beside the rows", &Pointer::ClickBesideRows},
        {"a sort", &Pointer::Sort},
        {"a timer", &Pointer::Pulse},
        {"another tab or month", &Pointer::ShowAnotherList},
        {"a hidden or deleted row", &Pointer::DropRow},
        {"a change of the own block", &Pointer::ChangeOwnBlock},
        {"a link", &Pointer::ToggleLink},
        {"a popped-out panel", &Pointer::PopOutPanel},
    };
    const auto& [name, step] = dice_.Pick(kSteps);
    steps_ << QString("%1 %2").arg(name).arg(static_cast<int>(view().type()), 0, 16);
    (this->*step)();
  }

  void Compare() {
    if (!IsOnlyWatched(pointed_at_)) before_look_ = pointed_at_;
    if (view().type() == ViewType::kOptionBoard) option_ = pointed_at_;
    const CContractInfo* held = manager().GetActivePanel()->GetContract();
    const ContractCode expected = manager().FindContractCode(pointed_at_);
    ASSERT_EQ(held ? held->instrument_id.ToQString() : QString(), expected.ToQString())
        << "pointed at " << StockText(pointed_at_) << " after\n"
        << steps_.join("\n").toStdString();
  }

  static std::string StockText(STKPTR stock) {
    const IDS* name = GetNameRecord(stock);
    return name ? name->name.ToQString().toStdString() : "nothing";
  }

  // A row that the user sees in an active list.
  void ClickRow() {
    if (auto* table = As<TReport>(); table && !table->rows().empty()) {
      const auto [begin, end] = table->shown_rows();
      const int index = begin + dice_.Below(end - begin - 1);
      pointed_at_ = table->rows().Stock(index);
      Click(table->grid(), table->grid().RowRect(TableGrid::kFirstRow + index).Center());
    } else if (auto* board = As<TReportTStl>(); board && !board->rows().empty()) {
      const BoardPlace place{dice_.Below(std::min(board->rows().count(), 5)),
                             dice_.Pick(kContractSides)};
      if (!board->rows().ContractAt(place)) return;
      pointed_at_ = board->rows().Stock(place);
      const Rect row = board->grids().Of(place.side).RowRect(TableGrid::kFirstRow + place.row);
      if (!row.IsEmpty()) return Click(board->grids().Of(place.side), row.Center());
      board->ChooseRow(place);
    } else if (auto* chart = As<TDrawView>()) {
      pointed_at_ = chart->attr().stock;
      // On a look, it is for the chart that it has covered.
      const VIEW_ATTR_15* covered = chart->covered();
      const bool is_chart = covered && FollowsStockList(covered->type);
      if (is_chart && !IsOnlyWatched(covered->stock)) before_look_ = covered->stock;
      Click(chart->surface(), QPoint(chart->surface().width() / 2, chart->surface().height() / 3));
    }
  }

  void PressMoveKey() {
    const bool in_chart = IsChart(view().type());
    if (!in_chart && !IsQuoteList(view().type())) return;
    TakeKeyboard();
    constexpr Qt::Key kKeys[] = {Qt::Key_PageDown, Qt::Key_PageUp, Qt::Key_Down, Qt::Key_Up};
    PressKey(kKeys[dice_.Below(in_chart ? 2 : 4)]);
    // A page key leaves a short board where it is.
    const bool moved = !As<TReportTStl>() || view().attr().stock_chosen;
    if (moved && view().attr().stock.IsValid()) pointed_at_ = view().attr().stock;
  }

  void PressEnter() {
    if (!IsQuoteList(view().type())) return;
    TakeKeyboard();
    if (view().attr().stock.IsValid() && view().CurrentStockList().items) {
      pointed_at_ = view().attr().stock;
    }
    PressKey(Qt::Key_Return);
  }

  void GoBack() {
    const QPointer<TMultiViewChild> before(&view());
    const STKPTR looked_at = pointed_at_;
    // A chart that is not linked, or that a closed pane has left to him, comes back with what he
    // has left in its own pane, but for a look.
    const TMultiViewChild* led_from = terminal_.page().led_from();
    const TMultiViewChild& origin = led_from ? *led_from : view();
    const bool ends_look = !led_from && origin.covered();
    const bool is_apart = !origin.linked() || &origin == beside_closed_;
    const bool is_alone = is_apart && origin.attr().stock_chosen && !ends_look;
    const STKPTR left = is_alone ? origin.attr().stock : looked_at;
    view().PostToPage(Msg::kGoBack);
    DrainEvents();
    EndLook();
    if (IsChart(view().type()) && looked_at == pointed_at_) pointed_at_ = left;
    // Back on the option board, its underlying was only a look.
    const auto options = CalcCenter::Get<OptionsCalculator>().GetOptionsOfUnderlying(pointed_at_);
    const bool is_board = view().type() == ViewType::kOptionBoard;
    if (is_board && std::ranges::count(options, option_) > 0) pointed_at_ = option_;
    // A list that has covered nothing stays as it is, beside what was chosen elsewhere since.
    if (before == &view() && looked_at == pointed_at_) return;
    const VIEW_ATTR_15& shown = view().attr();
    if (!(IsChart(shown.type) || IsQuoteList(shown.type)) || !shown.stock_chosen) return;
    EXPECT_EQ(StockText(shown.stock), StockText(pointed_at_)) << "is marked after\n"
                                                              << steps_.join("\n").toStdString();
  }

  // After a look at what is only watched, it holds again what it held.
  void EndLook() {
    const VIEW_ATTR_15& shown = view().attr();
    const bool shows_it = IsChart(shown.type) || (IsQuoteList(shown.type) && shown.stock_chosen);
    const bool looks_on = shows_it && IsOnlyWatched(shown.stock);
    if (IsOnlyWatched(pointed_at_) && !looks_on) pointed_at_ = before_look_;
  }

  void ShowIndex() {
    terminal_.frame().commands().ExecuteCommand(Command::kShanghaiIndex);
    pointed_at_ = StoredStock(sim_stock::kShanghaiIndex);
  }

  void TypeCode() {
    if (view().type() == ViewType::kNews) return;  // It has a search of its own.
    const char* code = dice_.Pick(kCodes);
    TakeKeyboard();
    TypeText(code);
    DrainEvents();
    PressKey(Qt::Key_Return);
    pointed_at_ = StockOfCode(code);
  }

  // A chart that opens is for the row that is highlighted, whenever that was chosen.
  void ChangeContent() {
    constexpr Msg kContents[] = {Msg::kShowQuoteTable, Msg::kShowOptionBoard, Msg::kShowKLineChart,
                                 Msg::kShowTrendChart, Msg::kShowNews};
    const Msg content = dice_.Pick(kContents);
    const STKPTR highlighted = view().attr().stock_chosen ? view().attr().stock : STKPTR();
    const QPointer<TMultiViewChild> before(&view());
    const STKPTR looked_at = pointed_at_;
    view().PostToPage(content);
    DrainEvents();
    const bool opens_chart = IsChart(view().type()) && &view() != before;
    if (opens_chart && highlighted.IsValid()) pointed_at_ = highlighted;
    if (&view() == before) return;
    EndLook();
    if (IsOnlyWatched(looked_at) && !IsOnlyWatched(pointed_at_)) ClickIfHidden(looked_at);
  }

  // A table that opens for an index which he has hidden there leaves the order entry empty. He then
  // clicks on a contract.
  void ClickIfHidden(STKPTR index) {
    auto* table = As<TReport>();
    const bool is_hidden =
        table && table->current_block()->Contains(index) && !table->rows().Find(index);
    if (!is_hidden || manager().GetActivePanel()->GetContract()) return;
    steps_ << "a click that ends the look";
    table->ShowBlock(own_block_);
    ClickRow();
  }

  void OpenPage() {
    if (dice_.OneIn(3)) {
      terminal_.page().set_path(UserPagePath(0));
      SavePage(terminal_.page());
      if (!FindPageByPath(UserPagePath(0)))
        PageTable().push_back({PageName("旅行"_gbk.view()), UserPagePath(0)});
    }
    const int position = dice_.Below(PageTable().size());
    const Path path = PageTable()[position].path;
    if (path == terminal_.page().path() && !IsSystemPage(path)) return;  // It is open.
    terminal_.prompts().WillAnswer(Answer::kNo);
    terminal_.frame().pages().OpenPageAt(position);
    if (IsOnlyWatched(pointed_at_)) pointed_at_ = before_look_;
  }

  void Split() {
    if (terminal_.page().views().size() > 3 || view().zoomed()) return;
    terminal_.page().Split(view(), dice_.OneIn(2) ? Side::kRight : Side::kBottom);
    TMultiViewChild& added = *terminal_.page().views().back();
    VIEW_ATTR_15 attr = DefaultViewAttr(dice_.OneIn(2) ? ViewType::kReport : ViewType::kTrend);
    terminal_.page().ReplaceView(added, attr);
  }

  void ClosePane() {
    const TMultiViewChild& closed = view();
    terminal_.page().ClosePane(view());
    if (&view() == &closed) return;
    beside_closed_ = &view();
    EndLook();
  }

  // In any pane: on a title or a bar.
  void ClickBesideRows() {
    TMultiViewChild& other = *dice_.Pick(terminal_.page().views());
    if (auto* table = qobject_cast<TReport*>(&other); table && table->isVisible()) {
      auto* bar = table->findChild<TScrollBar*>("ScrollBar2");
      if (dice_.OneIn(2) && bar->isVisible()) return Click(*bar, QPoint(5, bar->height() - 4));
      Click(table->grid(), QPoint(table->grid().width() / 2, 5));
    } else if (auto* board = qobject_cast<TReportTStl*>(&other); board && board->isVisible()) {
      Click(board->grids().Of(BoardSide::kPut), QPoint(20, 5));
    }
  }

  void Sort() {
    if (auto* table = As<TReport>()) {
      DoubleClickTitle(*table, dice_.OneIn(2) ? ColumnId::kChangePercent : ColumnId::kName);
    } else if (auto* board = As<TReportTStl>()) {
      board->SortByTitle(dice_.Pick(kContractSides), dice_.Below(5));
    }
    AwaitRankingsSoFar();
  }

  void Pulse() {
    terminal_.simulator().Trade(50);
    terminal_.page().NotifyViews(
        {.code = NoticeCode::kTimer,
         .pulse = dice_.OneIn(2) ? TimerPulse::kTurnPage : TimerPulse::kSort});
    AwaitRankingsSoFar();
  }

  void ShowAnotherList() {
    if (auto* table = As<TReport>()) {
      table->ShowBlock(dice_.OneIn(2) ? own_block_ : Blocks().FindBlockByName("上期所"_gbk)->id);
    } else if (auto* board = As<TReportTStl>()) {
      auto& selector = *board->findChild<TXPComboBox*>(dice_.OneIn(4) ? "XPComboBox2"  //
                                                                      : "XPComboBox1");
      TakeKeyboard();
      selector.setFocus();
      PressKey(dice_.OneIn(2) ? Qt::Key_Down : Qt::Key_Up);
    }
  }

  void DropRow() {
    auto* table = As<TReport>();
    if (!table || table->rows().count() < 3) return;
    const bool is_own = table->current_block()->kind == BlockKind::kUser;
    ModalScript script;
    script.OnMenu({is_own ? "删除" : "隐藏"});
    OpenContextMenu(table->grid());
  }

  void ChangeOwnBlock() {
    AddStockToBlock(terminal_.page().host(), own_block_, StockOfCode(dice_.Pick(kCodes)));
  }

  void ToggleLink() { view().set_linked(!view().linked()); }

  void PopOutPanel() {
    if (!manager().GetActivePanel()->IsDocked()) return manager().CloseFloatingPanels();
    if (TradeDockOf(terminal_).shown()) Click(Shown(terminal_, "XPButtonCallPanel"));
  }

  Dice dice_;
  WithoutWebEngine no_web_;
  DesktopBrowser browser_;
  Terminal terminal_;
  BlockId own_block_ = BlockId::kNone;
  // By the rule alone.
  STKPTR pointed_at_;
  // Before he took a look at what cannot be traded.
  STKPTR before_look_;
  // While he was last on an option board.
  STKPTR option_;
  // The view that he came to when he last closed a pane.
  QPointer<TMultiViewChild> beside_closed_;
  QStringList steps_;
};

class RandomJourneyOfContracts : public testing::TestWithParam<uint32_t> {};

TEST_P(RandomJourneyOfContracts, TheOrderEntryHoldsWhatTheUserHasPointedAtLast) {
  qInfo("Seed %u", GetParam());
  Pointer(GetParam()).Walk();
}

auto ContractSeeds() {
  const QStringList ends = qEnvironmentVariable("VEXA_SEEDS", kUsualContractSeeds).split('-');
  return testing::Range(ends.front().toUInt(), ends.back().toUInt() + 1);
}

INSTANTIATE_TEST_SUITE_P(, RandomJourneyOfContracts, ContractSeeds(),
                         testing::PrintToStringParamName());

}  // namespace
}  // namespace vexa
