/*
 * Checks the screening of options, from the date arithmetic and the filters to the block that
 * takes the result and the dialog around it all. Passing chains the two filters as a screening
 * does and writes the survivors as short names, so that a case is one criteria record and one
 * string. The tests change quotes in the store directly and the filters read them from there.
 * ScreeningWindow adds the form and reads what it tells the user from scripted prompts.
 */
#include <gmock/gmock.h>

#include <QDir>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "core/process_values.h"
#include "quote/screening/screening_dialog.h"
#include "quote/sorting/idle_quotes.h"
#include "support/gui/modal_script.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"
#include "support/quote/board_page.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

using testing::ElementsAre;

// The series has seven strikes, 2900 to 3200 in steps of 50, each with a call and a put. future_
// refers to a quote inside store_, so store_ has to be declared first.
class Screening : public testing::Test {
 protected:
  static const OptionsCalculator& Options() { return CalcCenter::Get<OptionsCalculator>(); }

  // Such as "C2950 P3000".
  QString Passing(const FilterCriteria& criteria) {
    const STKPTR future = store_.Future();
    // The second filter sees only what the first one let through, so an option has to pass both.
    const auto near = FilterSeries(Options().GetOptionsOfUnderlying(future), future, criteria);
    QStringList names;
    for (const STKPTR option : FilterByActivityAndPremium(future, near, criteria)) {
      names << Options().FormatShortName(option).ToQString();
    }
    return names.join(u' ');
  }

  SeriesStore store_{7, SeriesStore::Gaps::kNone};
  QuoteRecord& future_ = store_.Quote("m2701");
};

TEST(NextMonth, EndsWithTheShorterMonth) {
  // The day is cut to the length of the next month, 29 February in 2028 but 28 in 2100, which is
  // no leap year. December goes on to the next year, and a time that is not valid, such as month
  // 13 or hour 25, comes back unchanged.
  const std::pair<PackedDateTime, PackedDateTime> cases[] = {
      {{2026, 1, 31, 9, 30}, {2026, 2, 28, 9, 30}},
      {{2028, 1, 30}, {2028, 2, 29}},
      {{2100, 1, 29}, {2100, 2, 28}},
      {{2026, 12, 31}, {2027, 1, 31}},
      {{2026, 13, 1}, {2026, 13, 1}},
      {{2026, 5, 1, 25, 0}, {2026, 5, 1, 25, 0}},
  };
  for (const auto& [from, to] : cases) EXPECT_EQ(NextMonth(from), to);
}

TEST_F(Screening, StepsAreCountedFromTheUnderlyingsPrice) {
  // On a strike, two steps mean that strike and two on either side: 3050 gives 2950 to 3150.
  // Between strikes there is no middle one, so 3051 with one step gives 3050 and 3100. Without a
  // last price the previous settlement counts, beyond the ends of the series only the strikes that
  // exist remain, and without both prices nothing passes.
  const struct {
    int32_t last;
    int32_t prev_settlement;
    int steps;
    QString passing;
  } cases[] = {
      {3050, 0, 2, "C2950 C3000 C3050 C3100 C3150"},
      {3051, 0, 1, "C3050 C3100"},
      {0, 2900, 1, "C2900 C2950"},
      {5000, 0, 2, "C3150 C3200"},
      {0, 0, 9, ""},
  };
  for (const auto& [last, prev_settlement, steps, passing] : cases) {
    future_.last = last;
    future_.prev_settlement = prev_settlement;
    EXPECT_EQ(Passing({.puts = false, .atm_steps = steps}), passing);
  }
  future_.last = 3010;
  EXPECT_EQ(Passing({.atm_steps = 1}), "C3000 P3000 C3050 P3050");
}

