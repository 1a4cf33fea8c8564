// Turns what the broker says into replies, and posts them. Any thread may call.
#pragma once

#include "platform/os/messages.h"
#include "tradegw/client/call_table.h"
#include "tradegw/trade_reply.h"

namespace vexa::gateway {

inline constexpr char kUnreadableText[] = "交易服务器的应答无法识别。";

// What it has posted is dropped with it.
class CTraderSpi {
 public:
  explicit CTraderSpi(Handle receiver) : receiver_(receiver) {}

  void OnLogin(const Session& session) const;
  void OnPush(const Item& item) const;
  void OnQueryEnded(ReplyCode code, uint32_t tag, const CallResult& result) const;

  void Reply(TradeReply reply) const { ReplyAll({std::move(reply)}); }
  void Fail(ReplyCode code, GbkView text, TradeReply::Data data = {}) const {
    Reply({.code = code, .failed = true, .text = text, .data = data});
  }

 private:
  void ReplyAll(std::vector<TradeReply> replies) const;

  Handle receiver_;
  Mailbox life_;
};

}  // namespace vexa::gateway
