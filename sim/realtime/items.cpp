/*
 * Turns the state of an instrument or a market into real-time items at the end of a byte buffer.
 * Each function fills a body and passes it to AppendItem, which puts the head before it. Quotes
 * come in several layouts, and a table picks the one that matches the instrument's group and
 * whether it settles. Nothing is kept between calls, so the caller decides when and in what order
 * items go out.
 */
#include "sim/realtime/items.h"

#include <algorithm>

namespace vexa {
namespace {

// One body serves every layout: the fields common to all are set first, and the rest only where
// the item type has them. The checks are made at compile time, so a layout without a member still
// compiles.
template <typename Item, RtItemType Type>
void AppendQuoteAs(Bytes& items, const SimInstrument& instrument, uint32_t time) {
  const SimQuote& quote = instrument.quote();
  Item item{.market_code = instrument.exchange().code,
            .time = time,
            .high = quote.high,
            .low = quote.low,
            .last = quote.last,
            .volume = quote.volume,
            .amount = quote.amount,
            .code = instrument.listing().code.view()};
  if constexpr (requires { item.settlement; }) item.settlement = quote.settlement;
  if constexpr (requires { item.bids; }) {
    item.open_interest = quote.open_interest;
    item.last_volume = static_cast<float>(quote.last_volume);
    item.average = quote.average;
    // Takes just the first levels that the layout has room for, so the quote's book must hold at
    // least that many.
    std::copy_n(quote.bids.begin(), Item::kLevels, item.bids);
    std::copy_n(quote.asks.begin(), Item::kLevels, item.asks);
  }
  AppendItem(items, Type, ByteView::Of(item));
}

// Depth and settles together are the key of a row, and append is the template instance that writes
// its layout.
struct QuoteForm {
  int depth;
  bool settles;
  void (*append)(Bytes&, const SimInstrument&, uint32_t time);
};

// Depth 5 gives kQuote5 without settlement and kQuoteSettle5 with it. Depths 0 and 3 have no
// settling row, so a group of such a depth must not hold instruments that settle.
constexpr QuoteForm kQuoteForms[] = {
    {0, false, AppendQuoteAs<RtTradeItem, RtItemType::kTrade>},
    {1, false, AppendQuoteAs<RtQuoteItem<1>, RtItemType::kQuote1>},
    {3, false, AppendQuoteAs<RtQuoteItem<3>, RtItemType::kQuote3>},
    {5, false, AppendQuoteAs<RtQuoteItem<5>, RtItemType::kQuote5>},
    {10, false, AppendQuoteAs<RtQuoteItem<10>, RtItemType::kQuote10>},
    {1, true, AppendQuoteAs<RtQuoteSettleItem<1>, RtItemType::kQuoteSettle1>},
    {5, true, AppendQuoteAs<RtQuoteSettleItem<5>, RtItemType::kQuoteSettle5>},
    {10, true, AppendQuoteAs<RtQuoteSettleItem<10>, RtItemType::kQuoteSettle10>},
};

}  // namespace

void AppendItem(Bytes& items, RtItemType type, ByteView body) {
  // The size in the head is taken from the body itself, so the two cannot disagree. An empty body
  // leaves an item that is only a head.
  AppendRecord(items, RtItemHead::Of(type, body.size()));
  Append(items, body);
}

void AppendStatics(Bytes& items, const SimInstrument& instrument) {
  const SimQuote& quote = instrument.quote();
  // The settlement price goes out here for every instrument, whereas a quote carries it only in
  // the settling layouts.
  const RtStaticItem item{.market_code = instrument.exchange().code,
                          .prev_close = quote.prev_close,
                          .prev_settlement = quote.prev_settlement,
                          .prev_open_interest = quote.prev_open_interest,
                          .open = quote.open,
                          .settlement = quote.settlement,
                          .limit_up = quote.limit_up,
                          .limit_down = quote.limit_down,
                          .code = instrument.listing().code.view(),
                          .volume_ratio_base = quote.volume_ratio_base};
  AppendItem(items, RtItemType::kStatic, ByteView::Of(item));
}

void AppendQuote(Bytes& items, const SimInstrument& instrument, SimClock clock) {
  const int depth = instrument.group().depth;
  const bool settles = instrument.Settles();
  for (const QuoteForm& form : kQuoteForms) {
    if (form.depth == depth && form.settles == settles) {
      return form.append(items, instrument, clock.Hhmmss());
    }
  }
  // qFatal ends the program, so a group with a new depth needs its row in the table before any of
  // its quotes is sent.
  qFatal("No item carries the quotes of group %s", instrument.group().code);
}

void AppendTaggedValues(Bytes& items, const SimInstrument& instrument) {
  const SimListing& listing = instrument.listing();
  const std::map<RtTag, double> values = instrument.TaggedValues();
  if (values.empty()) return;
  // The body is gathered apart because the head comes first and states its size, which grows with
  // the number of values. The map hands them over in ascending order of their tags.
  Bytes body;
  AppendRecord(body, RtTaggedItem{listing.market_code, listing.code.view()});
  for (const auto& [tag, value] : values) AppendRecord(body, RtTaggedValue{tag, value});
  AppendItem(items, RtItemType::kTagged, body);
}

void AppendMarketTime(Bytes& items, const SimMarket& market) {
  const SimClock clock = market.clock();
  const RtMarketTimeItem item{market.exchange().code, Yyyymmdd(clock.date), clock.Hhmmss()};
  AppendItem(items, RtItemType::kMarketTime, ByteView::Of(item));
}

void AppendMarketStatus(Bytes& items, const SimMarket& market) {
  const SimClock clock = market.clock();
  // Carries the date and time as well, so it can stand in for a market time item.
  const RtMarketStatusItem item{market.exchange().code, static_cast<uint8_t>(market.Status()),
                                Yyyymmdd(clock.date), clock.Hhmmss()};
  AppendItem(items, RtItemType::kMarketStatus, ByteView::Of(item));
}

}  // namespace vexa
