/*
 * Checks the quote panel from single items up to the whole laid-out block. Item tests write a
 * quote into a test store and compare label, text and colour; layout tests run the same kind of
 * source through LayOutQuoteBlock and examine its texts, rectangles and price zones. The last
 * tests cover price conversion, whose on or off state lives in the fixture's PriceDisplay and can
 * carry over from one Load to the next.
 */
#include "calc/bonds/bonds_data_center.h"
#include "calc/data_center.h"
#include "chart/figures/quote_layout.h"
#include "core/no_value.h"
#include "platform/os/format.h"
#include "support/calc/bond_store.h"

namespace vexa {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

QuoteSource SourceOf(GbkView code, const PriceDisplay& display) {
  return {LoadedStock::Of(TestStore::Stock(code)).value(), display, CDataAgent::At(AgentId::kNone)};
}

// "label text", and a letter for the colour: + rising, - falling, = level, # a plain figure.
QString ItemOf(GbkView code, int item) {
  const PriceDisplay display;
  const QuoteSource source = SourceOf(code, display);
  const ItemValue value = FormatQuoteItem(source, static_cast<QuoteItem>(item));
  // The lookup with at() throws for a colour outside these four, so an unexpected one fails the
  // test.
  const std::map<ThemeColor, const char*> marks = {{ThemeColor::kRising, "+"},
                                                   {ThemeColor::kFalling, "-"},
                                                   {ThemeColor::kLevel, "="},
                                                   {ThemeColor::kFigure, "#"}};
  return Format("%s %s %s", QuoteItemLabel(source, static_cast<QuoteItem>(item)), value.text,
                marks.at(value.color));
}

// A failure is reported at the line in this helper, so the item number is streamed to tell the
// cases apart.
void ExpectItems(GbkView code, std::initializer_list<std::pair<int, const char*>> expected) {
  for (const auto& [item, text] : expected) EXPECT_EQ(ItemOf(code, item), text) << item;
}

std::vector<TestMarket> PanelMarkets() {
  std::vector<TestMarket> markets = SampleMarkets();
  // Different book depths per market let one fixture show a single level for 030101 and ten for
  // 600000.
  markets[kSampleCzce].info.types[0].depth_levels = 1;
  markets[kSampleShse].info.types[1].depth_levels = 10;
  markets.push_back(MakeMarket(3000, "COMEX", MarketKind::kForeignFutures,
                               {MakeStockType(StockKind::kForeignFuture, "METAL")},
                               {{"GC04", "美黄金", "", 0, 1}, {"SI05", "美白银", "", 0, 3}}));
  markets.push_back(MakeMarket(5000, "SPOT", MarketKind::kSpot,
                               {MakeStockType(StockKind::kSpotContract, "SPOT")},
                               {{"AUTD", "黄金延期", "", 0, 2}}));
  return markets;
}

class QuoteItems : public testing::Test {
 protected:
  // Reloads display_ for the code on each call. By default no height limit applies: wanted_height
  // pulls rows closer together but keeps them, while most_height drops rows that do not fit.
  QuoteLayout LayoutOf(GbkView code, bool deep_book = true, int wanted_height = INT_MAX,
                       int most_height = INT_MAX) {
    TChildView::CreateViewFonts();
    display_.Load(store_.Stock(code));
    return LayOutQuoteBlock(SourceOf(code, display_), {TChildView::Fonts(), 214, items_, deep_book,
                                                       wanted_height, most_height});
  }

  static QStringList Texts(const QuoteLayout& layout) {
    QStringList texts;
    for (const QuoteLayout::Text& text : layout.texts) texts << text.text;
    return texts;
  }

