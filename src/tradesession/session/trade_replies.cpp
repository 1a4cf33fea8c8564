// Which part of the account takes which reply.
#include "platform/os/format.h"
#include "tradegw/exchanges.h"
#include "tradesession/session/trade_account.h"

namespace vexa {
namespace {

constexpr auto kBackToTradeWindow = TradeNotice::Focus::kTradeWindow;

// A failed reply that still carries a PasswordKind is the unclear case: the change may have gone
// through, so the user is told to try the new password first and then the old one. A failure
// without a kind shows the reply's own text as a plain error.
void TellOfPassword(const TradeEvents& events, const TradeReply& reply) {
  const auto* kind = reply.As<PasswordKind>();
  if (reply.failed && kind) {
    return events.Notify(
        Format("%s\r\n\r\n密码是否已修改尚不清楚，下次请先试新密码，再试原密码。  ", reply.text),
        "修改密码", PromptIcon::kWarning, kBackToTradeWindow);
  }
  if (reply.failed) {
    return events.Notify(reply.text.ToQString(), "修改密码失败", PromptIcon::kError,
                         kBackToTradeWindow);
  }
  // A success without a kind is announced as a change of the trading password.
  events.Notify(kind && *kind == PasswordKind::kFunds
                    ? "修改资金密码成功，下次请使用新密码。"
                    : "修改交易密码成功，下次登录请使用新密码。  ",
                "修改密码成功", PromptIcon::kInformation, kBackToTradeWindow);
}

void LogExchangeState(const TradeLog& log, const ExchangeTradingState& state) {
  // An exchange that yields no name is left out of the log. The others are written as 1 for
  // trading or 2 for not trading, then a bar and the name.
  const GbkView name = TradeExchangeName(TradeExchangeIndex(state.exchange_id));
  if (name.empty()) return;
  log.WriteTradeLog(TradeLogCode::kExchangeState, FormatGbk("%i|%s", state.trading ? 1 : 2, name));
}

// Calls `take` with the reply's record, if it has one of that type and has not failed.
template <typename Record>
void WithRecord(const TradeReply& reply, const auto& take) {
  if (const Record* record = reply.As<Record>(); record && !reply.failed) take(*record);
}

// An empty one when there is none.
template <typename Record>
Record RecordOf(const TradeReply& reply) {
  const Record* record = reply.As<Record>();
  return record ? *record : Record();
}

}  // namespace

// All records of a contract then name it alike, whatever the broker thinks of capitals.
TradeReply TradeAccount::WithListedCode(TradeReply reply) const {
  const auto respell = [this](auto& record) {
    // The check is made for each record type at compile time, so a record without an instrument_id
    // passes through unchanged.
    if constexpr (requires { record.instrument_id; }) {
      record.instrument_id = contracts_.ListedCode(record.instrument_id);
    }
  };
  std::visit(respell, reply.data);
  return reply;
}

void TradeAccount::HandleReply(const TradeReply& posted) {
  // The login and the statements are asked first and see the reply as it was posted, before its
  // contract code is respelled. What either one takes goes no further.
  if (login_.TakeReply(posted) || statements_.TakeReply(posted)) return;
  const TradeReply reply = WithListedCode(posted);
  switch (reply.code) {
    case ReplyCode::kOrder:
      return HandleOrderList(reply);
    case ReplyCode::kConditionOrder:
      // These records join the same list as the ordinary orders. Their end marker is held back, so
      // that the keeper sees that list end only through kOrder replies.
      if (!reply.IsEndOfList()) keeper_.OnListReply(TradeList::kOrders, reply);
      return;
    case ReplyCode::kFill:
      return keeper_.OnListReply(TradeList::kFills, reply);
    case ReplyCode::kPosition:
      return keeper_.OnListReply(TradeList::kPositions, reply);
    case ReplyCode::kSinglePosition:
      return positions_.OnPositionDetail(reply);
    case ReplyCode::kFunds:
      return HandleFunds(reply);
    case ReplyCode::kOrderPush:
      return WithRecord<CVexaOrderField>(reply, [&](auto& order) { keeper_.OnOrderPush(order); });
    case ReplyCode::kFillPush:
      return WithRecord<Trade_Lite>(reply, [&](auto& fill) { keeper_.OnFillPush(fill); });
    case ReplyCode::kOrderOutcome:
      return WithRecord<OrderOutcome>(reply,
                                      [&](auto& outcome) { orders_.OnOrderOutcome(outcome); });
    case ReplyCode::kConditionPush:
      return WithRecord<ServerConditionOrder>(
          reply, [&](auto& order) { conditions_.StoreServerOrder(order); });
    case ReplyCode::kExchangeStatus:
      return WithRecord<ExchangeTradingState>(reply, [&](auto& state) {
        LogExchangeState(context_.log, state);
        // A closing is only logged; an opening also goes to the monitor.
        if (state.trading) monitor_.OnExchangeOpened(state.exchange_id);
      });
    case ReplyCode::kPasswordChanged:
      return TellOfPassword(context_.events, reply);
    case ReplyCode::kTradingNotice:
      return context_.events.Notify(reply.text.ToQString(), "交易系统提示",
                                    PromptIcon::kInformation);
    case ReplyCode::kStatement:
    case ReplyCode::kMaxVolume:
    case ReplyCode::kPositionDetail:
    case ReplyCode::kMarginCentre:
      // The account stores nothing from these replies here. Failed ones are passed on too, so an
      // observer has to look at `failed` itself.
      return context_.events.Tell(&TradeObserver::OnQueryReply, reply);
    default:
      // Only codes without a case above get here. A failed push, for example, is dropped by
      // WithRecord() and never reaches HandleFailure().
      if (reply.failed) HandleFailure(reply);
  }
}

void TradeAccount::HandleOrderList(const TradeReply& reply) {
  keeper_.OnListReply(TradeList::kOrders, reply);
  const bool is_over = reply.failed || reply.IsEndOfList();
  // A failed list counts as over too, so what waits for the orders is not held up by it. The
  // keeper's work may have ended the session, and Release() closes `life`, so the handle is asked
  // before going on.
  if (!is_over || !IsAlive(context_.life.handle())) return;
  orders_.OnOrdersListed();
  cancels_.OnOrdersListed();
}

void TradeAccount::HandleFailure(const TradeReply& reply) {
  switch (reply.code) {
    case ReplyCode::kOrderRejected: {
      const int number = RecordOf<RefusedOrder>(reply).order_number;
      // A refusal goes to the running tasks or to the order service, never to both.
      if (!tasks_.TakesRefusalOf(number)) orders_.OnOrderRejected(number, reply.text);
      return;
    }
    case ReplyCode::kCancelFailed:
      return cancels_.OnCancelFailed(RecordOf<FailedCancel>(reply), reply.text);
    case ReplyCode::kConditionRejected:
      return orders_.OnConditionRejected(
          {.fate = RecordOf<RequestFate>(reply), .text = reply.text});
    case ReplyCode::kConditionCancelFailed:
      return orders_.OnConditionCancelFailed(RecordOf<RequestFate>(reply), reply.text.ToQString());
    default:
      return;
  }
}

void TradeAccount::HandleFunds(const TradeReply& reply) {
  const auto* funds = reply.As<CurrencyFunds>();
  // A reply without a record, or a failed one, ends the funds query. A record goes to the book,
  // and observers hear of a change only when StoreFunds() answers true.
  if (!funds || reply.failed) {
    refresh_.OnFundsEnded(reply);
  } else if (book_.StoreFunds(*funds)) {
    context_.events.Tell(&TradeObserver::OnFundsChanged);
  }
  // Whoever sent the query gets the reply in either case, unless one of the calls above has closed
  // the session.
  if (IsAlive(context_.life.handle())) context_.events.Tell(&TradeObserver::OnQueryReply, reply);
}

}  // namespace vexa
