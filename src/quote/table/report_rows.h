// The rows of a quote table, and the marks by which their changed figures flash.
#pragma once

#include <optional>
#include <vector>

#include "marketdata/block/block.h"
#include "marketdata/market/quote_notice.h"

namespace vexa {

using ReportRow = BLKSTKPTR;

// Rows count from 0 here; the grid's title row is not one of them.
class ReportRows {
 public:
  static constexpr int kTickMilliseconds = 100;
  // A change flashes during the tick of its arrival and this many more.
  static constexpr int kFreshTicks = 15;

  // For sorts and edits.
  std::vector<ReportRow>& items() { return rows_; }
  const std::vector<ReportRow>& items() const { return rows_; }

  int count() const { return static_cast<int>(rows_.size()); }
  bool empty() const { return rows_.empty(); }
  bool Has(int index) const { return index >= 0 && index < count(); }
  // No instrument where there is no row.
  STKPTR Stock(int index) const { return Has(index) ? rows_[index].ToStkPtr() : STKPTR(); }
  // The first row in [begin, end) that shows the instrument.
  std::optional<int> Find(STKPTR stock, int begin = 0, int end = kMaxBlockItems) const;

  // All of the block's items, in its order and without marks.
  void Assign(const BLOCK& block);
  // The same, but the rows stay in their order, and those that are new come last.
  void Follow(const BLOCK& block);
  // Drops the instruments that the user has hidden in that block.
  void RemoveHidden(const BLOCK& block);

  // Without changes the row only waits to be repainted, and keeps the marks that it has.
  void Mark(int index, QuoteChanges changes);
  // Whether the row was waiting to be repainted; it no longer is.
  bool TakeRepaint(int index);

  void AdvanceTick();
  bool IsRowFresh(int index) const;
  QuoteChanges FreshChanges(int index) const;
  // Clears marks that are too old; true when there were any, so that the row needs repainting.
  bool Expire(int index);

 private:
  std::vector<ReportRow> rows_;
  int tick_ = 0;
};

}  // namespace vexa
