/*
 * Turns the stops of a position into the bytes of a file and back, and keeps the stops of orders
 * that have not filled yet in an ini file for one trading day. The reading functions for positions
 * go through `ReadStopRecords`, which accepts both record versions, while writing yields the newer
 * one. Decoded entries pass through `Cleaned`, which drops the stored number, so `FillsKnownTo`
 * has to be given the raw content. `OrderStopFile` keeps a copy in memory beside the file, and
 * each of its saves first checks the file's day.
 */
#include "tradesession/stops/stop_files.h"

#include "core/price_text.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "tradesession/log/trade_time.h"

namespace vexa {
namespace {

using StopFileMagic = std::array<char, 8>;
constexpr StopFileMagic kOlderStopMagic = {"vxstop1"};
constexpr StopFileMagic kStopMagic = {"vxstop2"};

// The older record ends before the expiry.
using StopOrder_1 = std::array<uint8_t, offsetof(StopOrder, expiry_day)>;

// Where a list has an entry's number, a file has the day, as MMDD, and the count of its fills.
constexpr int kDays = 10'000;
// The number is MMDD times a million plus the count: trading day 20240315 with 42 fills gives
// 315000042. Even December 31 with 999999 fills, 1231999999, fits into 32 bits.
constexpr uint32_t kMostFills = 1'000'000;

constexpr size_t kLongestLegacyLine = 63;
constexpr size_t kLegacyFieldCount = 5;
constexpr size_t kLongestOrderLine = 255;

Gbk StoredKeyOf(GbkView stored_code, const PositionKey& key) {
  const bool known_side =
      key.direction == PositionDirection::kLong || key.direction == PositionDirection::kShort;
  return FormatGbk("%s%c%c", stored_code, known_side ? CodeOf(key.direction) : '1',
                   CodeOf(key.hedge));
}

std::vector<StopOrder> ReadStopRecords(ByteView content) {
  const auto magic = content.Read<StopFileMagic>();
  if (magic == kStopMagic) return content.ReadUpTo<StopOrder>();
  std::vector<StopOrder> records;
  if (magic != kOlderStopMagic) return records;
  for (const StopOrder_1& older : content.ReadUpTo<StopOrder_1>()) {
    // Just the bytes before `expiry_day` are overwritten; the members from there on keep the
    // values of a fresh StopOrder.
    std::memcpy(static_cast<void*>(&records.emplace_back()), older.data(), older.size());
  }
  return records;
}

constexpr char kSentOrders[] = "Sent";

OrderStops ParseOrderStops(GbkView line) {
  const std::vector<GbkView> fields = line.Left(kLongestOrderLine).Split(',');
  // A short or missing line means no stops, and fields after the third are ignored. `LineOf`
  // writes the same order.
  if (fields.size() < 3) return {};
  return {fields[0].ToDouble(), fields[1].ToDouble(), fields[2].ToDouble()};
}

Gbk LineOf(const OrderStops& stops) {
  return FormatGbk("%s,%s,%s", PriceText(stops.stop_loss), PriceText(stops.trailing_distance),
                   PriceText(stops.take_profit));
}

double PriceOrZero(double price) { return IsPriceSet(price) ? price : 0; }

// Builds a new entry instead of changing the stored one, so members not listed here, such as
// `number`, start from their defaults. Callers that need numbers must assign them afterwards.
StopOrder Cleaned(const StopOrder& stored) {
  return {.created = stored.created,
          .volume = stored.volume,
          // Without a last price, an older file may hold anything here.
          .traded_at_fill = stored.last_at_fill != 0 ? stored.traded_at_fill : 0,
          .stop_price = PriceOrZero(stored.stop_price),
          .float_step = stored.Trails() ? stored.float_step : 0,
          .take_profit_price = PriceOrZero(stored.take_profit_price),
          .float_base = PriceOrZero(stored.float_base),
          .expiry_day = stored.expiry_day,
          .last_at_fill = stored.last_at_fill};
}

StopOrderPointer DecodeStops(ByteView content, int32_t trading_day, bool expired) {
  StopOrderPointer stops;
  for (const StopOrder& record : ReadStopRecords(content)) {
    // An expiry day of 0 means no expiry, and a stop still holds on its expiry day: 20240315 is
    // good on that day and expired for trading day 20240318. Both decoders use this one test, so a
    // valid record belongs to exactly one of them.
    const bool has_expired = record.expiry_day != 0 && record.expiry_day < trading_day;
    if (record.IsValid() && has_expired == expired) stops.entries.push_back(Cleaned(record));
  }
  return stops;
}

}  // namespace

Gbk StopFileName(GbkView stored_code, const PositionKey& key) {
  return EscapeName(StoredKeyOf(stored_code, key)) + ".sto";
}

Bytes EncodeStopFile(const StopOrderPointer& stops, int32_t trading_day, size_t fills) {
  Bytes content;
  AppendRecord(content, kStopMagic);
  for (StopOrder entry : stops.entries) {
    // Changes the loop's copy, so the numbers in memory stay as they are. The count is capped at
    // 999999, or it would spill over into the day.
    entry.number = trading_day % kDays * kMostFills + std::min<size_t>(fills, kMostFills - 1);
    if (entry.IsValid()) AppendRecord(content, entry);
  }
  return content;
}

// Splits the first entry's number again: 315000042 gives day 315 and 42 fills. A file without
// entries or from another day knows of 0 fills of this day.
size_t FillsKnownTo(ByteView content, int32_t trading_day) {
  const std::vector<StopOrder> records = ReadStopRecords(content);
  const uint32_t known = records.empty() ? 0 : records.front().number;
  return known / kMostFills == static_cast<uint32_t>(trading_day % kDays) ? known % kMostFills : 0;
}

bool IsStopFile(ByteView content) {
  const std::vector<StopOrder> records = ReadStopRecords(content);
  const auto magic = content.Read<StopFileMagic>();
  if (magic == kStopMagic) {
    // The newer form must hold whole records that are all valid; for the older one below, the
    // length alone decides.
    return content.size() % sizeof(StopOrder) == 0 &&
           std::ranges::all_of(records, &StopOrder::IsValid);
  }
  return magic == kOlderStopMagic && content.size() % sizeof(StopOrder_1) == 0;
}

StopOrderPointer DecodeStopFile(ByteView content, int32_t trading_day) {
  return DecodeStops(content, trading_day, false);
}

StopOrderPointer DecodeExpiredStops(ByteView content, int32_t trading_day) {
  return DecodeStops(content, trading_day, true);
}

StopOrderPointer ReadLegacyStops(const Profile& file, const InvestorPosition_Lite& position) {
  const std::vector<GbkView> fields =
      file.GetString("Stop", StoredKeyOf(position.instrument_id, position))
          .Left(kLongestLegacyLine)
          .Split(',');
  if (fields.size() < kLegacyFieldCount) return {};
  // The old setting had no volume or time of its own, so it covers the whole position and counts
  // as created now.
  const StopOrder entry = Cleaned({.created = TradeTimeNow(),
                                   .volume = position.volume,
                                   .stop_price = fields[0].ToDouble(),
                                   .float_step = fields[1].ToDouble(),
                                   .take_profit_price = fields[2].ToDouble(),
                                   .float_base = fields[3].ToDouble()});
  return entry.IsValid() ? StopOrderPointer{{entry}} : StopOrderPointer();
}

Gbk StoredName(const OrderName& name) {
  return FormatGbk("%i:%i:%s", name.front_id, name.session_id, name.order_ref);
}

// The empty edit is enough to replace a file of another day, since `Save` does that before it
// edits. Sent orders are then loaded into memory, while numbered ones are looked up in the file by
// `Read`.
OrderStopFile::OrderStopFile(const Path& account_folder, int32_t trading_day)
    : path_(account_folder / "scriptorder.ini"), day_(FormatGbk("%08i", trading_day)) {
  Save([](Profile&) {});  // If this fails, the old file is ignored until a write replaces it.
  const auto file = LoadProfile(path_);
  if (!IsOfToday(*file)) return;
  for (const auto& [name, value] : file->Entries(kSentOrders)) sent_[name] = ParseOrderStops(value);
}

OrderStops OrderStopFile::Read(int order_number) const {
  // Memory goes first, so stops whose write failed are still found during this session.
  if (const auto own = written_.find(order_number); own != written_.end()) return own->second;
  const auto file = LoadProfile(path_);
  if (!IsOfToday(*file)) return {};
  return ParseOrderStops(file->GetString("Order", FormatGbk("%i", order_number)));
}

bool OrderStopFile::Write(int order_number, const OrderStops& stops) {
  written_[order_number] = stops;
  return Save(
      [&](Profile& file) { file.Set("Order", FormatGbk("%i", order_number), LineOf(stops)); });
}

// It leaves right after that, and does not wait for the disk: only a power cut can forestall that.
void OrderStopFile::KeepSent(const OrderName& order, const OrderStops& stops) {
  const Gbk name = StoredName(order);
  sent_[name] = stops;
  Save([&](Profile& file) { file.Set(kSentOrders, name, LineOf(stops)); }, {.flush = false});
}

OrderStops OrderStopFile::TakeSent(const OrderName& order) {
  // Taking removes the entry from memory, so a second call for the same order finds nothing. The
  // line in the file stays.
  const auto sent = sent_.extract(StoredName(order));
  return sent ? sent.mapped() : OrderStops();
}

bool OrderStopFile::IsOfToday(const Profile& file) const {
  return file.GetString("General", "Date").StartsWith(day_);
}

bool OrderStopFile::Save(const std::function<void(Profile&)>& edit,
                         const SaveOptions& options) const {
  // The day is checked within each edit, so if the constructor could not renew the file, the first
  // write that succeeds throws out the old day's entries.
  const auto edit_of_today = [&](Profile& file) {
    if (!IsOfToday(file)) {
      file = Profile();
      file.Set("General", "Date", day_);
    }
    edit(file);
  };
  return EditProfile(path_, edit_of_today, options);
}

}  // namespace vexa
