// What a step may do to an account's positions, stops and conditions, worked out in whole ticks.
#pragma once

#include "order_causes.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {

// In March 2026, besides the weekends.
inline constexpr int kHolidays[] = {12, 13};

// 0 where there is none.
struct Ticks {
  bool IsOfSameTrade(const Ticks& other) const {
    return last == other.last && traded == other.traded;
  }

  int64_t last = 0;
  int64_t bid = 0;
  int64_t ask = 0;
  // So many lots today.
  int traded = 0;
  // A break has followed the last of them.
  bool from_before_break = false;
};

// The quote as lots were bought.
struct BoughtAt {
  Ticks quote;
  // The lots may also have been there before.
  bool is_sure = true;
};

struct TickQuote {
  // Whether the market has run into its limit, and an order can only join the queue.
  bool IsLockedAgainst(TradeDirection direction) const;
  // Whether somebody is there from whom an order at the opposite price, or in the queue, gets it.
  bool HasPriceFor(TradeDirection direction, bool in_queue) const;
  // Prices from before a break or a purchase need the other side of the book, too.
  bool Reached(PriceSource source, int way, int64_t trigger, int count,
               const BoughtAt* bought = nullptr) const;

  Gbk code;
  double tick = 1;
  int64_t limit_up = 0;
  int64_t limit_down = 0;
  // Newest first.
  std::vector<Ticks> past;
};

// It outlasts the sessions of its account, as the files do.
class PlainModel {
 public:
  explicit PlainModel(OrderCauses& causes) : causes_(causes) {}

  // It must stay.
  void Watch(const TickQuote& quote) { quotes_[quote.code] = &quote; }

  // Each of these comes before the step, and Check after it.
  void Open();
  void OnReply(const TradeReply& reply, TradeSession& session);
  void OnQuote(const TickQuote& quote, TradeSession& session);
  // The session is about to be armed, or to hear that the link to the broker is back.
  void OnCatchUp(const TickQuote& quote, TradeSession& session, bool link_up) {
    TestAll(quote, session, link_up);
  }
  // The stops whose orders have been lost with it come back first.
  void OnLinkReplaced(const TradeAccount& account);
  // The session's work of each second may show a box, in which others come.
  void OnSecond(TradeSession& session);
  void OnSecondPassed(TradeSession& session);
  // The user has changed what counts as reached, or given up tasks that still wanted lots.
  void AwaitQuotes();
  void OnFiredByHand(const ConditionOrder& order);
  // Whether the stop of this task is reached, and has not just been refused.
  bool TakeFired(const OrderRequest& order, const OrderScript& task, const TradeBook& book);
  // The exchange has it, or may have.
  void OnOrderTaken(const PositionKey& position);
  // The user is told why a stop has no order, or that it is over.
  void OnTold(const QString& line);
  // Their stops rest meanwhile, whether the user saves them or not.
  void OnStopEditBegun(const PositionKey& position) { edited_.insert(position); }
  void OnStopsEdited(const PositionKey& position, const StopOrderPointer& before,
                     StopOrderPointer after);
  // The user has given up what was to close lots of that position.
  void OnGivenUp(const PositionKey& position) { by_user_.insert(position); }
  // Each lot that had a stop has been closed, still has it, or the user has been told.
  void ExpectAllTold();

  void Check(TradeAccount& account);
  // After the user has changed stops or conditions.
  void Adopt(TradeAccount& account);
  void AdoptStops(TradeAccount& account);
  // Then the next login may find anything.
  void OnFailedSave() { stop_files_sound_ = condition_file_sound_ = order_file_sound_ = false; }
  // Then it may name lots once more, or not at all.
  void OnUnsavedEnd() { end_saved_ = false; }

  int fired_count() const { return fired_count_; }

 private:
  struct Holding {
    int volume = 0;
    StopOrderPointer stops;
    int held_by_orders = 0;
    // Lots with a stop-loss that fills have added since the last check.
    int armed = 0;
  };

  // A position's stop, by its prices, where it trails from and its fill, which outlast the session.
  using StopTerms = std::pair<PositionKey, std::array<int64_t, 6>>;

  // After a refusal. The model cannot always tell whether an order has ended it since.
  struct Pause {
    static uint32_t LengthAfter(int refusals);
    bool MustLast() const { return TickCount() - since < LengthAfter(fewest_refusals); }
    bool MayLast() const { return TickCount() - since < LengthAfter(most_refusals); }

