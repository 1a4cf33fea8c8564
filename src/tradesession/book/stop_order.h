// The stop-loss, trailing stop and take-profit settings of a position. The terminal watches them
// itself; the broker knows nothing of them.
#pragma once

#include <optional>
#include <vector>

#include "core/time/ctime.h"
#include "tradegw/codes.h"
#include "tradesession/context/trade_numbers.h"

namespace vexa {

// Also the record of a stop file.
struct StopOrder {
  // As last_at_fill: the quote was not live then, so the first live one is to tell.
  static constexpr int32_t kNotLive = -1;

  bool HasStopLoss() const { return IsPriceSet(stop_price); }
  bool HasTakeProfit() const { return IsPriceSet(take_profit_price); }
  bool Trails() const { return HasStopLoss() && IsPriceSet(float_step); }
  bool IsValid() const { return volume >= 1 && (HasStopLoss() || HasTakeProfit()); }
  bool operator==(const StopOrder&) const = default;

  // Names it for as long as the program runs, whatever becomes of its prices. 0 until it is in a
  // list. A file has something else there.
  uint32_t number = 0;
  // When it was made, or last had lots merged into it.
  CTime32 created{};
  int32_t volume = 0;
  // These two are of one that has come with a fill: the contract's volume of the day at that moment
  // and its last price, as the quotes have them. While both stand, that price is from before it.
  uint32_t traded_at_fill = 0;
  double stop_price = 0;
  // The stop price follows the market in whole steps of this, counted from float_base.
  double float_step = 0;
  double take_profit_price = 0;
  double float_base = 0;
  // The one trading day on which it holds, YYYYMMDD; 0 for ever.
  int32_t expiry_day = 0;
  // 0 for any other stop: every price counts for it.
  int32_t last_at_fill = 0;
};
static_assert(sizeof(StopOrder) == 56);

// These three whatever their lots. A stop-loss goes with its trailing distance.
bool HaveSameLoss(const StopOrder& a, const StopOrder& b);
bool HaveSameProfit(const StopOrder& a, const StopOrder& b);
bool HaveSamePrices(const StopOrder& a, const StopOrder& b);
// They are then one entry to the user.
bool HaveSameTerms(const StopOrder& a, const StopOrder& b);

// The prices that the market would reach first, each with all the lots at that price.
struct NearestStops {
  bool operator==(const NearestStops&) const = default;

  double stop_price = 0;
  int stop_volume = 0;
  double take_profit_price = 0;
  int take_profit_volume = 0;
};

// Stop-losses come before bare take-profits, and of each the nearest to the market first.
int CompareStopOrders(PositionDirection side, const StopOrder& a, const StopOrder& b);

// The list of one position.
struct StopOrderPointer {
  // Merges a new one into an entry of the same prices and validity while that stays within 100
  // lots. A trailing stop without a base starts from `last_price`, and does not trail if that is 0.
  void AddEntry(StopOrder setting, double last_price);
  // The same for those of its lots that have no such stop here. What is here stays as it is. False
  // when all have one.
  bool FillIn(StopOrder setting, double last_price, int position_volume);
  void RemoveInvalid();
  void Sort(PositionDirection side);
  // Cuts the first entries until neither kind exceeds the position. True when it cut any.
  bool TrimToVolume(int position_volume);

  int StopLossVolume() const;
  int TakeProfitVolume() const;
  int ArmedVolume() const;
  int TotalVolume() const;
  NearestStops Nearest(PositionDirection side) const;
  // Null for one that is not here.
  const StopOrder* Find(uint32_t number) const;
  // Those that have none yet.
  void NumberEntries();

  bool operator==(const StopOrderPointer&) const = default;

  std::vector<StopOrder> entries;
};

}  // namespace vexa
