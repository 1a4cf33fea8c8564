// The one way to the broker. UI thread only; results arrive as TradeReply.
#pragma once

#include "platform/os/messages.h"
#include "tradegw/trade_reply.h"

namespace vexa {

// A request that was not sent, or whose answer a drop has taken.
inline constexpr char kTradeLinkDownText[] = "与服务器的连接已断开。";

struct TradeLoginRequest {
  int server_group = 0;
  Gbk account;
  Gbk password;
  Gbk one_time_code = {};
};

// All empty until a login has succeeded.
struct TradeSessionInfo {
  Gbk investor_name;
  Gbk user_id;
  Gbk password;
  // For AccountFolder.
  Gbk folder;
};

// One query is at the broker at a time.
struct QueryTerms {
  // While another runs: queue behind it, or else get the failed reply at once.
  bool wait = true;
  // Comes back in each of its replies.
  uint32_t tag = 0;
};

// Nothing here blocks. Without a session a request answers kNoSession. Otherwise a query answers
// kOk and then gets its reply or its failure, never from inside the call. Orders, cancels and
// password changes do not wait for queries, and nothing is sent again after a drop.
class TradeGateway {
 public:
  virtual ~TradeGateway() = default;

  virtual void TradeLoadServerList() = 0;
  virtual int TradeGetServerGroupCount() const = 0;
  // At most 32 bytes; empty for no group.
  virtual Gbk TradeGetServerGroupName(int index) const = 0;

  // Ends an earlier session, makes the account's folders and starts the login, whose reply follows
  // kOk. From then on a dropped link is mended, until TradeLogout or a failed login reply.
  virtual TradeResult TradeLogin(Handle receiver, const TradeLoginRequest& login) = 0;
  // Prompt in any state. Replies that have not been delivered yet never are.
  virtual void TradeLogout() = 0;
  virtual TradeSessionInfo TradeGetSessionInfo() const = 0;
  // YYYYMMDD, or 0.
  virtual int32_t TradeGetTradingDay() const = 0;
  // Whether the link is up at this moment, which a reply tells a little later.
  virtual bool TradeIsLinkUp() const = 0;

  // The outcome follows as a reply within 10 s, ahead of all else about the order. Nothing without
  // a session.
  virtual std::optional<OrderName> TradeSendOrder(const OrderRequest& order) = 0;
  // What the order that follows so many others will be called, so that it can be saved first.
  virtual OrderName TradeNameAhead(int orders) const = 0;
  // The remark is only logged.
  virtual TradeResult TradeCancelOrder(const CVexaOrderField& order, GbkView remark) = 0;
  // kFailed, and no reply, when it could not be sent.
  virtual TradeResult TradeInsertConditionalOrder(const ConditionOrderRequest& order) = 0;
  virtual TradeResult TradeCancelConditionOrder(const CancelConditionRequest& order) = 0;
  virtual TradeResult TradeUpdatePassword(PasswordKind kind, GbkView current, GbkView fresh) = 0;

  // These always queue.
  virtual TradeResult TradeQueryInstruments() = 0;
  virtual TradeResult TradeQueryNotice() = 0;
  virtual TradeResult TradeConfirmSettlement() = 0;
  virtual TradeResult TradeQueryBankList() = 0;
  virtual TradeResult TradeQueryMaxOrderVolume(const MaxVolumeRequest& request) = 0;
  // This one never does.
  virtual TradeResult TradeQueryPositionDetail() = 0;

  virtual TradeResult TradeQuerySettlement(const StatementRequest& request, QueryTerms terms) = 0;
  // `date` is empty or the trading day; any other fails.
  virtual TradeResult TradeQueryAccount(GbkView date, QueryTerms terms) = 0;
  virtual TradeResult TradeQueryPositions(QueryTerms terms) = 0;
  virtual TradeResult TradeQuerySinglePosition(const SinglePositionRequest& request,
                                               QueryTerms terms) = 0;
  // Both dates are empty; a range fails, as a funds reply.
  virtual TradeResult TradeQueryTrades(GbkView from, GbkView to, QueryTerms terms) = 0;
  virtual TradeResult TradeQueryOrders(QueryTerms terms) = 0;
};

// Names the section of the saved logins.
constexpr GbkView TradeGetSystemTag() { return "VXTG"; }

}  // namespace vexa
