/*
 * Copies the figures in a ranking reply into the quotes in memory, leaving alone the instruments
 * that already get live ones. The column decides the record type, FillAll walks the records and
 * finds each quote, and an overload of Fill writes what that type carries.
 */
#include "quote/sorting/idle_quotes.h"

#include "calc/data_center.h"
#include "calc/options/options_data_center.h"
#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "net/link/clients.h"
#include "net/realtime/realtime_client.h"
#include "net/wire/requests.h"

namespace vexa {
namespace {

#pragma pack(push, 1)

// These structs are read straight from the bytes of the reply, so their order, types and packing
// are the wire format. The asserts catch a change in size.
struct Prices {
  WireStock stock;
  int32_t last;
  int32_t reference;
};
static_assert(sizeof(Prices) == 12);

struct PricesAndDelta : Prices {
  double delta;
};
static_assert(sizeof(PricesAndDelta) == 20);

struct Volume {
  WireStock stock;
  double volume;
};
static_assert(sizeof(Volume) == 12);

struct OpenInterest {
  WireStock stock;
  uint32_t open_interest;
};
static_assert(sizeof(OpenInterest) == 8);

#pragma pack(pop)

void Fill(STKPTR, QuoteRecord& quote, const Prices& record) {
  // A price that comes as 0 or as no value leaves the one in the quote untouched.
  if (ValueOrZero(record.last)) quote.last = record.last;
  if (ValueOrZero(record.reference)) quote.prev_settlement = record.reference;
}

void Fill(STKPTR option, QuoteRecord& quote, const PricesAndDelta& record) {
  // The cast picks the overload for plain prices; without it this function would call itself.
  Fill(option, quote, static_cast<const Prices&>(record));
  DataCenter::Get<OptionsDataCenter>().SetOptionsField(option, &OptionsData::delta, record.delta);
}

void Fill(STKPTR, QuoteRecord& quote, const Volume& record) { quote.volume = record.volume; }

void Fill(STKPTR, QuoteRecord& quote, const OpenInterest& record) {
  quote.open_interest = record.open_interest;
}

// What has only just been subscribed to may have none yet.
bool HasLiveFigures(STKPTR stock, const QuoteRecord& quote) {
  // An instrument that is subscribed to but has neither a last price nor a previous settlement is
  // still filled from the reply.
  return RealDataClient && RealDataClient->Streams(stock) &&
         (quote.last != 0 || quote.prev_settlement != 0);
}

template <typename Figures>
void FillAll(ByteView reply) {
  // Tested before anything is written, so a reply of the wrong length changes no quote at all.
  if (reply.size() % sizeof(Figures) != 0) return;
  while (const auto record = reply.Read<Figures>()) {
    const STKPTR stock =
        STKPTR::FromIndex(FindMarketIndexByCode(record->stock.market_code), record->stock.index);
    QuoteRecord* quote = GetQuoteRecord(stock);
    if (quote && !HasLiveFigures(stock, *quote)) Fill(stock, *quote, *record);
  }
}

}  // namespace

void FillIdleQuotes(ByteView reply, ColumnId column) {
  using enum ColumnId;
  switch (column) {
    // These five columns all bring the same pair, a last price and a reference, and the latter
    // becomes the previous settlement.
    case kChange:
    case kChangePercent:
    case kTimeValue:
    case kLeverage:
    case kPremiumRate:
      return FillAll<Prices>(reply);
    case kEffectiveLeverage:
      return FillAll<PricesAndDelta>(reply);
    case kVolume:
      return FillAll<Volume>(reply);
    case kOpenInterest:
      return FillAll<OpenInterest>(reply);
    default:
      return;
  }
}

}  // namespace vexa
