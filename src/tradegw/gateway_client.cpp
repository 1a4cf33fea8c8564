/*
 * Stands between the terminal's calls and the one session that api_ owns. TradeLogin ends the old
 * session, checks the server group and the account, and makes a new TraderApi; TradeLogout
 * destroys it. Most requests pass through InSession, and queries reach it by way of Ask, which
 * hands a Query with its reply code, terms and gate number to the session. For a query kOk means
 * only that it was handed over, since the answer is posted. Without a session, requests give
 * kNoSession and getters an empty value.
 */
#include "tradegw/gateway_client.h"

#include <system_error>

#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "tradegw/account_folder.h"
#include "tradegw/client/trader_api.h"

namespace vexa {
namespace {

using gateway::TraderApi;

// As in "（P3）".
enum GateNumber {
  // Starts at 1 because 0 is what a Query without a gate number keeps. The numbers are shown to
  // the user, kFundsGate as 3 for one, so a new gate belongs at the end.
  kStatementGate = 1,
  kMaxVolumeGate,
  kFundsGate,
  kPositionsGate,
  kSinglePositionGate,
  kPositionDetailGate,
  kFillsGate,
  kOrdersGate,
};

}  // namespace

GatewayClient::GatewayClient(GatewayLinkMaker make_link) : make_link_(std::move(make_link)) {}

// Defined here because destroying api_ needs the whole of TraderApi, which the header only names.
GatewayClient::~GatewayClient() = default;

void GatewayClient::TradeLoadServerList() {
  // A file that cannot be read counts as an empty one. The old list is replaced either way, so
  // indexes from before may no longer fit.
  groups_ = ParseTradeServerList(ReadWholeFile(kTradeServerListFile).value_or(Bytes()));
}

Gbk GatewayClient::TradeGetServerGroupName(int index) const {
  return HasGroup(index) ? groups_[index].name : Gbk();
}

TradeResult GatewayClient::TradeLogin(Handle receiver, const TradeLoginRequest& login) {
  // Comes first, so the old session is gone even if this login is then turned down.
  TradeLogout();
  // Tried again at each login for as long as the list is empty; if it stays so, HasGroup fails
  // next.
  if (groups_.empty()) TradeLoadServerList();
  if (!HasGroup(login.server_group)) return TradeResult::kInitFailed;
  const TradeUserId account(login.account);
  // The account is copied into a text of fixed size. If the copy differs from what was given, it
  // did not fit, and the login stops here instead of going on under another name.
  if (account.empty() || account.view() != login.account) return TradeResult::kLoginFailed;
  if (!TradeStartSession(account)) return TradeResult::kInitFailed;
  try {
    // api_ is set only once the constructor has returned, so an exception leaves no session
    // behind.
    api_ = std::make_unique<TraderApi>(receiver,
                                       gateway::Login{account, login.password, login.one_time_code},
                                       groups_[login.server_group], make_link_);
  } catch (const std::system_error&) {  // No thread was to be had.
    return TradeResult::kInternalError;
  }
  // The session has begun, but the broker has yet to accept it; that comes as a kLogin reply.
  return TradeResult::kOk;
}

void GatewayClient::TradeLogout() { api_.reset(); }

TradeSessionInfo GatewayClient::TradeGetSessionInfo() const {
  return api_ ? api_->SessionInfo() : TradeSessionInfo();
}

int32_t GatewayClient::TradeGetTradingDay() const { return api_ ? api_->TradingDay() : 0; }

bool GatewayClient::TradeIsLinkUp() const { return api_ && api_->IsLinkUp(); }

std::optional<OrderName> GatewayClient::TradeSendOrder(const OrderRequest& order) {
  // Tells a missing session apart from a name, which TradeNameAhead does not: it gives a default
  // one.
  return api_ ? std::optional(api_->Send(order)) : std::nullopt;
}

OrderName GatewayClient::TradeNameAhead(int orders) const {
  return api_ ? api_->NameAhead(orders) : OrderName();
}

TradeResult GatewayClient::TradeCancelOrder(const CVexaOrderField& order, GbkView remark) {
  return InSession([&](TraderApi& api) { api.Cancel(order, remark); });
}

TradeResult GatewayClient::TradeInsertConditionalOrder(const ConditionOrderRequest& order) {
  if (!api_) return TradeResult::kNoSession;
  // Unlike the other requests this one can be turned down on the spot, so it does not go through
  // InSession.
  return api_->InsertConditional(order) ? TradeResult::kOk : TradeResult::kFailed;
}

TradeResult GatewayClient::TradeCancelConditionOrder(const CancelConditionRequest& order) {
  return InSession([&](TraderApi& api) { api.CancelConditional(order); });
}

TradeResult GatewayClient::TradeUpdatePassword(PasswordKind kind, GbkView current, GbkView fresh) {
  return InSession([&](TraderApi& api) { api.UpdatePassword(kind, current, fresh); });
}

TradeResult GatewayClient::TradeQueryInstruments() {
  return Ask({gateway::QueryInstruments{}, ReplyCode::kInstrument});
}

TradeResult GatewayClient::TradeQueryNotice() {
  return Ask({gateway::QueryNotices{}, ReplyCode::kSystemNotice});
}

TradeResult GatewayClient::TradeConfirmSettlement() {
  return Ask({gateway::ConfirmStatement{}, ReplyCode::kStatementConfirmed});
}

TradeResult GatewayClient::TradeQueryBankList() {
  return Ask({gateway::QueryBanks{}, ReplyCode::kBankAddress});
}

TradeResult GatewayClient::TradeQueryMaxOrderVolume(const MaxVolumeRequest& request) {
  return Ask({request, ReplyCode::kMaxVolume, {}, kMaxVolumeGate});
}

TradeResult GatewayClient::TradeQueryPositionDetail() {
  return Ask(
      {gateway::QueryLots{}, ReplyCode::kPositionDetail, {.wait = false}, kPositionDetailGate});
}

TradeResult GatewayClient::TradeQuerySettlement(const StatementRequest& request, QueryTerms terms) {
  return Ask({request, ReplyCode::kStatement, terms, kStatementGate});
}

TradeResult GatewayClient::TradeQueryAccount(GbkView date, QueryTerms terms) {
  // Only an empty date or the trading day itself passes: on 20300102, "20300102" does and
  // "20300101" does not. Without a session the day is 0, and a date leads to RefuseAsFunds, which
  // then gives kNoSession.
  if (!date.empty() && date != FormatGbk("%i", TradeGetTradingDay())) {
    return RefuseAsFunds(terms, "目前只能查询当日资金状况。"_gbk);
  }
  return Ask({gateway::QueryFunds{}, ReplyCode::kFunds, terms, kFundsGate});
}

TradeResult GatewayClient::TradeQueryPositions(QueryTerms terms) {
  return Ask({gateway::QueryPositions{}, ReplyCode::kPosition, terms, kPositionsGate});
}

TradeResult GatewayClient::TradeQuerySinglePosition(const SinglePositionRequest& request,
                                                    QueryTerms terms) {
  return Ask({request, ReplyCode::kSinglePosition, terms, kSinglePositionGate});
}

TradeResult GatewayClient::TradeQueryTrades(GbkView from, GbkView to, QueryTerms terms) {
  // Either date is enough for a refusal, as the query itself carries no range.
  if (!from.empty() || !to.empty()) return RefuseAsFunds(terms, "暂不支持此功能。"_gbk);
  return Ask({gateway::QueryFills{}, ReplyCode::kFill, terms, kFillsGate});
}

TradeResult GatewayClient::TradeQueryOrders(QueryTerms terms) {
  return Ask({gateway::QueryOrders{}, ReplyCode::kOrder, terms, kOrdersGate});
}

// Runs the request before returning, so callers may capture their arguments by reference.
TradeResult GatewayClient::InSession(const std::function<void(TraderApi&)>& request) {
  if (!api_) return TradeResult::kNoSession;
  request(*api_);
  return TradeResult::kOk;
}

TradeResult GatewayClient::Ask(const gateway::Query& query) {
  return InSession([&](TraderApi& api) { api.Ask(query); });
}

// Gives kOk when there is a session, because the refusal reaches the receiver as a posted kFunds
// failure.
TradeResult GatewayClient::RefuseAsFunds(QueryTerms terms, GbkView reason) {
  return InSession([&](TraderApi& api) { api.Refuse(ReplyCode::kFunds, terms, reason); });
}

}  // namespace vexa
