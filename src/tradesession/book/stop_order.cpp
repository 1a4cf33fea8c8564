#include "tradesession/book/stop_order.h"

#include "tradesession/context/position_key.h"
#include "tradesession/log/trade_time.h"

namespace vexa {
namespace {

constexpr int kMostMergedLots = 100;

using EntryTest = bool (*)(const StopOrder&);

bool IsStopLoss(const StopOrder& entry) { return entry.HasStopLoss(); }
bool IsTakeProfit(const StopOrder& entry) { return entry.HasTakeProfit(); }
bool IsBareTakeProfit(const StopOrder& entry) { return IsTakeProfit(entry) && !IsStopLoss(entry); }

int64_t VolumeOfEntries(const std::vector<StopOrder>& entries, EntryTest counts) {
  int64_t volume = 0;
  for (const StopOrder& entry : entries) volume += counts(entry) ? entry.volume : 0;
  return volume;
}

bool CutEntries(std::vector<StopOrder>& entries, int64_t excess, EntryTest gives) {
  bool cut_any = false;
  for (auto entry = entries.begin(); entry != entries.end() && excess > 0;) {
    if (!gives(*entry)) {
      ++entry;
      continue;
    }
    const int cut = static_cast<int>(std::min<int64_t>(entry->volume, excess));
    entry->volume -= cut;
    excess -= cut;
    cut_any = true;
    if (entry->volume == 0) entry = entries.erase(entry);
  }
  return cut_any;
}

bool CanMerge(const StopOrder& entry, const StopOrder& setting) {
  // One that comes back keeps the fill of its own lots, and its pause.
  const bool is_new_or_rest = setting.number == 0 || setting.number == entry.number;
  // Each lot trails from where it was bought.
  const bool has_same_base = !entry.Trails() || SamePrice(entry.float_base, setting.float_base);
  return is_new_or_rest && has_same_base &&
         AddLots(entry.volume, setting.volume) <= kMostMergedLots && HaveSameTerms(entry, setting);
}

uint32_t NextStopNumber() {
  static uint32_t last = 0;
  return ++last;
}

// `nearer` is +1 where the higher price is reached first.
void NoteIfNearest(double price, int lots, int nearer, double& best_price, int& best_lots) {
  if (!IsPriceSet(price)) return;
  if (SamePrice(price, best_price)) {
    best_lots = AddLots(best_lots, lots);
  } else if (best_price == 0 || nearer * (price - best_price) > 0) {
    best_price = price;
    best_lots = lots;
  }
}

}  // namespace

bool HaveSameLoss(const StopOrder& a, const StopOrder& b) {
  return a.stop_price == b.stop_price && a.float_step == b.float_step;
}

bool HaveSameProfit(const StopOrder& a, const StopOrder& b) {
  return a.take_profit_price == b.take_profit_price;
}

bool HaveSamePrices(const StopOrder& a, const StopOrder& b) {
  return HaveSameLoss(a, b) && HaveSameProfit(a, b);
}

bool HaveSameTerms(const StopOrder& a, const StopOrder& b) {
  return HaveSamePrices(a, b) && (a.expiry_day == 0) == (b.expiry_day == 0);
}

int CompareStopOrders(PositionDirection side, const StopOrder& a, const StopOrder& b) {
  if (a.HasStopLoss() != b.HasStopLoss()) return a.HasStopLoss() ? -1 : 1;
  const double a_is_further =
      a.HasStopLoss() ? b.stop_price - a.stop_price : a.take_profit_price - b.take_profit_price;
  return SignOf(side) * ((a_is_further > 0) - (a_is_further < 0));
}

void StopOrderPointer::AddEntry(StopOrder setting, double last_price) {
  if (setting.stop_price == 0) setting.float_step = 0;
  setting.created = TradeTimeNow();
  if (IsPriceSet(setting.float_step) && !IsPriceSet(setting.float_base)) {
    setting.float_base = last_price;
    if (last_price == 0) setting.float_step = 0;
  }
  if (setting.stop_price != 0 || setting.take_profit_price != 0) {
    for (StopOrder& entry : entries) {
      if (!CanMerge(entry, setting)) continue;
      entry.volume += setting.volume;
      entry.created = setting.created;
      return;
    }
  }
  if (Find(setting.number)) setting.number = 0;
  entries.push_back(setting);
  NumberEntries();
}

bool StopOrderPointer::FillIn(StopOrder setting, double last_price, int position_volume) {
  const int profit_room = std::max(position_volume - TakeProfitVolume(), 0);
  const int room = setting.HasStopLoss() ? position_volume - StopLossVolume() : profit_room;
  setting.volume = std::min(setting.volume, room);
  if (setting.volume < 1) return false;
  if (setting.HasTakeProfit() && setting.volume > profit_room) {
    StopOrder only_loss = setting;
    only_loss.take_profit_price = 0;
    only_loss.volume -= profit_room;
    AddEntry(only_loss, last_price);
    setting.volume = profit_room;
  }
  if (setting.volume > 0) AddEntry(setting, last_price);
  return true;
}

void StopOrderPointer::RemoveInvalid() {
  std::erase_if(entries, [](const StopOrder& entry) { return !entry.IsValid(); });
}

void StopOrderPointer::Sort(PositionDirection side) {
  std::ranges::stable_sort(entries, [side](const StopOrder& a, const StopOrder& b) {
    return CompareStopOrders(side, a, b) < 0;
  });
}

bool StopOrderPointer::TrimToVolume(int position_volume) {
  const bool cut_losses =
      CutEntries(entries, VolumeOfEntries(entries, IsStopLoss) - position_volume, IsStopLoss);
  const bool cut_profits = CutEntries(
      entries, VolumeOfEntries(entries, IsTakeProfit) - position_volume, IsBareTakeProfit);
  return cut_losses || cut_profits;
}

int StopOrderPointer::StopLossVolume() const {
  return AddLots(VolumeOfEntries(entries, IsStopLoss), 0);
}

int StopOrderPointer::TakeProfitVolume() const {
  return AddLots(VolumeOfEntries(entries, IsTakeProfit), 0);
}

int StopOrderPointer::ArmedVolume() const {
  return AddLots(VolumeOfEntries(entries, IsStopLoss), VolumeOfEntries(entries, IsBareTakeProfit));
}

int StopOrderPointer::TotalVolume() const {
  return AddLots(VolumeOfEntries(entries, [](const StopOrder&) { return true; }), 0);
}

const StopOrder* StopOrderPointer::Find(uint32_t number) const {
  const auto found = std::ranges::find(entries, number, &StopOrder::number);
  return found != entries.end() ? &*found : nullptr;
}

void StopOrderPointer::NumberEntries() {
  for (StopOrder& entry : entries) {
    if (entry.number == 0) entry.number = NextStopNumber();
  }
}

NearestStops StopOrderPointer::Nearest(PositionDirection side) const {
  NearestStops nearest;
  for (const StopOrder& entry : entries) {
    NoteIfNearest(entry.stop_price, entry.volume, SignOf(side), nearest.stop_price,
                  nearest.stop_volume);
    NoteIfNearest(entry.take_profit_price, entry.volume, -SignOf(side), nearest.take_profit_price,
                  nearest.take_profit_volume);
  }
  return nearest;
}

}  // namespace vexa
