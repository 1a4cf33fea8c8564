/*
 * Checks the keyboard search at two levels: SmartSearch is asked directly which hits a typed text
 * gives and in which order, then the TSmartKB window is driven by keys and clicks. Both work on a
 * small made-up set of markets whose codes and names are chosen to collide, so that one input
 * matches several instruments in different ways. Formulas and the page list are loaded by the
 * fixture, since hits may also be commands, formulas or pages.
 */
#include <gmock/gmock.h>

#include "dialogs/search/smart_keyboard.h"
#include "formula/catalogue.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "support/marketdata/test_store.h"
#include "support/platform/waiting.h"
#include "support/ui/user.h"
#include "ui/controls/edits/xp_edit.h"
#include "views/pages/page_list.h"

namespace vexa {
namespace {

std::vector<TestMarket> Markets() {
  const auto types = {MakeStockType(StockKind::kFuture, "A")};
  std::vector<TestInstrument> many = {{"X2701C70000", "-"}, {"X2701C72000", "-"}};
  // W0 to W599 all match "w", more than the 512 hits that a search returns.
  for (int i = 0; i < 600; ++i) many.push_back({FormatGbk("W%d", i), "-"});
  return {
      MakeMarket(
          1000, "SHSE", MarketKind::kDomesticStocks, types,
          {{"600123", "中国银行"}, {"123", "万科Ａ"}, {"SRX", "深圳机场"}, {"600001", "甲"}}),
      MakeMarket(1001, "SZSE", MarketKind::kDomesticStocks, types,
                 {{"000123", "乙"}, {"000001", "丙"}}),
      MakeMarket(2200, "CZCE", MarketKind::kDomesticFutures, types,
                 {{"1234", "白糖2705", "SR2705"}, {"77", "棕榈 27", "SR27"}}),
      MakeMarket(4000, "MANY", MarketKind::kForex, types, many),
  };
}

class Search : public testing::Test {
 protected:
  Search() {
    // The body runs after the members are built, so the page list is loaded with the shipped home
    // already in place.
    ZqCalc_Init();
    LoadPageList();
  }

  // Keeps only the instrument hits, in the order found; commands, formulas and pages are dropped.
  // An empty result therefore does not mean that the search found nothing.
  QString CodesFor(const Gbk& typed) {
    QStringList codes;
    for (const SmartHit& hit : search_.Search(typed)) {
      if (const IDS* record = std::get_if<IDS>(&hit)) codes << record->code.ToQString();
    }
    return codes.join(' ');
  }

  TestStore store_{Markets(), TempHome::Content::kShipped};
  FakeClock clock_{FromCalendar({2026, 10, 13})};
  SmartSearch search_;
};

TEST_F(Search, FindsInstrumentsInTheOrderOfTheirLikelihood) {
  // Order matters as much as content. "sr27" puts 77 first because SR27 matches in full, while
  // SR2705 only begins with it. "0001" puts 000001 before 600001, whereas "123" puts 600123 before
  // 000123.
  const std::pair<Gbk, QString> kCases[] = {
      {"123", "123 600123 000123 1234"},  // Exact, the exchanges' shortcuts, then by prefix.
      {"0001", "000001 600001 000123"},
      {"sr", "1234 77 SRX"},  // Futures first.
      {"sr27", "77 1234"},
      {"SR705", "1234"},  // The decade is implied.
      {"zg", "600123"},
      {"gyh", "600123"},  // Within the name, and by a second reading.
      {"z.y", "600123"},
      {"wka", "123"},
      {"zl2", "77"},  // A rare character; the blank does not count.
      {"中国", "600123"},
      {".", ""},
      {"", ""},
  };
  for (const auto& [typed, codes] : kCases) EXPECT_EQ(CodesFor(typed), codes) << typed.bytes();
  // 512 codes joined by blanks contain 511 blanks.
  EXPECT_EQ(CodesFor("w").count(' '), 511);
}

TEST_F(Search, FindsCommandsFormulasAndPages) {
  const auto first_hit = [this](GbkView typed) { return search_.Search(typed).at(0); };
  EXPECT_EQ(std::get<PageHit>(first_hit(".2")).position, 2);
  EXPECT_EQ(std::get<FormulaHit>(first_hit("mac")).number, ZqCalc_GetIndexByName("MACD")->number);
  EXPECT_TRUE(std::holds_alternative<CommandHit>(first_hit("0")));
  // A lone dot lists the whole page table, although it gives no instrument.
  EXPECT_EQ(search_.Search(".").size(), PageTable().size());
}

TEST_F(Search, TakesEveryKeyFromTheFirstAndGivesTheKeyboardBack) {
  QWidget window;
  auto* field = new TXPEdit(&window);
  window.resize(320, 260);
  ShowActive(window);
  std::optional<SmartHit> chosen;
  // The window opens with "s" already typed, as the key that calls it up is also the first letter
  // of the search.
  const auto open = [&] {
    QObject::connect(&TSmartKB::Open(window, "s"), &TSmartKB::Chosen,
                     [&](const SmartHit& hit) { chosen = hit; });
  };

  // "s" and "r" make "sr", whose hits are 1234, 77 and SRX in that order, so one step down chooses
  // 77.
  open();
  TypeText("r");
  PressKey(Qt::Key_Down);
  EXPECT_TRUE(ModalDialogOpen());
  window.grab().save(ArtifactPath("search.png"));
  PressKey(Qt::Key_Return);
  EXPECT_EQ(std::get<IDS>(chosen.value()).code.view(), "77");

  open();
  // Removes the opening "s", so that the code typed next stands alone.
  PressKey(Qt::Key_Backspace);
  TypeText("x2701c72000");
  PressKey(Qt::Key_Return);
  EXPECT_EQ(std::get<IDS>(chosen.value()).code.view(), "X2701C72000");

  // "sqq" finds nothing, so Return must neither close the window nor choose. The reset lets the
  // last check cover this round as well as the click outside.
  chosen.reset();
  open();
  TypeText("qq");
  PressKey(Qt::Key_Return);
  EXPECT_TRUE(ModalDialogOpen());
  PressKey(Qt::Key_Escape);
  EXPECT_TRUE(field->hasFocus());

  open();
  Click(window, QPoint(5, 200));
  EXPECT_FALSE(chosen || ModalDialogOpen());
}

}  // namespace
}  // namespace vexa
