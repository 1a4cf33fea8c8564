// The list, its file and the user's changes.
#include "tradesession/conditions/condition_order_book.h"

#include <set>

#include "core/saving.h"
#include "platform/os/files/late_flush.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr char kConditionFile[] = "condordr.dat";

void RemoveServerConditionOrders(std::vector<ConditionOrder>& orders) {
  std::erase_if(orders, [](const ConditionOrder& order) { return order.IsOnServer(); });
}

}  // namespace

// The pointer goes into orders_, so adding, erasing or sorting orders ends its use.
const ConditionOrder* ConditionOrderBook::Find(ConditionKey key) const {
  const auto found = std::ranges::find(orders_, key, &ConditionOrder::key);
  return found != orders_.end() ? &*found : nullptr;
}

ConditionOrder* ConditionOrderBook::FindLocal(ConditionKey key) {
  return key.on_server ? nullptr : const_cast<ConditionOrder*>(Find(key));
}

bool ConditionOrderBook::HasArmed() const {
  return std::ranges::any_of(orders_, &ConditionOrder::IsArmedHere);
}

std::optional<ConditionKey> ConditionOrderBook::Add(ConditionOrder order) {
  if (!context_.state.TakesOrdersByHand() || order.IsOnServer()) return std::nullopt;
  order.number = NextConditionOrderNumber();
  order.stock = contracts_.StockOf(order.instrument_id);
  orders_.push_back(order);
  LogEvent("0|");
  SaveConditionOrders();
  return order.key();
}

bool ConditionOrderBook::Replace(ConditionKey key, ConditionOrder order) {
  ConditionOrder* old = FindLocal(key);
  if (!context_.state.TakesOrdersByHand() || !old || order.IsOnServer()) return false;
  // A finished order comes back under a new number, because tasks_ knows by the old one what that
  // order has set going.
  order.number = old->IsFinished() ? NextConditionOrderNumber() : old->number;
  order.state = old->IsFinished() ? ConditionState::kArmed : old->state;
  order.stock = contracts_.StockOf(order.instrument_id);
  *old = order;
  LogEvent("1|");
  SaveConditionOrders();
  return true;
}

bool ConditionOrderBook::SetPaused(Keys keys, bool paused) {
  if (!context_.state.TakesOrdersByHand()) return false;
  const ConditionState state = paused ? ConditionState::kPaused : ConditionState::kArmed;
  bool changed = false;
  for (const ConditionKey key : keys) {
    ConditionOrder* order = FindLocal(key);
    // Setting the state that an order already has is no change, so pausing what is paused saves
    // nothing and answers false.
    if (order && !order->IsFinished()) changed |= std::exchange(order->state, state) != state;
  }
  if (!changed) return false;
  LogEvent(paused ? "5|" : "6|");
  SaveConditionOrders();
  if (!paused) WarnIfUnwatched();
  return true;
}

void ConditionOrderBook::Delete(Keys keys) {
  if (!context_.state.TakesOrdersByHand()) return;
  bool marked = false;
  for (const ConditionKey key : keys) {
    if (ConditionOrder* local = FindLocal(key)) {
      local->state = ConditionState::kCancelled;
      tasks_.GiveUpCondition(key.number);
      marked = true;
    } else if (const ConditionOrder* order = Find(key); order && !order->IsFinished()) {
      // Only asks for the cancellation. The copy in the list changes when StoreServerOrder or
      // ReplaceServerOrders brings the broker's new state.
      service_.CancelServerCondition(
          {order->exchange_id, order->instrument_id, order->number, order->server_order_id});
    }
  }
  LogEvent("2|手动");
  if (!marked) return;
  std::erase_if(orders_, [](const ConditionOrder& order) {
    return !order.IsOnServer() && order.state == ConditionState::kCancelled;
  });
  SaveConditionOrders();
}

void ConditionOrderBook::RemoveReviewed(ConditionKey key) {
  if (!FindLocal(key)) return;
  std::erase_if(orders_, [key](const ConditionOrder& order) { return order.key() == key; });
  LogEvent("2|登录前");
  SaveConditionOrders();
}

void ConditionOrderBook::RemoveAllReviewed() {
  // Takes the kAtOpening ones along, though they do not fire by themselves. Paused, preset and
  // broker orders stay.
  std::erase_if(orders_, std::mem_fn(&ConditionOrder::IsArmedHere));
  LogEvent("2|登录前");
  SaveConditionOrders();
}

void ConditionOrderBook::LoadConditionOrders() {
  const Path file = context_.folder / kConditionFile;
  const std::optional<Bytes> content = ReadWholeFile(file);
  // The file is moved aside before a save can write over it. What was read is still decoded below,
  // so one with the right magic but a wrong length may yet yield its orders.
  if (content && !IsConditionFile(*content)) {
    context_.events.Notify("条件单可能已丢失，请检查。  " + RenameAside(file), "警告",
                           PromptIcon::kWarning);
  }
  std::vector<ConditionOrder> stored =
      DecodeConditionFile(content.value_or(Bytes()), context_.trading_day);
  // One that the quotes lack only today must not be lost with the next save.
  std::erase_if(stored, [this](const ConditionOrder& order) {
    return !contracts_.IsListed(order.instrument_id);
  });
  // In front, as the broker's orders may be in the list already. It must precede the renumbering,
  // because NextConditionOrderNumber looks through orders_: of two orders numbered 7, the second
  // gets a number that no stored order has, whether the loop has reached that order or not.
  orders_.insert(orders_.begin(), stored.begin(), stored.end());
  // They are told apart by their numbers, and a lost counter may have given one out twice.
  std::set<int> numbers;
  for (ConditionOrder& order : std::span(orders_).first(stored.size())) {
    if (numbers.contains(order.number)) order.number = NextConditionOrderNumber();
    numbers.insert(order.number);
  }
  Rebind();
  // Needs the stocks that Rebind has just looked up.
  WarnIfUnwatched();
}

