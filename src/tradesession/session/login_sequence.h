// Leads an accepted login through the broker's texts, the statement and the loading of the account
// to the review of its stops and conditions, and arms the session at the end.
#pragma once

#include "tradesession/conditions/condition_order_book.h"

namespace vexa {

// As the login stored it in bank.ini; empty when there is none. A "%s" stands for the user id.
Gbk StoredBankAddress(const Path& account_folder, BankPage page);

class LoginSequence {
 public:
  // Closes the session. The sequence touches nothing afterwards.
  using Failure = std::function<void(const QString& text)>;

  LoginSequence(const TradeContext& context, TradeStage& stage, Failure fail,
                ContractTable& contracts, const TradeBook& book, StopStore& stops,
                ConditionOrderBook& conditions, RefreshSequence& refresh)
      : context_(context),
        stage_(stage),
        fail_(std::move(fail)),
        contracts_(contracts),
        book_(book),
        stops_(stops),
        conditions_(conditions),
        refresh_(refresh) {}

  void Begin(bool statement_to_confirm, const QString& investor_text);
  // The user has read what the stage shows. Nothing in a stage that waits for the broker.
  void Confirm();
  // Whether it was the reply that the stage waits for.
  bool TakeReply(const TradeReply& reply);

 private:
  void Enter(TradeStage stage, const QString& text = {});
  // Enters the stage if the query was sent, and fails otherwise.
  void Await(TradeResult result, TradeStage stage, const QString& status, const char* subject);

  void ShowBrokerNote();
  void AskNotices();
  void OnNotices(const TradeReply& reply);
  void AskStatement();
  void OnStatement(const TradeReply& reply);
  void OnStatementConfirmed(const TradeReply& reply);
  void AskInstruments();
  void OnInstrument(const TradeReply& reply);
  void LoadBook();
  void AskBanks();
  void OnBankAddress(const TradeReply& reply);
  void Review();
  bool HasArmedStopsOrConditions() const { return stops_.HasAny() || conditions_.HasArmed(); }
  void Arm();

  const TradeContext& context_;
  TradeStage& stage_;
  Failure fail_;
  ContractTable& contracts_;
  const TradeBook& book_;
  StopStore& stops_;
  ConditionOrderBook& conditions_;
  RefreshSequence& refresh_;

  bool statement_to_confirm_ = false;
  std::vector<BrokerInstrument> instruments_;
  int quoted_count_ = 0;
};

}  // namespace vexa
