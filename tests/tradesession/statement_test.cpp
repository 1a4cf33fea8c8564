/*
 * Checks how a broker's daily statements are fetched, kept and turned into figures. The walk tests
 * go through a logged-in account: they ask for a range of days, let the rig's seconds pass, then
 * look at the requests the broker got, at the series and at the messages sent to a window. The
 * parser tests feed texts straight in, with a context and a series that carry over from one call
 * to the next, so that repeated and earlier statements matter. The cache test needs no account and
 * compares packed bytes.
 */
#include <gmock/gmock.h>

#include "platform/os/files/file.h"
#include "support/tradesession/trade_rig.h"
#include "tradesession/statements/statement_cache.h"
#include "tradesession/statements/statement_parser.h"
#include "tradesession/statements/statement_text.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

std::vector<double> BalancesOf(const StatisticsSeries& series) {
  std::vector<double> balances;
  for (const DatedBalance& day : series.equity_curve) balances.push_back(day.balance);
  return balances;
}

class StatementWalk : public testing::Test {
 protected:
  StatementWalk() {
    EXPECT_TRUE(CopyFile("..\\cfg\\seats\\SimClear.ini", kStatementLayoutFile));
    window_.On<StatementWalkDone>([this](const auto&) { endings_.append("done"); });
    window_.On<StatementWalkFailed>(
        [this](const auto& failed) { endings_.append(failed.text.ToQString()); });
  }

  // The days that the broker was asked for.
  QStringList Walk(GbkView start, GbkView end, int days, DateTimeFields limit = {2027, 1, 1}) {
    // The broker's list also holds the requests of earlier walks, so only those past this count
    // belong to the new one. The default limit lies after every date used here and cuts nothing
    // off.
    const size_t before = rig_.broker().Requests<StatementRequest>().size();
    EXPECT_TRUE(rig_.account().statements().BeginWalk({window_.handle(), start, end, days, limit}));
    rig_.PassSeconds(days + 1);
    const auto requests = rig_.broker().Requests<StatementRequest>();
    QStringList asked;
    for (size_t i = before; i < requests.size(); ++i) asked.append(requests[i].date.ToQString());
    return asked;
  }
  const StatisticsSeries& series() { return rig_.account().statements().series(); }

  TradeRig rig_{TempHome::Content::kShipped};
  Mailbox window_;
  QStringList endings_;
};

TEST_F(StatementWalk, FetchesEachTradingDayOnceAndPassesOverAMissingOne) {
  for (const auto& [day, balance] : {std::pair(20260304, 100), {20260305, 200}, {20260309, 300}}) {
    rig_.broker().AddStatement(kTraderAccount, day, balance);
  }
  ASSERT_TRUE(rig_.LogIn());
  // 7 and 8 March are a weekend and are not asked for. 6 March is asked for but has no statement,
  // and the walk still goes on to the 9th.
  EXPECT_THAT(Walk("20260304", "20260309", 5),
              ElementsAre("20260304", "20260305", "20260306", "20260309"));
  const std::vector<double> balances = BalancesOf(series());
  // The curve opens with a starting balance, which is left open here; the three statements follow
  // it.
  EXPECT_THAT(balances, ElementsAre(testing::_, 100, 200, 300));
  EXPECT_EQ(rig_.account().statements().query().account_number.view(), kTraderAccount);

  // 5 and 9 March now come without a request, and the balances must still be the same as after the
  // first walk.
  EXPECT_THAT(Walk("20260304", "20260309", 5), ElementsAre("20260304", "20260306"));
  EXPECT_EQ(BalancesOf(series()), balances);

  // The limit date is not reached, and a corrupt day counts as empty.
  ASSERT_TRUE(SaveFile(rig_.account().folder() / "settle\\20260305", Bytes(9, 0xFF)));
  Walk("20260304", "20260309", 5, {2026, 3, 9});
  // Only 4 March is left to count: the 5th is corrupt, the 6th has no statement and the 9th is the
  // limit.
  EXPECT_EQ(rig_.account().statements().query().statement_count, 1);

  rig_.broker().faults().Add<StatementRequest>({});
  EXPECT_THAT(Walk("20260304", "20260309", 5), SizeIs(1));
  // The fixture gathers the endings of all four walks. The refused one stops after its first
  // request and reports a text instead of "done".
  EXPECT_THAT(endings_, ElementsAre("done", "done", "done", testing::Truly([](const QString& text) {
                                      return text.contains("柜台拒绝");
                                    })));
}

TEST_F(StatementWalk, ReadsADayOfTradingAsTheBrokerPrintsIt) {
  ASSERT_TRUE(rig_.LogIn());
  rig_.Trade("rb2605", 3199);
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
  rig_.Trade("rb2605", 3210);
  rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 1);
  // The day has to end before its statement can be fetched, and the account then logs in afresh.
  rig_.model().RollDay();
  rig_.Restart();
  ASSERT_TRUE(rig_.LogIn());
  Walk("20260311", "20260311", 1);

  ASSERT_THAT(series().fills, SizeIs(2));
  EXPECT_EQ(series().fills[0].contract.view(), "rb2605");
  EXPECT_EQ(series().fills[0].price, 3200);
  EXPECT_EQ(series().fills[0].volume, 3);
  ASSERT_THAT(series().closes, SizeIs(1));
  EXPECT_EQ(series().closes[0].open_price, 3200);
  // One lot bought at 3200 and sold 10 higher, at 10 tonnes a lot, makes 100.
  EXPECT_THAT(series().close_profits, ElementsAre(100));
  ASSERT_THAT(series().positions, SizeIs(1));
  EXPECT_EQ(series().positions[0].long_volume, 2);
  EXPECT_EQ(series().floating_profit, series().positions[0].floating_profit);
}

