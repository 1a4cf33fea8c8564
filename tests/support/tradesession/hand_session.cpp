/*
 * Brings a trading session through its login with no gateway behind it: the class is itself the
 * session's gateway, and LogIn calls the reply handler directly, step by step. Queries and cancels
 * are accepted without effect, while a sent order is recorded and its outcome posted.
 */
#include "support/tradesession/hand_session.h"

#include "platform/os/format.h"
#include "tradegw/account_folder.h"

namespace vexa {

// A reply without data closes each list, so an empty list consists of that reply alone.
template <typename Record>
void HandSession::GiveList(ReplyCode code, const std::vector<Record>& records) {
  for (const Record& record : records) session_.HandleTradeReply({.code = code, .data = record});
  session_.HandleTradeReply({code});
}

// The queries for notices and banks find no link, and so are skipped.
void HandSession::LogIn(const std::vector<BrokerInstrument>& instruments,
                        const std::vector<PostedPositionRecord>& positions) {
  std::ignore = session_.LogIn({.account = "8801", .password = "secret"});
  session_.HandleTradeReply({.code = ReplyCode::kLogin, .data = TradeLoginState()});
  GiveList(ReplyCode::kInstrument, instruments);
  session_.HandleTradeReply({ReplyCode::kOrder});
  session_.HandleTradeReply({ReplyCode::kFill});
  GiveList(ReplyCode::kPosition, positions);
  session_.HandleTradeReply({.code = ReplyCode::kFunds, .tag = CodeOf(QueryTag::kRefresh)});
  session_.ConfirmStage();
}

TradeResult HandSession::TradeLogin(Handle, const TradeLoginRequest& login) {
  return TradeStartSession(login.account) ? TradeResult::kOk : TradeResult::kInitFailed;
}

std::optional<OrderName> HandSession::TradeSendOrder(const OrderRequest& order) {
  inserts.push_back(order);
  OrderOutcome outcome{TradeResult::kOk, static_cast<int32_t>(inserts.size())};
  outcome.name = {FormatGbk("%i", outcome.order_number).view()};
  // Posted and not called here, so that the session has the returned name before the outcome
  // arrives. The first order gets number 1 and the name "1".
  PostTask(life_.handle(), [this, outcome] {
    session_.HandleTradeReply({.code = ReplyCode::kOrderOutcome, .data = outcome});
  });
  return outcome.name;
}

}  // namespace vexa
