// The shipped rules, the simulator's listings and the real-time fields, held against each other.
#include <gtest/gtest.h>

#include "calc/options/options_calculator.h"
#include "calc/options/options_data_center.h"
#include "marketdata/market/lookups.h"
#include "net/realtime/realtime_client.h"
#include "support/calc/calc_scope.h"
#include "support/net/online_home.h"
#include "support/platform/waiting.h"
#include "support/sim/stored_quotes.h"

namespace vexa {
namespace {

// Runs the client against the simulator with the shipped content. A failed login is fatal in
// SetUp, so neither LoadAll nor the test body runs without a session.
class OnlineOptionsTest : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(home_.LogIn());
    DataCenter::GetInstance().LoadAll();
  }

  static std::vector<STKPTR> ListedOptions() {
    std::vector<STKPTR> options;
    for (const auto& market : MarketTable()) {
      // Taken by reference because FromNameRecord is given the record's address; a copy made by
      // the loop would hand it the address of a local.
      for (const IDS& record : market->instruments()) {
        if (market->IsOptionType(record.type)) options.push_back(STKPTR::FromNameRecord(&record));
      }
    }
    return options;
  }

  static SimStock InSimulator(STKPTR stock) {
    return {GetMarketCode(stock.market), GetNameRecord(stock)->code.view()};
  }

  SimInstrument Simulated(STKPTR stock) {
    // The key is worked out in the capture, before With runs the lambda. The lambda returns by
    // value, so the caller gets a snapshot that later moves of the simulator don't change. Both
    // lookups are dereferenced unchecked, so the instrument must exist there.
    return home_.simulator().With([key = InSimulator(stock)](Simulator& simulator) {
      return *simulator.world().FindMarket(key.market_code)->Find(key.code);
    });
  }

  void Subscribe(const std::vector<STKPTR>& options) {
    std::set<STKMS> keys;
    for (const STKPTR option : options) keys.insert(STKMS::FromStkPtr(option));
    ASSERT_TRUE(RealDataClient->UpdateSubscriptions(keys, false));
    // An expiry from the server is the sign that an option's real-time fields have arrived. The
    // wait ends when each option passed in has one. The assertions here only leave this function,
    // so a caller has to wrap it in ASSERT_NO_FATAL_FAILURE to stop as well.
    ASSERT_TRUE(WaitUntil([&] {
      return std::ranges::all_of(options,
                                 [&](STKPTR each) { return calc_.IsExpiryFromServer(each); });
    }));
  }

  // Members are built in this order and destroyed in reverse: the home exists before the
  // registries, and the calculator is fetched once they are there.
  OnlineHome home_{TempHome::Content::kShipped};
  CalcScope registries_;
  const OptionsCalculator& calc_ = CalcCenter::Get<OptionsCalculator>();
};

TEST_F(OnlineOptionsTest, EveryOptionHasItsUnderlyingSeriesStrikeAndExpiry) {
  const OptionsDataCenter& center = DataCenter::Get<OptionsDataCenter>();
  // Collects the parse rules met on the way. The count of five at the end also fails if the
  // listing is empty or lacks options of some form.
  std::set<OptionRule> rules;
  for (const STKPTR option : ListedOptions()) {
    SCOPED_TRACE(testing::PrintToString(InSimulator(option)));
    const OptionsData* data = center.GetOptionsData(option);
    ASSERT_NE(data, nullptr);
    rules.insert(data->rule);
    const OptionModel model = *Simulated(option).listing().option;
    // The underlying is reached on two ways, through the series key and straight from the option,
    // and both must end at the same record, not just at equal ones.
    const IDS* underlying = center.FindSeriesUnderlyingRecord(center.FindSeriesKeyOf(option));
    ASSERT_NE(underlying, nullptr);
    EXPECT_EQ(underlying, center.FindUnderlyingRecord(option));
    EXPECT_NEAR(data->StrikePrice(), model.strike, 1e-9);
    EXPECT_EQ(data->call_put, model.is_call ? CallPut::kCall : CallPut::kPut);
    // A market has a parser here exactly when its options are on futures.
    EXPECT_EQ(center.GetParserOfMarket(option) != nullptr, model.on_future);
    EXPECT_EQ(DateTimeFields::FromPacked(data->expiry_date).ToYmd(),
              Yyyymmdd(BeijingDate(model.expiry)));
  }
  EXPECT_EQ(rules.size(), 5u);
}

TEST_F(OnlineOptionsTest, TheServersFieldsReachTheRecordAndFollowTheTrades) {
  const std::vector<STKPTR> series = calc_.GetSeriesOptions("50ETF", "2603");
  ASSERT_FALSE(series.empty());
  // A quarter of the way in; the index is below the size for any series that isn't empty, for
  // example 3 of 12.
  const STKPTR option = series[series.size() / 4];
  ASSERT_NO_FATAL_FAILURE(Subscribe({option}));
  EXPECT_EQ(calc_.GetSeriesExpiryDate("50ETF", "2603"), PackedDateTime(2026, 3, 25));
  EXPECT_EQ(calc_.GetExerciseStartDate(option), PackedDateTime(2026, 3, 25));

  // May still be empty at this point. The wait below compares optionals, so a first value counts
  // as a change just as a new one does.
  const std::optional<double> first_delta = calc_.GetDelta(option);
  home_.simulator().AdvanceClock(std::chrono::minutes(1), Prices::kMove);
  ASSERT_TRUE(WaitUntil([&] { return calc_.GetDelta(option) != first_delta; }));
  // Read only after a new delta has come through. A snapshot from before AdvanceClock would hold
  // the old values, and the comparisons below are exact. A tag that was not sent makes at() throw.
  const std::map<RtTag, double> sent = Simulated(option).TaggedValues();
  EXPECT_EQ(calc_.GetHistoricalVolatility(option), sent.at(RtTag::kHistVolatility));
  EXPECT_EQ(calc_.GetImpliedVolatility(option), sent.at(RtTag::kImpliedVolatility));
  EXPECT_EQ(calc_.GetDelta(option), sent.at(RtTag::kDelta));
  EXPECT_EQ(calc_.GetGamma(option), sent.at(RtTag::kGamma));
  EXPECT_EQ(calc_.GetRho(option), sent.at(RtTag::kRho));
  EXPECT_EQ(calc_.GetTheta(option), sent.at(RtTag::kTheta));
  EXPECT_EQ(calc_.GetVega(option), sent.at(RtTag::kVega));
}

}  // namespace
}  // namespace vexa
