// Every result of the gateway, as it is posted to whoever logged in.
#pragma once

#include <optional>
#include <variant>

#include "platform/os/msg.h"
#include "tradegw/requests.h"

namespace vexa {

enum class TradeResult : int32_t {
  kOk = 0,
  kFailed = -1,
  kNoSession = 0x7FFFFFFA,
  kInitFailed = 0x7FFFFFFB,
  kLoginFailed = 0x7FFFFFFC,
  kInternalError = 0x7FFFFFFD,
  kOutOfMemory = 0x7FFFFFFE,
};

// What each carries when it has not failed. A list is one reply per record and then one without,
// with no other reply between them; a list that fails is the failure alone.
enum class ReplyCode {
  kLinkState = 2,           // TradeLinkState. Up only after a Down, and after the missed pushes.
  kStatement = 4,           // text
  kStatementConfirmed = 5,  // nothing
  kOrderRejected = 6,       // Always failed; RefusedOrder.
  kCancelFailed = 7,        // Always failed; FailedCancel.
  kInstrument = 8,          // A list of BrokerInstrument.
  kLogin = 9,               // TradeLoginState, and the investor text. A failure is final.
  kFunds = 10,              // CurrencyFunds for each currency, and then all of them as text.
  kPosition = 11,           // A list of PostedPositionRecord.
  kFill = 12,               // A list of Trade_Lite.
  kOrder = 13,              // A list of CVexaOrderField, with kConditionOrder before its end.
  kPasswordChanged = 14,    // PasswordKind, also with a failure after which it may be changed.
  kMaxVolume = 15,          // MaxVolumeReply
  kSinglePosition = 16,     // A list of PostedPositionRecord: one, or none.
  kPositionDetail = 17,     // text
  kOrderPush = 21,          // CVexaOrderField
  kFillPush = 22,           // Trade_Lite
  kBankAddress = 23,        // A list of BankAddress.
  kSystemNotice = 28,       // text; empty when there is no notice.
  kTradingNotice = 29,      // text
  kExchangeStatus = 30,     // ExchangeTradingState
  kMarginCentre = 35,       // MarginCentreToken
  kConditionRejected = 41,  // Always failed; RequestFate.
  kConditionCancelFailed = 42,  // Always failed; RequestFate.
  kConditionPush = 43,          // ServerConditionOrder
  kConditionOrder = 44,         // ServerConditionOrder
  kOrderOutcome = 45,           // OrderOutcome, of TradeSendOrder.
};

// After kReplaced the broker takes nothing more from the earlier link: an order without an answer
// that no report has named by then was never taken.
enum class TradeLinkState { kDown = -1, kUp = 1, kReplaced = 2 };

struct [[nodiscard]] OrderOutcome {
  bool ok() const { return result == TradeResult::kOk; }
  bool fate_unknown() const { return !ok() && fate == RequestFate::kUnknown; }

  TradeResult result = TradeResult::kFailed;
  int32_t order_number = 0;
  RequestFate fate = RequestFate::kRefused;  // Of one that has failed.
  Gbk text = {};                             // Why it failed; empty for kNoSession.
  // By which the order can be told if it turns up although its fate was unknown.
  OrderName name = {};
};

struct TradeLoginState {
  bool statement_to_confirm = false;
};

struct RefusedOrder {
  int32_t order_number = 0;
};

struct FailedCancel {
  int32_t order_number = 0;
  RequestFate fate = RequestFate::kRefused;
};

struct ExchangeTradingState {
  ExchangeId exchange_id;
  bool trading = false;  // Also while an auction takes orders.
};

struct TradeReply {
  static constexpr Msg kId = Msg::kTradeReply;
  using Data = std::variant<std::monostate, TradeLinkState, TradeLoginState, BrokerInstrument,
                            CVexaOrderField, ServerConditionOrder, Trade_Lite, PostedPositionRecord,
                            CurrencyFunds, MaxVolumeReply, PasswordKind, RequestFate, RefusedOrder,
                            FailedCancel, BankAddress, ExchangeTradingState, MarginCentreToken,
                            OrderOutcome>;

  // Null when it carries something else, or nothing.
  template <typename T>
  const T* As() const {
    return std::get_if<T>(&data);
  }
  bool IsEndOfList() const { return !failed && std::holds_alternative<std::monostate>(data); }

  ReplyCode code = ReplyCode::kLinkState;
  bool failed = false;
  Gbk text = {};  // After a failure: why.
  Data data = {};
  uint32_t tag = 0;  // Of the query that it answers.
};

}  // namespace vexa
