// A trader in the stop and condition dialogs while fills, refreshes and name tables come under
// them. More seeds:
//
//   VEXA_SEEDS=1-200 build/asan/bin/orderentry_test --gtest_filter='RandomDialogs*'
#include <gmock/gmock.h>

#include "journey/faults/dice.h"
#include "orderentry/dialogs/condition_order_dialog.h"
#include "support/orderentry/panel_rig.h"
#include "support/orderentry/stop_user.h"

namespace vexa {
namespace {

// Plays a trader whose dice decide what is typed and what happens meanwhile. EditStops and
// EditCondition each open a dialog, act in it while Meanwhile trades or refreshes, and check that
// nothing but the edited stops or order was changed by it. Positions and orders carry over from
// call to call, so later dialogs open on what earlier ones saved.
class DialogTrader : private PanelRig {
 public:
  // One seed feeds both the rig and the dice, so a failing seed can be run again.
  explicit DialogTrader(uint32_t seed) : PanelRig(TempHome::Content::kEmpty, seed), dice_(seed) {
    PresetTradeSetting("AutoBuyStop", "rb", "120,0,0");
    EXPECT_TRUE(LogIn());
    Market("rb2605", 3200);
    Market("m2605", 3000);
    // The m2605 position and its stop are bystanders: no step trades or edits them, and EditStops
    // checks that they stay as they are.
    Order("m2605", TradeDirection::kBuy, OffsetFlag::kOpen, 2);
    SetStops("m2605", PositionDirection::kLong, {{.volume = 2, .stop_price = 2900}});
    // Three orders to choose from. Their triggers stay between 3400 and 3499 while rb2605 trades
    // at 3200, so none of them fires in between.
    for (const int volume : {1, 2, 3}) {
      account().conditions().Add({.instrument_id = GbkView("rb2605"),
                                  .confirmations = 1,
                                  .price_mode = TaskPriceKind::kMarket,
                                  .volume = volume,
                                  .trigger_price = 3400});
    }
    OnBox([this](const Prompt& prompt) {
      // A box that offers a choice has something happen under it before it is answered. That sets
      // happened_ during ActOnStops as well.
      if (prompt.buttons != PromptButtons::kOk) Meanwhile();
      return AgreeTo(prompt);
    });
  }

  void EditStops() {
    if (Held("rb2605") == 0) Buy();
    const StopOrderPointer others = Position("m2605")->stops;
    const Bytes conditions = Conditions();
    TSetStopOrderDlg dialog(&frame(), session(), key_);
    ShowActive(dialog);
    for (int step = 0; step < kStepsInADialog && dialog.isVisible(); ++step) {
      const StopOrderPointer stored = Stops();
      happened_ = false;
      dice_.OneIn(3) ? Meanwhile() : ActOnStops(dialog);
      DrainEvents();
      // Until the dialog is accepted, stored stops may change only through an outside event. The
      // flag is cleared before each step, so a step without such an event must leave them alone.
      if (!happened_ && dialog.result() != QDialog::Accepted) {
        EXPECT_EQ(Stops(), stored);
      }
      if (dialog.isVisible()) {
        EXPECT_EQ(ShownStopRows(dialog), RowsOf(dialog.sheet()));
      }
    }
    const StopOrderPointer stored = Stops();
    dialog.close();
    EXPECT_EQ(Stops(), stored);
    // The stops must have shrunk along with the position, down to none when it is gone.
    EXPECT_LE(stored.StopLossVolume(), Held("rb2605"));
    EXPECT_FALSE(account().stops().IsBeingEdited(key_));
    EXPECT_EQ(Position("m2605")->stops, others);
    EXPECT_EQ(Conditions(), conditions);
  }

  void EditCondition() {
    const ConditionOrder edited = account().conditions().all()[dice_.Below(3)];
    const Bytes before = Conditions();
    const Bytes others = Conditions(edited.key());
    TSetConditionOrderDlg dialog(&frame(), session());
    dialog.LoadOrder(edited);
    ShowActive(dialog);
    const int trigger = 3400 + dice_.Below(100);
    TypeOver(dialog, "XPPriceEdit2", QString::number(trigger));
    // 高级 on the button means the compact view, which has to be left before XPPriceEdit3 can be
    // typed into.
    if (ControlText(dialog, "XPButton3") == "高级") ClickControl(dialog, "XPButton3");
    TypeOver(dialog, "XPPriceEdit3", dice_.OneIn(2) ? "3000.5" : "");
    Meanwhile();
    const bool cancels = dice_.OneIn(3);
    PressKey(cancels ? Qt::Key_Escape : Qt::Key_Return);
    EXPECT_FALSE(dialog.isVisible());
    EXPECT_EQ(Conditions(edited.key()), others);
    if (cancels) {
      EXPECT_EQ(Conditions(), before);
    } else {
      EXPECT_EQ(account().conditions().Find(edited.key())->trigger_price, trigger);
    }
  }

