/*
 * Checks how a code is matched to one of a market's records through numbered rules, configured
 * aliases and option texts. Mapped turns the record that FindStockByMappedCode returns into its
 * code, so a miss compares as an empty text. Trading.ini has to be written before the lookup it
 * should affect, because answers are remembered, misses included, until the cache is cleared or
 * the names change. The option text source outlasts a single test, so a test that sets it also
 * empties it.
 */
#include "marketdata/codes/code_mapping.h"

#include "platform/os/format.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

// Our code for what `code` maps to; empty for nothing.
Gbk Mapped(GbkView code, uint8_t market) {
  const IDS* record = FindStockByMappedCode(code, market);
  return record ? record->code.view() : GbkView();
}

TEST(CodeRules, MatchEitherWayRound) {
  struct Case {
    int rule;
    GbkView a;
    GbkView b;
    bool matches;
  };
  // Rule 0 ignores case and nothing else. Rule 1 also lets one side drop the first digit after its
  // letters: SR1501 gives SR501 but not SR101, and SRA has no digit to drop. Rules 2 and 4 accept
  // SR01, where the first two digits are gone. Number 5 matches nothing, not even equal codes.
  const Case cases[] = {
      {0, "sr501", "SR501", true},
      {0, "SR1501", "SR501", false},
      {1, "SR1501", "sr501", true},
      {1, "S1R501", "SR501", false},
      {1, "SRA", "SR", false},
      {1, "SR1501", "SR101", false},
      {1, "1", "", true},
      {2, "SR1501", "SR01", true},
      {2, "SR1501", "SR501", false},
      {3, "SR1501", "SR501", true},
      {3, "abc", "bc", false},
      {4, "SR1501", "SR01", true},
      {4, "SR1501", "SR15", false},
      {5, "SR501", "SR501", false},
  };
  for (const auto& [number, a, b, matches] : cases) {
    const CodeRule rule{number};
    EXPECT_EQ(MatchCodeByRules(a, b, {&rule, 1}), matches) << number << ' ' << a.bytes();
    EXPECT_EQ(MatchCodeByRules(b, a, {&rule, 1}), matches) << number << ' ' << a.bytes();
  }
}

TEST(CodeMapping, ByDefaultOnlyZhengzhouMayDropADigit) {
  const TestStore store;
  EXPECT_EQ(Mapped("CU2702", kSampleShfe), "010102");
  EXPECT_EQ(Mapped("cu702", kSampleShfe), "");
  EXPECT_EQ(Mapped("SR705", kSampleCzce), "030105");
  EXPECT_EQ(Mapped("010102", kSampleShfe), "");
  EXPECT_EQ(Mapped("", kSampleShfe), "");
  EXPECT_EQ(Mapped("cu2702", kNoMarket), "");
}

TEST(CodeMapping, FollowsTheSettingsInPriorityMarkets) {
  const TestStore store;
  // Rule 5 matches nothing and must not keep the rules after it from being tried. The 0 for 2200
  // takes away the digit that SR705 may drop by default, so it finds nothing here.
  WriteText("..\\cfg\\Trading.ini",
            "[CodeMapping]\ncopper=cu2701\n[MarketCodeMapRule]\n2000=5,4,0\n2200=0\n"
            "[Option]\nContractMapByVXCode=2000,1000\n");
  EXPECT_EQ(Mapped("copper", kSampleShfe), "010101");
  EXPECT_EQ(Mapped("au02", kSampleShfe), "010902");
  EXPECT_EQ(Mapped("010120", kSampleShfe), "010120");
  EXPECT_EQ(Mapped("SR705", kSampleCzce), "");
  EXPECT_EQ(Mapped("600000", kSampleShse), "");
}

