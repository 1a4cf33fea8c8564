/*
 * Gathers the positions and working orders that an account has in one instrument, as marks for a
 * chart. A stock that matches none of the account's contracts gives empty marks.
 */
#include "tradesession/sheets/chart_marks.h"

#include "tradesession/session/trade_account.h"

namespace vexa {

ChartOrderMarks CollectChartOrderMarks(const TradeAccount* account, STKPTR stock) {
  ChartOrderMarks marks;
  const CContractInfo* contract = account ? account->contracts().FindByStock(stock) : nullptr;
  if (!contract) return marks;
  const TradeBook& book = account->book();
  for (const size_t place : book.PositionsOf(stock)) {
    // The limit is for positions alone, and those kept are the first that PositionsOf gives.
    // Orders have no limit.
    if (marks.positions.size() == ChartOrderMarks::kMostPositions) break;
    const InvestorPosition_Lite& position = book.positions()[place];
    marks.positions.push_back({position.instrument_id, OpeningDirection(position.direction),
                               position.volume, position.open_price,
                               static_cast<double>(contract->volume_multiple)});
  }
  for (const CVexaOrderField& order : book.orders()) {
    if (!IsOrderWorking(order)) continue;
    // An order is matched by looking up the stock of its instrument code, so the whole list of
    // orders is scanned.
    if (!account->contracts().StockOf(order.instrument_id).SameInstrument(stock)) continue;
    marks.orders.push_back({order.exchange_id, order.instrument_id, order.order_number,
                            order.direction, order.offset, order.volume, order.traded_volume,
                            order.limit_price,
                            account->orders().IsOrderBeingModified(order.order_number)});
  }
  return marks;
}

}  // namespace vexa