 private:
  static constexpr int kStepsInADialog = 10;

  static QStringList RowsOf(const StopSheet& sheet) {
    QStringList rows;
    for (size_t row = 0; row < sheet.rows().size(); ++row) {
      QStringList cells;
      for (int column = 1; column <= CodeOf(StopColumn::kValidity); ++column) {
        cells << sheet.CellText(row, static_cast<StopColumn>(column));
      }
      rows << cells.join(u'|');
    }
    return rows;
  }

  StopOrderPointer Stops() {
    return Position("rb2605") ? Position("rb2605")->stops : StopOrderPointer();
  }

  // Without their handles, which a name table moves, and by number, as a refresh sorts them.
  Bytes Conditions(std::optional<ConditionKey> but = {}) {
    std::vector<ConditionOrder> orders;
    for (const ConditionOrder& order : account().conditions().all()) {
      // An empty "but" differs from each key, so no order is left out. The handle is cleared in
      // the new copy and not in the account.
      if (order.key() != but) orders.emplace_back(order).stock = {};
    }
    std::ranges::sort(orders, {}, &ConditionOrder::number);
    return EncodeConditionFile(orders);
  }

  void Buy() { Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1 + dice_.Below(4)); }

  void Meanwhile() {
    happened_ = true;
    // Of eight events, three buy 1 to 4 lots, three sell up to 3 but no more than are held, one
    // refreshes and one replaces the names. A sale with nothing held does nothing, yet still sets
    // the flag.
    const int event = dice_.Below(8);
    if (event < 3) Buy();
    if (event >= 3 && event < 6 && Held("rb2605") > 0) {
      Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose,
            std::min(1 + dice_.Below(3), Held("rb2605")));
    }
    if (event == 6) account().refresh().Start();
    if (event == 7) {
      ReplaceTradeNames(kTradeShfe, dice_.Below(4));
      session().RebuildContractInfoList(kTradeShfe);
      Trade("rb2605", 3200);
    }
    PassSeconds(event >= 6 ? 6 : 0);
  }

  void ActOnStops(TSetStopOrderDlg& dialog) {
    ClickStopCell(dialog, 0, StopColumn::kCreated);
    // The click above can end an open editor, and a volume taken over that way changes the number
    // of rows, so the row is drawn after it.
    const int row = dice_.Below(StopListOf(dialog).RowCount());
    // Values run from least to least + span - 1. Stop prices of 3100 to 3219 lie on both sides of
    // the market at 3200, so both good and refused ones come up.
    const auto type = [&](StopColumn column, int least, int span) {
      TypeInStopCell(dialog, row, column, QString::number(least + dice_.Below(span)));
    };
    const char* buttons[] = {"XPRadioButton1", "XPRadioButton2", "XPRadioButton3", "XPButton1"};
    const std::function<void()> actions[] = {
        [&] { type(StopColumn::kVolume, 0, 9); },
        [&] { type(StopColumn::kStopLoss, 3100, 120); },
        [&] { type(StopColumn::kTakeProfit, 3180, 120); },
        [&] { type(StopColumn::kTrailing, 0, 20); },
        [&] { Press(dialog, buttons[dice_.Below(std::size(buttons))]); },
    };
    actions[dice_.Below(std::size(actions))]();
    if (dialog.isVisible() && dice_.OneIn(6)) PressKey(Qt::Key_Return);
  }

  const PositionKey key_{GbkView("rb2605")};
  Dice dice_;
  bool happened_ = false;
};

TEST(RandomDialogs, AnEditChangesOnlyItsOwnAndOnlyWhenSaved) {
  // A single number such as 7 has no dash, so it is both the first and the last seed and runs
  // alone.
  const QStringList ends = qEnvironmentVariable("VEXA_SEEDS", "1-3").split(u'-');
  for (uint32_t seed = ends.front().toUInt(); seed <= ends.back().toUInt() && !HasFailure();
       ++seed) {
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    DialogTrader trader(seed);
    for (int round = 0; round < 5; ++round) {
      trader.EditStops();
      trader.EditCondition();
    }
  }
}

}  // namespace
}  // namespace vexa
