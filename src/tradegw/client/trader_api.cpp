/*
 * Lets callers and the link share one Connection under mutex_. Orders, cancels and password
 * changes go through Start, past the gate, and Ask sends queries through it; when the link is
 * down, either one ends the call at once. Results arrive in finish callbacks, which post replies
 * through spi_. Those run with mutex_ held, so they use connection_ and spi_ directly and not the
 * methods here that lock.
 */
#include "tradegw/client/trader_api.h"

#include <cmath>

#include "platform/os/clock.h"
#include "platform/os/format.h"

namespace vexa::gateway {
namespace {

constexpr GbkView kFundsPasswordCurrency = "CNY";

int32_t LocalDateNumber() {
  const CalendarTime now = ChinaNow();
  return (now.year * 100 + now.month) * 100 + now.day;
}

// Without the error of a sum of ticks, the finest of which has 7 decimals.
double RoundedPrice(double price) {
  // A sum of 0.1 + 0.2 comes in as 0.30000000000000004 and leaves as 0.3. NaN and infinity pass
  // through, so the finite tests of the callers still see them.
  constexpr double kStepsPerUnit = 10'000'000;
  return std::round(price * kStepsPerUnit) / kStepsPerUnit;
}

OrderRequest AsSent(OrderRequest order) {
  // The given price of a kAnyPrice order is dropped, so even a NaN there becomes 0 and passes the
  // finite test.
  order.price = order.price_type == OrderPriceType::kAnyPrice ? 0 : RoundedPrice(order.price);
  return order;
}

OrderOutcome OutcomeOf(const CallResult& result) {
  const Accepted* accepted = result.Find<Accepted>();
  if (result.ok() && accepted && accepted->order_number > 0) {
    return {TradeResult::kOk, accepted->order_number};
  }
  // An answer without a number tells nothing.
  const RequestFate fate = result.ok() ? RequestFate::kUnknown : result.fate();
  // Where the broker may have the order, the text is the fixed time-out one, whatever ended the
  // call. A refused or unsent order keeps its own reason.
  return {.fate = fate, .text = fate == RequestFate::kUnknown ? "下单超时" : result.reason};
}

}  // namespace

TraderApi::TraderApi(Handle receiver, Login login, const TradeServerGroup& servers,
                     const GatewayLinkMaker& make_link)
    : spi_(receiver) {
  const std::scoped_lock lock(mutex_);  // The link may call at once.
  // The typed account and today's date serve only until Connection::Begin opens the log again with
  // the folder and the trading day.
  log_.Open(login.account, LocalDateNumber());
  log_.Write(LogCode::kLink, FormatGbk("0|登录|%s", servers.name));
  // Made first, as connection_ keeps a reference to it and opens it. The OnLink methods use
  // connection_, so the lock must be held until that exists.
  link_ = make_link(servers, *this);
  connection_.emplace(std::move(login), *link_, spi_, log_);
}

TraderApi::~TraderApi() {
  const std::scoped_lock lock(mutex_);
  // A link that still calls before it is destroyed finds the state kEnded, in which its events
  // change nothing.
  connection_->Abandon();
  log_.Write(LogCode::kLink, "0|退出"_gbk);
}

TradeSessionInfo TraderApi::SessionInfo() const {
  const std::scoped_lock lock(mutex_);
  // Kept through a drop, so the answer is empty only before the first login.
  const std::optional<Session>& session = connection_->session();
  if (!session) return {};
  return {session->investor_name.view(), session->user_id.view(), connection_->password(),
          connection_->folder()};
}

int32_t TraderApi::TradingDay() const {
  const std::scoped_lock lock(mutex_);
  const std::optional<Session>& session = connection_->session();
  return session ? session->trading_day : 0;
}

bool TraderApi::IsLinkUp() const {
  const std::scoped_lock lock(mutex_);
  return connection_->up();
}

OrderName TraderApi::Send(const OrderRequest& order) {
  const OrderRequest sent = AsSent(order);
  const auto tell = [this](OrderOutcome outcome, const OrderName& name) {
    outcome.name = name;
    spi_.Reply({.code = ReplyCode::kOrderOutcome, .data = outcome});
  };
  const std::scoped_lock lock(mutex_);
  if (!std::isfinite(sent.price)) {
    tell({.text = "下单价格无效。"}, {});
    return {};
  }
  const OrderName name = NextOrderName();
  // With the link down, the outcome is posted before Send returns; otherwise it follows an answer,
  // a time-out or a drop. Either way it carries the returned name, so the two can be matched.
  Start({InsertOrder{name.order_ref, sent},
         [name, tell](const CallResult& result) { tell(OutcomeOf(result), name); }});
  log_.Write(LogCode::kOrder, FormatGbk("0|原始价格|%.10f", order.price));
  return name;
}

// With last_reference_ at 7, an argument of 0 gives reference 8 and 2 gives 10. Nothing is
// reserved, and a login in between can change the front and session ids.
OrderName TraderApi::NameAhead(int orders) const {
  const std::scoped_lock lock(mutex_);
  return NameOf(last_reference_ + 1 + orders);
}

void TraderApi::Cancel(const CVexaOrderField& order, GbkView remark) {
  const std::scoped_lock lock(mutex_);
  log_.Write(LogCode::kCancel, FormatGbk("0|%i|%s", order.order_number, remark));
  Start({CancelOrder{order.exchange_id, order.instrument_id, order.order_ref, order.front_id,
                     order.session_id, order.order_sys_id},
         [this, number = order.order_number](const CallResult& result) {
           if (result.ok()) return;
           spi_.Fail(ReplyCode::kCancelFailed, result.reason, FailedCancel{number, result.fate()});
         }});
}

// False means that nothing was sent and that no reply will come. After true, a rejection follows
// as a reply, while an acceptance brings none from here.
bool TraderApi::InsertConditional(const ConditionOrderRequest& request) {
  const std::scoped_lock lock(mutex_);
  const InsertCondition sent{
      NextOrderName().order_ref, AsSent(request.order), request.trigger,
      RoundedPrice(request.trigger_price),
      request.expiry_day != 0 ? TimeCondition::kGoodForDay : TimeCondition::kGoodTillCancelled};
  const bool sendable =
      connection_->up() && std::isfinite(sent.order.price) && std::isfinite(sent.trigger_price);
  log_.Write(
      LogCode::kConditionOrder,
      FormatGbk("%i|%s|%c|%.4f|%.4f|%i", sendable ? 0 : 2, sent.order.instrument_id.view(),
                CodeOf(sent.trigger), sent.trigger_price, sent.order.price, sent.order.volume));
  if (!sendable) return false;
  Start({sent, [this](const CallResult& result) {
           const OrderOutcome outcome = OutcomeOf(result);
           if (!outcome.ok()) spi_.Fail(ReplyCode::kConditionRejected, outcome.text, outcome.fate);
         }});
  return true;
}

void TraderApi::CancelConditional(const CancelConditionRequest& request) {
  const std::scoped_lock lock(mutex_);
  Start({request, [this](const CallResult& result) {
           if (!result.ok())
             spi_.Fail(ReplyCode::kConditionCancelFailed, result.reason, result.fate());
         }});
}

void TraderApi::UpdatePassword(PasswordKind kind, GbkView current, GbkView fresh) {
  const GbkView currency = kind == PasswordKind::kFunds ? kFundsPasswordCurrency : GbkView();
  // The view `fresh` may not outlast this method, so the callback holds a copy.
  const auto finish = [this, kind, password = Gbk(fresh)](const CallResult& result) {
    if (!result.ok()) {
      const bool may_be_done = result.fate() == RequestFate::kUnknown;
      // The kind goes along only when the change may have happened; a sure failure carries no
      // data.
      spi_.Fail(ReplyCode::kPasswordChanged, result.reason,
                may_be_done ? TradeReply::Data(kind) : TradeReply::Data());
      return;
    }
    // A later Resume sends this password, and the broker no longer takes the old one.
    if (kind == PasswordKind::kTrading) connection_->SetPassword(password);
    spi_.Reply({.code = ReplyCode::kPasswordChanged, .data = kind});
  };
  const std::scoped_lock lock(mutex_);
  Start({ChangePassword{kind, currency, current, fresh}, finish});
}

void TraderApi::Ask(Query query) {
  Call call{std::move(query.operation),
            [this, code = query.code, tag = query.terms.tag](const CallResult& result) {
              spi_.OnQueryEnded(code, tag, result);
            }};
  const std::scoped_lock lock(mutex_);
  const bool busy = connection_->calls().gate_busy();
  // Logged even if the query is then allowed to wait.
  if (busy && query.gate_number != 0) {
    log_.Write(LogCode::kGateBusy, FormatGbk("1|前次查询尚未完成P%i", query.gate_number));
  }
  if (!connection_->up()) {
    call.finish({CallEnd::kNotSent, kTradeLinkDownText});
  } else if (busy && !query.terms.wait) {
    call.finish(
        {CallEnd::kNotSent, FormatGbk("前次查询尚未完成，请稍后重试（P%i）。", query.gate_number)});
  } else {
    connection_->calls().Queue(std::move(call));
  }
}

void TraderApi::Refuse(ReplyCode code, QueryTerms terms, GbkView reason) const {
  const std::scoped_lock lock(mutex_);  // Keeps it out of the middle of a list.
  spi_.OnQueryEnded(code, terms.tag, {CallEnd::kNotSent, reason});
}

// The caller must hold mutex_. With the link down, finish runs before this returns.
void TraderApi::Start(Call call) {
  if (connection_->up()) {
    connection_->calls().Start(std::move(call));
  } else {
    call.finish({CallEnd::kNotSent, kTradeLinkDownText});
  }
}

OrderName TraderApi::NameOf(uint32_t reference) const {
  OrderName name{FormatGbk("%u", reference).view()};
  if (const std::optional<Session>& session = connection_->session()) {
    name.front_id = session->front_id;
    name.session_id = session->session_id;
  }
  return name;
}

void TraderApi::OnLinkOpened() {
  const std::scoped_lock lock(mutex_);
  connection_->OnOpened();
}

void TraderApi::OnLinkBytes(ByteView decrypted) {
  const std::scoped_lock lock(mutex_);
  connection_->OnBytes(decrypted);
}

void TraderApi::OnLinkClosed(GbkView why) {
  const std::scoped_lock lock(mutex_);
  connection_->OnClosed(why);
}

// Time-outs, repeats, heartbeats and reopening all wait for this tick, so a pause of 100 ms ends
// at the first tick after it.
void TraderApi::OnLinkTick() {
  const std::scoped_lock lock(mutex_);
  connection_->OnTick();
}

}  // namespace vexa::gateway
