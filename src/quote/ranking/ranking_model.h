// The nine rankings of one block. A refresh asks the server for one criterion after the other, and
// each reply fills the one or two panes that go by it.
#pragma once

#include <array>
#include <span>
#include <vector>

#include <QObject>

#include "core/settings/theme_roles.h"
#include "marketdata/block/block.h"
#include "marketdata/column_id.h"
#include "platform/os/bytes.h"
#include "platform/os/messages.h"

namespace vexa {

struct RankingReply;

inline constexpr int kRankingPanesAcross = 3;
inline constexpr int kRankingPaneCount = kRankingPanesAcross * kRankingPanesAcross;
// So many are ranked even where fewer show.
inline constexpr int kLeastRankedRows = 20;

enum class RankingFormat { kTwoPlaces, kThreePlaces, kAmount };

// What one pane ranks by.
struct SortChildAttr {
  QStringView title;
  ColumnId column;
  bool descending;
  RankingFormat format = RankingFormat::kTwoPlaces;
};

// In the panes' order, row by row. The block of the hot futures has criteria of its own.
std::span<const SortChildAttr, kRankingPaneCount> RankingCriteriaOf(const BLOCK& block);

// A ranked row, as it was when the reply came.
struct ISCI {
  QString name;
  // 0 when there is none.
  double price = 0;
  // MissingSortValue where the criterion has no stand-in for a missing one.
  double value = 0;
  ThemeColor color = ThemeColor::kLevel;
  STKPTR stock;
};

// The first `count` of the block. Equal values keep the block's order.
std::vector<ISCI> RankBlock(const BLOCK& block, const SortChildAttr& criterion, ByteView reply,
                            size_t count);

class RankingModel : public QObject {
  Q_OBJECT

 public:
  // It keeps the criteria of this block, whichever it ranks later. `mailbox` is the view's.
  RankingModel(const BLOCK& block, Mailbox& mailbox);

  const SortChildAttr& criterion(int pane) const { return criteria_[pane]; }
  const std::vector<ISCI>& rows(int pane) const { return rows_[pane]; }

  // The replies of an earlier refresh no longer count. The panes keep their rows until theirs come.
  void RequestRankings(BlockId block, int rows_per_pane);
  void DropRows() { rows_ = {}; }

 Q_SIGNALS:
  // Before and after the pane's rows change.
  void PaneFills(int pane);
  void PaneFilled(int pane);
  // The last criterion has come.
  void Refreshed();

 private:
  void StartRequest();
  void OnRankingReply(const RankingReply& reply);

  std::span<const SortChildAttr, kRankingPaneCount> criteria_;
  Handle handle_;
  std::array<std::vector<ISCI>, kRankingPaneCount> rows_;

  BlockId block_ = BlockId::kNone;
  int ranked_count_ = kLeastRankedRows;
  // The first pane whose criterion is awaited, and the number of that request.
  int awaited_pane_ = 0;
  uint32_t request_seq_ = 0;
};

}  // namespace vexa
