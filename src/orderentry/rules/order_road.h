// The one road of a panel's order: check, confirm, send. It touches no panel, so the panel may
// change or close under the question, and what goes out is still what was confirmed.
#pragma once

#include "orderentry/rules/press_plan.h"
#include "tradesession/session/trade_session.h"

namespace vexa {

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
  PressKind press = PressKind::kOpen;
  // Of a kind that follows the quotes.
  int adjust_ticks = 0;
  // The user may insist on closing more lots than there are.
  bool asks_if_short = false;
  // Nobody is asked about an old price then.
  bool closes_all = false;
};

// What the order closes, or opens against.
inline PositionKey PositionMetBy(const OrderTicket& ticket) {
  return {ticket.instrument_id, SideClosedBy(ticket.direction), ticket.hedge};
}

// Otherwise the user has named the price, or the exchange does.
constexpr bool HasQuotedPrice(const PanelOrder& order) {
  return order.price_kind != PriceKind::kTyped && order.price_kind != PriceKind::kMarket;
}

// At what the contract's quote gives by now.
PanelOrder PricedAnew(PanelOrder order, const CContractInfo& contract);

// The plan is what is confirmed. Of a close, lots that go under a question are left out. True when
// every leg has been taken by the broker. It tells the user what is wrong with an order.
bool PlacePanelOrder(TradeSession& session, const PanelOrder& order, const PressPlan& plan,
                     const ConfirmWording& wording);

// Shows nothing for the errors that need no box.
void ShowOrderError(OrderError error);

}  // namespace vexa
