// What a test can have go wrong with the requests that reach the broker.
#pragma once

#include "tradegw/wire/messages.h"

namespace vexa {

enum class BrokerMishap {
  kRefuse,
  kTooFrequent,
  // It is neither carried out nor answered.
  kIgnore,
  // It is carried out. Its answer, and all after it but heartbeats, waits for ReleaseAnswers.
  kAnswerLate,
  // It is answered at once. What is then told of it, and all after that, waits for ReleaseAnswers.
  kReportLate,
  // The link drops before it is carried out; or afterwards, but before the answer.
  kDropBefore,
  kDropAfter,
  // An order gets its number, and then the exchange's refusal.
  kRefuseAfterNumber,
  // An order gets its number and works, but has no exchange id and no fill until GiveExchangeId.
  kWithholdExchangeId,
  // A cancel is overtaken by a fill.
  kFillFirst,
};

struct BrokerFault {
  BrokerMishap mishap = BrokerMishap::kRefuse;
  // Of a refusal.
  Gbk text = "柜台拒绝了该请求";
  // How many requests in a row it befalls.
  int times = 1;
  // Of the fill that overtakes a cancel; no more than the order's rest.
  int32_t lots = INT32_MAX;
};

class BrokerFaults {
 public:
  // For the next request of this operation, such as gateway::InsertOrder, that has none yet.
  template <typename Operation>
  void Add(BrokerFault fault) {
    Add(Operation{}, std::move(fault));
  }
  void Add(const gateway::Operation& like, BrokerFault fault);
  void Clear() { planned_.clear(); }

  std::optional<BrokerFault> Take(const gateway::Operation& operation);

 private:
  // By the operation's index, and within that in the order of adding.
  std::multimap<size_t, BrokerFault> planned_;
};

}  // namespace vexa
