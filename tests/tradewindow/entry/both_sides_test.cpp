// What each order entry closes while both sides of a contract are held.
#include "tradewindow/entry/entry_desk.h"

namespace vexa {
namespace {

// Five of 螺纹 are held long and three short.
class BothSides : public EntryDesk {
 public:
  BothSides() {
    broker().Hold(
        kTraderAccount,
        {.code = kRebar, .side = PositionDirection::kShort, .volume = 3, .open_price = 3150});
    account().refresh().StartByHand();
    Look(kRebar);
  }

  void Take(const QString& step) {
    const QString what = step.section(' ', 1);
    const int row = ListedRows(positions(), {"合约", "方向"})
                        .indexOf(what == "longs" ? "rb2605|买　" : "rb2605|　卖");
    const std::map<QString, std::function<void()>> steps{
        {"fill", [&] { DoubleClickSeenRow(positions(), row); }},
        {"mark", [&] { ClickCell(positions(), row); }},
        {"stop",
         [&] {
           SetStops(kRebar, PositionDirection::kLong, {{.volume = 5, .stop_price = 3190}});
           Trade(kRebar, 3190);
         }},
        {"wait", [&] { clock().Advance(std::chrono::milliseconds(what.toInt())); }},
        {"press", [&] { Click(Find<QWidget>(entry(), what.toUtf8())); }},
    };
    steps.at(step.section(' ', 0, 0))();
    Settle();
    DrainEvents();
  }
  QWidget& entry() {
    return session().settings().keyboard_order ? Find<QWidget>(window(), "Panel12") : panel();
  }
};

struct MarkCase {
  const char* name;
  // Of none: with keyboard orders.
  std::optional<PanelKind> kind;
  const char* told;
  const char* sent;
};

const MarkCase kMarkCases[] = {
    {"TheForm", PanelKind::kClassic, "fill longs, mark shorts, wait 900, press XPButton2",
     "rb2605 买入 平仓 3 @3201"},
    {"TheFormThatIsAtClosing", PanelKind::kClassic,
     "press XPRadioButton4, mark longs, wait 900, press XPButton2", "rb2605 卖出 平仓 5 @3200"},
    {"TwoButtons", PanelKind::kVexa, "fill longs, mark shorts, wait 900, press XPButton2",
     "rb2605 买入 平仓 1 @3201"},
    {"ThreeButtonsAskForADoubleClick", PanelKind::kTriple,
     "fill longs, mark shorts, wait 900, press XPButtonClose", ""},
    {"ThreeButtonsLongAfterAStop", PanelKind::kTriple,
     "fill longs, stop, wait 60000, mark shorts, wait 900, press XPButtonClose",
     "rb2605 买入 平仓 3 @3191"},
    {"ThreeButtonsOnceAStopHasTakenIt", PanelKind::kTriple,
     "mark longs, stop, wait 40000, press XPButtonClose", ""},
    {"ThePanelForLongsOpensAgain", PanelKind::kLong,
     "fill longs, mark shorts, press XPButton2, wait 1000, press XPButton2",
     "rb2605 买入 开仓 1 @3201"},
    {"TheKeyboardEntry", std::nullopt, "fill longs, mark shorts, wait 900, press XPButton37",
     "rb2605 买入 平仓 1 @3201"},
};

class MarkedRow : public testing::TestWithParam<MarkCase> {};

TEST_P(MarkedRow, IsWhatClosingButtonsAreFor) {
  const MarkCase& c = GetParam();
  BothSides desk;
  c.kind ? desk.ShowPanel(*c.kind) : desk.Set(&TradeSettings::keyboard_order, true);
  for (const QString& step : QString(c.told).split(", ")) {
    desk.broker().requests().clear();
    desk.Take(step);
  }
  EXPECT_EQ(DescribeOrders(desk.Inserts()).join(", "), c.sent);
}

INSTANTIATE_TEST_SUITE_P(, MarkedRow, testing::ValuesIn(kMarkCases),
                         [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace vexa
