/*
 * Edits the stop-losses and take-profits of one position as rows that share out its lots. The
 * changes stay in rows_ until Save, while a StopEdit reports trades and fired stops, which
 * SyncWithPosition works into the rows. Rows with a price hold on to their lots, and the rest are
 * filler that Fill and FillUp divide by the chosen unit. Row numbers, which outlast sorting and
 * trimming, mark the rows whose volume the user has fixed (set_apart_) and those whose trailing
 * must start again (set_anew_).
 */
#include "tradesession/sheets/stop_sheet.h"

#include "marketdata/market/market_table.h"
#include "marketdata/market/trading_day.h"
#include "platform/os/format.h"
#include "tradesession/context/price_field.h"

namespace vexa {
namespace {

// Times the sign of the position's direction, these give the side of the last price on which a
// stop belongs.
constexpr int kLossSide = -1;
constexpr int kProfitSide = 1;
constexpr char kTrailsAloneText[] = "浮动止损必须与止损同时指定，单独使用时浮动止损无效。  ";
constexpr char kTrimmedText[] =
    "平仓成交导致持仓数量变化，最接近现价的止损止盈已被修改数量或删除。  ";

// A trailing distance that still lacks its stop price.
bool TrailsAlone(const StopOrder& row) { return IsPriceSet(row.float_step) && !row.HasStopLoss(); }
// A row with only a trailing distance is not valid yet, but it counts as priced so that its lots
// are not shared out before the stop price is entered.
bool HasAnyPrice(const StopOrder& row) { return row.IsValid() || TrailsAlone(row); }

// Edits leave the rows in any order, which stays unless there is something to cut.
bool TrimNearest(StopOrderPointer& rows, PositionDirection side, int held) {
  StopOrderPointer sorted = rows;
  sorted.Sort(side);
  if (!sorted.TrimToVolume(held)) return false;
  rows = std::move(sorted);
  return true;
}

}  // namespace

StopSheet::StopSheet(TradeAccount& account, const PositionKey& key, Listener listener)
    : account_(account), key_(key), listener_(std::move(listener)) {
  BeginEdit();
  if (const CContractInfo* tradable = contract()) {
    unit_volume_ = tradable->default_close_volume;
    decimals_ = tradable->GetPriceDecimals();
  }
  if (position()) rows_ = position()->stops;
  Fill();
}

// A refresh interrupts every edit, but what the user has typed must outlast it.
void StopSheet::BeginEdit() {
  const auto follow = [this](const StopOrder* added) {
    SyncWithPosition(added, "开仓成交，已自动添加止损止盈设置。  ");
  };
  const auto take_back = [this](const StopOrder& fired) {
    SyncWithPosition(&fired, "已触发的止损止盈没有下单，已恢复其设置。  ");
  };
  // The second callback starts a new edit and leaves rows_ alone. The callbacks hold this, so the
  // sheet must stay in place while an edit is open.
  edit_.emplace(
      account_.stops(), key_,
      StopEdit::Listener{follow, std::bind_front(&StopSheet::BeginEdit, this), take_back});
}

void StopSheet::Pause() {
  // A snapshot of the stops the position has stored, not of the rows on screen. Resume compares
  // against it, as no edit reports changes in between.
  if (position()) paused_ = position()->stops;
  edit_.reset();
}

void StopSheet::Resume() {
  BeginEdit();
  // With the stored stops unchanged, the user's rows are kept and only fitted to the present
  // volume. This also covers a position that has been closed.
  if (!position() || position()->stops == paused_) return SyncWithPosition(nullptr, {});
  // A Clear from before the pause must not remove stops that have come since.
  removes_all_ = false;
  rows_ = position()->stops;
  Fill();
  listener_("锁定期间止损止盈已有变化，刚才的修改没有保存，请重新设置。  ");
}

QString StopSheet::CellText(size_t row, StopColumn column) const {
  const StopOrder& entry = rows_.entries.at(row);
  const DateTimeFields made = entry.created.ToFields();
  switch (column) {
    case StopColumn::kCreated:
      return Format("%u-%02u-%02u %02u:%02u", made.year, made.month, made.day, made.hour,
                    made.minute);
    case StopColumn::kVolume:
      return QString::number(entry.volume);
    case StopColumn::kStopLoss:
      return FieldOfPrice(entry.stop_price, decimals_);
    case StopColumn::kTrailing:
      return FieldOfPrice(entry.float_step, decimals_);
    case StopColumn::kTakeProfit:
      return FieldOfPrice(entry.take_profit_price, decimals_);
    case StopColumn::kValidity:
      return entry.expiry_day != 0 ? "当日" : "永久";
  }
  return {};
}

// With 10 lots held and priced rows of 4 and 3, 3 lots are free: the first row may grow to 7 and a
// row without a price to 3. Free lots can be negative, and then the row may still keep the volume
// it has.
int StopSheet::MostVolume(size_t row) const {
  const StopOrder& entry = rows_.entries.at(row);
  return std::max(AddLots(HasAnyPrice(entry) ? entry.volume : 0, VolumeWithoutPrice()),
                  entry.volume);
}

int StopSheet::VolumeWithoutPrice() const {
  int free = PositionVolume();
  for (const StopOrder& row : rows_.entries) free -= HasAnyPrice(row) ? row.volume : 0;
  return free;
}

const CContractInfo* StopSheet::contract() const {
  return position() ? account_.contracts().FindTradableContract(key_.instrument_id) : nullptr;
}

double StopSheet::LastPrice() const {
  const CContractInfo* tradable = contract();
  // Zero stands for no price, and the checks against the last price are then skipped.
  return tradable ? QuotePrices::Of(*tradable).last : 0;
}

void StopSheet::SetUnit(StopUnit unit) {
  unit_ = unit;
  // Forgetting the fixed volumes lets every row without a price be divided anew by the new unit.
  set_apart_.clear();
  Fill();
}

void StopSheet::SetVolume(size_t row, int volume) {
  StopOrder& entry = rows_.entries.at(row);
  if (volume == entry.volume) return;
  // Zero removes the row: it is set apart below, so FillUp erases it instead of giving it new
  // lots.
  entry.volume = std::clamp(volume, 0, MostVolume(row));
  // With those above it or above a price, so that he finds them where they were.
  size_t last = row;
  for (size_t place = row; place < rows_.entries.size(); ++place) {
    if (HasAnyPrice(rows_.entries[place])) last = place;
  }
  for (size_t place = 0; place <= last; ++place) set_apart_.insert(rows_.entries[place].number);
  // The edited row takes its lots before the others, so that they give way to it.
  Fill(row);
}

void StopSheet::Clear() {
  // Handed to Save together with the rows, as the empty rows alone do not tell that the user asked
  // for all stops to go.
  removes_all_ = true;
  rows_ = {};
  Fill();
}

void StopSheet::SetValidity(size_t row, bool for_today) {
  // An expiry day of 0 means that the stop stays until it is removed.
  if (position()) rows_.entries.at(row).expiry_day = for_today ? account_.trading_day() : 0;
}

std::optional<QString> StopSheet::SetPrice(size_t row, StopColumn column, double price) {
  // Compared as shown, so entering the displayed text again neither replaces a price that has
  // finer decimals nor marks the row as set anew.
  if (FieldOfPrice(price, decimals_) == CellText(row, column)) return std::nullopt;
  StopOrder& entry = rows_.entries.at(row);
  if (column == StopColumn::kTrailing) {
    if (IsPriceSet(price) && !IsPriceSet(LastPrice())) return "最新价为 0 时，浮动止损无效。  ";
    entry.float_step = price;
    if (IsPriceSet(price)) TrailFromNow(entry);
    // Save starts the trailing again from the price of that moment, which may have moved since
    // this entry.
    set_anew_.insert(entry.number);
    return std::nullopt;
  }
  const bool is_loss = column == StopColumn::kStopLoss;
  const int gain = is_loss ? kLossSide : kProfitSide;
  // Tested before anything is stored, so a refused price leaves the row as it was.
  if (IsOnWrongSide(entry, price, gain)) {
    return Format("%s必须%s该合约的最新价，请重新设置。  ", is_loss ? "止损价" : "止盈价",
                  SideWord(gain));
  }
  (is_loss ? entry.stop_price : entry.take_profit_price) = price;
  // A new stop-loss also restarts the trailing, but a new take-profit does not.
  if (is_loss) set_anew_.insert(entry.number);
  return std::nullopt;
}

std::optional<size_t> StopSheet::RowWithoutStopLoss() const {
  const auto found = std::ranges::find_if(rows_.entries, TrailsAlone);
  if (found == rows_.entries.end()) return std::nullopt;
  return found - rows_.entries.begin();
}

std::optional<size_t> StopSheet::RowThatCannotFire() const {
  const STKPTR stock = contract() ? contract()->stock : STKPTR();
  if (!stock.IsValid()) return std::nullopt;
  // Once the session for this trading day is over, a row that is good for today only has no more
  // prices to fire on.
  if (!HasEndedFor(*GetMarket(stock.market), stock.type, account_.trading_day())) {
    return std::nullopt;
  }
  const auto is_for_today = [](const StopOrder& row) {
    return row.IsValid() && row.expiry_day != 0;
  };
  const auto found = std::ranges::find_if(rows_.entries, is_for_today);
  if (found == rows_.entries.end()) return std::nullopt;
  return found - rows_.entries.begin();
}

std::optional<QString> StopSheet::Save() {
  if (RowWithoutStopLoss()) return kTrailsAloneText;
  // Save works on a copy, so a refusal leaves the rows on screen as they were, including those
  // without a price that are dropped here.
  StopOrderPointer saved = rows_;
  saved.RemoveInvalid();
  for (StopOrder& entry : saved.entries) {
    // The market may have moved past a price since it was stored. Such a price is let through if
    // the position already has the same one, and only a changed price is refused.
    if ((IsOnWrongSide(entry, entry.stop_price, kLossSide) && !IsAsItWas(entry, HaveSameLoss)) ||
        (IsOnWrongSide(entry, entry.take_profit_price, kProfitSide) &&
         !IsAsItWas(entry, HaveSameProfit))) {
      return Format(
          "止损止盈设置有误：\n\n止损价必须%s该合约的最新价，止盈价必须%s该合约的最新价。  ",
          SideWord(kLossSide), SideWord(kProfitSide));
    }
    if (entry.Trails() && set_anew_.contains(entry.number)) TrailFromNow(entry);
  }
  // Between Pause and Resume there is no edit, so nothing is stored and the message below is
  // returned.
  if (edit_ && edit_->Save(std::move(saved), removes_all_)) return std::nullopt;
  return "该合约不存在或不可交易。  ";
}

void StopSheet::TrailFromNow(StopOrder& entry) const {
  const auto prices = contract() ? TriggerPrices::Of(*contract()) : std::nullopt;
  // A last price that counts as old for this row is no starting point, and the base then stays as
  // it was.
  if (prices && !prices->IsLastOldFor(entry)) entry.float_base = prices->last();
}

bool StopSheet::IsAsItWas(const StopOrder& row, StopComparison are_same) const {
  return position() &&
         std::ranges::any_of(position()->stops.entries, std::bind_front(are_same, row));
}

bool StopSheet::IsOnWrongSide(const StopOrder& entry, double price, int gain) const {
  const auto prices = contract() ? TriggerPrices::Of(*contract()) : std::nullopt;
  if (prices && prices->IsLastOldFor(entry)) return false;
  const double last = LastPrice();
  // With a direction sign of 1 and a last price of 100, a stop-loss of 101 gives -1 * 1 * (101 -
  // 100) = -1 and is on the wrong side, while 99 gives 1 and passes. A price equal to the last one
  // gives 0 and fails.
  return IsPriceSet(price) && IsPriceSet(last) &&
         gain * SignOf(key_.direction) * (price - last) < kPriceTolerance;
}

const char* StopSheet::SideWord(int gain) const {
  return gain * SignOf(key_.direction) > 0 ? "高于" : "低于";
}

void StopSheet::Fill(std::optional<size_t> first) {
  // Rows may be erased below, so the index of the row being typed into would no longer hold.
  typed_row_.reset();
  int free = VolumeWithoutPrice();
  const auto take_lots = [&](StopOrder& row) {
    if (HasAnyPrice(row)) return;
    // A row that is not set apart drops to 0 here, and FillUp then gives it lots by the unit. With
    // 6 lots free, an edited row of 5 goes first, and another set-apart row of 3 is cut to 1.
    row.volume = set_apart_.contains(row.number) ? std::min(row.volume, std::max(free, 0)) : 0;
    free -= row.volume;
  };
  if (first) take_lots(rows_.entries[*first]);
  for (size_t place = 0; place < rows_.entries.size(); ++place) {
    if (place != first) take_lots(rows_.entries[place]);
  }
  FillUp();
}

void StopSheet::FillUp() {
  // Stop-losses and bare take-profits may together have more lots than the position.
  int free = std::max(PositionVolume() - rows_.TotalVolume(), 0);
  // Without a usable default volume, the unit is all that is free.
  if (unit_volume_ < 1) unit_volume_ = free;
  const auto next_lots = [&] {
    // Indexed by the code of unit_, so the entries must keep the order of StopUnit. With 7 lots
    // free and a unit volume of 3, the rows get 3, 3 and 1.
    const int by_unit[] = {free, 1, unit_volume_};
    const int volume = std::min(by_unit[CodeOf(unit_)], free);
    free -= volume;
    return volume;
  };
  // The rows that have none left come first: a click may be on its way to them.
  for (StopOrder& row : rows_.entries) {
    if (row.volume < 1 && !set_apart_.contains(row.number)) row.volume = next_lots();
  }
  std::erase_if(rows_.entries, [](const StopOrder& row) { return row.volume < 1; });
  // Each round takes at least one lot, as the unit volume is at least 1 whenever lots are free, so
  // the loop ends.
  while (free > 0) {
    rows_.AddEntry({.volume = next_lots(), .expiry_day = account_.stops().DefaultExpiryDay()}, 0);
  }
}

// The one that is typed into comes first, and then those with a trailing distance.
std::vector<StopOrder> StopSheet::EmptyRows(uint32_t typed) const {
  const auto rank = [typed](const StopOrder& row) {
    return row.number == typed ? 0 : TrailsAlone(row) ? 1 : 2;
  };
  // The order matters because SyncWithPosition hands out the remaining lots from the front, and
  // the rows at the back lose theirs first.
  std::vector<StopOrder> empty = rows_.entries;
  std::erase_if(empty, std::mem_fn(&StopOrder::IsValid));
  std::ranges::stable_sort(empty, {}, rank);
  return empty;
}

void StopSheet::SyncWithPosition(const StopOrder* added, const QString& remark_on_added) {
  const int held = PositionVolume();
  if (held < 1) {
    End();
    return listener_("该持仓已全部平仓，不再需要止损止盈设置。  ");
  }
  const bool is_armed = added && added->volume > 0;
  if (!is_armed && held >= rows_.TotalVolume()) return listener_({});

  // The number is kept because the rows are rebuilt below and indexes shift. Zero means that no
  // row is being typed into.
  const uint32_t typed = typed_row_ ? rows_.entries[*typed_row_].number : 0;
  std::vector<StopOrder> empty = EmptyRows(typed);
  rows_.RemoveInvalid();
  QString remark;
  if (is_armed) {
    if (rows_.FillIn(*added, LastPrice(), held)) remark = remark_on_added;
    rows_.Sort(key_.direction);
  } else if (TrimNearest(rows_, key_.direction, held)) {
    remark = kTrimmedText;
  }
  for (StopOrder& row : empty) {
    // With 5 lots held, 3 of them in valid rows, and two empty rows of 2, the first keeps 2 and
    // the second gets 0 and is dropped.
    const int lots = std::min(row.volume, held - rows_.TotalVolume());
    // Only the loss of lots with a trailing distance is reported. Rows without any entry shrink
    // silently.
    if (TrailsAlone(row) && lots < row.volume && remark.isEmpty()) remark = kTrimmedText;
    row.volume = lots;
    if (row.volume > 0) rows_.entries.push_back(row);
  }
  FillUp();
  // Looked up after FillUp, which may erase or add rows, so that the index fits the final list.
  if (const StopOrder* row = rows_.Find(typed)) {
    typed_row_ = row - rows_.entries.data();
  } else {
    typed_row_.reset();
  }
  listener_(remark);
}

}  // namespace vexa
