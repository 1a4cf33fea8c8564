// The real-time link against the simulator, after a first login from an empty data folder.
#include <gmock/gmock.h>

#include "core/settings/configure_mgr.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/quote_notice.h"
#include "net/realtime/realtime_client.h"
#include "support/net/online_home.h"
#include "support/platform/waiting.h"
#include "support/sim/stored_quotes.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;

class StreamingTest : public testing::Test {
 protected:
  // The link leaves its decoder choice in this global, so without the reset the next test would
  // start with the method of the last one.
  ~StreamingTest() override { RtDecoderChoice = RtCompression::kUndecided; }

  void Subscribe(const std::vector<SimStock>& stocks) {
    std::set<STKMS> keys;
    for (const SimStock& stock : stocks) keys.insert(STKMS::FromStkPtr(StoredStock(stock)));
    ASSERT_TRUE(RealDataClient->UpdateSubscriptions(keys, true));
    AwaitSimulator(*RealDataClient.get(), Port::kRealtime);
  }

  // Returns when the simulator has all that the link has sent so far.
  void AwaitSimulator(FrameLink& link, Port port) {
    // The count is taken before the heartbeat is sent, or a quick arrival would go unnoticed. The
    // link keeps its order, so once the heartbeat is in, whatever was sent before it is in too.
    const size_t before = simulator_.RequestCount(port, FrameType::kHeartbeat);
    ASSERT_TRUE(WaitUntil([&] { return link.IsArmed(); }) && link.SendHeartbeat());
    ASSERT_TRUE(
        WaitUntil([&] { return simulator_.RequestCount(port, FrameType::kHeartbeat) > before; }));
  }

  // Returns when we have applied all that the simulator has sent so far.
  void AwaitStream() {
    // A demanded restart serves as the marker: it comes behind the frames already sent, so its
    // notice means those have been applied.
    const size_t before = restarts_.size();
    simulator_.DemandRestart();
    ASSERT_TRUE(WaitUntil([&] { return restarts_.size() > before; }));
  }

  OnlineHome home_;
  // This reference and the next one are taken from home_, which therefore has to be declared
  // first.
  TestSimulator& simulator_ = home_.simulator();
  const std::deque<RestartDemanded>& restarts_ = Collect<RestartDemanded>(home_.frame());
};

class CompressedStreamingTest : public StreamingTest,
                                public testing::WithParamInterface<Compression> {};

TEST_P(CompressedStreamingTest, TheStoreEqualsTheSimulatorsMarketsThoughFramesAreSplit) {
  simulator_.SetCompression(GetParam());
  simulator_.SplitFrames();
  ASSERT_TRUE(home_.LogIn());
  const std::vector<SimStock> stocks = simulator_.Instruments();
  Subscribe(stocks);
  simulator_.Trade(1000);
  simulator_.AdvanceClock(1min, Prices::kMove);
  AwaitStream();

  for (const SimStock& stock : stocks) ASSERT_TRUE(StoreHasQuote(simulator_, stock));
  // 33:36 on the 10th is 09:36 on the 11th, as hours run on past 24.
  EXPECT_EQ(FindMarketByCode(market_code::kShfe)->clock(), DateTimeFields(2026, 3, 10, 33, 36));
  // The two enums are compared by number, so their values have to stay in step.
  EXPECT_EQ(static_cast<int>(RtDecoderChoice), static_cast<int>(GetParam()));
}

INSTANTIATE_TEST_SUITE_P(EachMethod, CompressedStreamingTest,
                         testing::Values(Compression::kNone, Compression::kLzw, Compression::kZlib,
                                         Compression::kBrotli));

TEST_F(StreamingTest, AVirtualContractStreamsThroughItsRealOneAndADroppedOneStops) {
  ASSERT_TRUE(home_.LogIn());
  Subscribe({sim_stock::kGold});
  Subscribe({sim_stock::kCopperMain});
  // The simulator sees the real contract, and gold is gone because the second set replaced the
  // first.
  EXPECT_THAT(simulator_.Subscriptions(), testing::ElementsAre(sim_stock::kCopper));

  simulator_.PushPrice(sim_stock::kCopper, 70120);
  AwaitStream();
  EXPECT_EQ(GetQuoteRecord(StoredStock(sim_stock::kCopperMain))->last, 70120);
}

TEST_F(StreamingTest, CongestionAndNewMessagesMakeTheInformationLinkAsk) {
  ConfigureMgr& config = ConfigureMgr::GetInstance();
  config.SetInt(ConfigFile::kSetting, "Parameter", "EnableWebMsg", 1);
  ASSERT_TRUE(home_.LogIn());
  FakeClock clock(FromCalendar({2026, 3, 11, 2}));
  // The stream is awaited first, since a frame on it is what makes the information link ask; the
  // heartbeat on that link then shows that the request has arrived.
  const auto requests_after_a_frame = [&] {
    AwaitStream();
    AwaitSimulator(*NormalClient.get(), Port::kInfo);
    return simulator_.RequestCount(Port::kInfo, FrameType::kMessages);
  };
  ASSERT_EQ(requests_after_a_frame(), 0u);

  simulator_.SetSlowNetwork();
  // Counts add up over the rounds. One request comes at once, none at 44 minutes and the second at
  // 45, as a silence through the 10th is over on the 11th. After 45 more, the 11th itself is
  // silenced.
  const struct {
    std::chrono::minutes later;
    int silenced_through;
    size_t requests;
  } steps[] = {{0min, 0, 1}, {44min, 0, 1}, {1min, 20260310, 2}, {45min, 20260311, 2}};
  for (const auto& step : steps) {
    clock.Advance(step.later);
    config.SetInt(ConfigFile::kSetting, "Parameter", "Networkblocked", step.silenced_through);
    EXPECT_EQ(requests_after_a_frame(), step.requests) << step.later.count();
  }

  // A popup leads to a request in spite of the silence still set.
  simulator_.SendPopup("news.html");
  EXPECT_EQ(requests_after_a_frame(), 3u);
}

}  // namespace
}  // namespace vexa
