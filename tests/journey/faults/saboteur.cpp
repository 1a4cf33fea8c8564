#include "journey/faults/saboteur.h"

#include "platform/os/format.h"
#include "sim/broker/broker.h"

namespace vexa {
namespace {

enum class Blow {
  kDrop,
  kStall,
  kSplit,
  kCompress,
  kCorrupt,
  kKick,
  kStop,
  kRollDay,
  kAdvance,
  kListing,
  kText,
  kRelent
};
using enum Blow;
constexpr Blow kBlows[] = {kDrop,    kDrop, kStall,  kSplit,   kCompress, kCorrupt, kCorrupt,
                           kCorrupt, kKick, kStop,   kRollDay, kRollDay,  kAdvance, kListing,
                           kListing, kText, kRelent, kRelent,  kRelent,   kRelent,  kRelent};
constexpr Compression kMethods[] = {Compression::kNone, Compression::kLzw, Compression::kZlib,
                                    Compression::kBrotli};
constexpr int kLongestLeapMinutes = 8 * 60;

void Damage(OutgoingFrame& frame, Dice& dice) {
  enum Kind {
    kCutShort,
    kCloseHalfway,
    kBadHead,
    kBadCompression,
    kKinds = 12
  };  // The rest: wrong bytes.
  constexpr int kBytesForEachWrongOne = 64;
  switch (dice.Below(kKinds)) {
    case kCutShort:
      return frame.body.resize(dice.Below(frame.body.size()));
    case kCloseHalfway:
      frame.fate = OutgoingFrame::Fate::kCloseHalfway;
      return;
    case kBadHead:
      frame.head.lead = '?';
      return;
    case kBadCompression:
      frame.head.flags |= PacketHead::kCompressed;
      return;
    default:
      for (uint8_t& byte : frame.body) {
        if (dice.OneIn(kBytesForEachWrongOne)) byte = static_cast<uint8_t>(dice.NewSeed());
      }
  }
}

}  // namespace

void Saboteur::Strike() {
  const Port port = dice_.OneIn(2) ? Port::kInfo : Port::kRealtime;
  switch (dice_.Pick(kBlows)) {
    case kDrop:
      return simulator_.Drop(port);
    case kStall:
      return simulator_.Stall(port);
    case kSplit:
      return simulator_.SplitFrames(dice_.OneIn(2));
    case kCompress:
      return simulator_.SetCompression(dice_.Pick(kMethods));
    case kCorrupt:
      return Corrupt(port);
    case kKick:
      return simulator_.Kick(port, "您已在别处登录。");
    case kStop:
      stopped_ = true;
      return simulator_.Stop();
    case kRollDay:
      return simulator_.RollDay();
    case kAdvance:
      return simulator_.AdvanceClock(std::chrono::minutes(dice_.Below(kLongestLeapMinutes)));
    case kListing:
      return ChangeListing();
    case kText:
      return simulator_.SendServerText("服务器即将维护。");
    case kRelent:
      return Relent();
  }
}

// Under TLS, damaged bytes come to the same as a cut.
void Saboteur::StrikeBroker() {
  using enum BrokerMishap;
  constexpr BrokerMishap kMishaps[] = {kRefuse, kTooFrequent, kAnswerLate, kDropBefore, kDropAfter};
  constexpr int kLongestBeforeCut = 1000;
  constexpr int kLatestOrders = 4;
  simulator_.WithBroker([&](SimBroker& broker) {
    BrokerLinks& links = broker.links();
    const int number = broker.next_order_number() - 1 - dice_.Below(kLatestOrders);
    const std::function<void()> blows[] = {
        [&] { links.Drop(); },
        [&] { links.SetStalled(true); },
        [&] { links.CutAfter(dice_.Below(kLongestBeforeCut)); },
        [&] { broker.ForgetPushes(); },
        [&] { broker.faults().Add<gateway::InsertOrder>({dice_.Pick(kMishaps)}); },
        [&] { broker.faults().Add<gateway::CancelOrder>({dice_.Pick(kMishaps)}); },
        [&] { broker.desk().Fill(number, 1); },
        [&] { broker.desk().Cancel(number, "交易所撤单"); },
        [&] { broker.PushToAll(MarginCentreToken{}); },
        [&] { broker.desk().RepeatPush(number); },
        [&] { broker.desk().PushStale(number); }};
    dice_.OneIn(2) ? links.Mend() : dice_.Pick(blows)();
  });
}

void Saboteur::Relent() {
  simulator_.WithBroker([](SimBroker& broker) {
    broker.faults().Clear();
    broker.links().Mend();
  });
  for (const Port port : {Port::kInfo, Port::kRealtime}) {
    simulator_.Stall(port, false);
    simulator_.Tamper(port, {});
  }
  simulator_.SplitFrames(false);
  if (std::exchange(stopped_, false)) simulator_.Return();
}

// A damaged login answer might read as a redirect to some other machine.
void Saboteur::Corrupt(Port port) {
  constexpr int kFramesForEachDamaged = 3;
  simulator_.Tamper(port, [dice = Dice(dice_.NewSeed())](OutgoingFrame& frame) mutable {
    const bool of_login =
        frame.head.type == FrameType::kLoginAnswer || frame.head.type == FrameType::kRealTimeLogin;
    if (!of_login && dice.OneIn(kFramesForEachDamaged)) Damage(frame, dice);
  });
}

// Among what is on the screen, so that the rows in use shift or vanish.
void Saboteur::ChangeListing() {
  const std::set<SimStock> watched = simulator_.Subscriptions();
  if (watched.empty()) return;
  const SimStock stock = dice_.Pick(watched);
  const std::vector<SimStock> listed = simulator_.Instruments();
  if (std::ranges::find(listed, stock) == listed.end()) return;
  if (dice_.OneIn(2)) {
    simulator_.RemoveInstrument(stock);
  } else {
    simulator_.AddInstrument(stock, FormatGbk("99%04d", ++listed_), "新品种");
  }
  if (dice_.OneIn(2)) simulator_.RollDay();
}

}  // namespace vexa
