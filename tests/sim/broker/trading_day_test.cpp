// Two trading days over real TLS, against figures worked by hand. A lot of rebar is 10 tons.
#include <gmock/gmock.h>

#include <QUrl>

#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "sim/broker/broker.h"
#include "support/core/core_home.h"
#include "support/platform/waiting.h"
#include "support/sim/test_simulator.h"
#include "tradegw/gateway_client.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using Levels = std::vector<PresetLevel>;

// Finds what is in a statement by nothing but the shipped layout.
class StatementReader {
 public:
  // The bars that frame the tables turn into blanks, so that Words can split table cells and
  // labelled values alike at whitespace.
  explicit StatementReader(GbkView text) : text_(text.ToQString().replace('|', ' ')) {}

  // The words after the labels, with blanks between.
  QString Labelled(const Gbk& section, const std::vector<Gbk>& keys) const {
    // A value is the first word after its label. A label that the text lacks yields an empty word,
    // so the comparison in the test fails instead of the reader crashing.
    QStringList words;
    for (const Gbk& key : keys) words << Words(After(Layout(section, key + "显示"_gbk))).value(0);
    return words.join(' ');
  }

  // Cuts a table out of the text, from below its heading to the layout's end mark, flattens it to
  // words and deals these out as rows. This works as long as no cell is empty or has a blank
  // inside, since either would shift the cells behind it.
  QStringList Rows(const Gbk& section, const Gbk& heading, const std::vector<Gbk>& columns) const {
    // The count of line breaks to pass after the heading's mark: with 2, the rest of the heading's
    // own line and the line below it are dropped.
    const int gap = Layout("Record", "表格名称与内容的行距").toInt();
    const QString body = After(Layout(section, heading + "显示"_gbk)).section('\n', gap);
    const QStringList words = Words(body.section(Layout(section, "终止信号"), 0, 0));
    QStringList rows;
    // The layout's column count is the step from row to row, so it must be above zero for the loop
    // to advance.
    for (int first = 0; first < words.size(); first += Layout(section, "Column Limit").toInt()) {
      QStringList row;
      for (const Gbk& column : columns) {
        // The layout numbers columns from 1. With 11 columns, column 3 of the second row is word
        // 11 + 3 - 1 = 13.
        row << words.value(first + Layout(section, column + "-列"_gbk).toInt() - 1);
      }
      rows << row.join(' ');
    }
    return rows;
  }

  // The order here is that of the expected strings: previous balance, deposits and withdrawals,
  // closed profit, fees, closing balance, margin, available funds.
  QString Funds() const {
    return Labelled("Asset", {"上日结存", "出入金", "平仓盈亏", "手续费", "当日结存", "保证金占用",
                              "可用资金"});
  }

 private:
  static QString Layout(const Gbk& section, const Gbk& key) {
    return GetProfileString("..\\cfg\\seats\\SimClear.ini", section, key).ToQString();
  }
  static QStringList Words(const QString& text) {
    return text.simplified().split(' ', Qt::SkipEmptyParts);
  }
  QString After(const QString& mark) const { return text_.section(mark, 1); }

  QString text_;
};

// Drives the simulator from two sides: as the exchange, through prices, books and day rolls, and
// as the terminal, through the gateway, whose replies gather in one queue. The helpers take
// replies from it by code, so each test reads them in the order it cares about.
class TradingDays : public testing::Test {
 protected:
  // Rebar was last settled at 3200, and has not traded yet on Friday the 13th.
  TradingDays() {
    simulator_.Quote(sim_stock::kRebar);  // Awake, it has no day so far to make up.
    // The first roll opens a fresh day whose one pushed price is 3200, so the second roll has
    // nothing else to settle at.
    simulator_.RollDay();
    simulator_.PushPrice(sim_stock::kRebar, 3200);
    simulator_.RollDay();
    mailbox_.On<TradeReply>([this](const TradeReply& reply) { replies_.push_back(reply); });
  }

  // Takes the oldest reply with this code and leaves the others queued, so pushes that arrive in
  // between are kept for a later call. It throws when none comes in time, which ends the test at
  // once.
  TradeReply Next(ReplyCode code) {
    const auto next = [&] { return std::ranges::find(replies_, code, &TradeReply::code); };
    if (!WaitUntil([&] { return next() != replies_.end(); })) throw std::runtime_error("no reply");
    TradeReply reply = *next();
    replies_.erase(next());
    return reply;
  }