TEST(CodeMapping, AnOptionIsKnownByItsTextsInsteadOfItsExtendedName) {
  const TestStore store;
  SetOptionTextSource([option = store.Stock("010102")](STKPTR stock) {
    return stock == option ? std::optional(std::vector<Gbk>{"cu-C-70", "cuC70"}) : std::nullopt;
  });
  EXPECT_EQ(Mapped("cuC70", kSampleShfe), "010102");
  EXPECT_EQ(Mapped("cu2702", kSampleShfe), "");
  SetOptionTextSource({});
}

TEST(CodeMapping, FindsWhatAScanWouldByEveryRule) {
  const TestStore store;
  const GbkView names[] = {"SR01", "SR2501", "sr501", "SR1501", "SR1501C50", "SR501C50", "S", ""};
  std::vector<IDS> records;
  // The records are coded by their index, so the code found can be compared with the position that
  // the scan finds.
  for (size_t i = 0; i < 4; ++i) records.push_back(MakeNameRecord({FormatGbk("%d", i)}));
  TMarketData& market = *GetMarket(kSampleShfe);
  market.ReplaceNames(records);
  for (const int number : {0, 1, 2, 3, 4}) {
    const CodeRule rules[] = {CodeRule{number}, CodeRule::kExact};
    WriteText("..\\cfg\\Trading.ini", FormatGbk("[MarketCodeMapRule]\n2000=%d,0\n", number));
    for (size_t start = 0; start + records.size() <= std::size(names); ++start) {
      const auto listed = std::span(names).subspan(start, records.size());
      // Setting the names after the rules are written makes a call to ClearCodeCache needless, as
      // changed names end what was remembered.
      for (size_t i = 0; i < listed.size(); ++i) market.SetExtName(records[i].code, listed[i]);
      for (const GbkView code : std::span(names).first(std::size(names) - 1)) {
        // The first match in the list wins, not the closest: under rule 1, sr501 without its 5
        // meets SR01 before its own entry.
        const auto scanned = std::ranges::find_if(
            listed, [&](GbkView name) { return MatchCodeByRules(name, code, rules); });
        EXPECT_EQ(Mapped(code, kSampleShfe),
                  scanned == listed.end() ? Gbk() : FormatGbk("%d", scanned - listed.begin()))
            << number << ' ' << start << ' ' << code.bytes();
      }
    }
  }
}

TEST(CodeMapping, LooksAtAMarketOnceForAllItsCodes) {
  const TestStore store;
  size_t looks = 0;
  SetOptionTextSource([&](STKPTR) { return ++looks, std::nullopt; });
  for (const GbkView code : {GbkView("cu2701"), GbkView("cu2702"), GbkView("none")}) {
    Mapped(code, kSampleShfe);
  }
  // Three lookups, one of them a miss, ask for each instrument's texts once in all.
  EXPECT_EQ(looks, GetMarket(kSampleShfe)->instruments().size());
  // The source holds a reference to looks and must not outlive it.
  SetOptionTextSource({});
}

TEST(CodeMapping, RemembersMissesUntilClearedOrTheNamesChange) {
  const TestStore store;
  EXPECT_EQ(Mapped("copper", kSampleShfe), "");
  WriteText("..\\cfg\\Trading.ini", "[CodeMapping]\ncopper=cu2702\n");
  EXPECT_EQ(Mapped("copper", kSampleShfe), "");
  ClearCodeCache();
  EXPECT_EQ(Mapped("copper", kSampleShfe), "010102");

  GetMarket(kSampleShfe)->ReplaceNames({{MakeNameRecord({"first"}), MakeNameRecord({"second"})}});
  EXPECT_EQ(Mapped("copper", kSampleShfe), "");
  // The alias copper=cu2702 is still in force but finds nothing until a record bears that name.
  // Setting the name also ends the miss remembered on the line before.
  GetMarket(kSampleShfe)->SetExtName("first", "cu2702");
  EXPECT_EQ(Mapped("copper", kSampleShfe), "first");
}

}  // namespace
}  // namespace vexa
