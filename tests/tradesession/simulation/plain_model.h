// What a step may do to an account's positions, stops and conditions, worked out in whole ticks.
#pragma once

#include "order_causes.h"

namespace vexa {

// In March 2026, besides the weekends.
inline constexpr int kHolidays[] = {12, 13};

struct TickQuote {
  Gbk code;
  double tick = 1;
  // Newest first; the bid is the last price, and the ask a tick above it.
  std::vector<int64_t> lasts;
};

// It outlasts the sessions of its account, as the files do.
class PlainModel {
 public:
  explicit PlainModel(OrderCauses& causes) : causes_(causes) {}

  // Each of these comes before the step, and Check after it.
  void Open();
  void OnReply(const TradeReply& reply, TradeSession& session);
  void OnQuote(const TickQuote& quote, TradeSession& session);
  // The session is about to hear that the link to the broker is back.
  void OnLinkBack(const TickQuote& quote, TradeSession& session) { TestAll(quote, session, true); }
  void OnSecond(TradeSession& session);
  void OnFiredByHand(const ConditionOrder& order);

  void Check(TradeAccount& account);
  // After the user has changed stops or conditions.
  void Adopt(TradeAccount& account);
  void AdoptStops(TradeAccount& account);
  // Then the next login may find anything.
  void OnFailedSave() { stop_files_sound_ = condition_file_sound_ = order_file_sound_ = false; }

  int fired_count() const { return fired_count_; }

 private:
  struct Holding {
    int volume = 0;
    StopOrderPointer stops;
    // Lots with a stop-loss that fills have added since the last check.
    int armed = 0;
  };

  void OnFill(const Trade_Lite& fill, TradeAccount& account);
  void OnPositionList(int32_t trading_day);
  void OnContractList(TradeAccount& account);
  void TestAll(const TickQuote& quote, TradeSession& session, bool link_up);
  void RunStops(const TickQuote& quote, const InvestorPosition_Lite& position,
                TradeSession& session, bool can_fire);
  void Fire(ConditionOrder& order, ConditionState state);
  void CheckStops(const Holding& expected, const InvestorPosition_Lite& position) const;
  void CheckConditions(TradeAccount& account);

  OrderCauses& causes_;
  std::map<PositionKey, Holding> holdings_;
  std::map<int, ConditionOrder> conditions_;
  std::set<Gbk> counted_fills_;
  std::vector<PostedPositionRecord> list_;
  bool positions_loaded_ = false;
  bool conditions_loaded_ = false;
  bool conditions_just_loaded_ = false;
  // The stops that this step leaves cannot be foretold.
  bool stops_unknown_ = false;
  bool stop_files_sound_ = true;
  bool condition_file_sound_ = true;
  bool order_file_sound_ = true;
  int fired_count_ = 0;
};

}  // namespace vexa
