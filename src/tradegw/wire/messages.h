// The messages of docs/gateway-protocol.md, as values.
#pragma once

#include <variant>

#include "tradegw/requests.h"

namespace vexa::gateway {

inline constexpr uint16_t kPort = 13794;

// What a terminal sends, besides the requests that need nothing added.

struct Login {
  TradeUserId account;
  Gbk password;
  Gbk one_time_code;
};

struct Resume {
  TradeUserId account;
  Gbk password;
  int32_t trading_day = 0;
  Gbk stream;
  uint32_t last_push = 0;
  // Of the connection that it replaces.
  int32_t front_id = 0;
  int32_t session_id = 0;
};

struct InsertOrder {
  FixedGbk<13> order_ref;
  OrderRequest order;
};

struct InsertCondition {
  FixedGbk<13> order_ref;
  OrderRequest order;
  TriggerCondition trigger = TriggerCondition::kLastAtOrAbove;
  double trigger_price = 0;
  TimeCondition time_condition = TimeCondition::kGoodForDay;
};

struct CancelOrder {
  ExchangeId exchange_id;
  ContractCode instrument_id;
  FixedGbk<13> order_ref;
  int32_t front_id = 0;
  int32_t session_id = 0;
  FixedGbk<21> order_sys_id;
};

struct ChangePassword {
  PasswordKind kind = PasswordKind::kTrading;
  FixedGbk<8> currency;  // Of the funds password.
  Gbk current;
  Gbk fresh;
};

struct ConfirmStatement {};
struct QueryInstruments {};
struct QueryNotices {};
struct QueryFunds {};
struct QueryPositions {};
struct QueryLots {};
struct QueryFills {};
struct QueryOrders {};
struct QueryBanks {};

// What a broker sends, besides the records that are posted as they are.

struct Session {
  TradeUserId user_id;
  FixedGbk<32> investor_name;
  int32_t trading_day = 0;
  int32_t front_id = 0;
  int32_t session_id = 0;
  Gbk stream;  // Names the sequence in which the pushes are numbered.
  uint32_t last_push = 0;
  bool statement_to_confirm = false;
  // The broker takes nothing more from the connection that a resume names.
  bool old_link_is_dead = false;
  // Names the books that hold the account, such as the live or the test ones.
  Gbk site;
};

struct Accepted {
  int32_t order_number = 0;
};

struct Rejected {
  int32_t order_number = 0;
  Gbk reason;
};

// The reason of a refusal, a notice, or a piece of a statement.
struct Text {
  Gbk text;
};

// What is left of one opening fill.
struct Lot {
  ContractCode instrument_id;
  PositionDirection direction = PositionDirection::kLong;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
  int32_t open_date = 0;
  FixedGbk<21> trade_id;
  int32_t volume = 0;
  double open_price = 0;
  double profit = 0;
  double margin = 0;
};

enum class ExchangePhase : char {
  kBeforeTrading = 'B',
  kAuctionOrdering = 'O',
  kAuctionMatching = 'M',
  kContinuous = 'T',
  kNoTrading = 'P',
  kClosed = 'C',
};

struct ExchangeStatus {
  ExchangeId exchange_id;
  ExchangePhase phase = ExchangePhase::kClosed;
};

// Only decoding makes these two: a name that this version lacks, and fields that break the rules.
struct Unknown {};
struct Unreadable {};

using Operation =
    std::variant<Unknown, Unreadable, Login, Resume, InsertOrder, CancelOrder, InsertCondition,
                 CancelConditionRequest, ChangePassword, ConfirmStatement, StatementRequest,
                 MaxVolumeRequest, SinglePositionRequest, QueryInstruments, QueryNotices,
                 QueryFunds, QueryPositions, QueryLots, QueryFills, QueryOrders, QueryBanks>;

using Item = std::variant<std::monostate, Unknown, Unreadable, Session, Accepted, Rejected, Text,
                          CVexaOrderField, ServerConditionOrder, Trade_Lite, BrokerInstrument,
                          PostedPositionRecord, Lot, CurrencyFunds, MaxVolumeReply, BankAddress,
                          ExchangeStatus, MarginCentreToken>;

enum class Status : int32_t {
  kDone = 0,
  kMore = 1,  // One row of a list.
  kRefused = -1,
  kTooManyPending = -2,
  kTooFrequent = -3,
};

struct Heartbeat {};

struct Request {
  uint32_t id = 0;
  Operation operation;
};

struct Answer {
  uint32_t id = 0;
  Status status = Status::kDone;
  Item item = {};
};

struct Push {
  uint32_t number = 0;
  Item item;
};

using Packet = std::variant<Heartbeat, Request, Answer, Push>;

}  // namespace vexa::gateway