TEST_F(Screening, EachCriterionHasItsEdge) {
  const PackedDateTime expiry = Options().GetExpiryDate(store_.Call(3000)).value();
  // One more than the share asked for below: 10 % of 40000 is 4000, and 50 % of 36000 is 18000.
  GetQuoteRecord(store_.Call(2900))->volume = 4001;
  GetQuoteRecord(store_.Put(3200))->open_interest = 18001;
  future_.volume = 40000;
  future_.open_interest = 36000;
  // 103 for what is worth 100, on 3000: a premium of 0.1 %.
  GetQuoteRecord(store_.Call(2900))->last = 1030;
  // 50 for what is worth 3000 - 2950 = 50: no premium at all. A limit of 0 still leaves it out, so
  // a premium has to be below the limit and not equal to it.
  GetQuoteRecord(store_.Call(2950))->last = 500;
  // In the money excludes the strike of 3000 itself. The expiry limit includes its own minute, as
  // the packed value less one lets nothing pass. Volume and open interest together leave nothing,
  // because C2900 meets only the first and P3200 only the second.
  const std::pair<FilterCriteria, QString> cases[] = {
      {{.calls = false, .puts = false}, ""},
      {{.in_the_money_only = true}, "C2900 C2950 P3050 P3100 P3150 P3200"},
      {{.expiry_limit = expiry, .calls = false, .atm_steps = 1}, "P2950 P3000 P3050"},
      {{.expiry_limit = PackedDateTime(expiry.value() - 1)}, ""},
      {{.volume_percent = 10}, "C2900"},
      {{.open_interest_percent = 50}, "P3200"},
      {{.volume_percent = 10, .open_interest_percent = 50}, ""},
      {{.puts = false, .premium_limit = 0.11}, "C2900 C2950"},
      {{.puts = false, .premium_limit = 0.09}, "C2950"},
      {{.puts = false, .premium_limit = 0}, ""},
  };
  for (const auto& [criteria, passing] : cases) EXPECT_EQ(Passing(criteria), passing);

  // A fund's volume counts single shares.
  const_cast<IDS&>(store_.Record("m2701")).volume_unit = 100;
  // Divided by the unit of 100 this is 40000 again, so the 4001 of C2900 is still just above 10 %.
  future_.volume = 4'000'000;
  EXPECT_EQ(Passing({.volume_percent = 10}), "C2900");
}

TEST_F(Screening, AReplyWritesWhicheverPriceIsGivenOfInstrumentsThatExist) {
  const QuoteRecord& call = *GetQuoteRecord(store_.Call(3000));
  // Copied before the reply is applied, since call refers to the live record.
  const int32_t call_reference = call.prev_settlement;
  Bytes reply;
  // A zero means that the price is not given: the future keeps its last price of 3000 and takes
  // 2800, the call takes 77 and keeps its previous settlement. The record between them names an
  // instrument that does not exist and must not stop the one after it.
  AppendRanked(reply, store_.Future(), 0, 2800);
  AppendRanked(reply, {.market = kOptionDce, .index = 60000}, 1, 1);
  AppendRanked(reply, store_.Call(3000), 77, 0);

  // One byte is missing at the very end, yet not even the complete first record may be written.
  FillIdleQuotes({reply.data(), reply.size() - 1}, ColumnId::kChange);
  EXPECT_NE(+future_.prev_settlement, 2800);
  FillIdleQuotes(reply, ColumnId::kChange);
  EXPECT_THAT(
      (std::array{+future_.last, +future_.prev_settlement, +call.last, +call.prev_settlement}),
      ElementsAre(3000, 2800, 77, call_reference));
}