  // Whether a statement waits to be confirmed.
  bool LogIn() {
    // Any login reply will do for Next, so an unread one from an earlier event would be taken for
    // the answer to this request.
    gateway_.TradeLogin(mailbox_.handle(), {.account = "8801", .password = "secret"});
    return std::get<TradeLoginState>(Next(ReplyCode::kLogin).data).statement_to_confirm;
  }

  // The roll ends the session, and the notice of that comes as a login reply. It has to be taken
  // before LogIn, which would otherwise read it as its own answer. Leftover pushes of the old day
  // are dropped so that they can't be mistaken for new ones.
  void RollDay() {
    simulator_.RollDay();
    EXPECT_EQ(Next(ReplyCode::kLogin).text, "交易日已切换，请重新登录");
    replies_.clear();
    EXPECT_TRUE(LogIn());
  }

  void SetBook(const Levels& bids, const Levels& asks) {
    // The book goes straight to the broker and not through the gateway, so it can overtake a
    // request that the broker has not answered yet.
    simulator_.WithBroker([&](SimBroker& broker) { broker.SetBook("rb2605", bids, asks); });
  }

  // Buys open and sells close; a price of 0 is any. The text of its refusal.
  Gbk TryOrder(TradeDirection direction, int32_t volume, double price) {
    // The direction alone picks the offset, so these tests can hold long positions but never open
    // short ones.
    const bool buys = direction == TradeDirection::kBuy;
    const OrderRequest order{
        .exchange_id = GbkView("SHFE"),
        .instrument_id = GbkView("rb2605"),
        .direction = direction,
        .offset = buys ? OffsetFlag::kOpen : OffsetFlag::kClose,
        .price_type = price > 0 ? OrderPriceType::kLimit : OrderPriceType::kAnyPrice,
        .price = price,
        .volume = volume};
    gateway_.TradeSendOrder(order);
    // Waiting for the outcome means that the broker has the order before the test changes the book
    // again.
    return std::get<OrderOutcome>(Next(ReplyCode::kOrderOutcome).data).text;
  }

  void Order(TradeDirection direction, int32_t volume, double price) {
    EXPECT_EQ(TryOrder(direction, volume, price), "");
  }

  QString NextFill() {
    const auto fill = std::get<Trade_Lite>(Next(ReplyCode::kFillPush).data);
    return Format("%d at %g", fill.volume, fill.price);
  }

  // The reply for the first currency is the one reported. The loop then reads on to the reply
  // without a CurrencyFunds, which ends the answer, so that nothing of it is left for the next
  // call.
  QString Funds() {
    gateway_.TradeQueryAccount({}, {});
    const auto funds = std::get<CurrencyFunds>(Next(ReplyCode::kFunds).data);
    while (Next(ReplyCode::kFunds).As<CurrencyFunds>()) continue;
    return Format("closed %g open %g fees %g margin %g frozen %g equity %.2f available %.2f",
                  funds.close_profit, funds.position_profit, funds.fees, funds.margin, funds.frozen,
                  funds.equity, funds.available);
  }

  Gbk Statement(const StatementRequest& request) {
    gateway_.TradeQuerySettlement(request, {});
    return Next(ReplyCode::kStatement).text;
  }

