// Keeps a quote table in the order of its sort column: at once where it can, and otherwise by
// asking the server for a ranking. Until that comes, the rows stay as they are.
#pragma once

#include <span>
#include <vector>

#include <QObject>

#include "marketdata/column_id.h"
#include "platform/os/bytes.h"
#include "platform/os/messages.h"

namespace vexa {

class TReport;
struct BLKSTKPTR;
struct BLOCK;
struct RankingReply;

// To a quote table: sort by this column, largest first.
struct SortByColumn {
  static constexpr Msg kId = Msg::kSortByColumn;
  ColumnId column;
};

class ReportSorter : public QObject {
 public:
  // `mailbox` is the table's.
  ReportSorter(TReport& table, Mailbox& mailbox);

  // A ranking that is still on its way no longer counts.
  void SortRows();
  // The same, but the current instrument stays selected even if a new order was being awaited.
  void SortRowsAroundSelection();
  void DropAwaitedRanking() { ++serial_; }

  // These two follow the frame's pulses, and leave tables alone that are not the active one.
  void SortAgain();
  void RefreshFastChanges();
  void ResumeAfterReconnect();

 private:
  void SortByTitle(ColumnId column);
  void StartNewSort(ColumnId column, bool descending);
  bool RequestRanking(const BLOCK& block);
  void OnRanking(const RankingReply& reply);
  void ApplyRanking(const BLOCK& block);
  // Those of which the ranking that is coming does not know yet.
  std::span<const BLKSTKPTR> UnrankedItems(const BLOCK& block) const;
  void KeepPlaces();
  void ShowSortedRows();
  void RepaintFastChangeColumn();
  bool HeedsPulses() const;

  TReport& table_;
  uint32_t serial_ = 0;
  // What has come of a ranking that is not whole yet.
  std::vector<Bytes> ranking_;
  // The user has chosen another order, and wants to see its top.
  bool new_sort_ = false;
};

}  // namespace vexa