    FiredLots stop;
    uint32_t since = 0;
    int fewest_refusals = 0;
    int most_refusals = 0;
  };

  void OnFill(const Trade_Lite& fill, TradeAccount& account);
  void OnPositionList(const TradeAccount& account);
  // What has filled since an earlier session ended. Other orders first close lots without a stop.
  void FollowEarlierStops(const TradeBook& book);
  // The orders of stops may have closed them.
  void CloseOutOfSight(const PositionKey& position, int lots);
  void OnContractList(TradeAccount& account);
  void TestAll(const TickQuote& quote, TradeSession& session, bool link_up);
  void Trail(const TickQuote& quote, const PositionKey& position, StopOrderPointer& stops);
  // Null if every price counts for it.
  const BoughtAt* FindBought(const PositionKey& position, const StopOrder& entry) const;
  // Null if there has been a trade since its lots were bought.
  const BoughtAt* OldPriceFor(const PositionKey& position, const StopOrder& entry) const;
  void NoteBought(const InvestorPosition_Lite& position, const StopOrderPointer& before);
  // Nothing unless its price is reached and an order can be priced.
  std::optional<OrderPriceType> OrderDueFor(const PositionKey& position, const StopOrder& entry,
                                            const BoughtAt* bought) const;
  bool MayBeDue(const PositionKey& position, const StopOrder& entry, OrderPriceType type) const;
  void ForgetTold(const PositionKey& position);
  Pause* FindPause(const StopOrder& entry);
  bool HasPaused(const PositionKey& position) const;
  void TakeBack(const OrderCauses::LostOrder& order);
  void NotePause(const FiredLots& stop, bool is_sure);
  void ExpectAllHaveFired(TradeAccount& account);
  void Fire(ConditionOrder& order, ConditionState state);
  void CheckStops(const Holding& expected, const InvestorPosition_Lite& position,
                  const TradeBook& book);
  void CheckCover(const PositionKey& key, const TradeAccount& account, const LotCounts& under_way);
  void CheckConditions(TradeAccount& account);

  OrderCauses& causes_;
  std::map<PositionKey, Holding> holdings_;
  // The lots that have a stop, or that a fired one is to close. Both outlast every session, however
  // that ends.
  std::map<PositionKey, int> covered_;
  std::map<PositionKey, int> fired_;
  // Those that have lost it, less those of which the user has been told.
  std::map<QString, int> untold_;
  // Since the last check.
  std::set<PositionKey> by_user_;
  // By number, as they fired last or as the user has set them since.
  std::map<uint32_t, FiredLots> fired_stops_;
  // By him.
  std::set<uint32_t> removed_;
  std::vector<Pause> pauses_;
  // When the last of a contract were.
  std::map<Gbk, uint32_t> bought_at_tick_;
  // In this step.
  std::map<PositionKey, BoughtAt> just_bought_;
  std::map<StopTerms, BoughtAt> bought_at_;
  // The contracts of which a stop may be reached that only their next quote will test.
  std::set<Gbk> await_quote_;
  // Their stops have rested for an edit or for want of lots, as after a refusal.
  std::set<PositionKey> edited_;
  // Of this session, as are the three above. By the stops' numbers, too, as two may have the same.
  std::map<PositionKey, std::set<std::array<double, 5>>> terms_seen_;
  std::map<QString, int> told_;
  std::map<Gbk, const TickQuote*> quotes_;
  // While stops are tested, its settings.
  const TradeSettings* testing_ = nullptr;
  // Without a quote, as happens to those that have paused.
  bool by_clock_ = false;
  bool in_second_ = false;
  // In this step, so that nothing that is reached may wait any longer.
  bool second_passed_ = false;
  // The contract whose quote has tested them.
  std::optional<Gbk> tested_;
  std::map<int, ConditionOrder> conditions_;
  std::set<Gbk> counted_fills_;
  // By trading day, in any session.
  std::set<std::pair<int32_t, Gbk>> known_fills_;
  // That the login may name, as an earlier session has left them without a stop.
  std::map<QString, int> left_bare_;
  std::vector<PostedPositionRecord> list_;
  bool positions_loaded_ = false;
  bool conditions_loaded_ = false;
  bool conditions_just_loaded_ = false;
  // The stops that this step leaves cannot be foretold.
  bool stops_unknown_ = false;
  bool stop_files_sound_ = true;
  bool condition_file_sound_ = true;
  bool order_file_sound_ = true;
  bool end_saved_ = true;
  int fired_count_ = 0;
};

}  // namespace vexa
