/*
 * Joins the real client to the simulated broker on one thread, with bytes carried between them by
 * hand under a fake clock. A Link queues bytes for either direction, and its Carry passes them
 * through a BrokerConnection and on to the client's listener. Settle alternates that with Qt's
 * posted events until nothing stirs, and Advance ticks the clock with a Settle after each tick.
 * InjectFault disturbs this at random, and Mend clears the broker's faults.
 */
#include "support/tradegw/model_gateway.h"

#include <QCoreApplication>

#include "support/sim/test_simulator.h"
#include "support/sim/trade_home.h"

namespace vexa {
namespace {

constexpr std::chrono::milliseconds kModelTick{50};

Bytes TakeFront(Bytes& bytes, size_t most) {
  Bytes front = ByteView(bytes).TakeUpTo(most).ToBytes();
  bytes.erase(bytes.begin(), bytes.begin() + std::ssize(front));
  return front;
}

template <typename T, size_t N>
const T& AnyOf(SimRandom& random, const T (&choices)[N]) {
  return choices[random.Below(N)];
}

void PlanRequestFault(BrokerFaults& faults, SimRandom& random) {
  using namespace gateway;
  using enum BrokerMishap;
  // Repeats set the odds: 3 in 14 for InsertOrder, 2 in 14 for CancelOrder and 1 in 14 for each of
  // the rest.
  const Operation operation = AnyOf<Operation>(
      random,
      {InsertOrder{}, InsertOrder{}, InsertOrder{}, CancelOrder{}, CancelOrder{}, InsertCondition{},
       CancelConditionRequest{}, QueryOrders{}, QueryFills{}, QueryPositions{},
       SinglePositionRequest{}, QueryFunds{}, MaxVolumeRequest{}, Resume{}});
  const BrokerMishap mishap =
      AnyOf(random, {kRefuse, kTooFrequent, kIgnore, kAnswerLate, kDropBefore, kDropAfter});
  constexpr int kMostInARow = 120;  // More than the client retries.
  const int times = mishap == kTooFrequent ? AnyOf(random, {1, 3, kMostInARow}) : 1;
  faults.Add(operation, {.mishap = mishap, .times = times});
}

}  // namespace

class ModelGateway::Link : public GatewayLink {
 public:
  Link(ModelGateway& model, GatewayLinkListener& listener) : model_(model), listener_(listener) {
    model_.links_.push_back(this);
  }
  ~Link() override {
    Link::Close();
    std::erase(model_.links_, this);
  }

  // Only noted here: the connection is made in the next Carry, so the listener is not called back
  // from within Open.
  void Open() override { opening_ = true; }
  void Send(ByteView bytes) override {
    if (connection_) Append(to_broker_, bytes);
  }
  // What has been sent still arrives, be it late.
  void Close() override {
    if (connection_ && model_.delivers_late_) {
      // The connection itself moves into left_, so that it outlives the link and can still take
      // the bytes in a later Tick.
      model_.left_.push_back({std::move(connection_), to_broker_});
    } else if (connection_) {
      connection_->Receive(to_broker_);
    }
    connection_.reset();
    to_broker_.clear();
    to_client_.clear();
    opening_ = false;
  }

  // At most so many bytes each way. Whether anything happened.
  bool Carry(size_t most_to_broker, size_t most_to_client) {
    if (std::exchange(opening_, false)) return Connect();
    if (!connection_) return false;
    const Bytes request = TakeFront(to_broker_, most_to_broker);
    connection_->Receive(request);
    Append(to_client_, connection_->TakeOutput());
    // While an answer is left to carry, the broker's hang-up is not reported, so its last words
    // arrive first.
    if (to_client_.empty() && connection_->closed()) return Fail();
    const Bytes answer = TakeFront(to_client_, most_to_client);
    if (!answer.empty()) listener_.OnLinkBytes(answer);
    return !request.empty() || !answer.empty();
  }

  void Tick() {
    if (connection_) connection_->Tick();
    listener_.OnLinkTick();
  }

 private:
  bool Connect() {
    connection_ = std::make_unique<BrokerConnection>(model_.broker_);
    if (connection_->closed()) return Fail();
    listener_.OnLinkOpened();
    return true;
  }

  bool Fail() {
    // Close clears opening_, so it must come before the listener is told, who may call Open again
    // from there.
    Close();
    listener_.OnLinkClosed(Gbk(kTradeLinkDownText));
    return true;
  }

