/*
 * Carries out the requests of one connection and sends the answers through its sender. Serve first
 * looks at the fault and the login, then lets the request's type pick a Do. That either sends the
 * last answer itself and returns nothing, or returns a refusal for Serve to send. Rows go out as
 * kMore ahead of the closing kDone, all under the request's id. Accounts belong to the broker,
 * while the login, the used references and the request in hand are kept here.
 */
#include "sim/broker/link/broker_session.h"

#include "sim/broker/order_checks.h"
#include "sim/broker/statement.h"

namespace vexa {
namespace {

constexpr int32_t kFrontId = 1;
constexpr size_t kStatementPieceSize = 500;
constexpr char kWrongPassword[] = "客户号或密码错误";
constexpr char kReferenceUsed[] = "重复的委托引用";

bool LogsIn(const gateway::Operation& operation) {
  return std::holds_alternative<gateway::Login>(operation) ||
         std::holds_alternative<gateway::Resume>(operation);
}

// A kind for which no password is set matches nothing, not even an empty password.
bool HasPassword(const BrokerAccount& account, PasswordKind kind, GbkView password) {
  const auto found = account.passwords.find(kind);
  return found != account.passwords.end() && found->second == password;
}

}  // namespace

void BrokerSession::Serve(const gateway::Request& request,
                          const std::optional<BrokerFault>& fault) {
  request_id_ = request.id;
  fault_ = fault;
  auto status = gateway::Status::kRefused;
  BrokerRefusal refusal;
  // This mishap and kRefuse come before the login check and the dispatch, so the request itself
  // changes nothing.
  if (Suffers(BrokerMishap::kTooFrequent)) {
    status = gateway::Status::kTooFrequent;
    refusal = "请求过于频繁";
  } else if (Suffers(BrokerMishap::kRefuse)) {
    refusal = fault->text;
  } else if (LogsIn(request.operation) == (account_ != nullptr)) {
    // Login and Resume need a session without an account, and the rest need one with it, so equal
    // truth values mean a refusal. A second Login gives true == true, a query before login false
    // == false. Past this point, the other Do methods may use account_ without a null check.
    refusal = account_ ? "已经登录" : "尚未登录";
  } else {
    refusal =
        std::visit([this](const auto& operation) { return Do(operation); }, request.operation);
  }
  if (refusal) send_(gateway::Answer{request.id, status, gateway::Text{*refusal}});
}

BrokerRefusal BrokerSession::Do(const gateway::Login& login) {
  if (login.account.empty() || login.password.empty()) return kWrongPassword;
  BrokerAccount& account = broker_.Account(login.account.view());
  // Leaves an existing entry alone. So the first login sets the trading password, and later ones
  // have to match it.
  account.passwords.try_emplace(PasswordKind::kTrading, login.password);
  if (!HasPassword(account, PasswordKind::kTrading, login.password)) return kWrongPassword;
  // Reached only with the right trading password. The funds password starts out the same, unless
  // it has been set already.
  account.passwords.try_emplace(PasswordKind::kFunds, login.password);
  return Admit(account);
}

BrokerRefusal BrokerSession::Do(const gateway::Resume& resume) {
  constexpr char kCannotResume[] = "无法续传交易数据，请重新登录";
  BrokerAccount* account = broker_.FindAccount(resume.account.view());
  if (resume.trading_day != broker_.trading_day()) return "交易日已切换，请重新登录";
  if (resume.stream != broker_.Stream()) return kCannotResume;
  if (!account || !HasPassword(*account, PasswordKind::kTrading, resume.password)) {
    return kWrongPassword;
  }
  // Equal is fine: the client has them all and nothing is replayed. A higher number cannot come
  // from this list.
  if (resume.last_push > account->pushes.size()) return kCannotResume;
  // The old session is ended only after all checks have passed, so a refused resume leaves it
  // alone. This session has no account yet, so End cannot match it.
  broker_.links().End(*account, resume.session_id);
  // Push numbers start at 1 and indices at 0. With last_push 3 and five pushes, indices 3 and 4 go
  // out as numbers 4 and 5, ahead of the answer that admits the session.
  for (uint32_t sent = resume.last_push; sent < account->pushes.size(); ++sent) {
    send_(gateway::Push{sent + 1, account->pushes[sent]});
  }
  return Admit(*account, resume.session_id != 0);
}

BrokerRefusal BrokerSession::Do(const gateway::ChangePassword& change) {
  if (!HasPassword(*account_, change.kind, change.current)) return "原密码错误";
  if (change.fresh.empty()) return "新密码不能为空";
  // Replaces the entry in the shared account, so other sessions are checked against the new
  // password from now on.
  account_->passwords[change.kind] = change.fresh;
  return Done();
}

BrokerRefusal BrokerSession::Do(const gateway::InsertOrder& insert) {
  // The reference is claimed before the desk looks at the order, so an order that is then refused
  // has used it up too.
  const std::optional<OrderName> origin = Claim(insert.order_ref);
  if (!origin) return kReferenceUsed;
  OrderDesk& desk = broker_.desk();
  const auto [number, refusal] = desk.Accept(*account_, insert.order, *origin);
  if (refusal) return refusal;
  // The number is answered before the desk goes on, so that what follows about the order comes
  // after it. This is also the last answer: returning a refusal below would send a second one,
  // which is why a late rejection goes through the desk.
  Done(gateway::Accepted{number});
  if (Suffers(BrokerMishap::kRefuseAfterNumber)) {
    desk.Reject(number, fault_->text);
  } else if (Suffers(BrokerMishap::kWithholdExchangeId)) {
    desk.Withhold(number);
  } else {
    desk.Submit(number);
  }
  return std::nullopt;
}

BrokerRefusal BrokerSession::Do(const gateway::CancelOrder& cancel) {
  OrderDesk& desk = broker_.desk();
  const int32_t number = desk.NumberOf(*account_, cancel);
  // The fill comes before the cancel is tried, so the cancel meets an order that has already
  // traded the fault's lots.
  if (Suffers(BrokerMishap::kFillFirst)) desk.Fill(number, fault_->lots);
  const BrokerRefusal refusal = desk.TakeCancel(number);
  return refusal ? refusal : Done();
}

BrokerRefusal BrokerSession::Do(const gateway::InsertCondition& insert) {
  const std::optional<OrderName> origin = Claim(insert.order_ref);
  if (!origin) return kReferenceUsed;
  const auto [number, refusal] = broker_.condition_desk().Accept(*account_, insert, *origin);
  if (refusal) return refusal;
  Done(gateway::Accepted{number});
  // Follows the answer for the same reason as in InsertOrder: the client should know the number
  // first.
  broker_.condition_desk().Announce(*account_, number);
  return std::nullopt;
}

BrokerRefusal BrokerSession::Do(const CancelConditionRequest& cancel) {
  const BrokerRefusal refusal = broker_.condition_desk().Cancel(*account_, cancel.order_number);
  return refusal ? refusal : Done();
}

BrokerRefusal BrokerSession::Do(const gateway::ConfirmStatement&) {
  // Kept in the account, not in the session, so a later login is not asked to confirm again unless
  // the flag is set anew.
  account_->statement_to_confirm = false;
  return Done();
}

BrokerRefusal BrokerSession::Do(const StatementRequest& query) {
  const std::optional<SettledPeriod> period = FindSettledPeriod(account_->statements, query);
  if (!period) return "该结算单未生成";
  const Gbk text = WriteStatement(*period, query.style, account_->id, account_->investor_name);
  for (GbkView rest = text; !rest.empty();) {
    const GbkView piece = rest.Left(kStatementPieceSize);
    Row(gateway::Text{piece});
    // Moves on by what was really cut, not by kStatementPieceSize, so a shorter piece loses no
    // text.
    rest = rest.Mid(piece.size());
  }
  return Done();
}

BrokerRefusal BrokerSession::Do(const MaxVolumeRequest& query) {
  const BrokerContract* contract = broker_.contracts().Find(query.instrument_id);
  if (!contract) return "合约不存在";
  return Done(MaxVolumeReply{contract->terms.instrument_id, query.direction, query.offset,
                             query.hedge, LargestOrder(*account_, *contract, query)});
}

BrokerRefusal BrokerSession::Do(const SinglePositionRequest& query) {
  // Filters a local list by instrument, side and hedge. If nothing is left, the client gets a lone
  // kDone and no refusal.
  std::vector<PostedPositionRecord> positions = account_->Positions();
  std::erase_if(positions, [&](const PostedPositionRecord& position) {
    return position.instrument_id.view() != query.instrument_id.view() ||
           position.direction != query.direction || position.hedge != query.hedge;
  });
  return List(positions);
}

BrokerRefusal BrokerSession::Do(const gateway::QueryInstruments&) {
  // Has to come first, so that contracts listed just now are among the rows.
  broker_.ListNewContracts();
  for (const BrokerContract& contract : broker_.contracts().all()) Row(contract.terms);
  return Done();
}

BrokerRefusal BrokerSession::Do(const gateway::QueryNotices&) {
  for (const Gbk& notice : broker_.notices()) Row(gateway::Text{notice});
  return Done();
}

BrokerRefusal BrokerSession::Do(const gateway::QueryLots&) {
  for (const PricedLots& priced : account_->ledger.Valued()) {
    const HeldLots& lots = priced.lots;
    Row(gateway::Lot{lots.key.contract->terms.instrument_id, lots.key.side, lots.key.hedge,
                     lots.open_date, lots.trade_id.view(), lots.volume, lots.open_price,
                     priced.Profit(StatementStyle::kTradeByTrade), lots.Margin()});
  }
  return Done();
}

BrokerRefusal BrokerSession::Do(const gateway::QueryOrders&) {
  // Orders and conditions form one answer. List adds the conditions and the closing kDone.
  for (const CVexaOrderField& order : account_->Orders()) Row(order);
  return List(account_->Conditions());
}

BrokerRefusal BrokerSession::Admit(BrokerAccount& account, bool old_link_is_dead) {
  // From here on BrokerLinks finds this session by its account, for pushes and for ending it. The
  // push count in the answer tells the client where the numbering stands.
  account_ = &account;
  return Done(gateway::Session{account.id.view(), account.investor_name.view(),
                               broker_.trading_day(), kFrontId, session_id_, broker_.Stream(),
                               static_cast<uint32_t>(account.pushes.size()),
                               account.statement_to_confirm, old_link_is_dead, broker_.site()});
}

std::optional<OrderName> BrokerSession::Claim(const FixedGbk<13>& order_ref) {
  // The set belongs to this connection, so another session may use the same reference. The session
  // id in the name keeps the two apart.
  if (!references_.emplace(order_ref.view()).second) return std::nullopt;
  return OrderName{order_ref, kFrontId, session_id_};
}

void BrokerSession::Row(gateway::Item item) {
  send_(gateway::Answer{request_id_, gateway::Status::kMore, std::move(item)});
}

BrokerRefusal BrokerSession::Done(gateway::Item item) {
  send_(gateway::Answer{request_id_, gateway::Status::kDone, std::move(item)});
  return std::nullopt;
}

}  // namespace vexa
