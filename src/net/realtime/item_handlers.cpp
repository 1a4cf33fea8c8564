/*
 * Routes a real-time item to its handler through one constant table. ApplyItem looks the type up
 * and passes the body on unparsed, so a handler has to read and check its own layout. The two
 * handlers defined here leave the market store alone: one asks the normal link for messages, the
 * other posts a restart demand to the frame.
 */
#include "net/realtime/item_handlers.h"

#include "marketdata/market/quote_notice.h"
#include "net/info/info_client.h"
#include "net/link/clients.h"

namespace vexa {
namespace {

void OnNewMessageItem(ByteView) {
  if (NormalClient) NormalClient->RequestPopupMessages(false);
}

void OnServerCommandItem(ByteView body) {
  const auto item = body.Read<RtServerCommandItem>();
  // Any command but a restart is ignored.
  if (item && item->command == RtServerCommand::kRestart) Post(FrameHandle(), RestartDemanded{});
}

struct ItemHandler {
  RtItemType type;
  void (*apply)(ByteView body);
};

constexpr ItemHandler kHandlers[] = {
    {RtItemType::kQuote1, OnQuote1},
    {RtItemType::kQuote5, OnQuote5},
    {RtItemType::kQuote10, OnQuote10},
    {RtItemType::kQuote3, OnQuote3},
    {RtItemType::kQuoteSettle1, OnQuoteSettle1},
    {RtItemType::kQuoteSettle5, OnQuoteSettle5},
    {RtItemType::kQuoteSettle10, OnQuoteSettle10},
    {RtItemType::kTrade, OnTradeItem},
    {RtItemType::kStatic, OnStaticItem},
    {RtItemType::kTagged, OnTaggedItem},
    {RtItemType::kNewMessage, OnNewMessageItem},
    {RtItemType::kMarketTime, OnMarketTimeItem},
    {RtItemType::kMarketStatus, OnMarketStatusItem},
    {RtItemType::kServerCommand, OnServerCommandItem},
};

}  // namespace

void ApplyItem(RtItemType type, ByteView body) {
  // The first match wins, so a second row for the same type would never be reached.
  const auto handler = std::ranges::find(kHandlers, type, &ItemHandler::type);
  if (handler != std::end(kHandlers)) handler->apply(body);
}

}  // namespace vexa
