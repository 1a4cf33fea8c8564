// A trader at the lists while pushes, refreshes, locks and logouts come under the boxes, menus and
// editors. More seeds:
//
//   VEXA_SEEDS=1-200 build/asan/bin/tradewindow_test --gtest_filter='RandomLists*'
#include <gmock/gmock.h>

#include "journey/faults/dice.h"
#include "support/gui/modal_script.h"
#include "support/tradewindow/list_rig.h"
#include "tradewindow/lists/rows/condition_rows.h"
#include "tradewindow/lists/rows/fill_rows.h"
#include "tradewindow/lists/rows/order_rows.h"
#include "tradewindow/lists/rows/position_rows.h"

namespace vexa {
namespace {

using testing::Each;
using testing::IsEmpty;
using testing::IsSubsetOf;

constexpr GbkView kRandomContracts[] = {"rb2605", "m2605", "cu2604"};

// Plays one seeded run. The rig and the dice take the same seed, so a failing seed can be run
// again. Events come in through Happen between actions and through Meanwhile in the middle of one;
// the actions then check what reached the broker.
class RandomTrader : private ListRig {
 public:
  explicit RandomTrader(uint32_t seed) : ListRig(seed), dice_(seed) {
    // A box with a lone OK is closed at once. A question first lets Meanwhile run, so the consent
    // may come after the order was filled, the session locked or the account logged out.
    old_presenter_ = SetPromptPresenter([this](const Prompt& prompt) {
      if (prompt.buttons == PromptButtons::kOk) return Answer::kOk;
      Meanwhile();
      return prompt.buttons == PromptButtons::kOkCancel ? Answer::kOk : Answer::kYes;
    });
  }
  // The presenter installed by the constructor captures this, so it must not outlive the trader.
  ~RandomTrader() { SetPromptPresenter(old_presenter_); }

  void Step() {
    Recover();
    Happen();
    if (!session().AccountForOrders()) return;
    ShowPage(dice_.OneIn(2) ? TradePage::kTrade : TradePage::kOrders);
    // Cleared after the login and the events, so that Cancelled() and Inserts() see what the
    // action sends and nothing earlier. The flag is reset here for the same reason: it tells of
    // this action alone.
    broker().requests().clear();
    interrupted_ = false;
    (this->*dice_.Pick(std::vector{&RandomTrader::Cancel, &RandomTrader::Edit,
                                   &RandomTrader::ClosePosition,
                                   &RandomTrader::DeleteCondition}))();
    Settle();
    // Fumble comes before the check below, so a request that slips out of a locked window fails
    // the step too.
    if (session().locked()) Fumble();
    if (interrupted_) {
      EXPECT_THAT(Cancelled(), IsEmpty());
      EXPECT_THAT(Inserts(), IsEmpty());
    }
    ExpectFreshRows();
  }

  // So that a run which reaches nothing does not pass.
  int hits() const { return hits_; }

 private:
  // Brings the trader back from whatever the last step left, a logout, a lock or open tasks, and
  // then draws a new cancel setting and a new grouping of the fills.
  void Recover() {
    ASSERT_TRUE(session().account() || LogIn());
    ASSERT_TRUE(session().Unlock(kTraderPassword));
    account().tasks().Dismiss();
    ASSERT_TRUE(account().ChangeSetting(&TradeSettings::direct_cancel_order, dice_.OneIn(2)));
    Press(window(), dice_.Pick(std::vector{"XPRadioButton3", "XPRadioButton4", "XPRadioButton5"}));
    for (const GbkView code : kRandomContracts) Trade(code, MarkOf(code));
  }

  double MarkOf(GbkView code) { return broker().Contract(code).MarkPrice(); }

  // As from another terminal, so that whatever this one sends is the trader's doing.
  void PlaceElsewhere() {
    const BrokerContract& contract = broker().Contract(dice_.Pick(kRandomContracts));
    const auto direction = dice_.OneIn(2) ? TradeDirection::kBuy : TradeDirection::kSell;
    const bool closes = dice_.OneIn(3);
    // The sign of the direction turns the distance round. If a buy counts as +1, an opening buy
    // lies 10 ticks below the mark and rests, while a closing buy lies 2 ticks above it.
    const int ticks_away = closes ? -2 : 10;
    broker().desk().Place(
        broker().Account(kTraderAccount),
        {.exchange_id = contract.terms.exchange_id,
         .instrument_id = contract.terms.instrument_id,
         .direction = direction,
         .offset = closes ? OffsetFlag::kClose : OffsetFlag::kOpen,
         .price = contract.MarkPrice() - SignOf(direction) * ticks_away * contract.terms.price_tick,
         .volume = 1 + dice_.Below(4)});
  }

