/*
 * Checks the shared calculations against tables of inputs and expected results: reference prices,
 * digests, hex and deciphering, contract expiries and day counts. Most of them depend on their
 * arguments alone. The price test needs a quote in a store, and the expiry test a holiday file
 * that is written before the store is reloaded.
 */
#include "calc/common_calculator.h"

#include <gtest/gtest.h>

#include "core/no_value.h"
#include "support/calc/option_store.h"

namespace vexa {
namespace {

using Calc = CommonCalculator;

TEST(CommonCalculatorTest, ThePriceIsTheLastOrElseTheReference) {
  const TestStore store;
  const STKPTR copper = store.Stock("010101");
  QuoteRecord& quote = store.Quote("010101");
  EXPECT_EQ(Calc::GetLastOrRefPrice(copper), 0);
  quote.prev_close = 70100;
  quote.prev_settlement = 70000;
  // The settlement wins over the previous close, and both 0 and kNoValue count as no last price.
  for (const auto& [last, price] : {std::pair{0, 70000}, {kNoValue, 70000}, {70250, 70250}}) {
    quote.last = last;
    EXPECT_EQ(Calc::GetLastOrRefPrice(copper), price);
  }
  EXPECT_EQ(Calc::GetLastOrRefPrice({}), 0);
  EXPECT_EQ(Calc::GetLastOrRefPriceByRecord(nullptr), 0);
}

TEST(CommonCalculatorTest, DigestsAndHexDigits) {
  EXPECT_EQ(Calc::Md5Hex({}), "D41D8CD98F00B204E9800998ECF8427E");
  EXPECT_EQ(Calc::Md5Hex(ByteView(GbkView("abc"))), "900150983CD24FB0D6963F7D28E17F72");
  // Digits are taken in pairs, and a pair is read up to its first bad character: "7z" gives 07 and
  // "z1" gives 00. A single digit at the end makes a byte of its own.
  EXPECT_EQ(Calc::HexDecode("0aFf7zz1c"), Hex("0a ff 07 00 0c"));
}

TEST(CommonCalculatorTest, DeciphersAStoredPasswordOnlyFromWholeBlocks) {
  constexpr GbkView kKey = "0123456789abcdefghijklmnopqrstuv";
  constexpr GbkView kBlock = "B407BD69046087BDB2C7F5C3B9AD075D";
  EXPECT_EQ(Calc::AesDecryptHex(kBlock, kKey), "secret");
  // An odd digit at the end is dropped here, whereas two more digits make a 17th byte and the
  // result is empty.
  EXPECT_EQ(Calc::AesDecryptHex(kBlock + "7", kKey), "secret");
  for (const Gbk& damaged : {Gbk(), Gbk(kBlock.Left(30)), kBlock + "00"}) {
    EXPECT_EQ(Calc::AesDecryptHex(damaged, kKey), "");
  }
}

TEST(CommonCalculatorTest, ContractsExpireByTheirExchangesRule) {
  using namespace market_code;
  constexpr ContractClass kOption = ContractClass::kOption;
  OptionStore store;
  // Each section is an exchange and a year, each key a month with its days off. With 1 to 3 May
  // off, the tenth trading day for kDce is the 17th; kCzce has no section, so its tenth weekday is
  // the 14th.
  WriteText("..\\cfg\\holiday.ini", "[DCE-2024]\n04=4,5\n05=1,2,3\n[CFFEX-2024]\n02=16\n");
  store.Reload();
  const struct {
    uint16_t market;
    GbkView code;
    PackedDateTime expiry;
    ContractClass contract = ContractClass::kFuture;
  } cases[] = {
      {kShfe, "rb2405", {2024, 5, 15}},
      {kShfeSecond, "sc2406", {2024, 6, 17}},  // The 15th is a Saturday.
      {kShfe, "fu2409", {2024, 8, 30}},
      {kShfe, "fu2405", {2024, 4, 24}, kOption},
      {kDce, "m2405", {2024, 5, 17}},
      {kDce, "m2405", {2024, 4, 23}, kOption},
      {kCzce, "SR2405", {2024, 5, 14}},
      {kCzce, "TC2405", {2024, 5, 7}},
      {kCzce, "SR2405", {2024, 3, 29}, kOption},
      {kCzce, "SR2401", {2023, 11, 30}, kOption},
      {kCffex, "IF2312", {2023, 12, 15}},
      {kCffex, "TF2312", {2023, 12, 8}},
      {kCffex, "t2312", {2023, 12, 8}},
      {kCffex, "TS2312", {2023, 12, 15}},
      {kCffex, "IF2402", {2024, 2, 19}},           // The third Friday is a holiday.
      {kCffex, "IO2403", {2024, 3, 15}, kOption},  // The month begins on a Friday.
      {2400, "lc2405", {2024, 5, 14}},
      {2400, "lc2405", {2024, 4, 5}, kOption},
      {kShse, "2406", {2024, 6, 26}, kOption},
      {kSzse, "2405", {2024, 5, 22}, kOption},  // The month begins on a Wednesday.
      {kShse, "SR405", {2040, 5, 1}},
      {kShfe, "cu2413", {2024, 13, 1}},
      {kShfe, "cu2", {2002, 0, 1}},
      {kShfe, "ABC2405", {}},
      {kShfe, "cu", {}},
      {kShfe, "", {}},
  };
  // The last rows fit no rule. Digits are split into year and month without a check and get day 1,
  // so cu2413 comes back as month 13; a code without digits gives an empty date.
  for (const auto& [market, code, expiry, contract] : cases) {
    EXPECT_EQ(Calc::CalcContractExpiry(market, code, contract), expiry) << code.bytes();
  }
}

// Unlike the bond calendar's count, this one gives -1 for dates in reverse order, as it does for
// dates that do not exist. The time of day is ignored, and 29 February is accepted in any year and
// counts as the 28th.
TEST(CommonCalculatorTest, CountsDaysWithoutLeapDays) {
  const struct {
    PackedDateTime start, end;
    int days;
  } cases[] = {
      {{2024, 2, 28}, {2024, 3, 1}, 1},       {{2023, 2, 29}, {2023, 3, 1}, 1},
      {{2024, 1, 1}, {2025, 1, 1}, 365},      {{2023, 11, 20}, {2025, 3, 10}, 475},
      {{2024, 5, 5, 15, 0}, {2024, 5, 5}, 0}, {{2024, 5, 6}, {2024, 5, 5}, -1},
      {{2024, 2, 29}, {2024, 2, 28}, -1},     {{2024, 2, 30}, {2024, 5, 5}, -1},
      {{2024, 1, 1}, {2024, 13, 1}, -1},      {{}, {2024, 5, 5}, -1},
  };
  for (const auto& [start, end, days] : cases) {
    EXPECT_EQ(Calc::DaysBetweenPacked(start, end), days) << testing::PrintToString(start);
  }
  EXPECT_EQ(Calc::DaysBetweenYmd(20231120, 20250310), 475);
  // With plain numbers reverse order gives 0, and -1 is left for bad dates.
  EXPECT_EQ(Calc::DaysBetweenYmd(20250310, 20231120), 0);
  EXPECT_EQ(Calc::DaysBetweenYmd(20240230, 20250101), -1);
}

}  // namespace
}  // namespace vexa