// Columns count from 1 and empty cells are skipped: in "|8801||王億|" the name is column 2.
constexpr char kTableLayout[] =
    "[Base]\n展示形式=表格\n资产帐号-列=1\n客户姓名-列=2\n时间-列=3\n"
    "[Asset]\n展示形式=表格\nColumn Limit=5\n起初结存-列=1\n入金-列=2\n出金-列=3\n期末结存-列=5\n"
    "[Position]\n表格名称与内容的行距=1\nColumn Limit=6\n品种-列=1\n交割期-列=2\n合约名称-列=3\n"
    "买持-列=4\n浮动盈亏-列=5\n交易所-列=6\n"
    "[Record]\n表格名称与内容的行距=1\nColumn Limit=0\n";

// The second byte of 億 is a "|".
constexpr char kTableStatement[] =
    "客户帐单_交易编码\n|8801||王億|20260305|\n客户帐单_资金清单\n|1000|50|0|x|1075.5|\n"
    "成交记录\nno end mark\n"
    "持仓汇总\n|IF|1406|沪深|2|20.5|CFFEX-Shanghai|\n|rb|2605|7|5|SHFE|\n|cu|2604|--------\n";

TEST(StatementParser, ReadsTheTableForm) {
  const Profile layout{ByteView(Gbk(kTableLayout).view())};
  StatementQueryContext context{.start_date = GbkView("20260302")};
  StatisticsSeries series;
  // The same day parsed again must add nothing: one statement, two positions and a floating profit
  // of 20.5 + 5 = 25.5, not 51.
  for (int twice = 0; twice < 2; ++twice) {
    StatementParser::ParseStatement(Gbk(kTableStatement), layout, context, series);
  }
  EXPECT_EQ(context.statement_count, 1);
  EXPECT_EQ(context.customer_name.view(), "王億");
  EXPECT_THAT(BalancesOf(series), ElementsAre(1000, 1075.5));
  EXPECT_THAT(series.transfers, ElementsAre(50));
  EXPECT_THAT(series.fills, IsEmpty());
  ASSERT_THAT(series.positions, SizeIs(2));
  EXPECT_EQ(series.positions[0].contract.view(), "IF1406");
  EXPECT_EQ(series.positions[0].exchange.view(), "CFFEX-S");
  // With the name missing, the row has five cells instead of six, so the 7 stands in column 3
  // though the layout puts the long volume in column 4.
  EXPECT_EQ(series.positions[1].long_volume, 7) << "the row has no name";
  EXPECT_EQ(series.floating_profit, 25.5);

  // The new date rules out a repeat as the reason: it is the word in place of the opening balance
  // that keeps this statement from being counted.
  const QString totals = QString(kTableStatement).replace("0305", "0306").replace("1000", "合计");
  StatementParser::ParseStatement(Gbk(totals), layout, context, series);
  EXPECT_EQ(context.statement_count, 1);
}

TEST(StatementParser, TakesTheStartingBalanceFromTheLastStatementBeforeTheRange) {
  StatementQueryContext context{.start_date = GbkView("20260302")};
  StatisticsSeries series;
  for (const char* text : {"日  期: 20260227 上日结存: 1 当日结存: 2 手续费: 9",
                           "日  期: 20260226 当日结存: 8", "日  期:20260303 当日结存:3 手续费:4"}) {
    StatementParser::ParseStatement(Gbk(text), {}, context, series);
  }
  // The closing 2 of 27 February is the starting balance. The 8 of the 26th is parsed later but is
  // older, so it must not replace it.
  EXPECT_THAT(BalancesOf(series), ElementsAre(2, 2, 3));
  EXPECT_EQ(series.dates.at(0).view(), "20260302");
  // The fee of 9 belongs to a day before the range and is left out.
  EXPECT_THAT(series.fees, ElementsAre(4));
}

TEST(StatementParser, TellsNumbersFromWords) {
  for (const char* text : {"0.5", "-3", "-0.5", "12.75"})
    EXPECT_TRUE(IsNumberText(Gbk(text))) << text;
  for (const char* text : {"", ".5", "+", "1.2.3", "12a"})
    EXPECT_FALSE(IsNumberText(Gbk(text))) << text;
}

TEST(StatementCache, ReadsItsFormatAndNothingThatIsCutOrClaimsTooMuch) {
  Bytes file = {2, 0, 0, 0, 0x78, 0x01, 0xCB, 0xCF, 0x06, 0x00, 0x01, 0x4B, 0x00, 0xDB};
  // Comparing exact bytes, not just a round trip, also catches a change of format made to both
  // functions at once.
  EXPECT_EQ(PackStatementFile("ok"), file);
  EXPECT_EQ(UnpackStatementFile(file).view(), "ok");
  // Every shorter length is tried, from nothing to one byte too few, so a lost last byte must be
  // noticed as well.
  for (size_t size = 0; size < file.size(); ++size) {
    EXPECT_THAT(UnpackStatementFile({file.data(), size}), IsEmpty()) << size;
  }
  file[3] = 0xFF;
  EXPECT_THAT(UnpackStatementFile(file), IsEmpty());
}

}  // namespace
}  // namespace vexa
