// Finds out when an order by hand would take its price from a quote that is not live. The user is
// asked once for each contract and break of the link; a typed price needs no question.
#pragma once

#include <vector>

#include "tradesession/context/quote_link.h"
#include "tradesession/contracts/contract_info.h"
#include "tradesession/orders/order_ticket.h"

namespace vexa {

struct OldPrice {
  ContractCode instrument_id;
  PackedTickTime time;
  int break_count = 0;
  // For the order's question, above its text.
  QString warning;
  // Where that is all there is to ask. Nothing once the user has ordered at a price of this quote.
  std::optional<Prompt> question = {};
};

class OldPrices {
 public:
  explicit OldPrices(const QuoteLink& quotes) : quotes_(quotes) {}

  // The contract's quote is on its way, so an order had better wait for it a moment.
  bool AwaitsQuote(const CContractInfo& contract) const;
  // Nothing if that price, which the contract's quote gives, is a live one.
  std::optional<OldPrice> Find(const CContractInfo& contract, double price) const;
  void Accept(const OldPrice& price) { accepted_.push_back(price); }

 private:
  bool IsAccepted(const OldPrice& price) const;

  const QuoteLink& quotes_;
  std::vector<OldPrice> accepted_;
};

}  // namespace vexa
