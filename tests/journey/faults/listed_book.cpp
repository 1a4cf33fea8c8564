#include "journey/faults/listed_book.h"

#include "platform/os/format.h"
#include "sim/broker/broker.h"
#include "support/shell/trade_user.h"
#include "tradewindow/lists/rows/fill_rows.h"
#include "tradewindow/lists/rows/order_rows.h"
#include "tradewindow/lists/rows/position_rows.h"
#include "tradewindow/lists/table/list_view.h"
#include "tradewindow/lists/trade_lists.h"

namespace vexa {
namespace {

template <typename Rows>
Rows& RowsAt(Terminal& terminal, ListPlace place) {
  const QWidget& panel = TradeWindowOf(terminal).lists().panel(place);
  return dynamic_cast<Rows&>(panel.findChild<TradeListView*>()->rows());
}

// Whether or not those columns are shown.
template <typename Rows>
QStringList LinesOf(const Rows& rows, const QStringList& captions) {
  const ListCatalog catalog = Rows::Catalog();
  QStringList lines;
  for (int row = 0; row < rows.rowCount(); ++row) {
    QStringList cells;
    for (const QString& caption : captions) {
      const auto column =
          std::ranges::find_if(catalog, [&](const auto& one) { return caption == one.caption; });
      cells.append(rows.CellText(row, static_cast<int>(column - catalog.begin())));
    }
    lines.append(cells.join(u' '));
  }
  return lines;
}

}  // namespace

BookLines ReadBookLines(Terminal& terminal) {
  auto& orders = RowsAt<OrderRows>(terminal, ListPlace::kOrders);
  orders.SetWorkingOnly(false);
  auto& fills = RowsAt<FillRows>(terminal, ListPlace::kFills);
  fills.SetMode(FillMode::kSingle);
  BookLines lines;
  lines.listed = LinesOf(orders, {"委托号", "合约", "委手", "成手"}) +
                 LinesOf(RowsAt<PositionRows>(terminal, ListPlace::kPositions), {"合约", "持仓"}) +
                 QStringList(Format("%i fills", fills.rowCount()));

  const Gbk user = AccountOf(terminal).user_id();
  terminal.simulator().WithBroker([&](SimBroker& broker) {
    const BrokerAccount& account = broker.Account(user);
    for (const CVexaOrderField& order : account.Orders()) {
      const QString line = Format("%i %s %i %i", order.order_number, order.instrument_id,
                                  order.volume, order.traded_volume);
      // One that was refused at once is only told of.
      if (order.submit_status != SubmitStatus::kInsertRejected || lines.listed.contains(line))
        lines.at_broker.append(line);
    }
    for (const PostedPositionRecord& held : account.Positions()) {
      lines.at_broker.append(Format("%s %i", held.instrument_id, held.volume));
    }
    lines.at_broker.append(Format("%i fills", static_cast<int>(account.Fills().size())));
  });
  // The book does not follow a position in a contract that the quotes have lost.
  const auto is_unquoted = [&](const QString& line) {
    const Gbk code(line.section(u' ', 0, 0));
    return line[0].isLetter() && !AccountOf(terminal).contracts().FindTradableContract(code);
  };
  lines.listed.removeIf(is_unquoted);
  lines.at_broker.removeIf(is_unquoted);
  lines.listed.sort();
  lines.at_broker.sort();
  return lines;
}

}  // namespace vexa
