#include "net/info/replies/history_conversion.h"

#include "net/wire/history_replies.h"

namespace vexa {
namespace {

TrendRecord Stored(const WireMinute& wire) {
  return {.price = wire.price,
          .volume = wire.volume,
          .open_interest = wire.open_interest,
          .amount = wire.amount,
          .open = wire.open,
          .high = wire.high,
          .low = wire.low,
          .opposite_volume = static_cast<float>(wire.volume - wire.side_volume),
          .side_volume = wire.side_volume,
          .average = wire.average};
}

TrendRecord Stored(const WireIndexMinute& wire) {
  return {.price = wire.price,
          .volume = wire.volume,
          .amount = wire.amount,
          .open = wire.open,
          .high = wire.high,
          .low = wire.low,
          .index_value2 = wire.index_value2,
          .index_value3 = wire.index_value3,
          .index_value1 = wire.index_value1};
}

HisTrendRecord Stored(const WirePastMinute& wire) {
  return {.price = wire.price,
          .average = wire.average,
          .open_interest = wire.open_interest,
          .volume = wire.volume,
          .amount = wire.amount,
          .opposite_volume = wire.volume - wire.side_volume,
          .side_volume = wire.side_volume};
}

HisTrendRecord Stored(const WirePastIndexMinute& wire) {
  return {.price = wire.price,
          .volume = wire.volume,
          .amount = wire.amount,
          .index_value1 = wire.index_value1,
          .index_value2 = wire.index_value2,
          .index_value3 = wire.index_value3};
}

KLineBar Stored(const WireBar& wire) {
  return {.time = wire.time,
          .close = wire.close,
          .open = wire.open,
          .high = wire.high,
          .low = wire.low,
          .volume = wire.volume,
          .open_interest = wire.open_interest,
          .amount = wire.amount,
          .settlement = wire.settlement,
          .side_volume = wire.side_volume,
          .opposite_volume = static_cast<float>(wire.volume - wire.side_volume)};
}

template <Record Wire>
auto ReadAll(ByteView records) {
  std::vector<decltype(Stored(Wire()))> stored;
  while (const auto wire = records.Read<Wire>()) stored.push_back(Stored(*wire));
  return stored;
}

}  // namespace

std::vector<TrendRecord> ReadTrendMinutes(ByteView records, TrendForm form) {
  return form == TrendForm::kIndex ? ReadAll<WireIndexMinute>(records)
                                   : ReadAll<WireMinute>(records);
}

std::vector<HisTrendRecord> ReadPastMinutes(ByteView records, TrendForm form) {
  std::vector<HisTrendRecord> minutes = form == TrendForm::kIndex
                                            ? ReadAll<WirePastIndexMinute>(records)
                                            : ReadAll<WirePastMinute>(records);
  // From the end, so that an empty minute takes the one before as it was sent.
  for (size_t i = minutes.size(); i-- > 1;) {
    if (minutes[i].price == 0 || minutes[i].volume < 1) minutes[i] = minutes[i - 1];
  }
  return minutes;
}

std::vector<KLineBar> ReadWireBars(ByteView records, bool dates_only) {
  std::vector<KLineBar> bars;
  for (KLineBar bar : ReadAll<WireBar>(records)) {
    if (dates_only) bar.time = bar.time.Date();
    if (bar.time.year() == 0) return {};
    if (bars.empty() || bar.time.value() > bars.back().time.value()) bars.push_back(bar);
  }
  return bars;
}

}  // namespace vexa