  TestStore store_{PanelMarkets(), CoreHome::Content::kShipped};
  CalcScope registries_;
  PriceDisplay display_;
  DetailItems items_ = LoadDetailItems(DetailCategory::kFutures);
};

TEST_F(QuoteItems, OfAFuture) {
  // Prices are in hundredths and coloured against the previous settlement, 80000: last 80120 is up
  // 120, or 0.15%. Settlement is not set yet, so item 2 falls back to the average, 79950.
  QuoteRecord& quote = store_.Quote("010902");
  quote = {.prev_close = 79000,
           .prev_settlement = 80000,
           .prev_open_interest = 900,
           .open = 80000,
           .limit_up = 88000,
           .limit_down = kNoValue,
           .high = 80200,
           .low = 79900,
           .last = 80120,
           .volume = 1234,
           .open_interest = 870,
           .amount = 123456789,
           .last_volume = 3,
           .average = 79950};
  quote.bids[0] = {80100, 30};
  quote.asks[4] = {80220, 10};
  // Shown as items 57 and 62 but left out of items 15 and 16: (30 - 10) / (30 + 10) = 50% and 30 -
  // 10 = 20.
  quote.bids[9] = {79000, 500};
  ExpectItems(
      "010902",
      {{1, "最新 801.20 +"},  {2, "结算 799.50 -"},  {3, "涨跌 1.20 +"},    {4, "昨结 800.00 ="},
       {5, "幅度 0.15% +"},   {7, "总手 1234 #"},    {9, "现手 3 #"},       {11, "持仓 870 #"},
       {12, "仓差 -30 #"},    {13, "外盘 0 +"},      {14, "内盘 0 -"},      {15, "委比 +50.00% +"},
       {16, "委差 20 +"},     {17, "买一 801.00 +"}, {18, "买二 --- ="},    {22, " 30 #"},
       {31, "卖五 802.20 +"}, {36, " 10 #"},         {37, "涨停 880.00 +"}, {38, "跌停 --- ="},
       {39, "买均 --- ="},    {43, "昨收 790.00 -"}, {44, "市盈 --- ="},    {47, "均价 799.50 -"},
       {48, "利率 --- ="},    {52, "金额 1.23亿 #"}, {57, "买十 790.00 -"}, {62, " 500 #"},
       {73, " --- ="},        {0, " --- ="}});
  quote.settlement = 80050;
  ExpectItems("010902", {{2, "结算 800.50 +"}});
  // Zero and kNoValue both mean no trade; subtracting 80000 from either would show a false change.
  for (const int32_t untraded : {0, kNoValue}) {
    quote.last = untraded;
    ExpectItems("010902", {{1, "最新 --- ="}, {3, "涨跌 --- ="}, {5, "幅度 --- ="}});
  }
}

TEST_F(QuoteItems, OfOtherKindsOfMarket) {
  // 99999 / 10000 = 9.9999 prints as 10.00 yet is coloured as falling, so the colour must come
  // from the unrounded average.
  store_.Quote("600000") = {.prev_close = 1000, .last = 950, .volume = 10000, .amount = 99999};
  GetFinanceRecord(store_.Stock("600000"))->figures = {
      .net_assets_per_share = 5, .expected_earnings_per_share = 0.5f, .float_shares = 40};
  ExpectItems("600000", {{2, "均价 10.00 -"},
                         {5, "幅度 -5.00% -"},
                         {11, "金额 10.00万 #"},
                         {12, "量比 1.00 ="},
                         {44, "市盈 19.00 #"},
                         {45, "市净 1.90 #"},
                         {46, "换手 2.50% #"}});
  // An index has no order book here, so even a stored bid shows as dashes.
  store_.Quote("000001").bids[0] = {300000, 12};
  ExpectItems("000001",
              {{17, "买一 --- ="}, {22, " --- ="}, {15, "委比 --- ="}, {11, "金额 --- ="}});
  ExpectItems("GC04", {{2, "均价 --- ="}, {11, "持仓 --- ="}, {12, "仓差 0 #"}});
  ExpectItems("AUTD", {{1, "现价 --- ="},
                       {4, "前均 --- ="},
                       {7, "成交量 0 #"},
                       {9, "现量 0 #"},
                       {11, "订货量 --- ="},
                       {12, "订货差 0 #"}});
}

TEST_F(QuoteItems, AnIndexFutureOffItsGridShowsTheEstimateOfItsDeliveryPrice) {
  QuoteRecord& quote = store_.Quote("040112");
  quote = {.prev_settlement = 40000, .settlement = 40100};
  ExpectItems("040112", {{2, "结算 4010.0 +"}});
  // 4012.3 lies off the price grid, which changes the label and adds a decimal.
  quote.settlement = 40123;
  ExpectItems("040112", {{2, "交割(估) 4012.30 +"}, {47, "均价 --- ="}});
  store_.Quote("040512").settlement = 101'234;
  EXPECT_TRUE(ItemOf("040512", 2).startsWith("结算 101.234"));
}

TEST(BondItems, AYieldThatHasRisenHasTheColourOfAFall) {
  BondStore store;
  store.WriteTerms({store.Terms("240001")});
  DataCenter::Get<BondsDataCenter>().Load();
  // A lower price means a higher yield, so item 51 is positive but takes the falling colour. Near
  // par the yield lies close to the coupon of 2.5, and accrued interest of 2.5 * 212 / 365 = 1.452
  // is added to 100.
  store.Quote("240001") = {.prev_close = 101'000, .last = 100'000};
  // 212 days of a coupon of 2.5.
  ExpectItems("240001", {{49, "利息 1.45 #"}, {50, "全价 101.452 #"}});
  EXPECT_THAT(ItemOf("240001", 48).toStdString(),
              testing::MatchesRegex("利率 2\\.(49|50)[0-9]{2} #"));
  EXPECT_THAT(ItemOf("240001", 51).toStdString(),
              testing::MatchesRegex("±BP \\+2[34]\\.[0-9]{3} -"));
  store.Quote("240001").last = 101'000;
  ExpectItems("240001", {{51, "±BP 0.000 ="}});
}

TEST_F(QuoteItems, TheBookIsAsDeepAsTheMarketsAndEachZoneHasItsPrice) {
  QuoteRecord& quote = store_.Quote("600000");
  for (int level = 0; level < kDepthLevels; ++level) {
    quote.bids[level] = {1000 - level, 1};
    quote.asks[level] = {1001 + level, 1};
  }
  QuoteLayout layout = LayoutOf("600000");
  std::vector<int32_t> downwards;
  for (int y = 0; y < layout.height; ++y) {
    // A height without a zone falls back to the conversion zone, whose price is expected to be 0
    // and so skipped.
    const int32_t price =
        layout.zones[layout.ZoneAt({95, y}).value_or(quote_zone::kConversion)].price;
    if (price != 0 && (downwards.empty() || downwards.back() != price)) downwards.push_back(price);
  }
  ASSERT_EQ(downwards.size(), 20);
  // From the top: asks 1010 down to 1001, then bids 1000 down to 991.
  for (int i = 0; i < 20; ++i) EXPECT_EQ(downwards[i], 1010 - i);
  EXPECT_EQ(layout.zones[quote_zone::kAsk1].price, 1001);
  EXPECT_EQ(layout.zones[quote_zone::kBid6].price, 995);

  EXPECT_THAT(Texts(LayoutOf("600000", false)),
              testing::AllOf(Contains("卖五"), Not(Contains("卖六"))));
  EXPECT_THAT(Texts(LayoutOf("030101")).mid(0, 8),
              ElementsAre("白糖2701(SR2701)", "卖出", "---", "---", "买入", "---", "---", "---"));
  EXPECT_THAT(Texts(LayoutOf("AUTD")), Not(Contains("涨停")));
}

TEST_F(QuoteItems, RowsMoveTogetherWhereTheBlockWouldBeTooHighAndStayApart) {
  const QuoteLayout roomy = LayoutOf("600000");
  const QuoteLayout low = LayoutOf("600000", true, roomy.height - 50);
  EXPECT_LE(low.height, roomy.height - 50);
  EXPECT_EQ(Texts(low), Texts(roomy));
  const QuoteLayout lowest = LayoutOf("600000", true, 0);
  for (const auto& text : lowest.texts) {
    const auto touches = [&](const auto& other) { return other.rect.Intersects(text.rect); };
    // Each text touches itself, so a count of 1 means it overlaps no other.
    EXPECT_EQ(std::ranges::count_if(lowest.texts, touches), 1) << text.text.toStdString();
  }
}

TEST_F(QuoteItems, OnlyWholeRowsShowAtAnyHeight) {
  const QuoteLayout whole = LayoutOf("010101", true, 0);
  for (int height = 0; height <= whole.height; ++height) {
    const QuoteLayout low = LayoutOf("010101", true, 0, height);
    const size_t shown = low.texts.size();
    EXPECT_LE(low.height, height);
    for (const auto& text : low.texts) EXPECT_LE(text.rect.bottom, height);
    for (const auto& zone : low.zones) EXPECT_LE(zone.rect.bottom, height);
    // With nothing or everything shown there is no cut to check, and the indexes below would leave
    // the array.
    if (shown == 0 || shown == whole.texts.size()) continue;
    // The first one that is left out begins a row.
    EXPECT_GE(whole.texts[shown].rect.top, whole.texts[shown - 1].rect.bottom) << height;
  }
  EXPECT_TRUE(LayoutOf("010101", true, 0, whole.height) == whole);
}

TEST_F(QuoteItems, AnIndexShowsItsPreviousCloseAndUnknownItemsAreSkipped) {
  store_.Quote("000001").prev_close = 312345;
  const QStringList texts = Texts(LayoutOf("000001"));
  EXPECT_EQ(texts.value(texts.indexOf("昨日收盘") + 1), "3123.45");

  items_ = {1, 3, 5};
  const QuoteLayout known = LayoutOf("010101");
  // The codes 53, 200 and 255 must take no room, or the two layouts would differ.
  items_ = {53, 1, 200, 3, 5, 255};
  EXPECT_TRUE(LayoutOf("010101") == known);
  EXPECT_GE(known.height, known.texts.back().rect.bottom);
}

TEST_F(QuoteItems, AConversionLastsOnlyWhileInstrumentsHaveOne) {
  WriteText("..\\cfg\\forfur.ini",
            "[PARAM]\nGC04=7.5| a |b|2|USD\nSI05=7.5|a|b|999|XYZ\n010101=2|a|b|1|\n");
  WriteText("..\\cfg\\forex.ini", "[FOREX]\nUSD=6.8\n");
  display_.Load(store_.Stock("GC04"));
  EXPECT_EQ(display_.Text(store_.Record("GC04"), 20), "2.0");
  display_.Toggle();
  // 20 is 2.0 at one decimal; converted it is 2.0 * 7.5 * 6.8 = 102.00, with the USD rate from
  // forex.ini.
  EXPECT_EQ(display_.Text(store_.Record("GC04"), 20), "102.00");
  display_.Load(store_.Stock("SI05"));
  // The toggle is still on. XYZ has no rate, so only 7.5 applies, and 999 decimals are cut to 8.
  EXPECT_EQ(display_.Text(store_.Record("SI05"), 2000), "15.00000000");
  // 010101 gets no conversion despite its entry, and loading it switches the conversion off, so
  // GC04 comes back unconverted.
  display_.Load(store_.Stock("010101"));
  EXPECT_EQ(display_.Text(store_.Record("010101"), 70000), "70000");
  display_.Load(store_.Stock("GC04"));
  EXPECT_FALSE(display_.converted());
}

TEST_F(QuoteItems, ABrokenConversionDoesNoHarm) {
  WriteText("..\\cfg\\forfur.ini", "[PARAM]\nGC04=2|a|b|-1\nSI05=x|a|b|2\n");
  display_.Load(store_.Stock("GC04"));
  display_.Toggle();
  // 2.0 * 2 = 4, with the decimals raised from -1 to 0.
  EXPECT_EQ(display_.Text(store_.Record("GC04"), 20), "4");
  // A factor that is not a number leaves no conversion at all.
  display_.Load(store_.Stock("SI05"));
  EXPECT_FALSE(display_.conversion());
}

}  // namespace
}  // namespace vexa
