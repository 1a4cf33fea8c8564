// The items that set what a quote does not carry: the day's fixed figures, and tagged values.
#include <atomic>

#include "core/no_value.h"
#include "marketdata/codes/virtual_contracts.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/quote_notice.h"
#include "net/realtime/item_handlers.h"
#include "net/realtime/option_feed.h"
#include "platform/os/messages.h"
#include "platform/os/numbers.h"

namespace vexa {
namespace {

std::atomic<OptionFeed*> option_feed = nullptr;

constexpr std::pair<RtTag, OptionFigure> kFigureTags[] = {
    {RtTag::kHistVolatility, OptionFigure::kHistVolatility},
    {RtTag::kImpliedVolatility, OptionFigure::kImpliedVolatility},
    {RtTag::kDelta, OptionFigure::kDelta},
    {RtTag::kGamma, OptionFigure::kGamma},
    {RtTag::kRho, OptionFigure::kRho},
    {RtTag::kTheta, OptionFigure::kTheta},
    {RtTag::kVega, OptionFigure::kVega},
};

// Nearest first. A mirror may have mirrors of its own, and a faulty map may close the circle.
std::vector<STKPTR> AllMirrorsOf(STKPTR real) {
  std::vector<STKPTR> found;
  for (size_t visited = 0; visited <= found.size(); ++visited) {
    for (const STKPTR mirror : FindVirtualContracts(visited == 0 ? real : found[visited - 1])) {
      if (mirror != real && std::ranges::count(found, mirror) == 0) found.push_back(mirror);
    }
  }
  return found;
}

// Calls `apply` for the named instrument and, if that is true, for all that mirror it.
template <typename Apply>
void ForStockAndMirrors(uint16_t market_code, GbkView code, Apply apply) {
  const IDS* record = FindStockByCode(code, FindMarketIndexByCode(market_code));
  if (!record) return;
  const STKPTR real = STKPTR::FromNameRecord(record);
  if (!apply(real, *GetQuoteRecord(real))) return;
  for (const STKPTR mirror : AllMirrorsOf(real)) {
    if (QuoteRecord* quote = GetQuoteRecord(mirror)) apply(mirror, *quote);
  }
}

// The open that the first trade has told outlasts a record without one.
void StoreStatic(QuoteRecord& quote, const RtStaticItem& item) {
  quote.prev_close = ValueOrZero(item.prev_close);
  quote.prev_settlement = ValueOrZero(item.prev_settlement);
  if (quote.prev_settlement == 0) quote.prev_settlement = quote.prev_close;
  quote.prev_open_interest = item.prev_open_interest;
  const int32_t open = ValueOrZero(item.open);
  if (open != 0 || quote.volume == 0) quote.open = open;
  quote.static_value = item.static_value;
  quote.settlement = ValueOrZero(item.settlement);
  quote.limit_up = ValueOrZero(item.limit_up);
  quote.limit_down = ValueOrZero(item.limit_down);
  quote.volume_ratio_base = item.volume_ratio_base;
}

PackedDateTime ToDate(double yyyymmdd) {
  return DateTimeFields::FromYmdHms(SaturateCast<uint32_t>(yyyymmdd)).ToPacked();
}

// False for an unknown tag.
bool StoreTagged(STKPTR stock, QuoteRecord& quote, RtTag tag, double value) {
  OptionFeed* const feed = option_feed;
  switch (tag) {
    case RtTag::kActivity:
      quote.activity = value;
      return true;
    case RtTag::kValue49:
      quote.tagged_value = value;
      return true;
    case RtTag::kExerciseStyle:
      if (feed) feed->SetExerciseStyle(stock, SaturateCast<int32_t>(value));
      return true;
    case RtTag::kContractUnit:
      if (feed) feed->SetContractUnit(stock, SaturateCast<int32_t>(value));
      return true;
    case RtTag::kExpiryDate:
      if (feed) feed->SetServerExpiry(stock, ToDate(value));
      return true;
    default:
      const auto figure =
          std::ranges::find(kFigureTags, tag, &std::pair<RtTag, OptionFigure>::first);
      if (figure == std::end(kFigureTags)) return false;
      if (feed) feed->SetFigure(stock, figure->second, value);
      return true;
  }
}

}  // namespace

void SetOptionFeed(OptionFeed* feed) { option_feed = feed; }

void OnStaticItem(ByteView body) {
  const auto item = body.Read<RtStaticItem>();
  if (!item) return;
  ForStockAndMirrors(item->market_code, item->code, [&](STKPTR stock, QuoteRecord& quote) {
    StoreStatic(quote, *item);
    Send(FrameHandle(), StaticRecordNotice{{stock, QuoteChange::kSettlement}});
    return true;
  });
}

// An unknown tag ends the item unannounced; the values before it stay.
void OnTaggedItem(ByteView body) {
  const auto item = body.Read<RtTaggedItem>();
  if (!item) return;
  ForStockAndMirrors(item->market_code, item->code, [&](STKPTR stock, QuoteRecord& quote) {
    ByteView entries = body;
    while (const auto entry = entries.Read<RtTaggedValue>()) {
      if (!StoreTagged(stock, quote, entry->tag, entry->value)) return false;
    }
    Send(FrameHandle(), QuoteNotice{stock, QuoteChange::kTaggedValues});
    return true;
  });
}

}  // namespace vexa