  void TradeOnFriday() {
    ASSERT_FALSE(LogIn());
    SetBook({{3199, 5}}, {{3200, 1}, {3201, 2}, {3202, 9}});
    // Five lots at up to 3201 take 1 at 3200 and 2 at 3201. The ask at 3202 is too dear, so 2 lots
    // rest until the next book offers 1 at 3198.
    Order(TradeDirection::kBuy, 5, 3201);
    EXPECT_EQ(NextFill(), "1 at 3200");
    EXPECT_EQ(NextFill(), "2 at 3201");
    SetBook({{3197, 5}}, {{3198, 1}});
    EXPECT_EQ(NextFill(), "1 at 3198");
    // The three fills are worth 32000 + 64020 + 31980 = 128000 yuan, of which fees take 0.01% and
    // margin 10%. The lot still resting at 3201 freezes 3201 margin and 3.20 fee. At a last price
    // of 3200 the gains and losses of the open lots cancel out.
    EXPECT_EQ(Funds(),
              "closed 0 open 0 fees 12.8 margin 12800 frozen 3204.2 "
              "equity 9999987.20 available 9983983.00");

    // The oldest order push serves to name the order, although it has been filled further since.
    gateway_.TradeCancelOrder(std::get<CVexaOrderField>(Next(ReplyCode::kOrderPush).data), {});
    Funds();  // The broker has the cancel once it has answered.
    SetBook({{3210, 2}}, {{3211, 1}});
    Order(TradeDirection::kSell, 2, 0);
    EXPECT_EQ(NextFill(), "2 at 3210");
    simulator_.PushPrice(sim_stock::kRebar, 3210, 1);
    simulator_.PushPrice(sim_stock::kRebar, 3220, 1);
    // The sale closes the oldest lots first: 3210 - 3200 and 3210 - 3201 make 19 points, or 190
    // yuan. The lots left, at 3201 and 3198, gain 19 + 22 points at 3220, or 410 yuan. Their
    // margin is a tenth of 63990.
    EXPECT_EQ(Funds(),
              "closed 190 open 410 fees 19.22 margin 6399 frozen 0 "
              "equity 10000580.78 available 9994181.78");
  }

  // Declared first, so that the files exist before the other members start and until they are
  // gone.
  CoreHome home_{TempHome::Content::kShipped};
  TestSimulator simulator_;
  Mailbox mailbox_;
  GatewayClient gateway_;
  std::deque<TradeReply> replies_;
};

TEST_F(TradingDays, FundsAndStatementsMatchTheFiguresWorkedByHand) {
  TradeOnFriday();
  EXPECT_TRUE(Statement({}).view().Contains("未生成"_gbk));

  // The two pushes of one lot each, at 3210 and 3220, make the average. The test's own fills do
  // not enter it.
  RollDay();  // It settles at the average, 3215.
  const StatementReader friday(Statement({}));
  EXPECT_EQ(friday.Labelled("Base", {"客户号", "客户名称", "日期"}), "8801 模拟客户 20260313");
  // In the default style the balance holds closed profit only: 10000000 + 190 - 19.22. Available
  // funds also count the open 140 + 170 at 3215, less the margin of 6430.
  EXPECT_EQ(friday.Funds(), "10000000.00 0.00 190.00 19.22 10000170.78 6430.00 9994050.78");
  EXPECT_THAT(friday.Rows("Record", "成交记录",
                          {"成交日期", "交易所", "合约", "买卖", "投保", "成交价", "手数", "成交额",
                           "开平", "手续费", "平仓盈亏"}),
              ElementsAre("20260313 SHFE rb2605 买 投机 3200.0000 1 32000.00 开 3.20 0.00",
                          "20260313 SHFE rb2605 买 投机 3201.0000 2 64020.00 开 6.40 0.00",
                          "20260313 SHFE rb2605 买 投机 3198.0000 1 31980.00 开 3.20 0.00",
                          "20260313 SHFE rb2605 卖 投机 3210.0000 2 64200.00 平 6.42 190.00"));
  gateway_.TradeConfirmSettlement();
  EXPECT_FALSE(Next(ReplyCode::kStatementConfirmed).failed);
  EXPECT_FALSE(LogIn());

  SetBook({{3204, 1}}, {});
  Order(TradeDirection::kSell, 1, 3200);
  simulator_.PushPrice(sim_stock::kRebar, 3230, 1);
  RollDay();
  const StatementReader monday(
      Statement({"20260316", StatementKind::kDay, StatementStyle::kMarkToMarket}));
  // Marked to market, the day starts from Friday's balance with its open 310 included. The sale at
  // 3204 is measured from the settlement of 3215 and loses 110, and the lot left gains 150 from
  // 3215 to 3230.
  EXPECT_EQ(monday.Funds(), "10000480.78 0.00 -110.00 3.20 10000517.58 3230.00 9997287.58");
  EXPECT_THAT(
      monday.Rows("Cover and Liquidation", "平仓明细",
                  {"成交日期", "交易所", "合约", "开仓日期", "买卖", "手数", "开仓价", "昨结算",
                   "成交价", "平仓盈亏"}),
      ElementsAre("20260316 SHFE rb2605 20260313 卖 1 3201.0000 3215.0000 3204.0000 -110.00"));
  EXPECT_THAT(monday.Rows("Position", "持仓汇总",
                          {"交易所", "合约代码", "买持", "买均价", "卖持", "卖均价", "今结算",
                           "浮动盈亏", "持仓盯市盈亏", "保证金占用", "投保"}),
              ElementsAre("SHFE rb2605 1 3198.0000 0 0.0000 3230.0000 320.00 150.00 3230.00 投机"));

  // The default style measures the same sale from its opening price: 3204 - 3201 gives 30 yuan,
  // and with Friday's 190 the month has 220. Marked to market, the month has 190 - 110 = 80. Both
  // styles agree on the available funds.
  const std::pair<StatementRequest, const char*> others[] = {
      {{"20260316"}, "10000170.78 0.00 30.00 3.20 10000197.58 3230.00 9997287.58"},
      {{"202603", StatementKind::kMonth},
       "10000000.00 0.00 220.00 22.42 10000197.58 3230.00 9997287.58"},
      {{"", StatementKind::kMonth, StatementStyle::kMarkToMarket},
       "10000000.00 0.00 80.00 22.42 10000517.58 3230.00 9997287.58"},
  };
  for (const auto& [request, funds] : others) {
    EXPECT_EQ(StatementReader(Statement(request)).Funds(), funds);
  }
  // In turn: a day before the account traded, the day still running, a month asked for without the
  // month kind, and a date with a stray letter.
  for (const char* date : {"20260312", "20260317", "202603", "20260316x"}) {
    EXPECT_TRUE(Statement({date}).view().Contains("未生成"_gbk)) << date;
  }
}

