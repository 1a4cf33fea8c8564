// What a step may do to an account's positions, stops and conditions, worked out in whole ticks.
#pragma once

#include "order_causes.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {

// In March 2026, besides the weekends.
inline constexpr int kHolidays[] = {12, 13};

// 0 where there is none.
struct Ticks {
  int64_t last = 0;
  int64_t bid = 0;
  int64_t ask = 0;
};

struct TickQuote {
  // Whether the market has run into its limit, and an order can only join the queue.
  bool IsLockedAgainst(TradeDirection direction) const;
  // Whether somebody is there from whom an order at the opposite price, or in the queue, gets it.
  bool HasPriceFor(TradeDirection direction, bool in_queue) const;
  bool Reached(PriceSource source, int way, int64_t trigger, int count) const;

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
  // The session is about to hear that the link to the broker is back.
  void OnLinkBack(const TickQuote& quote, TradeSession& session) { TestAll(quote, session, true); }
  // The stops whose orders have been lost with it come back first.
  void OnLinkReplaced(const TradeAccount& account);
  void OnSecond(TradeSession& session);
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
  // Then it may name lots once more.
  void OnUnsavedEnd() { end_saved_ = false; }

  int fired_count() const { return fired_count_; }

 private:
  struct Holding {
    int volume = 0;
    StopOrderPointer stops;
    // Lots with a stop-loss that fills have added since the last check.
    int armed = 0;
  };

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
  static void Trail(const TickQuote& quote, PositionDirection side, StopOrderPointer& stops);
  // Nothing unless its price is reached and an order can be priced.
  std::optional<OrderPriceType> OrderDueFor(const PositionKey& position,
                                            const StopOrder& entry) const;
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
  // Their stops have rested for an edit, as after a refusal.
  std::set<PositionKey> edited_;
  // Of this session, as are the three above.
  std::map<PositionKey, std::set<std::array<double, 4>>> terms_seen_;
  std::map<QString, int> told_;
  std::map<Gbk, const TickQuote*> quotes_;
  // While stops are tested, its settings.
  const TradeSettings* testing_ = nullptr;
  // Without a quote, as happens to those that have paused.
  bool by_clock_ = false;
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
