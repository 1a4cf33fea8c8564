/*
 * Runs the option parse rules over made-up listings and checks the parts they take out. AddOption
 * puts instruments into a market list and returns their codes, and the OptionStore is then built
 * from that list, so each instrument has to be added before the store exists. The first test calls
 * the rules through member pointers and compares their results as one joined string. The second
 * checks which underlying a stock option finds when two exchanges list the same code.
 */
#include <gtest/gtest.h>

#include "calc/options/options_calculator.h"
#include "support/calc/option_store.h"

namespace vexa {
namespace {

using Calc = OptionsCalculator;

// One row of the table; the member pointer lets a single loop cover six rules. Rows for rules 1 to
// 4 carry the option's text in ext_name and those for 5 and 6 in name, except for one that shows
// that rule 1 does not read name.
struct Case {
  std::optional<OptionCode> (Calc::*rule)(STKPTR) const;
  Gbk name;
  Gbk ext_name;
  // Contract, letter, strike, adjustment and month; empty when the rule does not apply.
  Gbk parts;
};

// Lists an instrument under these names, and returns its code.
Gbk AddOption(std::vector<TestMarket>& markets, const Gbk& name, const Gbk& ext_name) {
  TestMarket& market = markets[kOptionShop];
  // The counter makes the code unique and grows the market's capacity along with its list: a
  // capacity of 10 gives case10 and becomes 11.
  const Gbk code = Gbk::FromBytes("case" + std::to_string(market.info.capacity++));
  market.instruments.push_back({code, name, ext_name});
  return code;
}

Gbk Joined(const std::optional<OptionCode>& code) {
  if (!code) return {};
  const Gbk all = code->contract + " " + code->letter + " " + code->strike + " " +
                  code->adjustment + " " + code->month;
  // Absent adjustment and month leave blanks at the end, which are cut off here, so a row can say
  // "si2701 P 9000". A part missing in the middle would still show as a double blank.
  return all.view().Trimmed();
}

TEST(OptionRulesTest, EachRuleTakesItsOwnFormApartIfTheContractExists) {
  // Parts keep the case they are written in, such as p or c. Rule 2 skips the empty piece in
  // "m2701--X-3200" but refuses a fourth part. In rules 5 and 6 the strike comes from the extended
  // name if that has one: "50ETF购6月3054A" turns 03100 into 3054A. Rule 5 takes five strike digits
  // and rule 6 six, so 159919C2106M04500 is refused, as is month 0999.
  const Case cases[] = {
      {&Calc::ParseRule1, "", "p9000si2701", "si2701 P 9000"},
      {&Calc::ParseRule1, "", "X9000si2701", ""},
      {&Calc::ParseRule1, "", "C9000m2701", ""},  // Not in this rule's markets.
      {&Calc::ParseRule1, "", "C25A", ""},
      {&Calc::ParseRule1, "C9000si2701", "", ""},

      {&Calc::ParseRule2, "", "m2701--X-3200", "m2701 X 3200"},
      {&Calc::ParseRule2, "", "m2701-C", ""},
      {&Calc::ParseRule2, "", "m2701-C-3200-1", ""},
      {&Calc::ParseRule2, "", "m2703-C-3200", ""},

      {&Calc::ParseRule3, "", "cu2701c70000", "cu2701 c 70000"},
      {&Calc::ParseRule3, "", "SR701P58", "SR701 P 58"},
      {&Calc::ParseRule3, "", "cu2701C5", ""},
      {&Calc::ParseRule3, "", "m2701C3200", ""},

      {&Calc::ParseRule4, "", "IO2612-P-5000-A", "IO2612 P 5000"},
      {&Calc::ParseRule4, "", "MO2612-C-6000", "MO2612 C 6000"},
      {&Calc::ParseRule4, "", "IO2701-C-5000", ""},  // No future of that month.
      {&Calc::ParseRule4, "", "XO2612-C-5000", ""},
      {&Calc::ParseRule4, "", "io2612-C-5000", ""},
      {&Calc::ParseRule4, "", "2612-C-5000", ""},
      {&Calc::ParseRule4, "", "IO2612", ""},
      {&Calc::ParseRule4, "", "--", ""},

      {&Calc::ParseRule5, "510050C2106A03100", "50ETF购6月3054A", "510050 C 3054A A 2106"},
      {&Calc::ParseRule5, "510050P2106M03100", "", "510050 P 03100 M 2106"},
      {&Calc::ParseRule5, "510050C03100", "", "510050 C 03100"},
      {&Calc::ParseRule5, "510050C2106M03100", "3100", ""},
      {&Calc::ParseRule5, "159919C2106M03100", "", ""},

      {&Calc::ParseRule6, "159919p2106M004500", "", "159919 p 004500 M 2106"},
      {&Calc::ParseRule6, "159919C2106A004500A", "购6月4430", "159919 C 4430 A 2106"},
      {&Calc::ParseRule6, "159919C0999M004500", "", ""},
      {&Calc::ParseRule6, "159919X2106M004500", "", ""},
      {&Calc::ParseRule6, "159919C2106M04500", "", ""},
  };
  std::vector<TestMarket> markets = OptionMarkets();
  std::vector<Gbk> codes;
  for (const Case& each : cases) codes.push_back(AddOption(markets, each.name, each.ext_name));
  OptionStore store(markets);
  // Takes effect with the Reload below. Rule 1 applies only to the markets listed here. XO's entry
  // lacks the third value that MO's has, and so XO2612-C-5000 is refused while MO2612-C-6000 is
  // taken apart.
  WriteText("..\\cfg\\Setting.ini",
            "[OptionParseRule]\nRule1=9999,2400\n"
            "[SpecialOptionParseRule]\nMO=IF,1000,000852\nXO=IF,1000\n");
  store.Reload();
  for (size_t i = 0; i < codes.size(); ++i) {
    const Case& each = cases[i];
    EXPECT_EQ(Joined((Calc().*each.rule)(store.Stock(codes[i]))), each.parts)
        << testing::PrintToString(each.name + " " + each.ext_name);
    // A default STKPTR must give no result from any of the rules, rather than a crash.
    EXPECT_FALSE((Calc().*each.rule)({}));
  }
}

TEST(OptionRulesTest, ACodeOnBothStockExchangesGoesByTheNamesLengthButIsNeverAnIndex) {
  std::vector<TestMarket> markets = OptionMarkets();
  markets[kOptionSzse].instruments.push_back({"510050", "twin", ""});
  markets[kOptionSzse].instruments.push_back({"000300", "share", ""});
  // The length of the strike picks the exchange: five digits (02800) lead to 50ETF, six (002800)
  // to its twin. 000300 is an index on one side, so the share on the other is taken despite the
  // five digits. An unlisted 600000 and the too short 51005 find nothing.
  const std::pair<Gbk, Gbk> cases[] = {
      {AddOption(markets, "510050C2612M02800", ""), "50ETF"},
      {AddOption(markets, "510050C2612M002800", ""), "twin"},
      {AddOption(markets, "000300C2612M02800", ""), "share"},
      {AddOption(markets, "600000C2612M02800", ""), ""},
      {AddOption(markets, "51005", ""), ""},
  };
  const OptionStore store(markets);
  for (const auto& [code, name] : cases) {
    const IDS* underlying = Calc().FindStockOptionUnderlying(store.Stock(code));
    // A missing underlying is compared as an empty name, which is what the last two rows expect.
    EXPECT_EQ(underlying ? underlying->name.view() : GbkView(), name);
  }
  // Its underlying's market calls for the longer form.
  EXPECT_FALSE(Calc().ParseStockOption(store.Stock(cases[2].first)));
}

}  // namespace
}  // namespace vexa
