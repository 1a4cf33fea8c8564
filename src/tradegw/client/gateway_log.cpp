/*
 * Moves the log to each new account and day, and filters packets before they are encoded for it.
 */
#include "tradegw/client/gateway_log.h"

#include "tradegw/account_folder.h"
#include "tradegw/wire/codec.h"

namespace vexa::gateway {

void GatewayLog::Open(GbkView account, int32_t day) {
  vxlogger::Close(handle_);
  std::ignore = vxlogger::Open(TradeLogPath(account, day), handle_);
}

void GatewayLog::WritePacket(LogCode code, const Packet& packet) const {
  const auto* answer = std::get_if<Answer>(&packet);
  // A contract is the item of an answer, so the packet's own type does not show it.
  if (answer && std::holds_alternative<BrokerInstrument>(answer->item)) return;
  if (!std::holds_alternative<Heartbeat>(packet)) Write(code, EncodeForLog(packet));
}

}  // namespace vexa::gateway