  void Happen() {
    // Counts down to zero inclusive, so a draw of 0 still gives one event and a draw of 3 gives
    // four. It stops early once the account is gone, as the body reads its book.
    for (int events = dice_.Below(4); events >= 0 && session().account(); --events) {
      const int number = book().orders().empty() ? 0 : dice_.Pick(book().orders()).order_number;
      const int choice = dice_.Below(10);
      if (choice < 4) PlaceElsewhere();
      if (choice == 4 || choice == 5) broker().desk().Fill(number, 1 + dice_.Below(3));
      if (choice == 6) broker().desk().Cancel(number);
      if (choice == 7) account().refresh().Start();
      if (choice == 8) broker().desk().PushStale(number);
      if (choice == 9) {
        account().conditions().Add(
            {.instrument_id = kRandomContracts[0], .kind = ConditionKind::kPreset, .volume = 1});
      }
      model().Advance(std::chrono::seconds(1));
    }
  }

  // Events come first, then in one case of five an interruption: half of these lock, the others
  // close the session, and half of those log in again. A new login still counts as interrupted,
  // since the old action must not go out under it.
  void Meanwhile() {
    Happen();
    if (!dice_.OneIn(5)) return;
    interrupted_ = true;
    if (dice_.OneIn(2)) return session().Lock();
    session().Close();
    // The short circuit makes the choice: a true draw leaves the session closed, otherwise the
    // login has to succeed.
    ASSERT_TRUE(dice_.OneIn(2) || LogIn());
  }

  // Where the lists were, and at their hidden buttons.
  void Fumble() {
    for (const char* button : {"XPButton3", "XPButton60", "XPButton23", "XPButton29", "Button5"}) {
      Press(Find<QWidget>(window(), "Panel4"), button);
    }
    for (TradeListView* list : {&orders(), &positions()}) {
      DoubleClick(*list->viewport(), list->CellRect(0, ColumnIdOf(*list, "合约")).Center());
    }
    for (const Qt::Key key : {Qt::Key_F2, Qt::Key_1, Qt::Key_Return}) PressKey(key);
    Settle();
  }

  void ChooseFromMenu(TradeListView& list, int row, const QString& item) {
    ModalScript script;
    // The callback runs while the menu is open, so the rows can change between the right click and
    // the choice of the item.
    script.InspectMenu([&](QMenu& menu) {
      Meanwhile();
      ChooseMenuItem(menu, {item});
    });
    RightClickRow(list, row);
    ShowActive(window());
  }

  std::vector<int> Cancelled() {
    std::vector<int> numbers;
    for (const auto& request : broker().Requests<gateway::CancelOrder>()) {
      numbers.push_back(broker().desk().NumberOf(broker().Account(kTraderAccount), request));
    }
    // Adds one for a call that finds a cancel, however many it finds. The test needs this to be
    // above zero at the end.
    hits_ += !numbers.empty();
    return numbers;
  }

  std::optional<int> AnyRow(TradeListView& list) {
    if (list.rows().rowCount() == 0) return std::nullopt;
    return dice_.Below(std::min(list.rows().rowCount(), 6));
  }
  int NumberAt(int row) { return ListedRows(orders(), {"委托号"})[row].toInt(); }

  void Cancel() {
    const auto row = AnyRow(orders());
    if (!row) return;
    // Read before the click, because the row may hold another order by the time the action goes
    // out.
    const int number = NumberAt(*row);
    ClickRows(orders(), {*row});
    dice_.OneIn(2) ? DoubleClickRow(orders(), *row) : ChooseFromMenu(orders(), *row, "撤单");
    Settle();
    // Each also holds for an empty list: the cancel may come to nothing, but it must not hit
    // another order.
    EXPECT_THAT(Cancelled(), Each(number));
  }

