// The client as it is shipped, over real TLS, and what it posts.
#pragma once

#include <gmock/gmock.h>

#include "support/platform/waiting.h"
#include "support/tradegw/hand_broker.h"

namespace vexa {

// The mailbox hands replies to this object, which keeps them in order of arrival until a test
// takes them. A dot calls the helpers here, an arrow the client itself.
class TlsUser {
 public:
  // Its ending is what the search through the home folder looks for, so it must not change alone.
  static constexpr GbkView kPassword = "Tr4d1ng-secret";

  TlsUser() {
    // The handler keeps this, so the object must stay where it was built.
    mailbox_.On<TradeReply>([this](const TradeReply& reply) { replies_.push_back(reply); });
  }

  TradeGateway* operator->() { return &client_; }

  void StartLogin(GbkView password = kPassword) {
    // kOk says only that the login is under way; how it ended comes as a reply.
    client_.TradeLoadServerList();
    EXPECT_EQ(client_.TradeLogin(mailbox_.handle(), {0, "8801", password}), TradeResult::kOk);
  }
  std::string LogIn(GbkView password = kPassword) {
    StartLogin(password);
    // Takes the oldest reply, so replies left over from before would be mistaken for the login's.
    return Outline(Take(1));
  }

  // Waits for so many replies, and takes them.
  std::vector<TradeReply> Take(size_t count) {
    EXPECT_TRUE(WaitUntil([&] { return replies_.size() >= count; })) << Outline(replies_);
    // When the wait runs out, the failure is noted and the caller gets what there is.
    const auto end = replies_.begin() + std::min(count, replies_.size());
    std::vector<TradeReply> taken(replies_.begin(), end);
    replies_.erase(replies_.begin(), end);
    return taken;
  }
  // Up to the first of this code that carries no record.
  std::vector<TradeReply> TakeThrough(ReplyCode code) {
    // Searched anew at each call, because arriving replies can invalidate an iterator.
    const auto last = [&] {
      return std::ranges::find_if(replies_, [&](const TradeReply& reply) {
        return reply.code == code && (reply.failed || reply.IsEndOfList());
      });
    };
    EXPECT_TRUE(WaitUntil([&] { return last() != replies_.end(); })) << Outline(replies_);
    // The reply found is included: at index 2, three are taken. If none was found, the size is the
    // limit.
    return Take(std::min<size_t>(last() - replies_.begin() + 1, replies_.size()));
  }
  // Waits for the outcome, and takes that alone.
  OrderOutcome Place(const OrderRequest& order) {
    client_.TradeSendOrder(order);
    const auto outcome = [this] {
      return std::ranges::find(replies_, ReplyCode::kOrderOutcome, &TradeReply::code);
    };
    if (!WaitUntil([&] { return outcome() != replies_.end(); })) return {};
    // Copied before the erase, which destroys the reply it points into. Pushes around it stay for
    // the test.
    const OrderOutcome known = *outcome()->As<OrderOutcome>();
    replies_.erase(outcome());
    return known;
  }
  const std::vector<TradeReply>& replies() const { return replies_; }

 private:
  Mailbox mailbox_;
  std::vector<TradeReply> replies_;
  // Declared last and so destroyed first, while the mailbox still stands.
  GatewayClient client_;
};

// Copies the records of type T in their order and skips replies that carry another type or none.
template <typename T>
std::vector<T> RecordsIn(const std::vector<TradeReply>& replies) {
  std::vector<T> records;
  for (const TradeReply& reply : replies) {
    if (const T* record = reply.As<T>()) records.push_back(*record);
  }
  return records;
}

}  // namespace vexa