  ModelGateway& model_;
  GatewayLinkListener& listener_;
  bool opening_ = false;
  std::unique_ptr<BrokerConnection> connection_;
  Bytes to_broker_;
  Bytes to_client_;
};

ModelGateway::ModelGateway(FakeClock& clock, uint64_t seed)
    : clock_(clock),
      world_(seed, TestStartTime(), 0),
      broker_(world_, SimOptions().first_order_number) {
  // The list must be on disk before it is loaded. Its address is not dialled, since LinkMaker
  // ignores the group.
  PointHomeAtBroker("127.0.0.1");
  gateway_.TradeLoadServerList();
}

ModelGateway::~ModelGateway() = default;

GatewayLinkMaker ModelGateway::LinkMaker() {
  return [this](const TradeServerGroup&, GatewayLinkListener& listener) {
    return std::make_unique<Link>(*this, listener);
  };
}

void ModelGateway::Carry() {
  // Goes round until a pass adds nothing to traffic_. Starting from UINT64_MAX, which no real
  // count reaches, makes sure of a first pass.
  for (uint64_t before = UINT64_MAX; std::exchange(before, traffic_) != traffic_;) {
    for (Link* link : links_) traffic_ += link->Carry(SIZE_MAX, SIZE_MAX);
  }
}

void ModelGateway::CarrySome(SimRandom& random) {
  constexpr size_t kAFewFrames = 400;
  for (Link* link : links_) {
    // Drawn in a statement of its own because C++ does not fix the order in which arguments are
    // evaluated, and equal seeds should cut the bytes alike.
    const size_t to_broker = random.Below(kAFewFrames);
    link->Carry(to_broker, random.Below(kAFewFrames));
  }
}

// Only posts are delivered: a timer would bring real time in.
void ModelGateway::Settle() {
  constexpr int kLongestChainOfPosts = 8;
  // A post may cause another, so one quiet turn proves nothing. From rest this takes eight turns;
  // after a turn with traffic, seven more quiet ones, as the increment follows the reset.
  for (int quiet_turns = 0; quiet_turns < kLongestChainOfPosts; ++quiet_turns) {
    const uint64_t before = traffic_;
    Carry();
    QCoreApplication::sendPostedEvents();
    if (traffic_ != before) quiet_turns = 0;
  }
}

void ModelGateway::Advance(std::chrono::milliseconds time) {
  // 120 ms are ticked as 50, 50 and 20, so no time is lost.
  for (Settle(); time.count() > 0; time -= kModelTick) {
    Tick(std::min(time, kModelTick));
    Settle();
  }
}

void ModelGateway::RollDay() { world_.JumpTo(world_.SameTimeNextDay(), Prices::kStandStill); }

void ModelGateway::InjectFault(SimRandom& random) {
  using enum BrokerMishap;
  constexpr size_t kLongestBeforeCut = 1000;
  constexpr int kOneRestartIn = 8;
  BrokerFaults& faults = broker_.faults();
  BrokerLinks& links = broker_.links();
  OrderDesk& desk = broker_.desk();
  // With 1010 as the next number this gives 1009 two times in five, or else 1008, 1007 or 1005.
  const int32_t number = broker_.next_order_number() - AnyOf(random, {1, 1, 2, 3, 5});
  const int32_t lots = AnyOf(random, {1, 2, OrderDesk::kAllLots});
  // Picks one of twenty actions and runs it. Mending the links is listed three times, so that
  // stalls and cuts end now and then.
  AnyOf<std::function<void()>>(
      random,
      {[&] { PlanRequestFault(faults, random); },
       [&] { PlanRequestFault(faults, random); },
       [&] { PlanRequestFault(faults, random); },
       [&] { faults.Add<gateway::InsertOrder>({kRefuseAfterNumber}); },
       [&] { faults.Add<gateway::InsertOrder>({kWithholdExchangeId}); },
       [&] { faults.Add<gateway::CancelOrder>({.mishap = kFillFirst, .lots = lots}); },
       [&] { desk.SetLargestFill(lots); },
       [&] { desk.Fill(number, lots); },
       [&] { desk.Cancel(number, "交易所撤单"); },
       [&] { desk.GiveExchangeId(number); },
       [&] { desk.RepeatPush(number); },
       [&] { desk.PushStale(number); },
       [&] { delivers_late_ = !delivers_late_; },
       [&] { links.CutAfter(random.Below(kLongestBeforeCut)); },
       [&] { links.SetStalled(true); },
       [&] { links.SetReachable(false); },
       [&] { links.Mend(); },
       [&] { links.Mend(); },
       [&] { links.Mend(); },
       [&] { random.Below(kOneRestartIn) == 0 ? broker_.ForgetPushes() : links.Drop(); }})();
}

void ModelGateway::Mend() {
  broker_.faults().Clear();
  broker_.links().Mend();
  broker_.desk().SetLargestFill(OrderDesk::kAllLots);
  // Goes through all order numbers given so far, so that an order whose exchange id was withheld
  // gets it now.
  for (int32_t number = SimOptions().first_order_number; number < broker_.next_order_number();) {
    broker_.desk().GiveExchangeId(number++);
  }
}

void ModelGateway::Tick(std::chrono::milliseconds time) {
  constexpr uint32_t kLongestOnItsWay = 700;
  clock_.Advance(time);
  std::erase_if(left_, [](const LeftLink& left) {
    // With since at 1000 the bytes arrive in the first tick at 1700 or later, and the entry is
    // then erased.
    if (TickCount() - left.since < kLongestOnItsWay) return false;
    left.connection->Receive(left.to_broker);
    return true;
  });
  for (Link* link : links_) link->Tick();
}

}  // namespace vexa