  void Edit() {
    const auto row = AnyRow(orders());
    if (!row) return;
    // A copy, not a reference, so that the fills made during the edit can be told from those made
    // before it.
    const CVexaOrderField order = *book().FindOrder(NumberAt(*row));
    if (!IsOrderWorking(order)) return;
    ClickCell(orders(), *row, "委手");
    TypeText("9");
    Meanwhile();
    DrainEvents();
    // An event may have closed the editor; Return would then go to some other widget.
    if (Find<TXPEdit>(window(), "XPEditVol").isVisible()) PressKey(Qt::Key_Return);
    Settle();
    EXPECT_THAT(Cancelled(), Each(order.order_number));
    for (const OrderRequest& sent : Inserts()) {
      const int filled_since =
          book().FindOrder(order.order_number)->traded_volume - order.traded_volume;
      // The typed 9 is reduced by what was filled meanwhile. If 1 lot was traded when the edit
      // began and 3 are now, filled_since is 2 and the new order must be for 7.
      EXPECT_EQ(std::tuple(sent.instrument_id.view(), sent.direction, sent.price, sent.volume),
                std::tuple(order.instrument_id.view(), order.direction, order.limit_price,
                           9 - filled_since));
    }
  }

  void ClosePosition() {
    ShowPage(TradePage::kPositions);
    const auto row = AnyRow(positions());
    if (!row) return;
    // Takes the book's order of positions to be that of the rows, and is read before the menu for
    // the same reason as in Cancel.
    const PositionKey key = book().positions()[*row];
    ClickRows(positions(), {*row});
    ChooseFromMenu(positions(), *row, "快捷平仓");
    Settle();
    EXPECT_LE(Inserts().size(), 1u);
    for (const OrderRequest& sent : Inserts()) EXPECT_TRUE(PositionKey::AffectedBy(sent) == key);
  }

  void DeleteCondition() {
    ShowPage(TradePage::kConditions);
    const auto row = AnyRow(conditions());
    if (!row) return;
    QStringList others = ListedRows(conditions(), {"编号"});
    const QString chosen = others.takeAt(*row);
    ClickRows(conditions(), {*row});
    ClickButton("Button5");
    if (!session().account()) return;
    // A subset, not equality, as Happen may add conditions while the question is open. The chosen
    // one must be gone unless the action was interrupted.
    EXPECT_THAT(others, IsSubsetOf(ListedRows(conditions(), {"编号"})));
    EXPECT_EQ(ListedRows(conditions(), {"编号"}).contains(chosen), interrupted_);
  }

  template <typename Rows>
  void ExpectFresh(TradeListView& list, std::function<void(Rows&)> prepare = [](Rows&) {}) {
    auto* rows = new Rows(session());
    TradeListView fresh("fresh", rows);
    fresh.SetColumns(list.rows().columns());
    prepare(*rows);
    // Refill comes after prepare, so that the filter or grouping is in place when the rows are
    // built. The columns are copied from the list under test, or the texts could not be compared.
    rows->Refill();
    EXPECT_EQ(ListedRows(list), ListedRows(fresh));
  }
  bool IsChecked(const char* name) { return Find<QAbstractButton>(window(), name).isChecked(); }

  void ExpectFreshRows() {
    ExpectFresh<OrderRows>(
        orders(), [&](OrderRows& rows) { rows.SetWorkingOnly(IsChecked("XPPushRadioButton3")); });
    ExpectFresh<FillRows>(fills(), [&](FillRows& rows) {
      if (IsChecked("XPRadioButton4")) rows.SetMode(FillMode::kByOrder);
      if (IsChecked("XPRadioButton5")) rows.SetMode(FillMode::kByContract);
    });
    ExpectFresh<PositionRows>(positions());
    ExpectFresh<ConditionRows>(conditions());
  }

  Dice dice_;
  PromptPresenter old_presenter_;
  // By a lock or a logout, after which nothing of the action may go out.
  bool interrupted_ = false;
  int hits_ = 0;
};

TEST(RandomLists, AnActionReachesTheChosenRecordOrNoneAndTheRowsEqualAFreshFill) {
  constexpr int kSteps = 50;
  // A range such as 3-7 runs five seeds. A single number is both first and last, so it runs that
  // seed alone.
  const QStringList ends = qEnvironmentVariable("VEXA_SEEDS", "1-2").split(u'-');
  for (uint32_t seed = ends.first().toUInt(); seed <= ends.last().toUInt(); ++seed) {
    RandomTrader trader(seed);
    for (int step = 0; step < kSteps; ++step) {
      trader.Step();
      // Failures inside Step do not end the loop by themselves, as an ASSERT in a helper returns
      // from that helper alone. Stopping here names the step that failed first.
      ASSERT_FALSE(HasFailure()) << "seed " << seed << ", step " << step;
    }
    EXPECT_GT(trader.hits(), 0) << "seed " << seed;
  }
}

}  // namespace
}  // namespace vexa