TEST_F(Screening, ResultsGoToTheUsersBlockOfThatNameOrNowhere) {
  const std::vector<STKPTR> options = {store_.Call(3000), store_.Put(3000)};
  // A block of the same name that is not the user's own. The result must go to a new block beside
  // it, not into it.
  const BlockId shipped = Blocks().SetBlock({.identity = "x", .name = "hot"});
  const BlockId made = StoreResultInBlock("hot", std::span(options).first(1)).value();
  EXPECT_NE(made, shipped);
  // The name is matched without regard to case, and the two options replace the one stored before.
  EXPECT_EQ(StoreResultInBlock("HOT", options), made);
  EXPECT_EQ(Blocks().FindBlockById(made)->items.size(), 2U);

  const QString file = (UserFolder() / "blocks.ini").Resolve();
  // A folder with something in it now stands where the file was, so the blocks cannot be saved.
  // Both attempts must then report failure and leave the blocks in memory as they were: two items
  // in the old one and no new one.
  ASSERT_TRUE(QFile::remove(file) && QDir().mkpath(file + "/in the way"));
  EXPECT_EQ(StoreResultInBlock("hot", std::array{store_.Put(2900)}), std::nullopt);
  EXPECT_EQ(StoreResultInBlock("new", options), std::nullopt);
  EXPECT_EQ(Blocks().FindBlockById(made)->items.size(), 2U);
  EXPECT_EQ(Blocks().FindBlockByName("new"), nullptr);
}

class ScreeningWindow : public Screening {
 protected:
  // Starts with a name that is accepted, so that each test meets only the refusal it provokes.
  ScreeningWindow() {
    ShowActive(form_);
    Name("期权");
  }

  void Name(const QString& name) { Find<TXPComboBox>(form_, "XPComboBox1").setEditText(name); }

  // Joins whatever prompts came up, so a second, unexpected one also makes the comparison fail.
  QString Refusal() {
    Press(form_, "XPButton1");
    return prompts_.TakeTexts().join(u'|');
  }

  // The screening shows a dialog that closes by itself, and the script waits for that. It has to
  // live until the button's press has returned, which it does because the text is taken before the
  // script is destroyed.
  QString Report() {
    ModalScript script;
    script.OnDialog([](QDialog& bar) { EXPECT_TRUE(WaitUntil([&] { return !bar.isVisible(); })); });
    return Refusal();
  }

  ScriptedPrompts prompts_;
  TOptionFilterForm form_{nullptr};
};

TEST_F(ScreeningWindow, MistakesAreRefused) {
  const std::tuple<const char*, const char*, QString, QString> cases[] = {
      {"XPCheckBox5", "XPEdit1", "-0.5", "成交量比较值输入错误！"},
      {"XPCheckBox6", "XPEdit2", "-1", "持仓量比较值输入错误！"},
      {"XPCheckBox7", "XPEdit3", "0", "平直期权上下档位数输入错误！"},
  };
  for (const auto& [box, edit, typed, refusal] : cases) {
    Press(form_, box);
    Find<TXPEdit>(form_, edit).setText(typed);
    EXPECT_EQ(Refusal(), refusal);
    // Pressing the box again switches its criterion off, or its mistake would also be there for
    // the next case.
    Press(form_, box);
  }
  for (const char* name : {"", "一二三四五六七八"}) {
    Name(name);
    EXPECT_EQ(Refusal(), "板块名称过长或为空！");
  }
}

// The first criterion needs figures from the server and is refused. After an empty result the form
// stays open for another try, and it closes once a result has been stored.
TEST_F(ScreeningWindow, WithoutALinkOnlyWhatNeedsNoFiguresIsScreened) {
  Press(form_, "XPRadioButton5");
  EXPECT_EQ(Report(), "行情未连接，不可按此条件筛选");
  for (const char* kind : {"XPCheckBox1", "XPCheckBox2", "XPCheckBox8"}) Press(form_, kind);
  EXPECT_EQ(Report(), "筛选到的期权个数为0！");
  EXPECT_TRUE(form_.isVisible());

  Press(form_, "XPRadioButton4");
  Press(form_, "XPCheckBox1");
  EXPECT_EQ(Report(), "筛选到2个期权品种\r\n并成功存储到期权板块");
  EXPECT_FALSE(form_.isVisible());
}

}  // namespace
}  // namespace vexa
