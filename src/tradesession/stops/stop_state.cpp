// What the next login needs to know, should the program die.
#include "platform/os/files/file.h"
#include "platform/os/files/late_flush.h"
#include "platform/os/files/profile.h"
#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/stops/stop_files.h"
#include "tradesession/stops/stop_store.h"

namespace vexa {
namespace {

constexpr char kStateFile[] = "stopstate.ini";
// By the names of the positions' files: the lots that are yet to be closed, and all that are held.
// Since then: the trading day, how many of its fills are known, and the orders that close them. The
// last are the lots of the stops in the list, whose file may not have got that far.
constexpr char kFired[] = "Fired";
enum FiredField : size_t { kLotsLeft, kLotsHeld, kDay, kFillsKnown, kOrders, kLotsListed };
// By trading day.
constexpr char kFillsSeen[] = "FillsSeen";
// By its number, a dot and a count: the order's name, a comma and the text for the user.
constexpr char kConditions[] = "Conditions";

OrderName NameOf(const CVexaOrderField& order) {
  return {order.order_ref, order.front_id, order.session_id};
}

}  // namespace

void StopStore::BeginState() {
  PostTask(context_.life.handle(), [this] {
    RemoveOrphanFiles();
    SaveUnsaved();
    if (unsaved_.empty()) RemoveFile(context_.folder / kLegacyFile);
    // That all files are up to date, it says last.
    state_.emplace();
    SaveState();
  });
}

void StopStore::KeepState(UnfinishedWork work) {
  work_ = std::move(work);
  SaveState();
}

void StopStore::SaveState() {
  if (!state_) return;
  const Gbk today = FormatGbk("%i", context_.trading_day);
  const Gbk fills = FormatGbk("%i", static_cast<int>(book_.fills().size()));
  Profile state = left_lots_;
  state.Set(kFillsSeen, today, fills);
  for (const auto& [key, close] : work_.stops) {
    const int lots = close.lots;
    if (lots < 1) continue;
    Gbk names;
    for (const OrderName& order : close.orders) names += StoredName(order) + " ";
    // Perhaps the broker does not list them just now.
    const InvestorPosition_Lite* position = book_.FindPosition(key);
    const int held = std::max(position ? position->volume : 0, lots);
    const int listed = position ? position->stops.ArmedVolume() : 0;
    state.Set(kFired, FileNameOf(key),
              FormatGbk("%i,%i,%s,%s,%s,%i", lots, held, today, fills, names, listed));
  }
  int count = 0;
  for (const auto& [number, text, order] : work_.conditions) {
    state.Set(kConditions, FormatGbk("%i.%i", number, ++count),
              StoredName(order) + "," + Gbk(text));
  }
  // The user is yet to be told of these.
  for (const auto& [number, order, text] : left_conditions_) {
    state.Set(kConditions, FormatGbk("%i.%i", number, ++count), order + "," + Gbk(text));
  }
  const Bytes content = state.ToBytes();
  if (content == *state_) return;
  // The next second tries again. Of a full disk, the stops' own files tell.
  const auto lost = [this] { state_.emplace(); };
  if (SaveFileFlushLater(context_.folder / kStateFile, content, context_.life.handle(), lost)) {
    state_ = content;
  }
}

// The program may have died between the position's file and the state.
size_t StopStore::FillsSeenBefore(const PositionKey& key) const {
  const Profile state(ReadWholeFile(context_.folder / kStateFile).value_or(Bytes()));
  const int by_all = state.GetInt(kFillsSeen, FormatGbk("%i", context_.trading_day), 0);
  const Bytes file = ReadWholeFile(FileOf(key)).value_or(Bytes());
  return std::max<size_t>(std::max(by_all, 0), FillsKnownTo(file, context_.trading_day));
}

void StopStore::ReadLeftWork() {
  const Profile state(ReadWholeFile(context_.folder / kStateFile).value_or(Bytes()));
  for (const auto& [key, value] : state.Entries(kConditions)) {
    const size_t comma = value.Find(',');
    if (comma >= value.size()) continue;
    // Older files only count them.
    const std::vector<GbkView> numbers = key.Split('.');
    const int number = numbers.size() > 1 ? numbers[0].ToInt() : 0;
    left_conditions_.push_back({number, value.Left(comma), value.Mid(comma + 1).ToQString()});
  }
  const std::vector<Profile::Entry> last = state.Entries(kFillsSeen);
  if (last.empty()) return;
  const auto& [last_day, fills_known] = last.front();
  for (const auto& [name, value] : state.Entries(kFired)) {
    const std::vector<GbkView> fields = value.Split(',');
    // Older files have none of the rest.
    if (fields.size() <= kDay) {
      left_lots_.Set(kFired, name, value + "," + last_day + "," + fills_known);
      continue;
    }
    // Not listed on the next day either, they are gone.
    const bool is_stale = fields[kDay] != last_day && last_day.ToInt() != context_.trading_day;
    if (!is_stale) left_lots_.Set(kFired, name, value);
  }
}

void StopStore::NameBareLots(const char* why, const LotCounts& bare) const {
  QStringList lines;
  for (const auto& [position, lots] : bare) lines += HeldLotsText(position, lots);
  if (lines.isEmpty()) return;
  context_.log.WriteTradeLog(TradeLogCode::kMessage, "1|" + Gbk(why + lines.join("，")));
  context_.events.Notify(QString(why) + "\r\n\r\n" + lines.join("\r\n"), "警告",
                         PromptIcon::kWarning);
}

void StopStore::NameFiredLots() {
  LotCounts bare;
  Profile unlisted;
  for (const Profile::Entry& record : left_lots_.Entries(kFired)) {
    const auto position = std::ranges::find_if(book_.positions(), [&](const auto& listed) {
      return EqualsIgnoringCase(FileNameOf(listed), record.key);
    });
    const bool is_listed = position != book_.positions().end();
    const int lots = LotsLeftOf(record, is_listed ? &*position : nullptr);
    if (!is_listed) {
      if (lots > 0) unlisted.Set(kFired, record.key, record.value);
      continue;
    }
    const int without_stop = std::min(lots, position->LotsWithoutStopLoss());
    if (without_stop > 0) bare[*position] = without_stop;
  }
  left_lots_ = std::move(unlisted);
  NameBareLots(
      "以下持仓的止损止盈已触发，但尚未全部平仓，程序就已中断。现在没有止损止盈，请检查持仓和委托"
      "：",
      bare);
}

void StopStore::NameFiredConditions(const std::function<bool(int)>& is_waiting) {
  QStringList lines;
  for (const auto& [number, order, text] : std::exchange(left_conditions_, {})) {
    const bool is_there = std::ranges::any_of(book_.orders(), [&](const CVexaOrderField& known) {
      return StoredName(NameOf(known)) == order;
    });
    if (!is_there && !is_waiting(number)) lines += text;
  }
  SaveState();
  if (lines.isEmpty()) return;
  context_.events.Notify(
      "以下条件单已触发，但还没有下单，程序就已中断。不会再下单，请检查持仓和委托：\r\n\r\n" +
          lines.join("\r\n"),
      "警告", PromptIcon::kWarning);
}

// By what has filled since. Other orders first close the lots that no stop was to close.
int StopStore::LotsLeftOf(const Profile::Entry& record,
                          const InvestorPosition_Lite* position) const {
  const std::vector<GbkView> fields = record.value.Split(',');
  if (fields.size() <= kFillsKnown) return 0;
  const auto is_by_stop = [&](const Trade_Lite& fill) {
    if (fields.size() <= kOrders) return true;  // An older file does not tell.
    const CVexaOrderField* order = book_.FindOrder(fill.order_number);
    const Gbk name = order ? StoredName(NameOf(*order)) : Gbk();
    return order && std::ranges::count(fields[kOrders].Split(' '), name.view()) > 0;
  };
  int left = fields[kLotsLeft].ToInt();
  int expected = fields[kLotsHeld].ToInt();
  int opened = 0;
  const bool is_of_today = fields[kDay].ToInt() == context_.trading_day;
  const size_t known = is_of_today ? std::max(fields[kFillsKnown].ToInt(), 0) : 0;
  for (const Trade_Lite& fill : book_.fills().subspan(std::min(known, book_.fills().size()))) {
    if (!EqualsIgnoringCase(FileNameOf(PositionKey::AffectedBy(fill)), record.key)) continue;
    const bool closes = IsClosing(fill.offset);
    expected += closes ? -fill.volume : fill.volume;
    opened += closes ? 0 : fill.volume;
    if (closes && is_by_stop(fill)) left -= fill.volume;
    left = std::min(left, expected);
  }
  if (!position) return left;
  // The program may have died before they left the list, or as they came back.
  const int listed = fields.size() > kLotsListed ? fields[kLotsListed].ToInt() + opened : INT_MAX;
  left -= std::max(position->stops.ArmedVolume() - listed, 0);
  // Nobody knows what has closed the others that are gone.
  return left - std::max(expected - position->volume, 0);
}

}  // namespace vexa
