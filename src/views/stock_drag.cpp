#include "views/stock_drag.h"

#include <QDrag>
#include <QMimeData>
#include <QWidget>

#include "marketdata/market/lookups.h"
#include "platform/os/format.h"

namespace vexa {

void DragStock(QWidget& source, STKPTR stock) {
  const IDS* record = GetNameRecord(stock);
  if (!record) return;
  auto* data = new QMimeData;
  data->setText(Format("%s,%s", GetMarket(stock.market)->folder(), record->code));
  auto* drag = new QDrag(&source);
  drag->setMimeData(data);
  drag->exec(Qt::CopyAction);
}

std::optional<STKPTR> DraggedStock(const QMimeData& data) {
  const QString text = data.text();
  const TMarketData* market = FindMarketByName(Gbk(text.section(u',', 0, 0)));
  const IDS* record = market ? market->FindStockByCode(Gbk(text.section(u',', 1))) : nullptr;
  return record ? std::optional(STKPTR::FromNameRecord(record)) : std::nullopt;
}

}  // namespace vexa
