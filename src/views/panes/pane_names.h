// What a pane shows and what it goes back to, across a new name table: instruments and blocks are
// held by position, which it changes.
#pragma once

#include <map>

#include "marketdata/block/block.h"
#include "views/records/stored_fields.h"

namespace vexa {

struct PaneState;
struct StockList;
struct VIEW_ATTR_15;

class PaneNames {
 public:
  // While the old table is still there.
  void Note(const VIEW_ATTR_15& attr, const PaneState& pane);
  // An instrument that is gone leaves the lists, a view of it the way back, and the shown one
  // becomes none. A block that is gone leaves the lists; an id that stands alone stays as it was.
  void FindAgain(VIEW_ATTR_15& attr, PaneState& pane) const;

 private:
  void NoteRecord(const VIEW_ATTR_15& attr);
  void NoteStock(STKPTR stock);
  void NoteBlock(BlockId id);

  void FindInstruments(VIEW_ATTR_15& attr) const;
  STKPTR FindStock(STKPTR stock) const;
  StockList FindList(const StockList& list) const;
  // kNone for a block that is gone.
  BlockId FindBlock(BlockId id) const;
  void Renumber(BlockId& id) const;

  std::map<STKPTR, StockText> stocks_;
  std::map<BlockId, BlockIdentity> blocks_;
};

}  // namespace vexa
