// The records that cross the gateway. Dates are numbers, YYYYMMDD; times are texts, HH:MM:SS.
//
// In what the gateway posts, every amount is finite, no volume is negative and no id has been cut.
#pragma once

#include <cstdint>

#include "platform/os/gbk.h"
#include "tradegw/codes.h"

namespace vexa {

using ExchangeId = FixedGbk<8>;
using ContractCode = FixedGbk<32>;
using TradeUserId = FixedGbk<16>;

// What an order is called from the moment it leaves, before it has a number.
struct OrderName {
  bool operator==(const OrderName& other) const {
    return order_ref.view() == other.order_ref && front_id == other.front_id &&
           session_id == other.session_id;
  }

  FixedGbk<13> order_ref;
  int32_t front_id = 0;
  int32_t session_id = 0;
};

// One order of the trading day.
struct CVexaOrderField {
  ExchangeId exchange_id;
  ContractCode instrument_id;
  FixedGbk<13> order_ref;
  FixedGbk<21> order_sys_id;  // The exchange's id; empty until the exchange has given one.
  FixedGbk<9> insert_time;
  FixedGbk<9> cancel_time;
  FixedGbk<64> status_message;
  TradeDirection direction = TradeDirection::kBuy;
  OffsetFlag offset = OffsetFlag::kOpen;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
  SubmitStatus submit_status = SubmitStatus::kInsertSubmitted;
  OrderStatus status = OrderStatus::kUnknown;
  OrderPriceType price_type = OrderPriceType::kLimit;
  int32_t order_number = 0;  // The broker's, and the order's key.
  int32_t volume = 0;
  int32_t traded_volume = 0;
  uint32_t first_seen_tick = 0;  // The session's own; posted as 0.
  int32_t front_id = 0;
  int32_t session_id = 0;
  int32_t insert_date = 0;
  int32_t trading_day = 0;
  double limit_price = 0;
  double average_fill_price = 0;  // The session's own; posted as 0.
};

// One fill.
struct Trade_Lite {
  ContractCode instrument_id;
  FixedGbk<21> order_sys_id;  // May be empty in a list.
  FixedGbk<21> trade_id;
  FixedGbk<9> trade_time;
  TradeDirection direction = TradeDirection::kBuy;
  OffsetFlag offset = OffsetFlag::kOpen;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
  int32_t order_number = 0;
  int32_t volume = 0;
  int32_t trading_day = 0;
  int32_t trade_date = 0;
  double price = 0;
};

// A condition order that the broker holds and fires.
struct ServerConditionOrder {
  ExchangeId exchange_id;
  ContractCode instrument_id;
  FixedGbk<13> order_ref;
  FixedGbk<21> order_sys_id;
  FixedGbk<9> insert_time;
  FixedGbk<9> cancel_time;
  FixedGbk<64> status_message;  // Begins with "[HH:MM:SS]" once it has fired.
  TradeDirection direction = TradeDirection::kBuy;
  OffsetFlag offset = OffsetFlag::kOpen;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
  SubmitStatus submit_status = SubmitStatus::kAccepted;
  OrderStatus status = OrderStatus::kNotTouched;
  OrderPriceType price_type = OrderPriceType::kLimit;
  TriggerCondition trigger = TriggerCondition::kLastAtOrAbove;
  TimeCondition time_condition = TimeCondition::kGoodForDay;
  int32_t order_number = 0;
  int32_t volume = 0;
  int32_t front_id = 0;
  int32_t session_id = 0;
  int32_t insert_date = 0;
  int32_t trading_day = 0;
  double limit_price = 0;
  double trigger_price = 0;
};

// A contract that the broker lists.
struct BrokerInstrument {
  ExchangeId exchange_id;
  ContractCode instrument_id;
  FixedGbk<32> name;
  FixedGbk<32> product_id;
  ContractCode underlying_id;
  ProductClass product_class = ProductClass::kFutures;
  ContractOptionType option_type = ContractOptionType::kNone;
  bool larger_side_margin = false;
  int32_t max_limit_volume = 0;
  int32_t max_market_volume = 0;
  int32_t open_date = 0;
  int32_t expiry_date = 0;
  int32_t delivery_start = 0;
  int32_t delivery_end = 0;
  int32_t volume_multiple = 0;
  double price_tick = 0;
  double strike_price = 0;
  double underlying_multiple = 0;
};

// All that is held of one contract, side and hedge flag. A cost is price x lots x multiple.
struct PostedPositionRecord {
  ContractCode instrument_id;
  PositionDirection direction = PositionDirection::kLong;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
  int32_t volume = 0;
  double open_cost = 0;      // At the opening prices.
  double position_cost = 0;  // At the last settlement price, for lots from before today.
};

inline constexpr GbkView kBaseCurrency = "BSC";

// The money of the account in one currency.
struct CurrencyFunds {
  FixedGbk<8> currency;
  double previous_balance = 0;
  double deposits = 0;  // Less the withdrawals.
  double close_profit = 0;
  double position_profit = 0;
  double premium = 0;  // Of options: received less paid.
  double fees = 0;
  double margin = 0;
  double frozen = 0;  // By working orders.
  double equity = 0;
  double available = 0;
};

struct MaxVolumeReply {
  ContractCode instrument_id;
  TradeDirection direction = TradeDirection::kBuy;
  OffsetFlag offset = OffsetFlag::kOpen;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
  int32_t volume = 0;
};

enum class BankPage : int32_t { kDepositWithdraw = 0, kDeposit = 1, kWithdraw = 2 };

struct BankAddress {
  BankPage page = BankPage::kDepositWithdraw;
  FixedGbk<256> url;  // A "%s" stands for the user id.
};

// Opens the investor's page at the margin-monitoring centre. It is a password.
struct MarginCentreToken {
  FixedGbk<11> company_id;
  FixedGbk<13> user_id;
  int32_t key_id = 0;
  FixedGbk<24> password;
};

}  // namespace vexa
