// Puts the rows of an option board in order: at once where it can, and otherwise by asking the
// server for the figures of one side. Rows without a figure come last in both directions.
#pragma once

#include <QObject>

#include "platform/os/bytes.h"
#include "platform/os/messages.h"
#include "quote/option_board/board_layout.h"

namespace vexa {

struct RankingReply;

// These give what BoardRows::SetOrder takes. The first gives nothing if only the server can rank by
// the column, and the second nothing if no reply can.
std::optional<std::vector<int>> OrderStrikesLocally(const BoardRows& rows, BoardOrder order);
std::optional<std::vector<int>> OrderStrikesByReply(const BoardRows& rows, BoardOrder order,
                                                    ByteView reply);

// What becomes of the selection once the rows are sorted. A contract that the user has chosen stays
// selected in any case.
enum class AfterBoardSort { kSelectFirstRow, kRevealSelection, kKeepStill };

class BoardSorter : public QObject {
  Q_OBJECT

 public:
  // `mailbox` is the board's.
  BoardSorter(BoardRows& rows, Mailbox& mailbox);

  // A reply that is still on its way no longer counts. Without a link the rows stay as they are.
  void SortRows(BoardOrder order, AfterBoardSort then);

 Q_SIGNALS:
  // The program is about to move them.
  void RowsMove();
  void Sorted(vexa::BoardOrder order, vexa::AfterBoardSort then, bool rows_moved);

 private:
  void RequestFigures();
  void OnRanking(const RankingReply& reply);
  void Apply(std::vector<int> row_order);

  BoardRows& rows_;
  Handle handle_;
  uint32_t request_seq_ = 0;
  BoardOrder order_;
  AfterBoardSort then_ = AfterBoardSort::kKeepStill;
};

}  // namespace vexa