void ConditionOrderBook::WarnIfUnwatched() const {
  QStringList codes;
  for (const ConditionOrder& order : orders_) {
    const bool unwatched =
        order.WatchesPrice() && order.state == ConditionState::kArmed && !order.stock.IsValid();
    if (unwatched) codes.append(order.instrument_id.ToQString());
  }
  codes.removeDuplicates();
  if (codes.isEmpty()) return;
  context_.events.Notify(
      Format("没有以下合约的行情，其本地条件单不会触发：%s  ", codes.join(u'、')), "警告",
      PromptIcon::kWarning);
}

void ConditionOrderBook::Rebind() {
  for (ConditionOrder& order : orders_) order.stock = contracts_.StockOf(order.instrument_id);
  Changed();
}

void ConditionOrderBook::StoreServerOrder(const ServerConditionOrder& posted) {
  const ConditionOrder order = ConvertServerConditionOrder(posted);
  // A converted order has a broker kind in every case, so a local one with the same number is not
  // taken for it.
  const auto known = std::ranges::find(orders_, order.key(), &ConditionOrder::key);
  (known != orders_.end() ? *known : orders_.emplace_back()) = order;
  Rebind();
}

void ConditionOrderBook::ReplaceServerOrders(std::span<const ServerConditionOrder> posted) {
  RemoveServerConditionOrders(orders_);
  std::ranges::transform(posted, std::back_inserter(orders_), ConvertServerConditionOrder);
  // Puts the broker's orders among the local ones by creation; those with equal times keep their
  // order. The places in the index are then out of date until Rebind renews them.
  std::ranges::stable_sort(orders_, {}, &ConditionOrder::created);
  Rebind();
}

int ConditionOrderBook::NextConditionOrderNumber() {
  const Path file = context_.ConsignFile();
  // The key's on_server defaults to false, so only local numbers are skipped. With 5 stored, and 5
  // and 6 in the list, 7 is given out and 8 is written.
  auto number = static_cast<uint32_t>(GetProfileInt(file, "Config", "condno", 1));
  while (Find({static_cast<int>(number)})) ++number;
  // If this is lost, the number is skipped above for as long as its order is kept.
  std::ignore = WriteProfileString(file, "Config", "condno", FormatGbk("%u", number + 1));
  return static_cast<int>(number);
}

void ConditionOrderBook::LogEvent(const Gbk& text) const {
  context_.log.WriteTradeLog(TradeLogCode::kConditionEvent, text);
}

void ConditionOrderBook::SaveConditionOrders() {
  // The user's own change is answered even when the disk is known to fail.
  unsaved_ = false;
  SaveAndTell();
}

// Orders that fire by themselves come here directly, without resetting unsaved_, so a failing disk
// does not bring a notice at each firing.
void ConditionOrderBook::SaveAndTell() {
  WriteFile();
  LogConditionOrders(context_.log, orders_);
  Changed();
}

void ConditionOrderBook::SaveUnsaved() {
  if (unsaved_) WriteFile();
}

void ConditionOrderBook::WriteFile() {
  // A failure can show at once, as false, or later through the callback, when unsaved_ has already
  // been cleared; ReportFailedSave then sets it again.
  const bool saved =
      SaveFileFlushLater(context_.folder / kConditionFile, EncodeConditionFile(orders_),
                         context_.life.handle(), [this] { ReportFailedSave(); });
  if (!saved) return ReportFailedSave();
  unsaved_ = false;
}

void ConditionOrderBook::ReportFailedSave() {
  // Only the first failure since the last good save or the user's last change is told. unsaved_
  // stays set, so that SaveUnsaved tries again at the close.
  if (std::exchange(unsaved_, true)) return;
  context_.events.Notify("写文件失败，条件单无法保存。  ", "错误", PromptIcon::kError);
}

void ConditionOrderBook::Changed() {
  // The index must be right before the observers hear of the change, as they may ask Watches.
  // Whatever adds, removes or sorts orders has to end here.
  by_stock_.Rebuild(orders_);
  context_.events.Tell(&TradeObserver::OnConditionsChanged);
}

ConditionEdit::ConditionEdit(ConditionOrderBook& book, ConditionKey key)
    : book_(book), life_(book.context_.life.handle()), key_(key) {
  book_.being_edited_.push_back(key);
}

ConditionEdit::~ConditionEdit() {
  // Must come first, since without a living session book_ may refer to nothing.
  if (!IsAlive(life_)) return;
  // Takes out one entry, not all with this key, so with two edits open the order stays held back
  // until both are gone.
  book_.being_edited_.erase(std::ranges::find(book_.being_edited_, key_));
  if (const ConditionOrder* order = book_.Find(key_)) book_.edited_.insert(order->instrument_id);
}

}  // namespace vexa
