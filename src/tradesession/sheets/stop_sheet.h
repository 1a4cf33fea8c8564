// The stops of one position as rows to edit: its entries, and rows without prices for its other
// lots. What the user has typed stays in its row. The position's own stops rest, and stay as they
// are, until the rows are saved.
#pragma once

#include "tradesession/session/trade_account.h"

namespace vexa {

// How many lots go into each empty row: all, one, or the product's default close volume.
enum class StopUnit { kAutomatic, kOneLot, kDefaultLots };

enum class StopColumn { kCreated, kVolume, kStopLoss, kTrailing, kTakeProfit, kValidity };

// It may outlive the session, and does nothing from the end of its edit on.
class StopSheet {
 public:
  // The position or its stops have changed, and perhaps the rows with them, or it is gone, which
  // ends the edit. `remark` is for the user. It comes from the middle of a step, as an observer's
  // events do.
  using Listener = std::function<void(const QString& remark)>;

  StopSheet(TradeAccount& account, const PositionKey& key, Listener listener);

  const PositionKey& key() const { return key_; }
  bool HasPosition() const { return position() != nullptr; }
  StopUnit unit() const { return unit_; }
  std::span<const StopOrder> rows() const { return rows_.entries; }
  QString CellText(size_t row, StopColumn column) const;
  // Never less than the row has.
  int MostVolume(size_t row) const;

  // Null while it is not tradable.
  const CContractInfo* contract() const;
  // 0 for none.
  double LastPrice() const;

  // The user begins to type into it. A change of the position leaves it there, if need be with
  // fewer lots or in another place, for as long as there are lots for it.
  void BeginTyping(size_t row) { typed_row_ = row; }
  // Nothing once it has gone.
  std::optional<size_t> typed_row() const { return typed_row_; }

  // These three make other rows.
  void SetUnit(StopUnit unit);
  void SetVolume(size_t row, int volume);
  void Clear();

  void SetValidity(size_t row, bool for_today);
  // For the three columns of prices. The answer says why one is refused; its cell stays as it was.
  [[nodiscard]] std::optional<QString> SetPrice(size_t row, StopColumn column, double price);

  // One with a trailing distance, which needs a stop price.
  std::optional<size_t> RowWithoutStopLoss() const;
  // One that is to hold for today, though the contract trades no more on this trading day.
  std::optional<size_t> RowThatCannotFire() const;
  // Answers why not, with nothing changed.
  [[nodiscard]] std::optional<QString> Save();
  // The position's stops are watched again, even if a box keeps the sheet alive.
  void End() { edit_.reset(); }
  // The same for a while. Afterwards the rows are as they were, unless the stops have changed.
  void Pause();
  void Resume();

 private:
  void BeginEdit();
  const InvestorPosition_Lite* position() const { return edit_ ? edit_->position() : nullptr; }
  int PositionVolume() const { return position() ? position()->volume : 0; }
  // Which side of the last price a long position's stop-loss (-1) or take-profit (+1) must lie on.
  bool IsOnWrongSide(const StopOrder& entry, double price, int gain) const;
  const char* SideWord(int gain) const;
  // From the last price, or still from its fill if nothing has been traded since.
  void TrailFromNow(StopOrder& entry) const;
  using StopComparison = bool (*)(const StopOrder&, const StopOrder&);
  // What has been reached stands in the list until its order has been taken, or the contract
  // trades.
  bool IsAsItWas(const StopOrder& row, StopComparison are_same) const;
  int VolumeWithoutPrice() const;
  // Makes those rows anew in which nothing is typed. Lots go to `first` before the others.
  void Fill(std::optional<size_t> first = {});
  void FillUp();
  std::vector<StopOrder> EmptyRows(uint32_t typed) const;
  void SyncWithPosition(const StopOrder* added, const QString& remark_on_added);

  TradeAccount& account_;
  PositionKey key_;
  Listener listener_;
  std::optional<StopEdit> edit_;
  // Those that the rows were made from.
  StopOrderPointer paused_;
  StopOrderPointer rows_;
  // The numbers of rows whose stop-loss or trailing distance the user has set. The others go on
  // trailing from where they were.
  std::set<uint32_t> set_anew_;
  // Those of rows that keep their volume until he chooses another unit.
  std::set<uint32_t> set_apart_;
  // Also those that have fired, and are in no row.
  bool removes_all_ = false;
  std::optional<size_t> typed_row_;
  StopUnit unit_ = StopUnit::kAutomatic;
  int unit_volume_ = 0;
  int decimals_ = 0;
};

}  // namespace vexa
