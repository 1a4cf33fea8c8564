// What the tables and the charts must agree on when they show an instrument.
#pragma once

#include <optional>

#include "marketdata/market/instrument.h"
#include "marketdata/market/market_info.h"
#include "marketdata/market/quote_record.h"
#include "marketdata/market/stk_ptr.h"
#include "platform/os/gbk.h"

namespace vexa {

// The exchange's own code for the instrument where it has one, else ours.
GbkView DisplayCode(STKPTR stock);

// "沪铜2701(CU2701)". An option's code says all that its name does, and stands alone.
QString NameAndCode(const IDS& record, GbkView code);

// Of prices in units of the divisor. A rise is a rise against a negative reference, too. Nothing
// when either is missing.
std::optional<double> PercentChange(int32_t price, int32_t reference);

struct BookTotals {
  double bids = 0;
  double asks = 0;
};

// Of the first five levels, however many the server sends.
BookTotals TotalsOfBook(const QuoteRecord& quote);
// By how many percent the bids outweigh the asks; nothing when there are neither.
std::optional<double> BookBalance(const BookTotals& book);

// How many percent of the shares that may be traded have been.
std::optional<double> TurnoverPercent(const FinanceRecord* finance, double shares_traded);
// The price of a share over what it earns or owns. Before the first trade a company is worth what
// it closed at.
std::optional<double> PriceOver(const IDS& record, const QuoteRecord& quote, double per_share);

constexpr bool IsFuturesKind(MarketKind kind) {
  return kind == MarketKind::kDomesticFutures || kind == MarketKind::kForeignFutures;
}

constexpr bool KeepsOpenInterest(MarketKind kind) {
  return IsFuturesKind(kind) || kind == MarketKind::kSpot;
}

}  // namespace vexa
