// The pop-up menu of an option board.
#pragma once

namespace vexa {

class TReportTStl;

// The menu belongs to the board, and opens anywhere on it.
void AttachBoardMenu(TReportTStl& board);

}  // namespace vexa
