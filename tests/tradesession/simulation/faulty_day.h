// A trader, a market and a broker that all do as a seed says, with the real session between them.
// Every step is held against the plain model, and at rest the book against the broker's.
#pragma once

#include "plain_model.h"
#include "platform/os/files/file.h"
#include "support/tradesession/wiretap.h"

namespace vexa {

// The store must hold TradeMarkets.
class FaultyDay : private TradeObserver {
 public:
  explicit FaultyDay(uint64_t seed);

  void Run();

  // What was sent, and when.
  const QStringList& story() const { return story_; }
  int fired_count() const;

 private:
  struct Market {
    TickQuote quote;
    // Its index in TradeMarkets.
    uint8_t place = 0;
    int64_t usual = 0;
    int64_t now = 0;
    // Its last price may be an old one.
    Ticks book = {};
    bool trades_rarely = false;
    bool after_break = false;
    double Price(int64_t ticks_away) const { return (now + ticks_away) * quote.tick; }
  };
  struct Trader {
    OrderCauses causes;
    PlainModel model{causes};
  };
  struct Action {
    int weight;
    void (FaultyDay::*take)();
  };

  int Roll(int low, int high) { return low + static_cast<int>(random_.Below(high - low + 1)); }
  bool OneIn(int count) { return random_.Below(count) == 0; }
  template <typename Records>
  auto AnyOf(const Records& records) -> decltype(&records[0]) {
    return records.empty() ? nullptr : &records[random_.Below(records.size())];
  }
  Market& MarketOf(GbkView code);
  Trader& trader() { return traders_[account_]; }
  BrokerAccount& at_broker() { return model_.broker().Account(account_); }

  void Take(std::span<const Action> actions);
  void Check();
  void StartSession();
  bool BrokerMayClose(const Gbk& code);
  void OnOutcome(const OrderOutcome& outcome);
  void OnReply(const TradeReply& reply, const std::function<void()>& deliver);
  // Stops are about to be tested without a quote.
  void CatchUp(bool link_up);
  void OnNotice(const TradeNotice& notice) override;
  void OnAccountOpened() override;
  void OnSessionClosing() override;
  void OnCancelFailed(int order_number) override;
  void OnTasksChanged() override;

  // What goes on by itself, also under a box: faulty_day.cpp.
  void InsideBox();
  void MoveMarket();
  void MoveTo(Market& market, int64_t ticks);
  // Where the market then stands, of which a side may be empty.
  void SetBook(Market& market, const Ticks& book, uint32_t lots);
  void LockAtLimit(Market& market);
  // An auction, a break, or trading again.
  void ChangePhase();
  void OpenExchanges();
  // The next session begins with the book alone, where there is a night session.
  void PassBreak();
  // Prices move on meanwhile.
  void LoseLink();
  void Quote(Market& market, bool with_last);
  // The quote that tells of it comes before or after the fill's report, or with the next one.
  void TradeWith(const Trade_Lite& fill, const std::function<void()>& report);
  void StoreLimits(Market& market, STKPTR stock);
  void CarrySome();
  void PassSecond();
  void InjectFault();
  // The next cancel at the broker gets no answer, or a late one.
  void LoseACancel();
  // By up to 12 s, or for good, that of the next order.
  void DelayAnswer();
  void TradeElsewhere();
  void ToggleDiskFault();
  void ChangeNameTable();
  void ToggleLock();
  void LogOut();
  void Restart();
  void Exit();
  void TradeWhileClosed();
  // Nothing more reaches the disk, yet the next session finds all as this one had it.
  void Kill();
  // The session goes on through the days on which nothing trades.
  void RollDay();
  void GoOnLoggingIn();
  void ComeToRest();
  void FillWhatIsAtAnyPrice();
  void ExpectTheBrokersBook();
  void ExpectCancelsCarriedOut();

  // What the trader does: faulty_trader.cpp.
  void Trade();
  TradeAccount& account() { return *session_->account(); }
  OrderTicket AnyTicket();
  void SendOrder() { Send(AnyTicket()); }
  // An order that others would fill at once, or that is the first in the queue, ends what the
  // trader has had opened there before: a close all, and an opening what his tasks open on the
  // other side.
  void EndOpeningsBefore(const OrderTicket& ticket);
  void Send(const OrderTicket& ticket);
  void PlaceManualOrder();
  void CancelOrder();
  void ModifyOrder();
  void ReverseOrLock();
  void AbortTasks();
  // All that is free, and then as many new lots.
  void CloseAndBuyAgain();
  // As the price reaches its nearest stop, beyond which as many may be bought.
  void CloseSome();
  void EditStops();
  void AddCondition();
  void AddServerCondition();
  void ChangeCondition();
  void ChangeSettings();
  void Refresh();

  SimRandom random_;
  FakeClock clock_;
  ModelGateway model_;
  Wiretap gateway_{model_};
  std::vector<Market> markets_;
  std::map<Gbk, Trader> traders_;
  Gbk account_;
  std::optional<TradeSession> session_;
  std::optional<FileFault> disk_fault_;
  // Contracts that have expired, or that the quotes have lacked during this session.
  std::set<Gbk> lacked_;
  // Of whose lots the terminal may not know all, as others close them, or an answer is missing.
  std::set<Gbk> uncertain_;
  // The user has been told that they still work.
  std::set<int> uncancelled_;
  bool index_future_quoted_ = true;
  bool quiet_ = false;
  bool killed_ = false;
  size_t sent_elsewhere_ = 0;
  std::optional<uint32_t> answer_due_;
  QStringList story_;
};

}  // namespace vexa
