#include "orderentry/rules/contract_lists.h"
#include "orderentry/rules/order_numbers.h"
#include "panel_fixture.h"

namespace vexa {
namespace {

constexpr SpinDirection kUp = SpinDirection::kUp;
constexpr SpinDirection kDown = SpinDirection::kDown;

TEST(OrderNumbers, APanelAndTheEntryStepAlikeOnlyOnTheGrid) {
  const struct {
    double price, tick;
    SpinDirection way;
    double panel, entry;
  } kCases[] = {
      {3500, 1, kUp, 3501, 3501},
      {3500, 1, kDown, 3499, 3499},
      {3500.3, 1, kUp, 3501, 3501},
      {3500.3, 1, kDown, 3500, 3499},
      {3600.2, 0.2, kUp, 3600.4, 3600.4},
      {3600.2, 0.2, kDown, 3600, 3600},
      {1, 0.5, kDown, 0.5, 0.5},
      {0.5, 0.5, kDown, 0.5, 0.5},
      {0, 1, kUp, 0, 0},
      {3500, 0, kUp, 0, 0},
  };
  for (const auto& c : kCases) {
    EXPECT_NEAR(StepPrice(c.price, c.tick, c.way), c.panel, 1e-9) << c.price;
    EXPECT_NEAR(StepPrice(c.price, c.tick, c.way, OffTickStep::kAWholeTick), c.entry, 1e-9)
        << c.price;
  }
}

TEST(OrderNumbers, TheEntrysFirstStepFromTheBookLandsOnIt) {
  const QuotePrices both{.last = 105, .bid = 100, .ask = 110};
  const struct {
    PriceKind kind;
    QuotePrices quote;
    double up, down;
  } kCases[] = {
      {PriceKind::kOpposite, both, 110, 100},
      {PriceKind::kQueue, both, 110, 100},
      {PriceKind::kOpposite, {.bid = 100}, 100, 100},
      {PriceKind::kOpposite, {.last = 105}, 0, 0},
      {PriceKind::kLast, both, 106, 104},
      {PriceKind::kLimitUp, {.prev_close = 90}, 91, 89},
  };
  for (const auto& c : kCases) {
    const auto step = [&](SpinDirection way) {
      return StepPrice(EntryStepBase(c.kind, c.quote, 1, way), 1, way, OffTickStep::kAWholeTick);
    };
    EXPECT_EQ(std::pair(step(kUp), step(kDown)), std::pair(c.up, c.down)) << &c - kCases;
  }
}

TEST(OrderNumbers, VolumesStayInTheirRangeAndTakeTheDefaults) {
  EXPECT_EQ(StepVolume(99'999'999, kUp), 99'999'999);
  EXPECT_EQ(StepVolume(32'767, kUp, kMostEntryVolume), 32'767);
  EXPECT_EQ(StepVolume(1, kDown), 1);

  const struct {
    int set, closable, volume;
  } kCases[] = {{0, 7, 7}, {3, 7, 3}, {9, 7, 7}, {9, 0, 9}};
  for (const auto& [set, closable, volume] : kCases) {
    EXPECT_EQ(DefaultCloseVolume({.default_close_volume = set}, closable), volume);
  }
}

TEST(OrderNumbers, OnlyWholeNumbersAreRead) {
  EXPECT_EQ(ParseOrderPrice(u" 3600.2"), 3600.2);
  EXPECT_EQ(ParseOrderPrice(u".5"), 0.5);
  for (const char* text : {"", ".", "-", "32a", "1e3", "inf", "3,200", "1.2.3"}) {
    EXPECT_EQ(ParseOrderPrice(QString(text)), std::nullopt) << text;
  }
  for (const char* text : {"", "5x", "-3", "1.5", "99999999999"}) {
    EXPECT_EQ(ParseOrderVolume(QString(text)), 0) << text;
  }
}

TEST(ContractShortcuts, PanelsChainThemAndTheEntryTakesTheFirst) {
  const ShortContractName table[] = {{GbkView("b"), GbkView("early")},
                                     {GbkView("a"), GbkView("b")},
                                     {GbkView("B"), GbkView("rb2605")}};
  EXPECT_EQ(ResolveShortcut(table, "A", ShortcutRule::kChained), "rb2605");
  EXPECT_EQ(ResolveShortcut(table, "A", ShortcutRule::kFirst), "b");
  EXPECT_EQ(ResolveShortcut(table, "ab", ShortcutRule::kChained), "ab");
}

using ContractLists = PanelFixture;

TEST_F(ContractLists, AnOptionProductLeadsThroughItsSeries) {
  const ContractTable& table = account().contracts();
  const auto product_of = [&](GbkView code) {
    return table.FindTradableContract(code)->GetDisplayName();
  };
  EXPECT_EQ(ListContracts(table, ContractLevel::kProducts, product_of(kRebar)).texts,
            QStringList{kRebar});

  const ContractList series = ListContracts(table, ContractLevel::kProducts, product_of(kMealCall));
  ASSERT_EQ(series.level, ContractLevel::kSeries);
  ASSERT_EQ(series.texts.size(), 1);
  EXPECT_EQ(ListContracts(table, series.level, Gbk(series.texts[0])).texts, QStringList{kMealCall});

  EXPECT_TRUE(BeginsLongerCode(table, "M2605"));
  EXPECT_FALSE(BeginsLongerCode(table, kRebar));
}

}  // namespace
}  // namespace vexa
