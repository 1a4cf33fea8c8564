/*
 * Checks the life of the two registries, one for calculators and one for data centres. They hand
 * out a single object per type, and a number without a type gives null. A data centre can be
 * fetched before it is loaded and is then empty; LoadAll fills the registry and reports its
 * progress as events to a window.
 */
#include <gmock/gmock.h>

#include "calc/options/options_data_center.h"
#include "support/calc/option_store.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

TEST(RegistriesTest, HandOutOneObjectPerTypeAndNoneForOtherNumbers) {
  const CalcScope scope;
  CalcCenter& calculators = CalcCenter::GetInstance();
  const CommonCalculator* common = calculators.GetCalculator(CalculatorType::kCommon);
  EXPECT_EQ(&CalcCenter::Get<CommonCalculator>(), common);
  EXPECT_NE(&CalcCenter::Get<ArbitrageCalculator>(), common);
  EXPECT_EQ(calculators.GetCalculator(CalculatorType{5}), nullptr);
  EXPECT_EQ(DataCenter::GetInstance().GetCenter(DataCenterType{0}), nullptr);
}

TEST(RegistriesTest, LoadingAnnouncesEachStepAndReplacesAnEmptyCentre) {
  const TestStore store(OptionMarkets());
  const CalcScope scope;
  // Fetches the centre on each call, because both LoadAll and ReleaseInstance put another one in
  // its place.
  const auto knows_options = [&] {
    return DataCenter::Get<OptionsDataCenter>().IsOption(store.Stock("m-call"));
  };
  EXPECT_FALSE(knows_options());

  Mailbox window;
  std::vector<int> steps;
  window.On<DataCenterLoading>([&](const DataCenterLoading& loading) {
    // The first event names no centre and is recorded as 0; the others carry the number of the
    // centre being loaded.
    steps.push_back(loading.center ? static_cast<int>(*loading.center) : 0);
  });
  DataCenter::GetInstance().LoadAll(window.handle());
  // The events wait in the queue, so steps is complete only after this.
  DrainEvents();
  EXPECT_THAT(steps, testing::ElementsAre(0, 1, 2, 3, 4));
  EXPECT_TRUE(knows_options());

  // The next lookup makes a new registry with an empty centre.
  DataCenter::ReleaseInstance();
  EXPECT_FALSE(knows_options());
}

}  // namespace
}  // namespace vexa
