// The name and the fields, in order, of every operation and item. Writing and reading both walk
// these, so each is stated once.
#pragma once

#include "tradegw/wire/messages.h"

namespace vexa::gateway {

// Marks for fields that have a rule beyond their type's. The record may be const.

// A password, one-time code or token.
template <typename T>
struct Secret {
  T& value;
};
// Words for people, which are cut to fit. Any other text that is too long is refused.
template <typename T>
struct Prose {
  T& value;
};
// A volume, which is never negative.
template <typename T>
struct Lots {
  T& value;
};

// How many lots are allowed. Some brokers write a huge number for "any".
template <typename T>
struct LotLimit {
  T& value;
};

// One that older peers leave out, at the end of an item.
template <typename T>
struct Later {
  T& value;
};

template <typename T>
Secret(T&) -> Secret<T>;
template <typename T>
Prose(T&) -> Prose<T>;
template <typename T>
Lots(T&) -> Lots<T>;
template <typename T>
LotLimit(T&) -> LotLimit<T>;
template <typename T>
Later(T&) -> Later<T>;

// Types without one never travel.
template <typename T>
struct Layout;

template <typename T>
concept HasLayout = requires { Layout<T>::kName; };

// NOLINTBEGIN(bugprone-macro-parentheses): a type and a list of arguments.
#define VEXA_LAYOUT(Type, name, ...)                                                   \
  template <>                                                                          \
  struct Layout<Type> {                                                                \
    static constexpr std::string_view kName = name;                                    \
    static void Walk([[maybe_unused]] auto& r, auto&& fields) { fields(__VA_ARGS__); } \
  }
// NOLINTEND(bugprone-macro-parentheses)

VEXA_LAYOUT(Login, "login", r.account, Secret{r.password}, Secret{r.one_time_code});
VEXA_LAYOUT(Resume, "resume", r.account, Secret{r.password}, r.trading_day, r.stream, r.last_push,
            Later{r.front_id}, Later{r.session_id});
VEXA_LAYOUT(InsertOrder, "insert", r.order_ref, r.order.exchange_id, r.order.instrument_id,
            r.order.direction, r.order.offset, r.order.hedge, r.order.price_type, r.order.price,
            r.order.volume);
VEXA_LAYOUT(CancelOrder, "cancel", r.exchange_id, r.instrument_id, r.order_ref, r.front_id,
            r.session_id, r.order_sys_id);
VEXA_LAYOUT(InsertCondition, "insert-condition", r.order_ref, r.order.exchange_id,
            r.order.instrument_id, r.order.direction, r.order.offset, r.order.hedge,
            r.order.price_type, r.order.price, r.order.volume, r.trigger, r.trigger_price,
            r.time_condition);
VEXA_LAYOUT(CancelConditionRequest, "cancel-condition", r.exchange_id, r.instrument_id,
            r.order_number, r.order_sys_id);
VEXA_LAYOUT(ChangePassword, "password", r.kind, r.currency, Secret{r.current}, Secret{r.fresh});
VEXA_LAYOUT(ConfirmStatement, "confirm");
VEXA_LAYOUT(StatementRequest, "statement", r.date, r.kind, r.style);
VEXA_LAYOUT(MaxVolumeRequest, "max-volume", r.exchange_id, r.instrument_id, r.direction, r.offset,
            r.hedge);
VEXA_LAYOUT(SinglePositionRequest, "position", r.instrument_id, r.direction, r.hedge);
VEXA_LAYOUT(QueryInstruments, "instruments");
VEXA_LAYOUT(QueryNotices, "notices");
VEXA_LAYOUT(QueryFunds, "funds");
VEXA_LAYOUT(QueryPositions, "positions");
VEXA_LAYOUT(QueryLots, "lots");
VEXA_LAYOUT(QueryFills, "fills");
VEXA_LAYOUT(QueryOrders, "orders");
VEXA_LAYOUT(QueryBanks, "banks");

VEXA_LAYOUT(Session, "session", r.user_id, Prose{r.investor_name}, r.trading_day, r.front_id,
            r.session_id, r.stream, r.last_push, r.statement_to_confirm, Later{r.old_link_is_dead},
            Later{r.site});
VEXA_LAYOUT(Accepted, "accepted", r.order_number);
VEXA_LAYOUT(Rejected, "rejected", r.order_number, r.reason);
VEXA_LAYOUT(Text, "text", r.text);
VEXA_LAYOUT(CVexaOrderField, "order", r.order_number, r.exchange_id, r.instrument_id, r.order_ref,
            r.front_id, r.session_id, r.order_sys_id, r.direction, r.offset, r.hedge, r.price_type,
            r.limit_price, Lots{r.volume}, Lots{r.traded_volume}, r.submit_status, r.status,
            r.trading_day, r.insert_date, r.insert_time, r.cancel_time, Prose{r.status_message});
VEXA_LAYOUT(ServerConditionOrder, "condition", r.order_number, r.exchange_id, r.instrument_id,
            r.order_ref, r.front_id, r.session_id, r.order_sys_id, r.direction, r.offset, r.hedge,
            r.price_type, r.limit_price, Lots{r.volume}, r.trigger, r.trigger_price,
            r.time_condition, r.submit_status, r.status, r.trading_day, r.insert_date,
            r.insert_time, r.cancel_time, Prose{r.status_message});
VEXA_LAYOUT(Trade_Lite, "fill", r.order_number, r.trade_id, r.instrument_id, r.order_sys_id,
            r.direction, r.offset, r.hedge, r.price, Lots{r.volume}, r.trading_day, r.trade_date,
            r.trade_time);
VEXA_LAYOUT(BrokerInstrument, "instrument", r.exchange_id, r.instrument_id, Prose{r.name},
            r.product_id, r.underlying_id, r.product_class, r.option_type, r.larger_side_margin,
            LotLimit{r.max_limit_volume}, LotLimit{r.max_market_volume}, r.open_date, r.expiry_date,
            r.delivery_start, r.delivery_end, Lots{r.volume_multiple}, r.price_tick, r.strike_price,
            r.underlying_multiple);
VEXA_LAYOUT(PostedPositionRecord, "position", r.instrument_id, r.direction, r.hedge, Lots{r.volume},
            r.open_cost, r.position_cost);
VEXA_LAYOUT(Lot, "lot", r.instrument_id, r.direction, r.hedge, r.open_date, r.trade_id,
            Lots{r.volume}, r.open_price, r.profit, r.margin);
VEXA_LAYOUT(CurrencyFunds, "funds", r.currency, r.previous_balance, r.deposits, r.close_profit,
            r.position_profit, r.premium, r.fees, r.margin, r.frozen, r.equity, r.available);
VEXA_LAYOUT(MaxVolumeReply, "max-volume", r.instrument_id, r.direction, r.offset, r.hedge,
            LotLimit{r.volume});
VEXA_LAYOUT(BankAddress, "bank", r.page, r.url);
VEXA_LAYOUT(ExchangeStatus, "exchange", r.exchange_id, r.phase);
VEXA_LAYOUT(MarginCentreToken, "token", r.company_id, r.user_id, r.key_id, Secret{r.password});

#undef VEXA_LAYOUT

}  // namespace vexa::gateway
