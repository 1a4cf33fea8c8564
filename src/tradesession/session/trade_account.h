// All that the terminal holds of one account, from an accepted login to the close of its session.
//
// Keep no pointer to it or into it across a box or a message: keep TradeSession::id(), and ask.
#pragma once

#include "tradesession/orders/cancel_watch.h"
#include "tradesession/session/book_keeper.h"
#include "tradesession/session/login_sequence.h"
#include "tradesession/session/stop_monitor.h"
#include "tradesession/settings/shortcuts.h"
#include "tradesession/statements/statement_store.h"
#include "tradesession/stops/watch_gap.h"

namespace vexa {

class TradeAccount {
 public:
  TradeAccount(TradeGateway& gateway, TradeLog& log, const TradeEvents& events, TradeState& state,
               const QuoteLink& quotes, LoginSequence::Failure fail);

  const Gbk& user_id() const { return context_.user_id; }
  const Gbk& investor_name() const { return context_.investor_name; }
  const Path& folder() const { return context_.folder; }
  Path ConsignFile() const { return context_.ConsignFile(); }
  int32_t trading_day() const { return context_.trading_day; }

  const ContractTable& contracts() const { return contracts_; }
  ContractTable& contracts() { return contracts_; }
  const TradeBook& book() const { return book_; }
  StopStore& stops() { return stops_; }
  const ConditionOrderBook& conditions() const { return conditions_; }
  ConditionOrderBook& conditions() { return conditions_; }
  const OrderService& orders() const { return orders_; }
  OrderService& orders() { return orders_; }
  const OrderTaskRunner& tasks() const { return tasks_; }
  OrderTaskRunner& tasks() { return tasks_; }
  RefreshSequence& refresh() { return refresh_; }
  StatementStore& statements() { return statements_; }

  // Each change is in force at once, and answers whether it could be saved.
  const TradeSettings& settings() const { return context_.settings; }
  // Writes what the settings dialog stores, in one save.
  [[nodiscard]] bool ApplySettings(const TradeSettings& settings);
  // Writes that key alone.
  [[nodiscard]] bool ChangeSetting(TradeSettingField field, int value);
  // `hedge` is the order entry's.
  void LogTradeSettings(HedgeFlag hedge) const;

  const std::vector<ShortContractName>& contract_shortcuts() const { return contract_shortcuts_; }
  [[nodiscard]] bool SetContractShortcuts(std::vector<ShortContractName> shortcuts);
  OptionShortcuts& option_shortcuts() { return option_shortcuts_; }

 private:
  friend class TradeSession;

  // These are in trade_replies.cpp.
  TradeReply WithListedCode(TradeReply reply) const;
  void HandleReply(const TradeReply& reply);
  void HandleOrderList(const TradeReply& reply);
  void HandleFailure(const TradeReply& reply);
  void HandleFunds(const TradeReply& reply);
  void OnLinkUp();

  void RebuildContractInfoList(uint8_t market_index);
  void RunTradeTimerTasks();
  // With stops or armed conditions of the terminal's own.
  std::vector<WatchedContract> WatchedContracts() const;

  TradeContext context_;
  std::vector<ShortContractName> contract_shortcuts_;
  OptionShortcuts option_shortcuts_;
  OrderStopFile order_stops_{context_.folder, context_.trading_day};
  ContractTable contracts_{context_};
  TradeBook book_{context_.events};
  StopStore stops_{context_, contracts_, book_};
  RefreshSequence refresh_{context_, stops_};
  OrderService orders_{context_, contracts_, book_, refresh_, order_stops_};
  FiredStops fired_stops_{context_, book_, stops_};
  OrderTaskRunner tasks_{context_, contracts_, book_, orders_, fired_stops_};
  CancelWatch cancels_{context_, book_, refresh_, orders_, tasks_};
  ConditionOrderBook conditions_{context_, contracts_, orders_, tasks_};
  PositionKeeper positions_{context_, contracts_, book_, stops_, order_stops_};
  BookKeeper keeper_{context_,    contracts_, book_,  positions_,
                     conditions_, orders_,    tasks_, refresh_};
  StopMonitor monitor_{context_, contracts_, book_, stops_, fired_stops_, conditions_, tasks_};
  StatementStore statements_{context_};
  LoginSequence login_;
};

}  // namespace vexa
