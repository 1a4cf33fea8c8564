// The gateway's own records in the account's trade log. One that cannot be opened stops nothing.
#pragma once

#include "tradegw/vxlogger.h"
#include "tradegw/wire/messages.h"

namespace vexa::gateway {

enum class LogCode {
  kLink = 3041,
  kSent = 3042,
  kReceived = 3043,
  kGateBusy = 3044,
  kOrder = 3052,
  kCancel = 3053,
  kConditionOrder = 3074,
};

class GatewayLog {
 public:
  GatewayLog() = default;
  GatewayLog(const GatewayLog&) = delete;
  GatewayLog& operator=(const GatewayLog&) = delete;
  ~GatewayLog() { vxlogger::Close(handle_); }

  // In place of the file so far.
  void Open(GbkView account, int32_t day);
  void Write(LogCode code, GbkView text) const { vxlogger::Log(handle_, CodeOf(code), text); }
  // Without secrets. Heartbeats and the thousands of contracts are left out.
  void WritePacket(LogCode code, const Packet& packet) const;

 private:
  vxlogger::LogHandle handle_ = vxlogger::LogHandle::kNone;
};

}  // namespace vexa::gateway
