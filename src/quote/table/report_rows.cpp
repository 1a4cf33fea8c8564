/*
 * Keeps the rows of a quote table in step with a block, and times the flashing of changed figures.
 * Assign and Follow rebuild the rows as fresh copies, and so drop their marks. Mark stamps a row
 * with the current tick; AdvanceTick moves that clock on, and the freshness checks measure a
 * stamp's age against it. The repaint flag shares the flags word with the changes, so it is masked
 * out wherever the changes are read.
 */
#include "quote/table/report_rows.h"

#include <algorithm>
#include <map>

#include "marketdata/market/lookups.h"
#include "quote/table/hidden_codes.h"

namespace vexa {
namespace {

// Ticks run from 0 to 64999, which fits the 16 bits of a row's stamp once it is read back as
// unsigned.
constexpr int kTickPeriod = 65000;
// Of a row's flags; the others are its QuoteChanges.
constexpr uint32_t kAwaitsRepaint = 1 << 28;

}  // namespace

std::optional<int> ReportRows::Find(STKPTR stock, int begin, int end) const {
  end = std::min(end, count());
  for (int index = begin; index < end; ++index) {
    if (rows_[index].index == stock.index && rows_[index].market == stock.market) return index;
  }
  return std::nullopt;
}

void ReportRows::Assign(const BLOCK& block) {
  rows_ = block.items;
  for (ReportRow& row : rows_) row = ReportRow::FromStkPtr(row.ToStkPtr(), row.order);
}

void ReportRows::Follow(const BLOCK& block) {
  std::map<STKMS, ReportRow> listed;
  for (const BLKSTKPTR& item : block.items) {
    listed.emplace(STKMS::FromStkPtr(item.ToStkPtr()), item);
  }
  std::vector<ReportRow> rows;
  const auto take = [&](const ReportRow& row) {
    const auto found = listed.find(STKMS::FromStkPtr(row.ToStkPtr()));
    if (found == listed.end()) return;
    rows.push_back(ReportRow::FromStkPtr(row.ToStkPtr(), found->second.order));
    // A taken instrument leaves the map, so the second pass adds only those that no row showed,
    // and a duplicate in either list yields one row.
    listed.erase(found);
  };
  std::ranges::for_each(rows_, take);
  std::ranges::for_each(block.items, take);
  rows_ = std::move(rows);
}

void ReportRows::RemoveHidden(const BLOCK& block) {
  const std::set<Gbk> hidden = HiddenCodes(block);
  if (hidden.empty()) return;
  std::erase_if(rows_, [&](const ReportRow& row) {
    const IDS* record = GetNameRecord(row.ToStkPtr());
    return record && hidden.contains(record->code.view());
  });
}

void ReportRows::Mark(int index, QuoteChanges changes) {
  ReportRow& row = rows_[index];
  // An option's model figures follow each of its quotes, and would end the flash at once.
  if (changes && changes != QuoteChange::kTaggedValues) {
    // Replaces the earlier marks instead of joining them, so one stamp holds for all that the row
    // has.
    row.flags = changes.toInt();
    row.stamp = static_cast<int16_t>(tick_);
  }
  row.flags |= kAwaitsRepaint;
}

bool ReportRows::TakeRepaint(int index) {
  ReportRow& row = rows_[index];
  const bool waiting = row.flags & kAwaitsRepaint;
  row.flags &= ~kAwaitsRepaint;
  return waiting;
}

void ReportRows::AdvanceTick() { tick_ = (tick_ + 1) % kTickPeriod; }

bool ReportRows::IsRowFresh(int index) const {
  const int stamp = static_cast<uint16_t>(rows_[index].stamp);
  // Adding the period keeps the age right across the wrap: at tick 5 a stamp of 64995 gives 10,
  // which is still fresh.
  return (tick_ + kTickPeriod - stamp) % kTickPeriod <= kFreshTicks;
}

QuoteChanges ReportRows::FreshChanges(int index) const {
  return QuoteChanges::fromInt(IsRowFresh(index) ? rows_[index].flags & ~kAwaitsRepaint : 0);
}

bool ReportRows::Expire(int index) {
  if (rows_[index].flags == 0 || IsRowFresh(index)) return false;
  rows_[index].flags = 0;
  return true;
}

}  // namespace vexa
