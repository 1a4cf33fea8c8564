// The one road of a panel's order: check, confirm, send. It touches no panel, so the panel may
// change or close under the question, and what goes out is still what was confirmed.
#pragma once

#include "tradesession/session/trade_session.h"

namespace vexa {

// What a close does about lots beyond those that can be closed.
enum class Shortage {
  kSendAsTyped,
  // They open the other side. The whole is confirmed as a close.
  kOpenRest,
  kRefuse,
  // After the confirmation, the user may cut the volume down or insist on it.
  kAsk,
  // They are left out, as of the moment of sending.
  kDropRest,
};

struct ConfirmWording {
  const char* box_key;
  // Whether the hedge flag stands in the order's line or in the question below it.
  bool hedge_in_question = false;
  // Whether a market order's price reads 市价, or 0.
  bool names_market = true;
};

struct PanelOrder {
  OrderTicket ticket;
  // Where the price came from, to say what is missing when there is none.
  PriceKind price_kind = PriceKind::kTyped;
  Shortage shortage = Shortage::kSendAsTyped;
  // Of a kind that follows the quotes.
  int adjust_ticks = 0;
};

// Otherwise the user has named the price, or the exchange does.
constexpr bool HasQuotedPrice(const PanelOrder& order) {
  return order.price_kind != PriceKind::kTyped && order.price_kind != PriceKind::kMarket;
}

// It opens no lots, however few can be closed.
constexpr bool OnlyCloses(const PanelOrder& order) {
  return IsClosing(order.ticket.offset) && order.shortage != Shortage::kOpenRest;
}

// Those that stand against none, when that many can be closed.
constexpr int LotsOpenedBy(const PanelOrder& order, int closable) {
  const int volume = order.ticket.volume;
  if (order.shortage == Shortage::kOpenRest) return std::max(volume - closable, 0);
  return IsClosing(order.ticket.offset) ? 0 : volume;
}

// 自动: an order closes when there is anything to close.
constexpr OffsetFlag AutoOffsetFor(int closable) {
  return closable > 0 ? OffsetFlag::kClose : OffsetFlag::kOpen;
}

// At what the contract's quote gives by now.
PanelOrder PricedAnew(PanelOrder order, const CContractInfo& contract);

// True when every leg has been taken by the broker. It tells the user what is wrong with an order.
bool PlacePanelOrder(TradeSession& session, PanelOrder order, const ConfirmWording& wording);

// Shows nothing for the errors that need no box.
void ShowOrderError(OrderError error);

}  // namespace vexa