TEST_F(TradingDays, EachRefusalReachesTheTerminalWithItsText) {
  using enum TradeDirection;
  LogIn();
  SetBook({}, {{3200, 1}});
  // Uses up the whole ask, so that the cancel below comes too late, and leaves one lot to sell.
  Order(kBuy, 1, 3200);
  gateway_.TradeCancelOrder(std::get<CVexaOrderField>(Next(ReplyCode::kOrderPush).data), {});
  EXPECT_EQ(Next(ReplyCode::kCancelFailed).text, "委托已全部成交，不可撤单");
  EXPECT_EQ(TryOrder(kSell, 2, 3200), "超过可平仓数量");
  // From here each order breaks one rule and is otherwise acceptable, so that the text shows which
  // check refused it.
  EXPECT_EQ(TryOrder(kBuy, 1, 3200.5), "价格不是最小变动价位的整数倍");
  EXPECT_EQ(TryOrder(kBuy, 1, 3361), "价格超出涨跌停板");
  EXPECT_EQ(TryOrder(kBuy, 501, 3200), "委托数量不合法");
  simulator_.WithBroker([](SimBroker& broker) {
    // Withdraws the whole opening balance, which leaves less than the margin of one lot.
    broker.Account("8801").ledger.Deposit(kBaseCurrency, -BrokerLedger::kOpeningYuan);
  });
  EXPECT_EQ(TryOrder(kBuy, 1, 3200), "资金不足");
  // Moves the clock into a pause of trading. The sale is of the one lot held, so the hour is all
  // that stands against it.
  simulator_.AdvanceClock(std::chrono::minutes(45));
  EXPECT_EQ(TryOrder(kSell, 1, 3200), "当前不在交易时间");
}

TEST_F(TradingDays, EachBankAddressIsAPageOfTheWebServer) {
  LogIn();
  gateway_.TradeQueryBankList();
  for (const char* title : {"银期转帐", "入金", "出金"}) {
    const QUrl url(std::get<BankAddress>(Next(ReplyCode::kBankAddress).data).url.ToQString());
    EXPECT_EQ(url.authority(), simulator_.web_host().ToQString());
    // Looks the path up in the simulator's world instead of fetching it over the network. A path
    // without a page gives an empty title, which fails the comparison.
    const std::optional<Article> page = simulator_.With(
        [&](Simulator& simulator) { return WriteArticle(simulator.world(), url.path()); });
    EXPECT_EQ(page.value_or(Article()).title, title);
  }
}

}  // namespace
}  // namespace vexa
