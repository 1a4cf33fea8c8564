// The events after which a share trades ex rights, and its prices with their jumps taken out.
#pragma once

#include <span>
#include <vector>

#include <QString>

#include "marketdata/history/files/history_records.h"
#include "marketdata/history/history_requester.h"
#include "marketdata/history/kline_bar.h"
#include "marketdata/market/instrument.h"
#include "marketdata/market/stk_ptr.h"

namespace vexa {

// Forward brings earlier prices to today's level, and backward later ones to the first day's.
enum class ExRights { kNone = 0, kForward = 1, kBackward = 2 };

// Both ends belong to it.
struct TimeRange {
  bool operator==(const TimeRange&) const = default;

  PackedDateTime from;
  PackedDateTime to;
};

// From just after the position before `first` to the end of `last`.
TimeRange RangeOfPositions(std::span<const PackedDateTime> axis, size_t first, size_t last,
                           bool day_based);

class WeightTable {
 public:
  WeightTable() = default;
  explicit WeightTable(std::vector<WeightRecord> records);
  // Empty for all but domestic shares. Also asks the server, whose reply brings kWeightsArrived.
  static WeightTable LoadWeights(STKPTR stock, RequestId asker);

  bool empty() const { return records_.empty(); }

  // Each bar is adjusted by itself, so any part of a series may be given.
  void Adjust(std::span<KLineBar> bars, ExRights mode) const;

  bool HasWeightInRange(TimeRange range) const { return !RecordsIn(range).empty(); }
  // Tells of the first three events in the range; empty when there is none.
  QString FormatWeightText(TimeRange range, const IDS& name) const;

 private:
  void AdjustBarsForward(std::span<KLineBar> bars) const;
  void AdjustBarsBackward(std::span<KLineBar> bars) const;
  // How many events lie on the bar's day or before it.
  size_t CountUpTo(const KLineBar& bar) const;
  std::span<const WeightRecord> RecordsIn(TimeRange range) const;

  // By date.
  std::vector<WeightRecord> records_;
};

}  // namespace vexa
