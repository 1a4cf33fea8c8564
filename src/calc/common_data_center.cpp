/*
 * Turns an instrument's extended-name record into a text view, with a missing record read as empty
 * text.
 */
#include "calc/common_data_center.h"

#include "marketdata/market/lookups.h"

namespace vexa {

GbkView CommonDataCenter::GetExtName(STKPTR stock) {
  const StockExtName* name = GetExtNameRecord(stock);
  return name ? name->view() : GbkView();
}

}  // namespace vexa
