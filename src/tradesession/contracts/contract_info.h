// A contract that the broker lists and the quotes know.
#pragma once

#include "marketdata/market/instrument.h"
#include "marketdata/market/stk_ptr.h"
#include "tradegw/records.h"
#include "tradesession/settings/product_defaults.h"

namespace vexa {

// Without the month: "rb" of "rb2605", "SR" of "SR605", "CAD" of "CAD3M". A short code stays as it
// is, and an option's loses only the end of its strike: "m2605-C-" of "m2605-C-3000".
Gbk CodeWithoutMonth(const BrokerInstrument& instrument);

struct CContractInfo : BrokerInstrument, ProductDefaults {
  const Gbk& GetProductCode() const { return product_code; }
  // The product and its name, as the drop-downs list it.
  Gbk GetDisplayName() const;
  // Null without a quote, and between a new name table and the rebuild that follows it, if the
  // instrument has moved.
  const IDS* NameRecord() const;
  int GetPriceDecimals() const { return decimals; }

  // By which its defaults are kept.
  Gbk product_code;
  // No instrument for a later year's contract, whose quote is the nearest one's.
  STKPTR stock;
  // The code of the instrument that quotes it.
  StockCode quote_code;
  // That instrument's name, which a later year's contract has, too.
  Gbk quote_name;
  int decimals = 0;
  bool is_option = false;
};

bool ContractUsesCloseToday(const CContractInfo& contract);
// A close of today's lots is a plain close where the exchange knows no difference.
OffsetFlag OffsetFor(const CContractInfo& contract, OffsetFlag offset);

// How foreign futures are named in the quotes: "GC04" for "GC2604".
Gbk QuoteLookupCode(GbkView instrument_id);
// Null when the quotes do not know it.
const IDS* FindQuotedInstrument(const BrokerInstrument& instrument);

}  // namespace vexa
